// The soldier's skills that the code knows by their id. The others are known by their class alone.
#pragma once

namespace AllSkill {
enum : int {
  storm = 101,
  blackHole,
  laser,
  pulse,
  // The passive ones.
  bulletRecovery,
  strengAtt,  // more attack with each kill of a streak
  extraCri,   // more critical hits from afar
  bloodReturn,
  speedUp,
  headshot,
  shotSpeedUp,
  traceBullet,
  fireUp,
  iceRay,
  iceUp,
  breakInvincible,  // of the laser
  thunderUp,
  reduceBeCrit,
  attUpByPule,  // of the pulse turret
  reduceHurt,
  attractBoss,  // of the black hole
  moveLimit
};
}
