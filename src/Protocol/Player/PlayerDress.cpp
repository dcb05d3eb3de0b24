/*
 * Turns look codes and PlayerDressed records into a PlayerLook. Codes are parsed by
 * eachDressEntry, pieceOf reduces each entry to a table of texts, and the slot tables name the
 * record field where that piece belongs. LookBuilder then walks through such a record and works
 * out animation names, gun values, wings and vehicle for the wanted LookKind. Looks with changed
 * pieces take the same path: laidOver makes a new record out of the worn one and the codes, and
 * getPlayerDress builds from it.
 */
#include "Protocol/Player/PlayerDress.h"

#include <algorithm>

#include "ClientData/Tables/ServerTables.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Scene/ArmatureManager.h"
#include "Global/Scene/Playing.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Text/Text.h"
#include "Records/Record.h"
#include "platform/io/json.h"

namespace Type = GlobalDefine::DressedType;

namespace {

constexpr const char* outfit = "m_tWholeOutfit";
constexpr const char* gun = "m_tGunDressed";
constexpr const char* wing = "m_tWingDressed";
constexpr const char* vehicle = "m_tVehicleDressed";

// ---- reading look codes

/// Where a piece goes in a PlayerDressed record.
struct Slot {
  // DressedType value by which findSlot picks the slot.
  int type;
  const char* field;
  // Several pieces may share such a slot, so fill appends to it where it would replace a single
  // piece.
  bool isList = false;
};
/// Clothes that take the place of the whole figure or of one another.
constexpr Slot costumeSlots[] = {{Type::WHOLEOUTFIT, outfit},
                                 {Type::GENEPARTDRESSED, "m_tGeneDressed", true},
                                 {Type::GENEPARTDRESSED_BOY, "m_tGeneDressedBoy", true},
                                 {Type::GENEPARTDRESSED_GIRL, "m_tGeneDressedGirl", true},
                                 {Type::GENEALLDRESSED, "m_tGeneAllDressed"},
                                 {Type::GENEALLDRESSED_BOY, "m_tGeneAllDressedBoy"},
                                 {Type::GENEALLDRESSED_GIRL, "m_tGeneAllDressedGirl"}};
// Pieces worn beside a costume. formatDressed fills all of these slots, while laidOver takes just
// gun and wing from here.
constexpr Slot otherSlots[] = {{Type::HELMETDRESSED, "m_tHelmetDressed"},
                               {Type::GLOVESDRESSED, "m_tGlovesDressed"},
                               {Type::ARMORDRESSED, "m_tArmorDressed"},
                               {Type::BELTDRESSED, "m_tBeltDressed"},
                               {Type::LEGGINGSDRESSED, "m_tLeggingsDressed"},
                               {Type::BOOTSDRESSED, "m_tBootsDressed"},
                               {Type::GUNDRESSED, gun},
                               {Type::WING, wing},
                               {Type::VEHICLE, vehicle}};

// Null means that the table has no slot for the type. The pointer leads into one of the constant
// arrays above, so it stays valid after the span is gone.
const Slot* findSlot(std::span<const Slot> slots, int type) {
  auto found = std::ranges::find(slots, type, &Slot::type);
  return found == slots.end() ? nullptr : &*found;
}

// A single slot keeps the last piece given to it. A list slot keeps all pieces in order, and its
// table is made when the first one arrives.
void fill(Table& dressed, const Slot& slot, const Ref<Table>& piece) {
  if (!slot.isList) return dressed.set(slot.field, piece);
  if (dressed[slot.field].isNil()) dressed.set(slot.field, make<Table>());
  dressed[slot.field].table().append(piece);
}

/// Data of an ItemDressedSingle record, whose members are texts.
Ref<Table> pieceOf(const Table& entry) {
  // Numbers become texts, so a code may hold gun_index as 62 or "62" and the rest of the file sees
  // the same thing. Values of other kinds count as missing.
  auto text = [&](const char* key) {
    const Value& value = entry[key];
    return value.isNumber() ? Value(value.toText()) : value.isText() ? value : nil;
  };
  // The type is not kept: from here on the slot in the record tells what the piece is.
  return table({{"m_sDressAni", text("dressedAni")},
                {"m_sDressPart", text("dressedPart")},
                {"m_sGun_index", text("gun_index")},
                {"m_sHurtAddition", text("hurtAddition")},
                {"m_sShootSpeed", text("shootSpeed")},
                {"m_sShootRange", text("shootRange")},
                {"m_sAmmunitionNum", text("ammunitionNum")},
                {"m_bShowHandEffect", text("showHandEffect") == "1" ? Value(true) : nil}});
}

// ---- names of animations

std::string replaced(std::string text, std::string_view from, std::string_view to) {
  // The search goes on behind the inserted text, so `to` may contain `from` without being replaced
  // again. `from` must not be empty, or the loop would not end.
  for (size_t at = text.find(from); at != text.npos; at = text.find(from, at + to.size()))
    text.replace(at, from.size(), to);
  return text;
}

// A missing field gives an empty text, so callers can use the result without a check.
std::string textOf(const Table& piece, const char* field) { return piece[field].textOr(""); }

// "ani_chara_%s005_playerinfo" becomes "ani_chara_boy005_playerinfo" for MALE. Any other value of
// `sex` gives "girl".
std::string forSex(const std::string& animation, int sex) {
  return replaced(animation, "%s", sex == GlobalDefine::RoleSex::MALE ? "boy" : "girl");
}

// Battle armatures bear the name without the suffix: "ani_chara_boy001_playerinfo" becomes
// "ani_chara_boy001".
std::string bodyName(const std::string& animation, LookKind kind) {
  return kind == LookKind::Battle ? replaced(animation, "_playerinfo", "") : animation;
}

// ---- guns

std::optional<int> gunIndexOf(const Table& piece) {
  // Pieces hold the index as text, hence the conversion. A text that is no number gives no index,
  // which differs from index 0.
  const Value index = piece["m_sGun_index"].toNumber();
  return index.isNil() ? std::nullopt : std::optional(index.integerOr(0));
}

/// The row's values; those that the piece has take their place.
std::optional<PlayerGunInfo> getGunAttr(std::optional<int> gunIndex, const Table& piece) {
  // Without an index or without a row for it there are no values at all, even if the piece brings
  // some of its own.
  const GunFeature* row = gunIndex ? BattleUtil::gunFeature(*gunIndex) : nullptr;
  if (!row) return std::nullopt;
  auto own = [&](const char* field, double otherwise) { return piece[field].toNumber().numberOr(otherwise); };
  // An ammunition of 0 counts as not given and falls back to the row. The other values differ
  // here: a 0 in the piece takes the place of the row's value.
  const double ammunition = own("m_sAmmunitionNum", 0);
  // The percentage is divided after the choice between piece and row, so both must hold it in the
  // same unit: 25 becomes 0.25.
  return PlayerGunInfo{.shootSpeed = own("m_sShootSpeed", row->shootSpeed),
                       .shootRange = own("m_sShootRange", row->shootRange),
                       .hurtAddition = own("m_sHurtAddition", row->hurtAddition) / 100,
                       .ammunitionNum = ammunition > 0 ? ammunition : row->ammunitionNum};
}

/// For who wears none.
Ref<Table> plainGun() {
  // The two guns differ in name and row: the first battle names a battle armature at once,
  // otherwise the name has "_ui_" in it and LookBuilder::addGun adapts it to the kind of look.
  const bool first = PlayerProcess::isFirstBattle();
  return table({{"m_sDressPart", GlobalDefine::tDressListDefine::DRESSLIST_PART_GUN},
                {"m_sDressAni", first ? "ani_gun_gun022" : "ani_ui_gun001"},
                {"m_sGun_index", first ? "62" : "1"}});
}

// The result is not null, whether there is no record or just no gun in it, so callers dereference
// it unchecked.
Ref<Table> gunOf(const Table* dressed) {
  Table* worn = dressed ? dressed->get(gun).tableOrNull() : nullptr;
  return worn ? Ref<Table>(worn) : plainGun();
}

// ---- from pieces to a look

class LookBuilder {
 public:
  // Sets the default body, which a suit or a whole gene costume may replace later. The record is
  // held by reference and must outlive build(), so callers create and use the builder within one
  // expression.
  LookBuilder(LookKind kind, const Table& dressed, int sex) : kind_(kind), dressed_(dressed), sex_(sex) {
    namespace Sex = GlobalDefine::RoleSex;
    // With any other sex the body stays empty unless a piece supplies one.
    if (sex == Sex::MALE || sex == Sex::FEMALE)
      look_.body = bodyName(forSex("ani_chara_%s001_playerinfo", sex), kind);
  }

