#pragma once
#include "game/framework/boot/GameComponent.h"
#include "game/framework/debug/ConsoleWindow.h"
#include "game/framework/debug/FpsCounter.h"
#include "game/framework/debug/GMWindow.h"
#include "game/framework/debug/MemoryInfoWindow.h"

namespace brawl::GameRuntime {

enum class DebuggerActiveWindowType {
    Auto,  ///< enabled if the game was started with --content, see `DebuggerComponent::IsEnabledAtStart`
    Close,
    Open
};

struct DebuggerSkin {
    Color background{0.07f, 0.08f, 0.11f, 0.86f};
    Color accent{0.25f, 0.42f, 0.72f, 1};
};

/// The debugger, with pages for commands, the log and the memory usage. It is opened with a small button, which usually
/// appears only when the mouse pointer is near it. While the debugger is open, the game's user interface ignores input.
/// While it is closed, errors in scripts and other files are shown on the screen.
class SCRIPT DebuggerComponent : public GameComponent {
public:
    static constexpr int kOrder = -50;  // starts before most components, to receive the log messages of their start

    DebuggerActiveWindowType active_window_type_ = DebuggerActiveWindowType::Auto;
    SCRIPT bool show_full_window_ = false;  ///< false: only the button is visible
    DebuggerSkin gui_skin_;
    // Positions and sizes of the windows on a screen of 1280 x 720
    engine::Rect icon_rect_{10, 10, 60, 60};
    engine::Rect window_rect_{40, 10, 1000, 600};
    float window_scale_ = 1;

    void Created() override;
    void Start() override;
    void Update() override;
    void DrawGui() override;

    SCRIPT bool get_ActiveWindow();
    SCRIPT void set_ActiveWindow(bool to);
    /// Returns whether the debugger is enabled when the game starts. `isDeveloper` is true if the game was started with
    /// the option --content, which `./play` always adds.
    static bool IsEnabledAtStart(DebuggerActiveWindowType type, bool isDeveloper);

    /// Adds a page under a path such as "Memory/Texture". The arguments are passed to `Initialize` of the page.
    void RegisterDebuggerWindow(const std::string& path, std::shared_ptr<IDebuggerWindow> window,
                                const std::vector<Ref<Object>>& arguments = {});
    std::shared_ptr<IDebuggerWindow> GetDebuggerWindow(const std::string& path);
    SCRIPT bool SelectDebuggerWindow(const std::string& path);
    /// Adds a line to the output of the command page.
    SCRIPT void SendGMMsg(const std::string& text);

private:
    void UpdateFpsCounter();
    void SetInterfaceEnabled(bool isEnabled);
    bool ShouldShowIcon();
    void DrawDebuggerWindowIcon();
    void DrawWindow();
    void DrawNewestErrors();
    void DrawDebuggerWindowGroup(DebuggerWindowGroup& group, bool isRoot);
    Color32 GetIconColor();

    IDebuggerManager* debugger_manager_ = nullptr;
    std::shared_ptr<GMWindow> gm_window_;
    std::shared_ptr<ConsoleWindow> console_window_;
    std::shared_ptr<FpsCounter> fps_counter_;
    engine::Vector2 last_touched_;  // mouse position at the last touch, because a touch also moves the mouse pointer
    int countedFrames = 0;
    double lastCountTime = 0;  // real time of the last measurement, in seconds
    Ref<SceneObject> event_system_;
};

}  // namespace brawl::GameRuntime
