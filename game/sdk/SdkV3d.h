#pragma once

namespace brawl {

/// The device's own services.
class SdkV3d {
public:
    /// Whether the player has granted the permissions that the program needs; no script runs before. A PC asks nobody.
    /// There the setting "GrantPermissionsAfter" tells after how many seconds that happens, and below 0 it never does.
    static bool IsGrantSuccess();
};

}  // namespace brawl
