#pragma once
#include <string>

#include "engine/types/Script.h"

namespace brawl {

/// Tells the advertisers what a player does who came through them. Players of the publisher's own channel didn't.
class SCRIPT AttributionEvents {
public:
    SCRIPT static void Login();
    SCRIPT static void CreateRole();
    SCRIPT static void Purchase(const std::string& money);
    SCRIPT static void TraceEvent(const std::string& type_, const std::string& data);
};

}  // namespace brawl
