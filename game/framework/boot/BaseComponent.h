#pragma once
#include "game/framework/boot/GameComponent.h"
#include "game/framework/boot/GameRuntimeTimer.h"

namespace brawl::GameRuntime {

/// Applies the application's settings, and runs the framework's modules once per frame.
class SCRIPT BaseComponent : public GameComponent {
public:
    std::string log_helper_type_name_ = "GameRuntime.DefaultLogHelper";
    std::string zip_helper_type_name_ = "GameRuntime.DefaultZipHelper";
    int frame_rate_ = 30;  ///< of the drawing, where a device wants to save power
    float game_speed_ = 1;
    bool run_in_backgroud_ = true;
    bool never_sleep_ = true;

    void Created() override;
    void Start() override;
    void Update() override;
    void Destroyed() override;

    SCRIPT float get_GameSpeed();
    SCRIPT void set_GameSpeed(float to);
    SCRIPT bool get_IsGamePaused();
    SCRIPT bool get_IsNormalGameSpeed();
    SCRIPT bool get_RunInBackground();
    SCRIPT void set_RunInBackground(bool to);
    SCRIPT bool get_NeverSleep();
    SCRIPT void set_NeverSleep(bool to);
    SCRIPT int get_FrameRate();
    SCRIPT void set_FrameRate(int to);
    /// Whether an editor reads the project's own files instead of bundles. Outside of one it starts as off.
    SCRIPT bool get_EditorResourceMode();
    SCRIPT void set_EditorResourceMode(bool to);

    SCRIPT void PauseGame();
    SCRIPT void ResumeGame();
    SCRIPT void ResetNormalGameSpeed();
    void Shutdown();
    /// Lets go of everything that nobody uses.
    void OnLowMemory();

private:
    float game_speed_before_pause_ = 1;
    bool is_editor_resource_mode_ = false;
    Timer timer_;
};

}  // namespace brawl::GameRuntime
