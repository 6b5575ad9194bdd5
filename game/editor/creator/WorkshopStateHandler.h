#pragma once
#include "game/Engine.h"

namespace brawl::LevelEditor {

/// Trying out the level that is being edited. Afterwards it is as it was, whatever was broken.
class SCRIPT WorkshopStateHandler {
public:
    SCRIPT static bool get_IsPlayTestingMode();
    SCRIPT static void StartPlayMode();
    SCRIPT static void ExitPlayMode();
    /// Again, from the start; the fighter begins at place 1 to 4.
    SCRIPT static void RePlay(int index);
    /// The editor closes, perhaps in the middle of a test.
    static void Reset();
};

}  // namespace brawl::LevelEditor
