#pragma once
#include "game/Engine.h"

namespace brawl::LevelEditor {

/// Combines the mouse, keyboard and touch input of the level editor. The mouse and the keyboard can be disabled, for
/// example during a play test.
class SCRIPT LevelEditorInputManager {
public:
    SCRIPT static bool get_CanUseMouse();
    SCRIPT static bool get_CanUseKeyBoard();
    SCRIPT static void SetNewInputState(bool canUseMouse, bool canUseKeyBoard);
    SCRIPT static void SetNewKeyboardInputState(bool canUseKeyBoard);
    SCRIPT static void Destruct();

    SCRIPT static bool DidClickPlace();
    SCRIPT static bool IsHoldingPlace();
    SCRIPT static bool DidReleasedMouse();
    // Pinch gestures with two fingers. With a mouse, the player holds the left Control key and drags instead. The
    // second finger is then a point 500 pixels to the left of where the drag began.
    SCRIPT static bool DidScaleBegan();
    SCRIPT static bool IsHoldingScale();
    SCRIPT static float GetTouchDistance();  ///< distance between the fingers in pixels
    SCRIPT static bool DidPressSpace();
    SCRIPT static bool DidPressEscape();

    // --- Only for external scripts and patches
    SCRIPT static void SetNewMouseInputState(bool canUseMouse);
    /// Adds a callback for changes of the input settings. Its parameters say whether the mouse and the keyboard are
    /// enabled.
    SCRIPT static void AddOnInputStateChangedAction(Callback<bool, bool> action);
    SCRIPT static bool DidClickDelete();
    SCRIPT static bool IsHoldingDelete();
};

}  // namespace brawl::LevelEditor
