// Random battles, and the rules that hold across all who take part. A failure names its seed, which is fought
// again alone by:
//   SEED=7 FIGHTS=1 build/debug/tests --gtest_filter='*Melees*/0'
#include "tests/soak/random_battle.h"

#include <gtest/gtest.h>

#include <map>
#include <set>
#include <sstream>

#include "Battle/Bosses/BattleBossBase.h"
#include "Battle/Bullets/BulletManage.h"
#include "Battle/Effects/Effects.h"
#include "Battle/Pets/Pet.h"
#include "Battle/Player/Role.h"
#include "Battle/World/GameMap.h"
#include "platform/ui/director.h"
#include "platform/ui/driver.h"
#include "platform/ui/scheduler.h"
#include "server/GameTables.h"
#include "server/LocalData.h"
#include "tests/support/hostile.h"
#include "tests/support/scene.h"

namespace {
using Hostile::once, Hostile::oneOf;

#ifdef __SANITIZE_ADDRESS__
// Under the sanitizer 32 shards fight 64 seeds each, 2048 in all, against 3 times 40, or 120, in a
// plain build. A hostile seed is dearer, since it holds four battles.
constexpr int shards = 32, fightsEach = 64, hostileEach = 16;
#else
constexpr int shards = 3, fightsEach = 40, hostileEach = 3;
#endif

/// All that a life could have left on a body.
void describe(std::ostream& out, const HXUIElement& part, bool isBody = true) {
  const Color color = part.getColor();
  // The X scale is squared so that a mirrored body reads the same: -1 and 1 both give 1. The
  // visibility of the root is left out too, but that of its children counts.
  out << "(" << part.getScaleX() * part.getScaleX() << " " << part.getScaleY() << " " << part.getRotation()
      << " " << part.getOpacity() << " " << +color.r << +color.g << +color.b << " "
      << (isBody || part.getVisible()) << part.isPaused();
  if (auto* armature = dynamic_cast<const HXArmature*>(&part)) out << armature->getShader();
  // Each child becomes a text of its own and the texts are sorted, so equal trees give equal
  // output. A multiset keeps twins, so a doubled child still makes a difference.
  std::multiset<std::string> children;  // their order may differ
  for (const auto& child : part.getChildren()) {
    std::ostringstream one;
    describe(one, *child, false);
    children.insert(one.str());
  }
  for (const std::string& child : children) out << child;
  out << ")";
}

// A plain HXUIElement draws nothing by itself, so it counts only if something below it shows. An
// empty one doesn't show, however visible it is.
bool shows(const HXUIElement& element) {
  return element.getVisible() &&
         (element.className() != "HXUIElement" ||
          std::ranges::any_of(element.getChildren(), [](const auto& child) { return shows(*child); }));
}

/// Runs the battle and watches it. Each broken rule is told once.
class Referee : public PlainBattle {
 public:
  void addSpriteToMap(GameSprite& sprite) override {
    PlainBattle::addSpriteToMap(sprite);
    seen.emplace_back(&sprite);
    seen.emplace_back(sprite.m_element.get());
    if (sprite.m_bIsExSprite) checkBody(sprite);
  }

  void checkFrame() {
    world().sprites.forEach([this](GameSprite& sprite) {
      checkPlace(sprite);
      if (auto* pet = dynamic_cast<Pet*>(&sprite)) checkPet(*pet);
      if (sprite.m_nCamp == CAMP_MONSTER || dynamic_cast<Role*>(&sprite)) checkFighter(*sprite.asActor());
    });
    for (const Ref<Bullet>& bullet : world().bullets.getBulletList()) checkPlace(*bullet);
    // Refilled after the pets were checked, so checkPet sees who was dying at the end of the
    // previous check. A pet isn't blamed for a target that fell in this very frame.
    fallen_.clear();
    for (const Actor* target : world().sprites.getActiveRoleTargetList())
      if (target->isDying()) fallen_.insert(target->m_nTag);
    if (isPaused() || !once(20)) return;
    Bullet* probe = world().bullets.createBullet(anyBullet(), {});
    // The probe must be gone after the fight like all else that is noted here.
    seen.emplace_back(probe);
    checkBody(*probe);
    probe->m_nState = ST_DEAD;  // without what its kind does when it ends
    // The qualified call goes past any override in the bullet's own class.
    probe->Bullet::dead();
  }

