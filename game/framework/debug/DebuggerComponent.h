#pragma once
#include "game/framework/boot/GameComponent.h"
#include "game/framework/debug/ConsoleWindow.h"
#include "game/framework/debug/FpsCounter.h"
#include "game/framework/debug/GMWindow.h"
#include "game/framework/debug/MemoryInfoWindow.h"

namespace brawl::GameRuntime {

enum class DebuggerActiveWindowType {
    Auto,  ///< for developers only, see `DebuggerComponent::IsWanted`
    Close,
    Open
};

/// What the debugger looks like.
struct DebuggerSkin {
    Color background{0.07f, 0.08f, 0.11f, 0.86f};
    Color accent{0.25f, 0.42f, 0.72f, 1};
};

/// A small button over the game that opens the debugger: commands, log, and what the memory is used for. Unless it
/// shall always be seen, it comes when the pointer is near. While the debugger is open, the game's interface takes no
/// input. While it isn't, a script or a file that fails is told on the screen.
class SCRIPT DebuggerComponent : public GameComponent {
public:
    static constexpr int Order = -50;  // hears what the start of the others logs

    DebuggerActiveWindowType active_window_type_ = DebuggerActiveWindowType::Auto;
    SCRIPT bool show_full_window_ = false;  ///< or only the button
    DebuggerSkin gui_skin_;
    // Place and size on a screen of 1280 x 720
    engine::Rect icon_rect_{10, 10, 60, 60};
    engine::Rect window_rect_{40, 10, 1000, 600};
    float window_scale_ = 1;

    void Created() override;
    void Start() override;
    void Update() override;
    void DrawGui() override;

    SCRIPT bool get_ActiveWindow();
    SCRIPT void set_ActiveWindow(bool to);
    /// Whether it shows at first. Players run the program on its signed content alone, developers on their own files.
    static bool IsWanted(DebuggerActiveWindowType type, bool isDeveloper);

    /// Under a path such as "Memory/Texture"; the window's `Initialize` gets the arguments.
    void RegisterDebuggerWindow(const std::string& path, std::shared_ptr<IDebuggerWindow> window,
                                const std::vector<Ref<Object>>& arguments = {});
    std::shared_ptr<IDebuggerWindow> GetDebuggerWindow(const std::string& path);
    SCRIPT bool SelectDebuggerWindow(const std::string& path);
    /// Adds a line to the answers in the command window.
    SCRIPT void SendGMMsg(const std::string& text);

private:
    void CountPictures();
    void SwitchInterface(bool on);
    bool IsIconWanted();
    void DrawDebuggerWindowIcon();
    void DrawWindow();
    void DrawFault();
    void DrawDebuggerWindowGroup(DebuggerWindowGroup& group, bool isRoot);
    Color32 GetIconColor();

    IDebuggerManager* debugger_manager_ = nullptr;
    std::shared_ptr<GMWindow> gm_window_;
    std::shared_ptr<ConsoleWindow> console_window_;
    std::shared_ptr<FpsCounter> fps_counter_;
    engine::Vector2 last_touched_;  // where a finger left the pointer
    int countedPictures = 0;
    double countedAt = 0;  // by the machine's clock
    Ref<SceneObject> event_system_;
};

}  // namespace brawl::GameRuntime
