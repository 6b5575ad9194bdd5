#pragma once
#include "game/Engine.h"

namespace brawl::LevelEditor {

/// Stores which tool is selected in the level editor, and whether mirroring and snapping are enabled.
class SCRIPT LevelToolsHandler {
public:
    LevelToolsHandler();
    enum class ToolState {
        Placing,
        Dragging,  ///< drawing ground
        WeaponPlacing,
        None
    };

    SCRIPT static LevelToolsHandler& get_Instance();
    SCRIPT ToolState get_CurrentToolState();
    SCRIPT bool get_IsMirroring();
    SCRIPT bool get_IsSnapping();

    /// Changes the current tool. Before the change, calls the callbacks with the old tool.
    SCRIPT static void SetNewToolState(ToolState newState);
    SCRIPT static void SetNewMirrorState(bool isMirroring);
    SCRIPT static void SetNewSnapState(bool isSnapping);
    void AddOnMirrorAction(Callback<> action);
    void AddOnSnapAction(Callback<> action);
    void AddOnToolAction(Callback<ToolState> action);
    void ClearActions();
    /// Disables mirroring and snapping without calling the callbacks.
    void Destruct();

private:
    ToolState mToolState = ToolState::None;
    bool m_IsMirroring = false, m_IsSnapping = false;
    CallbackList<> m_OnMirrorChangedAction, m_OnSnapChangedAction;
    CallbackList<ToolState> m_OnToolChanged;
};

}  // namespace brawl::LevelEditor
