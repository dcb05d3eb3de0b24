#include "Battle/Buffs/BuffManager.h"

// WIRE(buffs): all of this file.
class BuffBase : public Shared {};

void BuffFactory::createBuff(Actor&, int, const SkillBuffData&, Actor*, bool) {}
BuffManager::BuffManager() = default;
BuffManager::~BuffManager() = default;
void BuffManager::update(double) {}
bool BuffManager::isExist(int) const { return false; }
void BuffManager::stopBuff(int) {}
void BuffManager::clearAllBuff() {}
void BuffManager::clearAllMoveLimitBuff() {}
void BuffManager::checkTriggerBuff(const AttInf&, Actor&) {}
bool BuffManager::checkBlindnessBuff() const { return false; }
