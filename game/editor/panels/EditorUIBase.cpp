/*
 * Decides whether actions of editor panels may run; `ConnectButton` sends each click through
 * `Validate`.
 */
#include "game/editor/panels/EditorUIBase.h"

#include "game/editor/creator/LevelEditorInputManager.h"

namespace brawl::LevelEditor {

void EditorUIBase::Validate(const std::function<void()>& action, WindowOpen asker) {
    // While the mouse can't be used, only the recorded window passes: after `Save`, `Save` still
    // runs, but `Load` and `None` don't.
    if (LevelEditorInputManager::get_CanUseMouse())
        m_CurrentWindowOpen = asker;
    else if (m_CurrentWindowOpen == WindowOpen::None || m_CurrentWindowOpen != asker)
        return;
    action();
}

void EditorUIBase::ConnectButton(const Ref<Button>& button, const char* callbackKey, std::function<void()> action) {
    if (button)
        button->onClick.AddListener({this, callbackKey, [this, action] { Validate(action, WindowOpen::None); }});
}

}  // namespace brawl::LevelEditor
