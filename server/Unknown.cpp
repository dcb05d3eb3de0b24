#include "server/Unknown.h"

#include "Global/State/GlobalDefine.h"
#include "server/Bag.h"
#include "server/DataFiles.h"
#include "server/GameTables.h"
#include "server/Items.h"
#include "server/Roles.h"

namespace {
void append(Table& rows, const Ref<Table>& more) {
  for (const Value& row : more->items()) rows.append(row);
}

/// Takes the rows whose id is known, or isn't, out of a list. Gives them.
template <class IsKnown>
Ref<Table> takeOut(Table& rows, const IsKnown& isKnown, bool areKnown) {
  auto kept = list(), taken = list();
  for (const Value& row : rows.items()) (isKnown(row["id"]) == areKnown ? taken : kept)->append(row);
  rows.clear();
  append(rows, kept);
  return taken;
}

// ---- items

/// Goods that were taken are only a memory.
Ref<Table> takeOutOfMails(Table& role) {
  auto taken = list();
  for (const Value& mail : Roles::part(Roles::part(role, "mailbox"), "mails").items()) {
    const Ref<Table> unknown = takeOut(Roles::part(mail.table(), "items"), Items::isKnown, false);
    if (!mail["hasGoods"].truthy()) continue;
    append(*taken, unknown);
    mail.table().set("hasGoods", !mail["items"].table().empty());
  }
  return taken;
}

Ref<Table> takeOutOfHoles(Table& role) {
  auto taken = list();
  for (const auto& [hole, id] : Roles::part(role, "gems"))
    if (!Items::isKnown(id)) {
      taken->append(table({{"id", id}}));
      role["gems"].table().remove(hole);
    }
  return taken;
}

/// Gear comes back as it was forged; what lies together in the bag joins its like.
void giveBack(Table& role, const Value& item) {
  if (item.table().has("playerItemId") && Items::isWearable(*Items::whole(item.table())))
    Bag::of(role).append(item);
  else
    Roles::addItem(role, item["id"].integer(), item["count"].integerOr(1));
}

/// Who has lost his gun takes the best of his bag, or one like his first.
void arm(Table& role) {
  Value best;
  double combat = -1;
  for (const Value& owned : Bag::of(role).items())
    if (const Ref<Table> item = Items::whole(owned.table());
        item->get("type") == GlobalDefine::ItemType::GUN && item->get("combat").number() > combat &&
        item->get("useLevel").number() <= role["nPlayerLevel"].number()) {
      best = owned["playerItemId"];
      combat = item->get("combat").number();
    }
  if (best.isNil()) {
    Roles::addItem(role, DataFiles::read("server/newrole.json")->get("worn")[1]["id"].integer(), 1);
    best = role["lastItem"];
  }
  Bag::putOn(role, best);
}

void setItemsAside(Table& role) {
  Table& aside = Roles::part(role, "unknownItems");
  const Ref<Table> back = takeOut(aside, Items::isKnown, true);
  const Ref<Table> owned = takeOut(Roles::part(role, "bag"), Items::isKnown, false);
  const Ref<Table> worn = takeOut(Roles::part(role, "worn"), Items::isKnown, false);
  for (const Value& item : owned->items()) Bag::stopCarrying(role, item["playerItemId"]);
  for (const Ref<Table>& unknown : {owned, worn, takeOutOfHoles(role), takeOutOfMails(role)})
    append(aside, unknown);
  for (const Value& item : back->items()) giveBack(role, item);
  if (!worn->empty() && !Bag::wornOfType(role, GlobalDefine::ItemType::GUN)) arm(role);
}

// ---- pets and skills

/// What comes back has no slot, which another may have by now.
void setOthersAside(Table& role, std::string_view own, std::string_view aside, const Table& kinds,
                    std::string_view id) {
  Table &here = Roles::part(role, own), &there = Roles::part(role, aside);
  const auto isKnown = [&](const Value& wanted) { return rowWhere(kinds, id, wanted) != nullptr; };
  const auto isMissed = [&](const Value& wanted) { return isKnown(wanted) && !rowWhere(here, "id", wanted); };
  const Ref<Table> back = takeOut(there, isMissed, true);
  append(there, takeOut(here, isKnown, false));
  for (const Value& row : back->items()) row.table().remove("slot");
  append(here, back);
}
}  // namespace

void Unknown::setAside(Table& role) {
  setItemsAside(role);
  setOthersAside(role, "pets", "unknownPets", DataFiles::kept("server/pets.json")["pets"].table(), "npcType");
  setOthersAside(role, "skills", "unknownSkills", *Tables::rows(Tables::skills), "skillId");
}
