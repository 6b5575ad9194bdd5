#pragma once
#include "game/Engine.h"

namespace brawl::LevelEditor {

/// The editor's pointer and keys: mouse, keyboard and touches as one. Two switches let mouse and keyboard rest while a
/// level is tried out.
class SCRIPT LevelEditorInputManager {
public:
    SCRIPT static bool get_CanUseMouse();
    SCRIPT static bool get_CanUseKeyBoard();
    SCRIPT static void SetNewInputState(bool canUseMouse, bool canUseKeyBoard);
    SCRIPT static void SetNewKeyboardInputState(bool canUseKeyBoard);
    SCRIPT static void SetNewMouseInputState(bool canUseMouse);
    /// Told of every change, with both switches.
    SCRIPT static void AddOnInputStateChangedAction(Callback<bool, bool> action);
    SCRIPT static void Destruct();

    SCRIPT static bool DidClickPlace();
    SCRIPT static bool IsHoldingPlace();
    SCRIPT static bool DidReleasedMouse();
    SCRIPT static bool DidClickDelete();
    SCRIPT static bool IsHoldingDelete();
    // Two fingers, or the mouse with the left Control key, which pinches against a point beside it
    SCRIPT static bool DidScaleBegan();
    SCRIPT static bool IsHoldingScale();
    SCRIPT static float GetTouchDistance();  ///< pixels between the two
    SCRIPT static bool DidPressSpace();
    SCRIPT static bool DidPressEscape();
};

}  // namespace brawl::LevelEditor
