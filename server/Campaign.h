// Chapters and stages: data/server/chapters.json says what there is, the role how far it has come.
#pragma once

#include "server/Handler.h"

class Campaign {
 public:
  static constexpr const char* file = "server/chapters.json";
  static constexpr int topStars = 3, triesPerDay = 10;

  explicit Campaign(Table& role);

  /// Gives the time of what clients keep of the stages, which includes the tasks that open them.
  std::string updateTime() const;
  std::span<const Value> chapters() const { return world_->get("chapters").table().items(); }
  std::span<const Value> elites() const { return world_->get("elites").table().items(); }
  /// Gives the features that the stages of a chapter open.
  std::span<const Value> forecast(const Table& chapter) const;

  // These give a chapter or a stage, and refuse an id that names none.
  const Table& chapter(const Value& id) const;
  const Table& stage(const Value& id) const;
  /// Gives a stage, and refuses one that the role may not play yet.
  const Table& playable(const Value& id) const;
  /// Gives the task that the role must hold to play the stage, or null.
  const Table* neededTask(const Table& stage) const;
  /// Gives the chapter of a stage; null for an elite stage.
  const Table* chapterOf(const Table& stage) const;
  /// Gives the stage after this one, also across chapters; null after the last.
  const Table* next(const Table& stage) const;

  int stars(const Table& stage) const { return role_["stars"][stage["id"].toText()].integerOr(0); }
  int starsIn(const Table& chapter) const;
  static int possibleStars(const Table& chapter) { return chapter["stages"].table().length() * topStars; }
  bool hasAllStars(const Table& chapter) const { return starsIn(chapter) == possibleStars(chapter); }
  bool isPassed(const Table& chapter) const;
  /// Rewards are claimed under the id of their stage or chapter.
  bool isClaimed(const Value& id) const { return role_["claimed"][id.toText()].truthy(); }
  bool canClaim(const Table& stage) const { return stars(stage) == topStars && !isClaimed(stage["id"]); }

  /// Gives what a star is given for, in every stage.
  static Ref<Table> conditions();
  /// Tells which of these conditions a victory meets.
  Ref<Table> conditionsMet(const Table& result) const;
  /// Keeps the conditions that a victory meets if it is the best one so far. Gives its stars.
  int noteVictory(const Table& stage, const Ref<Table>& met);

  int triesLeft(const Table& stage) const;
  /// Takes tries and stamina for so many runs, or refuses and takes nothing.
  void spendRuns(const Table& stage, int runs);

  /// Gives what both the detail of a stage and the news of a new one say.
  Ref<Table> detail(const Table& stage) const;
  /// Leads the role to the next stage when his own is gone, or was the last one as he won it.
  void goOn();
  /// Gives the combat power with which a stage is won.
  static int suggestedCombat(const Table& stage);
  /// Makes the role one that has come so far: of the stage's level, in what earlier stages and goals give,
  /// and forged where the stage names a combat power of its own.
  void advanceTo(const Table& stage);

 private:
  Table& role_;
  Ref<Table> world_;
};
