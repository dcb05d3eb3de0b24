// A player's whole life, from his registration on. He has only his fingers and the automatic battle; what he
// knows of his role he could read on the screen. He follows the tasks, wears the best that he finds, and
// spends no diamonds unless a lesson asks for them.
//
//   Life life(Life::Eager);
//   ASSERT_TRUE(life.liveUntil([&] { return life.hasDone(113); })) << life.state();
#pragma once

#include <map>

#include "tests/support/follower.h"

class Life : public Follower {
 public:
  enum Temper {
    /// Follows the main line and nothing else, and meets a defeat with another try.
    Stubborn,
    /// Also does the other tasks, and tries each feature when it opens.
    Eager
  };
  /// A stage of the story that he has fought. The numbers are those of his last try.
  struct Attempt {
    int level, combat, tries, seconds, lifeLeft, day;
    bool isWon;
  };

  /// Registers, makes a role and plays its first battle.
  explicit Life(Temper temper);

  /// Lives on until the condition holds. Gives false when he is stuck before, or has lost one stage too
  /// often.
  bool liveUntil(const std::function<bool()>& holds);
  /// Gives the names of the features that he has yet to use, whether they are open or not.
  std::vector<std::string> unusedFeatures();
  /// Gives a line for each stage that he has fought.
  std::string report() const;

  static constexpr int mostTries = 5;
  /// Whether an eager one goes to the forge and the other windows of growth after a defeat.
  bool grows = true;
  std::map<int, Attempt> stages;

 private:
  void signUp();
  void playFirstBattle();

  void moveInBattle() override;
  void takeAnotherGun();
  void noteAttempt(int stageId, int combat);
  void answerWindow(Window& window) override;
  bool isWorthAgreeing() const;
  void agreeIfAsked();
  void close(Window& window) override;
  void moveInTown() override;

  // Errands in town. They tell whether there was anything to do.
  bool wearBetterGear();
  bool recoverFromDefeat();
  bool sleepWhenTired();
  bool followOtherTask();
  bool tryNewFeature();

  void sleep();
  void grow();
  void forgeGun();
  bool raiseEachRow(size_t mostRows);
  void wearFromBag(const std::string& name);
  bool scrollTo(std::string_view list, std::string_view row, size_t which);
  void drag(Point from, Point to);
  void closeAll();

  const Temper temper_;
  int day_ = 1;
  int defeats_ = 0;  // in the stage that he has come to
  bool isBeaten_ = false, hasEndedChapter_ = false, followsOtherTask_ = false;
  std::set<std::string> tried_;  // features, tasks and gear
};