  /// Long after a win.
  void checkCalm(const Role& role) {
    // Elements that belong to a sprite still on the map. Those may show in the layers below
    // without being taken for leftovers.
    std::set<const HXUIElement*> bodies;
    world().sprites.forEach([&](GameSprite& sprite) {
      bodies.insert(sprite.m_element.get());
      hold(sprite.m_nCamp != CAMP_MONSTER && sprite.m_nCamp != CAMP_MONSTER_ITEM, sprite,
           "outlives the battle");
    });
    for (const Ref<Bullet>& bullet : world().bullets.getBulletList())
      hold(bullet->m_nState == ST_DEAD || bullet->m_nCamp == CAMP_PET, *bullet,
           "flies for ever");  // pets go on at the props
    // The rest judges a lone, living role. With a rival or pets about, shields and visible things
    // can have a good reason.
    if (role.isDying() || world().pvpRole || !role.m_tPetManager.m_tPetList.empty()) return;
    hold(role.canUpdate() && !role.m_bIsImprison && !role.m_bIsSilent, role, "is held for good");
    hold(!role.isAbsorb() && !role.m_bIsInvincible && !role.m_bImmuneControl, role, "is shielded for good");
    for (const HXUIElement* layer : {&world().map.getObjLayer(), &world().map.getBulletLayer()})
      for (const auto& element : layer->getChildren()) {
        auto* armature = HXArmature::scpTo(element.get());
        EXPECT_TRUE(!shows(*element) || bodies.contains(element.get()))
            << "left behind: " << (armature ? armature->getArmatureName() : element->getName());
      }
  }

  // Weak, so that watching keeps nothing alive. The test counts afterwards how many of these still
  // point to something.
  std::vector<Weak<Shared>> seen;

 private:
  // Told once by the wording of the rule, not by sprite: a second monster outside the map stays
  // silent. Each fight has a new referee, so the next seed can report it again.
  void hold(bool holds, const GameSprite& sprite, std::string_view broken) {
    if (holds || !told_.emplace(broken).second) return;
    ADD_FAILURE() << sprite.className() << " " << sprite.m_nNpcTemplateId << " " << broken << ", in state "
                  << sprite.m_nState << " at " << sprite.m_position.x << "," << sprite.m_position.y;
  }
  /// It is so for no more than a few seconds on end.
  void passes(bool isSo, const GameSprite& sprite, std::string_view broken) {
    constexpr double longest = 5;
    if (!isSo) return void(since_.erase({sprite.m_nTag, broken}));
    // try_emplace keeps the time when it began, and one frame without it starts the count anew.
    // Begun at clock 12, it is still fine at 16.9 and fails at 17, as 5 < 5 is false.
    const double since = since_.try_emplace({sprite.m_nTag, broken}, world().clock).first->second;
    hold(world().clock - since < longest, sprite, broken);
  }

  void checkBody(const GameSprite& born) {
    std::ostringstream body;
    describe(body, *born.m_element);
    // The first body seen of a template becomes the measure for later ones in the same fight. The
    // text is part of the message, so different traces are told separately.
    const std::string& first = bodies_.try_emplace(born.m_nNpcTemplateId, body.str()).first->second;
    if (body.str() != first) hold(false, born, "has traces of a last life: " + body.str() + " for " + first);
  }

  void checkPlace(const GameSprite& sprite) {
    // One sum tests both coordinates: NaN or infinity in either makes it not finite, and opposite
    // infinities add up to NaN.
    hold(std::isfinite(sprite.m_position.x + sprite.m_position.y), sprite, "is nowhere");
  }

  void checkFighter(Actor& one) {
    const Size map = world().map.getMapSize();
    const auto [x, y] = one.m_position;
    const bool hovers = one.className() == "PlaneBoss";
    hold(hovers || (x >= 0 && x <= map.w && y >= 0 && y <= map.h), one, "has left the map");
    hold(hovers || !world().map.tileAt(one.m_position).blocks(false), one, "is inside a wall");
    hold(one.getPro(PRO_HP) >= 0 && one.getPro(PRO_HP) <= one.getPro(PRO_MAX_HP), one,
         "has a life out of bounds");
    hold(one.m_tMoveCtrl.m_nScale > 0, one, "walks backwards");
    const BuffManager& buffs = one.m_tBufferMgr;
    // The flags repeat what the buff list says, and must agree both ways: a flag without its buff
    // fails, and so does a buff without its flag.
    hold(one.m_bIsStun == buffs.isExist(BUFF_STUN) && one.m_bIsImprison == buffs.isExist(BUFF_IMPRISON) &&
             one.m_bIsInvincible == buffs.isExist(BUFF_UNBEATABLE),
         one, "feels a buff that he doesn't have");
    if (one.m_nCamp == CAMP_MONSTER)
      hold(!one.m_bStartTransfer || !(one.m_bIsStun || one.m_bIsImprison), one, "teleports though frozen");
    passes(one.m_nState == ST_DIE, one, "never ends dying");
    // What follows holds only while the battle is on. The checks above go on after its end.
    if (m_bBattleEnd) return;
    // The one whose laser or hole could hold this fighter: the rival for the role, the role for
    // all others. It is null for a role without a rival, hence the tests below.
    const auto* other = static_cast<const Role*>(&one == world().role ? world().pvpRole : world().role);
    // Stun or a laser may rightly stretch a state, so the two checks that use this start their
    // five seconds again once he is free.
    const bool isFree = !one.m_bIsStun && !one.m_bAttackByLaser;
    passes(!one.canBeAttack(), one, "can't be hit");
    passes(one.m_armature && !one.m_armature->getVisible(), one, "can't be seen");
    passes(one.m_bAttackByLaser && !(other && other->m_tLaser), one, "is held by no laser");
    passes(one.m_bAttractByBlackHole && !(other && other->m_tBlackHole), one, "is pulled by no hole");
    passes(isFree && (one.m_nState == ST_ATTACK || one.m_nState == ST_HURT) &&
               one.m_armature->getTimeLeft() == 0,
           one, "waits for an animation that is over");
    passes(isFree && one.m_nState >= BattleBossBase::FIRST_SKILL_STATE && one.m_armature->getTimeLeft() == 0,
           one, "never ends his attack");
  }

