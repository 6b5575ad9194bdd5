/*
 * Keeps one shared set of editor settings and notifies the registered callbacks when one changes.
 * The static setters return early if the value is the same, so callbacks run only for real
 * changes. Mirror and snap callbacks run after the new value is stored, but tool callbacks run
 * before.
 */
#include "game/editor/creator/LevelToolsHandler.h"

#include "engine/console/Log.h"
#include "engine/types/Type.h"

namespace brawl::LevelEditor {

using ToolState = LevelToolsHandler::ToolState;

LevelToolsHandler::LevelToolsHandler() = default;
LevelToolsHandler& LevelToolsHandler::get_Instance() {
    // Created at the first call and kept until the program ends, so settings and callbacks outlive
    // an editor session unless Destruct and ClearActions are called.
    static LevelToolsHandler instance;
    return instance;
}
ToolState LevelToolsHandler::get_CurrentToolState() { return mToolState; }
bool LevelToolsHandler::get_IsMirroring() { return m_IsMirroring; }
bool LevelToolsHandler::get_IsSnapping() { return m_IsSnapping; }

void LevelToolsHandler::SetNewToolState(ToolState newState) {
    // Indexed by the enum value, so the order must match ToolState.
    static constexpr const char* kNames[] = {"Placing", "Dragging", "WeaponPlacing", "None"};
    LevelToolsHandler& tools = get_Instance();
    if (newState == tools.mToolState) return;
    // During these callbacks, get_CurrentToolState still returns the old tool. If a callback
    // selects a tool itself, the next line overwrites that choice.
    tools.m_OnToolChanged(tools.mToolState);
    tools.mToolState = newState;
    engine::Log::Info("New toolstate: {}", kNames[static_cast<int>(newState)]);
}

void LevelToolsHandler::SetNewMirrorState(bool isMirroring) {
    LevelToolsHandler& tools = get_Instance();
    if (isMirroring == tools.m_IsMirroring) return;
    tools.m_IsMirroring = isMirroring;
    engine::Log::Info("Setting New Mirror State: {}", isMirroring ? "True" : "False");
    tools.m_OnMirrorChangedAction();
}

void LevelToolsHandler::SetNewSnapState(bool isSnapping) {
    LevelToolsHandler& tools = get_Instance();
    if (isSnapping == tools.m_IsSnapping) return;
    tools.m_IsSnapping = isSnapping;
    engine::Log::Info("Setting New SNap State: {}", isSnapping ? "True" : "False");
    tools.m_OnSnapChangedAction();
}

void LevelToolsHandler::AddOnMirrorAction(Callback<> action) { m_OnMirrorChangedAction.Add(std::move(action)); }
void LevelToolsHandler::AddOnSnapAction(Callback<> action) { m_OnSnapChangedAction.Add(std::move(action)); }
void LevelToolsHandler::AddOnToolAction(Callback<ToolState> action) { m_OnToolChanged.Add(std::move(action)); }

void LevelToolsHandler::ClearActions() {
    m_OnMirrorChangedAction.Clear();
    m_OnSnapChangedAction.Clear();
    m_OnToolChanged.Clear();
}

// The selected tool and the callbacks stay as they are.
void LevelToolsHandler::Destruct() { m_IsMirroring = m_IsSnapping = false; }

}  // namespace brawl::LevelEditor
