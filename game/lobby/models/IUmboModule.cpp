/*
 * Gives the modules' abstract base class its empty constructor and destructor.
 */
#include "game/lobby/models/IUmboModule.h"

namespace brawl {

IUmboModule::IUmboModule() {}
IUmboModule::~IUmboModule() {}

}  // namespace brawl