  // The order of the calls is the order of dressedList. The gun must come first, as getGunAni
  // reads the front element. The look is moved out at the end, so a builder serves for one call.
  PlayerLook build(bool showOutfit) {
    addGun(*gunOf(&dressed_));
    // When outfits are not to be shown the slot is not even read, and the genes appear as if no
    // outfit were worn.
    const bool hasOutfit = showOutfit && takeBody(outfit);
    for (auto slot : {"m_tHelmetDressed", "m_tArmorDressed", "m_tGlovesDressed", "m_tLeggingsDressed",
                      "m_tBootsDressed", "m_tBeltDressed"})
      if (const Table* one = piece(slot)) addPart(*one, textOf(*one, "m_sDressAni"));
    // Genes can replace the body too, so they would undo the outfit taken above.
    if (!hasOutfit) addGenes();
    if (const Table* one = piece(wing)) look_.wings = Util::Split(textOf(*one, "m_sDressAni"), "^");
    if (const Table* one = piece(vehicle)) addVehicle(textOf(*one, "m_sDressAni"));
    return std::move(look_);
  }

 private:
  const Table* piece(const char* slot) const { return dressed_[slot].tableOrNull(); }

  void addPart(const Table& piece, std::string animation) {
    look_.dressedList.push_back({textOf(piece, "m_sDressPart"), std::move(animation)});
  }