  void checkPet(const Pet& pet) {
    if (pet.m_nBehavior != Pet::BEHAVIOR_ATTACK) return void(attacking_.erase(pet.m_nTag));
    // Judged only on the frame when the attack begins. Leaving the state erases the tag above, so
    // the next attack is judged too.
    if (attacking_.insert(pet.m_nTag).second)
      hold(!pet.m_tTarget || !fallen_.contains(pet.m_tTarget->m_nTag), pet, "attacks the dead");
  }

  std::map<int, std::string> bodies_;  // by template
  // The keys hold views, not copies, so the rule given to passes must outlive this map. String
  // literals do.
  std::map<std::pair<int, std::string_view>, double> since_;
  std::set<int> fallen_, attacking_;
  std::set<std::string, std::less<>> told_;
};

/// What runs between two fights.
std::vector<size_t> load() {
  bool isFullSpeed = false;
  // Tells whether time runs at full speed: two seconds must be over within the 2.5 that pass. If a
  // fight left slow motion behind, the flag stays false and differs from the first load.
  Effects::runAfter(*Director::runningScene(), 2, callback([&] { isFullSpeed = true; }));
  Driver::advance(2.5, 0.5);
  // The callback writes to a local variable, so one that is still waiting must go before this
  // returns.
  Director::runningScene()->stopAllActions();
  Driver::advance(0.1);
  return {Director::scheduled().size(), Director::acting().size(), Director::animated().size(),
          Scheduler::count(), isFullSpeed};
}

class Melees : public testing::TestWithParam<int> {
 protected:
  Melees() {
    TestWorld{};
    Driver::advance(10, 1);  // the tables are saved
  }

  template <class Work>
  void forSeeds(int usual, Work work) {
    // Shards take neighbouring ranges: with 40 fights, shard 2 has seeds 81 to 120. With SEED=7
    // FIGHTS=1 shard 0 fights 7 but shard 1 fights 8, which is why the command above filters for
    // /0.
    const int count = Hostile::setting("FIGHTS", usual),
              first = Hostile::setting("SEED", 1) + GetParam() * count;
    for (int seed = first; seed < first + count; ++seed) {
      SCOPED_TRACE("SEED=" + std::to_string(seed));
      beginSeed(seed);
      work();
    }
  }
};
INSTANTIATE_TEST_SUITE_P(Soak, Melees, testing::Range(0, shards));

std::string whoIsThere() {
  std::ostringstream out;
  world().sprites.forEach(
      [&](const GameSprite& one) { out << " " << one.className() << "/" << one.m_nState; });
  return out.str();
}

/// Gives what took part in it.
std::vector<Weak<Shared>> fightByTheRules() {
  WorldSetUp level = Melee::draw();
  const auto referee = make<Referee>();
  level.controller = referee;
  Melee melee(std::move(level));
  melee.afterFrame = [&] { referee->checkFrame(); };
  melee.fight();
  EXPECT_TRUE(melee.end()) << "it goes on, with " << referee->m_nAllEnemyCount
                           << " to be killed:" << whoIsThere();
  // Sampled, because the long wait after a win is costly. It gives shields, bullets and effects
  // time to run out before checkCalm calls them permanent.
  if (std::ranges::count(referee->ends, "won") && once(2)) {
    melee.wait(16);
    referee->checkCalm(melee.role());
  }
  EXPECT_LE(referee->ends.size(), 1u) << "it is settled twice";
  referee->seen.emplace_back(referee.get());
  referee->seen.emplace_back(&world().map.getMapContainer());
  return referee->seen;
}

TEST_P(Melees, KeepTheRulesEndAndLeaveNothing) {
  const auto before = load();
  forSeeds(fightsEach, [&] {
    std::vector<Weak<Shared>> took;
    guarded([&] { took = fightByTheRules(); });
    // This also lets time pass, so what is still finishing can let go before the survivors are
    // counted.
    EXPECT_EQ(load(), before);
    EXPECT_EQ(std::ranges::count_if(took, [](const Weak<Shared>& one) { return bool(one); }), 0)
        << "still alive";
  });
}

// ---- with a server that has lost its mind

/// Changes entries in the depth of tables, and puts them back in the end.
class Spoiler {
 public:
  ~Spoiler() {
    // Undone from the last to the first, which matters when an entry was changed twice: 5 to 9 to
    // -1 goes back to 9, then to 5. The other way round would leave 9.
    for (; !was_.empty(); was_.pop_back()) was_.back().in->set(was_.back().key, was_.back().value);
  }
  void set(Table& in, const Value& key, const Value& value) {
    was_.push_back({&in, key, in[key]});
    in.set(key, value);
  }
  void spoil(Table& some, int rarity) {
    // Tables are entered and not replaced, so the nesting stays as it was and only plain values
    // turn to nonsense.
    for (auto [key, value] : some)
      if (value.isTable())
        spoil(value.table(), rarity);
      else if (once(rarity))
        set(some, key, nonsense());
  }

