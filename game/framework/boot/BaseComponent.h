#pragma once
#include "game/framework/boot/GameComponent.h"
#include "game/framework/boot/GameRuntimeTimer.h"

namespace brawl {
class IResourceManager;
}

namespace brawl::GameRuntime {

/// Applies the settings of the application, and updates the modules of the framework in every frame.
class SCRIPT BaseComponent : public GameComponent {
public:
    std::string log_helper_type_name_ = "GameRuntime.DefaultLogHelper";
    std::string zip_helper_type_name_ = "GameRuntime.DefaultZipHelper";
    int frame_rate_ = 30;  ///< maximum frame rate while the device runs on battery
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

    SCRIPT void PauseGame();
    SCRIPT void ResumeGame();
    void Shutdown();

    // --- Only for external scripts and patches
    /// Releases all pooled objects and assets that aren't in use.
    void OnLowMemory();
    SCRIPT bool get_IsNormalGameSpeed();
    SCRIPT bool get_RunInBackground();
    SCRIPT void set_RunInBackground(bool to);
    SCRIPT bool get_NeverSleep();
    SCRIPT void set_NeverSleep(bool to);
    SCRIPT int get_FrameRate();
    SCRIPT void set_FrameRate(int to);
    /// Returns whether assets should be loaded from the project's own files instead of bundles. This is false until a
    /// script changes it.
    SCRIPT bool get_EditorResourceMode();
    SCRIPT void set_EditorResourceMode(bool to);
    /// The resource manager for the project's own files. It is empty until a script sets it, and the game never uses
    /// it.
    SCRIPT std::shared_ptr<IResourceManager> EditorResourceHelper;
    SCRIPT void ResetNormalGameSpeed();

private:
    float game_speed_before_pause_ = 1;
    bool is_editor_resource_mode_ = false;
    Timer timer_;
};

}  // namespace brawl::GameRuntime