  // In battle "ani_ui_gun001" becomes "ani_gun_gun001"; a name without "_ui_" stays as it is. A
  // gun without a row still gets its part in the list, just without gunInfo.
  void addGun(const Table& piece) {
    std::string animation = textOf(piece, "m_sDressAni");
    addPart(piece, kind_ == LookKind::Battle ? replaced(animation, "_ui_", "_gun_") : animation);
    look_.gunIndex = gunIndexOf(piece);
    look_.gunInfo = getGunAttr(look_.gunIndex, piece);
    look_.showHandEffect = piece["m_bShowHandEffect"].truthy();
  }

  /// Whether the slot holds clothes for the whole figure.
  bool takeBody(const char* slot) {
    // An empty slot leaves the body alone and gives false, which lets the caller try another slot.
    const Table* one = piece(slot);
    if (one) look_.body = bodyName(forSex(textOf(*one, "m_sDressAni"), sex_), kind_);
    return one;
  }

  // The list for the player's sex wins over the common one; the two are not merged. Any sex other
  // than MALE reads the girl's slots, as in forSex.
  void addGenes() {
    const bool isBoy = sex_ == GlobalDefine::RoleSex::MALE;
    const Table* parts = piece(isBoy ? "m_tGeneDressedBoy" : "m_tGeneDressedGirl");
    if (!parts) parts = piece("m_tGeneDressed");
    for (const Value& one : parts ? parts->items() : std::span<const Value>()) {
      if (!one.isTable()) continue;
      std::string animation = forSex(textOf(one.table(), "m_sDressAni"), sex_);
      // Genes lose the "ui" without a substitute: "ani_ui_boy_earmark003" becomes
      // "ani_boy_earmark003" in battle.
      addPart(one.table(), kind_ == LookKind::Battle ? replaced(animation, "_ui_", "_") : animation);
    }
    // When neither slot is filled the default body of the constructor remains.
    if (!takeBody(isBoy ? "m_tGeneAllDressedBoy" : "m_tGeneAllDressedGirl")) takeBody("m_tGeneAllDressed");
  }

