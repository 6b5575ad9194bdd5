#pragma once
#include "engine/canvas/Button.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "game/Engine.h"

namespace brawl::LevelEditor {

using engine::Button;

/// A panel of the level editor. While a level is tried out, or a window is open, other panels' buttons do nothing.
class EditorUIBase : public Component {
public:
    enum class WindowOpen { None, Save, Load, Upload, Clear, GunMenu };

    /// Runs the action when its window may act now.
    void Validate(const std::function<void()>& action, WindowOpen asker);

protected:
    /// The button's clicks run it, if the panel may act then.
    void Connect(const Ref<Button>& button, const char* key, std::function<void()> action);

private:
    WindowOpen m_CurrentWindowOpen = WindowOpen::None;
};

}  // namespace brawl::LevelEditor
