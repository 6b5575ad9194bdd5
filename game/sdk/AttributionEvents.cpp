#include "game/sdk/AttributionEvents.h"

#include "game/sdk/SdkV3d.h"
#include "game/sdk/records/ConstProp.h"

namespace brawl {

using Tovakit::Ventrel3d::ConstProp;
using Tovakit::Ventrel3d::SdkV3d;

static bool IsFromOtherChannel() { return SdkV3d::getChannel() != ConstProp::SDK_TESSALY; }

void AttributionEvents::Login() {
    if (IsFromOtherChannel()) SdkV3d::Login();
}

void AttributionEvents::CreateRole() {
    if (IsFromOtherChannel()) SdkV3d::CreateRole();
}

void AttributionEvents::Purchase(const std::string& price) {
    if (IsFromOtherChannel()) SdkV3d::Purchase(price);
}

void AttributionEvents::TraceEvent(const std::string& eventType, const std::string& data) {
    if (IsFromOtherChannel()) SdkV3d::TraceEvent(eventType, data);
}

}  // namespace brawl