  /// "armature" or "armature^r,g,b".
  void addVehicle(const std::string& animation) {
    // "horse^10,20" gives the armature "horse" and the colour 10, 20, 255, because a channel that
    // is missing or no number counts as 255.
    const auto parts = Util::Split(animation, "^");
    look_.vehicle = parts[0];
    // Without "^" the colour stays unset, which differs from white.
    if (parts.size() < 2) return;
    const auto color = Util::Split(parts[1], ",");
    auto channel = [&](size_t i) {
      return i < color.size() ? Value(color[i]).toNumber().integerOr(255) : 255;
    };
    look_.vehicleColor = Color{channel(0), channel(1), channel(2)};
  }

  LookKind kind_;
  const Table& dressed_;
  int sex_;
  PlayerLook look_;
};

const Table* ownDressed() { return findPlayerRecord("PlayerDressed"); }

// A missing record or a missing sex counts as male, so the look can be built before the player's
// data is there.
int ownSex() {
  const Record* player = findPlayerRecord("PlayerInfoBase");
  return player ? player->get("PlayerSex").integerOr(GlobalDefine::RoleSex::MALE)
                : GlobalDefine::RoleSex::MALE;
}

/// The pieces with those of the codes over them. The first costume of the codes takes off all that were worn.
Ref<Table> laidOver(const Table* dressed, std::span<const Value> codes) {
  // Slots are replaced and removed in a new table, so the slots of the player's own record stay as
  // they were.
  auto result = make<Table>();
  if (dressed)
    for (const auto& [slot, piece] : *dressed) result->set(slot, piece);
  bool changesCostume = false;
  PlayerProcess::eachDressEntry(codes, [&](int type, const Table& entry) {
    if (const Slot* slot = findSlot(costumeSlots, type)) {
      // Clearing happens once, at the first costume piece. Two gene pieces in the codes thus both
      // end up in the list; clearing at each of them would leave just the second. It must come
      // before fill, or the new piece would be removed as well.
      if (!std::exchange(changesCostume, true))
        for (const Slot& worn : costumeSlots) result->remove(worn.field);
      fill(*result, *slot, pieceOf(entry));
    } else if (type == Type::GUNDRESSED || type == Type::WING) {
      // Pieces of other types in the codes are passed over, and what is worn in their slots
      // remains. Both types stand in otherSlots, so the pointer is not null.
      fill(*result, *findSlot(otherSlots, type), pieceOf(entry));
    }
  });
  return result;
}

constexpr const char* firstBattleGun =
    R"([{"dressedType":7,"dressedAni":"ani_gun_gun034","dressedPart":"gun","gun_index":"62","showHandEffect":1}])";
// "%s" stays in the text until LookBuilder fills in the sex, so one code serves boys and girls.
constexpr const char* specialCostume =
    R"([{"dressedType":8,"dressedAni":"ani_ui_%s_earmark003","dressedPart":"earmark"},
        {"dressedType":10,"dressedAni":"ani_chara_%s005_playerinfo"}])";

}  // namespace

bool PlayerProcess::isFirstBattle() { return Playing::battleMode() == BattleMode::BT_MODE_NEW; }

void PlayerProcess::eachDressEntry(std::span<const Value> codes,
                                   const std::function<void(int type, const Table& entry)>& visit) {
  for (const Value& code : codes) {
    // Such values are skipped without a log entry, unlike a text that does not parse to a table.
    if (!code.isText() || code == "" || code == "-1") continue;
    const Value entries = tryParseJson(code.text());
    if (!entries.isTable()) {
      klog("damaged look code", code);
      continue;
    }
    for (const Value& entry : entries.table().items()) {
      if (!entry.isTable()) continue;
      // An entry without a type is logged but still visited, with type 0.
      if (entry["dressedType"].isNil()) klog("look code without a type", code);
      visit(entry["dressedType"].toNumber().integerOr(0), entry.table());
    }
  }
}

