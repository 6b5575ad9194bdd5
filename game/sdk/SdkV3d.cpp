#include "game/sdk/SdkV3d.h"

#include "engine/store/Settings.h"
#include "game/Engine.h"

namespace brawl {

bool SdkV3d::IsGrantSuccess() {
    float after = engine::Settings::GetFloat("GrantPermissionsAfter");
    return after >= 0 && Time::get_unscaledTime() >= after;
}

}  // namespace brawl
