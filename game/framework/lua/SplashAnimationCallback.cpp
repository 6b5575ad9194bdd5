/*
 * Calls Get at each event and passes the event's text on unchanged.
 */
#include "game/framework/lua/SplashAnimationCallback.h"

#include "game/framework/lua/LuaServiceInterfaces.h"

namespace brawl {

void SplashAnimationCallback::AnimationTrigger(const std::string& param) {
    IPathLoading::Get().SplashAnimTrigger(param);
}

}  // namespace brawl
