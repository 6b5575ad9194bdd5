#include "game/sdk/AttributionEvents.h"

#include "game/sdk/SdkV3d.h"
#include "game/sdk/records/ConstProp.h"

namespace brawl {

using Tovakit::Ventrel3d::ConstProp;
using Tovakit::Ventrel3d::SdkV3d;

static bool IsFromOutside() { return SdkV3d::getChannel() != ConstProp::SDK_TESSALY; }

void AttributionEvents::Login() {
    if (IsFromOutside()) SdkV3d::Login();
}

void AttributionEvents::CreateRole() {
    if (IsFromOutside()) SdkV3d::CreateRole();
}

void AttributionEvents::Purchase(const std::string& money) {
    if (IsFromOutside()) SdkV3d::Purchase(money);
}

void AttributionEvents::TraceEvent(const std::string& type_, const std::string& data) {
    if (IsFromOutside()) SdkV3d::TraceEvent(type_, data);
}

}  // namespace brawl
