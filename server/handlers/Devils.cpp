// The devil mode.
#include "server/Devils.h"

#include "server/Recovery.h"
#include "server/Roles.h"

Devils::Energy Devils::energy(Table& role) {
  const int maximum = Roles::setting("nTotalEnergy");
  const int wait =
      recover(role, "devilEnergy", "devilEnergyAt", Roles::setting("nVigourRecoveryTime"), maximum);
  return {role["devilEnergy"].integer(), maximum, wait};
}
