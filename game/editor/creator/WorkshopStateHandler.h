#pragma once
#include "game/Engine.h"

namespace brawl::LevelEditor {

/// Starts and ends play tests in the level editor. Afterwards, the level is the same as before the test, even if the
/// player has destroyed parts of it.
class SCRIPT WorkshopStateHandler {
public:
    SCRIPT static bool get_IsPlayTestingMode();
    SCRIPT static void StartPlayMode();
    SCRIPT static void ExitPlayMode();
    /// Restarts the play test. `spawnPointNumber` is the number of the spawn point at which the fighter begins, from 1
    /// to 4.
    SCRIPT static void RePlay(int spawnPointNumber);
    /// Discards the data of a play test. Called when the editor closes, because a test may still be running.
    static void Reset();
};

}  // namespace brawl::LevelEditor