PlayerProcess::DressedCodes PlayerProcess::formatDressed(std::span<const Value> codes) {
  DressedCodes result;
  // Here `dressed` stays null. Codes that are all damaged give an empty table instead, so callers
  // can tell the two cases apart.
  if (codes.empty()) return result;
  result.dressed = make<Table>();
  eachDressEntry(codes, [&](int type, const Table& entry) {
    Ref<Table> piece = pieceOf(entry);
    // Taken before the slot is looked up, so a piece whose type has no slot counts too. A later
    // index replaces an earlier one.
    if (auto gunIndex = gunIndexOf(*piece)) result.gunIndex = gunIndex;
    // The plain gun may come without its part, which would leave the entry in dressedList without
    // a place on the figure.
    if (piece->get("m_sDressPart").isNil() && piece->get("m_sDressAni") == "ani_ui_gun001")
      piece->set("m_sDressPart", GlobalDefine::tDressListDefine::DRESSLIST_PART_GUN);
    const Slot* slot = findSlot(costumeSlots, type);
    if (!slot) slot = findSlot(otherSlots, type);
    if (slot) fill(*result.dressed, *slot, piece);
  });
  return result;
}

PlayerLook PlayerProcess::getPlayerDress(LookKind kind) {
  const Table* dressed = ownDressed();
  // The switch that hides outfits acts on this overload alone. The other one shows them, so an
  // outfit that is tried on appears even while the player's own is hidden.
  return LookBuilder(kind, dressed ? *dressed : *table(), ownSex()).build(!GlobalData.m_bNotShowWholeOutfit);
}

PlayerLook PlayerProcess::getPlayerDress(LookKind kind, const Table* dressed, int sex) {
  return LookBuilder(kind, dressed ? *dressed : *table(), sex).build(true);
}

// Without a gun in the record this is the row of plainGun: 62 in the first battle, otherwise 1.
std::optional<int> PlayerProcess::getPlayerGunIndex() { return gunIndexOf(*gunOf(ownDressed())); }

PlayerLook PlayerProcess::getPlayerDressWithChgDress(LookKind kind, std::span<const Value> codes) {
  return getPlayerDress(kind, laidOver(ownDressed(), codes).get(), ownSex());
}

std::string PlayerProcess::getGunAni(int gunIndex, std::string_view dressedAni) {
  // Packs the gun into a look code and sends it down the usual path, so that its name is adapted
  // in one place. "ani_ui_gun034" comes back as "ani_gun_gun034".
  const Value code = toJson(list({table({{"gun_index", gunIndex},
                                         {"dressedPart", "gun"},
                                         {"dressedAni", dressedAni},
                                         {"dressedType", Type::GUNDRESSED}})}));
  return getPlayerDressWithChgDress(LookKind::Battle, {&code, 1}).dressedList.front().sDressAni;
}

PlayerLook PlayerProcess::getFirstBattleDress() {
  const Value codes[] = {firstBattleGun, specialCostume};
  return getPlayerDressWithChgDress(LookKind::Battle, codes);
}

PlayerLook PlayerProcess::getSpecialDress(LookKind kind, const Table* dressed, int sex) {
  const Value costume = specialCostume;
  // `dressed` may be null: laidOver then starts from an empty table, and the builder adds the
  // plain gun.
  return getPlayerDress(kind, laidOver(dressed, {&costume, 1}).get(), sex);
}

std::optional<PlayerProcess::GunOfCode> PlayerProcess::getGunInfo(std::string_view code) {
  std::optional<GunOfCode> result;
  // The span below points to this variable, so it must live until eachDressEntry returns.
  const Value text = code;
  eachDressEntry({&text, 1}, [&](int type, const Table& entry) {
    // The first gun entry with an index wins. One without an index leaves the result empty, so the
    // next gun is tried.
    if (result || type != Type::GUNDRESSED) return;
    const Ref<Table> piece = pieceOf(entry);
    if (auto gunIndex = gunIndexOf(*piece)) result = {*gunIndex, getGunAttr(gunIndex, *piece)};
  });
  return result;
}

void PlayerProcess::preLoadBattleLook() {
  // Run it once the player's records are there; before that the body is the default one of a boy.
  const std::string body = getPlayerDress(LookKind::Battle).body;
  ArmatureManager::loadGlobalArmature(body + ".xml", body + ".plist");
}
