#pragma once
#include "engine/canvas/Button.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "game/Engine.h"

namespace brawl::LevelEditor {

using engine::Button;

/// A panel of the level editor. During a play test, or while a window is open, the buttons of other panels do nothing.
class EditorUIBase : public Component {
public:
    enum class WindowOpen { None, Save, Load, Upload, Clear, GunMenu };

    /// Calls the action, unless a play test is running or another window is open. `asker` is the window that the action
    /// belongs to.
    void Validate(const std::function<void()>& action, WindowOpen asker);

protected:
    /// Calls the action when the player clicks the button, unless a play test is running or a window is open.
    void ConnectButton(const Ref<Button>& button, const char* callbackKey, std::function<void()> action);

private:
    WindowOpen m_CurrentWindowOpen = WindowOpen::None;
};

}  // namespace brawl::LevelEditor
