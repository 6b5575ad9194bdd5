#pragma once
#include <string>

#include "engine/types/Script.h"

namespace brawl {

/// Reports what players do, for example logins and purchases, to the advertisers who brought them to the game. Does
/// nothing if the game comes from the publisher's own channel, because there are no advertisers then.
class SCRIPT AttributionEvents {
public:
    SCRIPT static void Login();
    SCRIPT static void CreateRole();
    SCRIPT static void Purchase(const std::string& price);
    SCRIPT static void TraceEvent(const std::string& eventType, const std::string& data);
};

}  // namespace brawl
