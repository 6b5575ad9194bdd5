#pragma once
#include "game/Engine.h"

namespace brawl::LevelEditor {

/// The tool in hand, and the switches for mirroring and snapping.
class SCRIPT LevelToolsHandler {
public:
    LevelToolsHandler();
    enum class ToolState {
        Placing,
        Dragging,  ///< draws ground
        WeaponPlacing,
        None
    };

    SCRIPT static LevelToolsHandler& get_Instance();
    SCRIPT ToolState get_CurrentToolState();
    SCRIPT bool get_IsMirroring();
    SCRIPT bool get_IsSnapping();

    /// Its listeners hear which tool is put away, before it is.
    SCRIPT static void SetNewToolState(ToolState newState);
    SCRIPT static void SetNewMirrorState(bool to);
    SCRIPT static void SetNewSnapState(bool to);
    void AddOnMirrorAction(Callback<> action);
    void AddOnSnapAction(Callback<> action);
    void AddOnToolAction(Callback<ToolState> action);
    void ClearActions();
    /// Both switches off, without a word.
    void Destruct();

private:
    ToolState mToolState = ToolState::None;
    bool m_IsMirroring = false, m_IsSnapping = false;
    CallbackList<> m_OnMirrorChangedAction, m_OnSnapChangedAction;
    CallbackList<ToolState> m_OnToolChanged;
};

}  // namespace brawl::LevelEditor
