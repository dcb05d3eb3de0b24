// A gun for developers, used under DEBUG_BULLET_TEST.
#pragma once

namespace BattleUtil {
/// Makes gun 1 a slow gun with homing bullets that go through monsters, in memory only. While a world holds
/// the rows it takes effect with the next one.
void initTempBulletData();
}  // namespace BattleUtil