 private:
  static Value nonsense() {
    constexpr double edges[] = {0, 0, -1, 1e-9, 1e308, -1e308, NAN, INFINITY, 2147483647, -2147483648.0};
    constexpr int ids[] = {1,    3,    5,    6,     100,   205,   219,   237,
                           1001, 1021, 2001, 10003, 10010, 10051, 10052, 10053};
    // Each draw happens only if those before it failed: edges have the first say, and text is left
    // for when all three fail.
    return once(2)   ? Value(oneOf(edges))
           : once(2) ? Value(oneOf(ids))
           : once(2) ? Value(Hostile::number())
                     : Hostile::text();
  }

  struct Entry {
    Ref<Table> in;
    Value key, value;
  };
  std::vector<Entry> was_;
};

std::string lastError;
bool hasErred = false;
void noteError(const std::string& text) {
  EXPECT_FALSE(Hostile::isOurFault(text)) << text;
  lastError = text;
  // Read and cleared after each frame by fightWithNonsense, to count broken frames in a row.
  hasErred = !text.ends_with("element create failed!");  // only a picture is missing
}

void fightWithNonsense() {
  constexpr int bulletGroups = 2;
  // Declared first and so destroyed last: the tables get their values back when the battles that
  // read them are gone.
  Spoiler spoiler;
  for (int type = 1; type <= Tables::count; ++type)
    if (once(2)) spoiler.spoil(*Tables::rows(type), oneOf({8, 40, 200}));
  if (once(3))
    for (const Value& group : Tables::rows(bulletGroups)->items()) spoiler.set(group.table(), "splitId", 23);
  guarded(LocalData::takeUp);
  for (int fights = 0; fights < 4; ++fights) {
    WorldSetUp level = Melee::draw();
    spoiler.spoil(*level.battleData, oneOf({4, 30}));
    for (const Ref<Table>& object : level.objects) {
      spoiler.spoil(object->get("exparam").table(), oneOf({4, 30}));
      spoiler.spoil(object->get("baseInf").table(), 100);
    }
    level.onError = noteError;
    // Kept apart from the level, which is moved away below, so that the battle can still be left
    // if its start fails.
    const auto battle = level.controller = make<PlainBattle>();
    std::optional<Melee> melee;
    if (!guarded([&] { melee.emplace(std::move(level)); })) {  // the player is led back to the town
      showScene("Town");
      battle->leaveScene();
      continue;
    }
    int brokenFrames = 0;
    // Counts broken frames on end: two with errors and a clean one give 1, 2, 0. Single errors are
    // tolerated, but a fight that closes with ten or more in a row fails.
    melee->afterFrame = [&] { brokenFrames = std::exchange(hasErred, false) ? brokenFrames + 1 : 0; };
    melee->fight();
    EXPECT_LT(brokenFrames, 10) << "every frame ends with: " << lastError;
    melee->controller().exitBattle();
    if (melee->plain().ends.empty()) melee->wait(5);  // a win can't be given up: it is settled after its show
    EXPECT_FALSE(melee->plain().ends.empty())
        << "it goes on, after: " << lastError << "; with" << whoIsThere();
  }
}

TEST_P(Melees, OutlastHostileData) {
  anyBullet();  // the cast is read while the tables are sound
  const auto before = load();
  forSeeds(hostileEach, [&] {
    setErrorHook(noteError);
    fightWithNonsense();
    // The spoiler is gone by now, so the tables hold their old values again.
    Driver::advance(10, 1);  // the tables are saved
    EXPECT_EQ(load(), before);
  });
}
}  // namespace
