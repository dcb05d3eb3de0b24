// Those who stand on a town's map: the player's soldier, its people and its portals. Towns keep them until
// they are run by the sprites of battles.
#pragma once

#include <string>
#include <vector>

#include "Battle/Scene/Soldier.h"
#include "core/object.h"
#include "platform/armature.h"

class TownMap;
struct NpcTemplate;

class TownFigure : public Object {
  SCP_CLASS(TownFigure, Object)

 public:
  TownFigure(TownMap& map, std::string_view armature, Point place);
  /// One frame.
  virtual void update(double /*seconds*/) {}

  Point place() const { return m_element->getPosition(); }
  HXUIElement& element() const { return *m_element; }
  int npcId() const { return m_nNpcID; }

 protected:
  void placeAt(Point place);
  void play(int animation);
  void showName(std::string_view name, Color color);

  TownMap& m_map;
  Ref<HXUIElement> m_element;
  Ref<HXArmature> m_body;
  Ref<HXUIElement> m_name;
  int m_nNpcID = 0;
};

class TownSoldier : public TownFigure, public Soldier {
  SCP_CLASS(TownSoldier, TownFigure)

 public:
  TownSoldier(TownMap& map, Point place);
  void update(double seconds) override;

  void move(double angle) override;
  void stand() override;
  void walkTo(Point place) override;
  Point position() const override { return place(); }
  void setShowAutoRoute(bool show) override;
  void resetPosition(Point place) { placeAt(place); }

  /// The player's name has changed, his clothes, or how fast he runs.
  void initShowInf();
  void resetLookAni();
  void checkUpdateChangeSpeedEffect(const Value& effects);
  void setSpeedScale(double scale) { m_nSpeedScale = scale; }

 private:
  void walk(Point distance);
  void face(double angle);
  void dress();

  double m_nSpeed, m_nSpeedScale = 1;
  double m_nFaceAngle = 0;
  bool m_bWalks = false;
  std::vector<Point> m_way;  // to be walked; empty: he follows the player's hand
  Ref<HXArmature> m_autoRoute;
};

/// Talks to whoever comes near.
class TownNpc : public TownFigure {
  SCP_CLASS(TownNpc, TownFigure)

 public:
  TownNpc(TownMap& map, const NpcTemplate& npc, const Table& params, Point place);
  void update(double seconds) override;

  /// Shows whether a task can be taken or handed in here.
  void showTaskMark();

 private:
  void arrive();
  void leave();
  void startTalk();

  std::string m_sKey;  // as tasks name the NPCs of all towns
  std::string m_sNpcName, m_sNpcBodyImg;
  Value m_tNpcTalk;
  bool m_bNear = false;
  Ref<HXArmature> m_footLight;
  Ref<HXArmature> m_taskMark;
};

/// Leads to the stages (NPC id 98) or to other towns (99).
class TownPortal : public TownFigure {
  SCP_CLASS(TownPortal, TownFigure)

 public:
  static constexpr int levelNpcId = 98, bigMapNpcId = 99;

  TownPortal(TownMap& map, const NpcTemplate& portal, Point place);
  void update(double seconds) override;
  /// It opens again although the player has not been away.
  void arm();

 private:
  void updateLevelPortal(Point soldier);
  void updateBigMapPortal(Point soldier);

  bool m_bArmed = false;
  bool m_bNear = false;
};
