/*
 * Connects the framework to the engine's frame loop. Created installs the log and zip helpers,
 * gives the tick system its timer and applies the settings of the component to the application.
 * From then on, Update advances the timer and runs the modules in each frame. The setters change
 * the stored setting together with the engine's value, so the getters can answer from the fields
 * alone.
 */
#include "game/framework/boot/BaseComponent.h"

#include "engine/scene/Application.h"
#include "engine/scene/Copier.h"
#include "game/framework/boot/GameException.h"
#include "game/framework/boot/GameModuleManager.h"
#include "game/framework/boot/Log.h"
#include "game/framework/boot/ObjectPoolComponent.h"
#include "game/framework/boot/ZipHelper.h"
#include "game/framework/resources/ResourceComponent.h"

namespace brawl::GameRuntime {

using engine::Application;

/// Creates an object of the class `typeName`. `helperName` is only used in error messages.
template <class Helper>
static std::shared_ptr<Helper> CreateHelper(const std::string& helperName, const std::string& typeName) {
    const engine::Type* type = engine::Type::Find(typeName);
    if (!type) throw GameException(Format("Can not find {0} helper type '{1}'.", {helperName, typeName}));
    // A type without a construct function, such as an interface, gives no object and ends in the
    // second exception.
    std::shared_ptr<void> object = type->construct ? engine::Copier::CreateValue(*type) : nullptr;
    void* helper = object ? type->CastToBase(object.get(), engine::TypeOf<Helper>()) : nullptr;
    if (!helper) throw GameException(Format("Can not create {0} helper instance '{1}'.", {helperName, typeName}));
    // The result shares ownership of the whole object but points to its Helper part, which can lie
    // at a different address.
    return {object, static_cast<Helper*>(helper)};
}

void BaseComponent::Created() {
    GameComponent::Created();
    // Keep this object when the scene changes. It contains the framework, the scripts and the EventSystem.
    Scene::KeepAcrossScenes(get_object());
    // Comes first, so that the errors logged below already go through this helper. A failure here
    // isn't caught and ends Created.
    if (!log_helper_type_name_.empty()) Log::SetLogHelper(CreateHelper<ILogHelper>("log", log_helper_type_name_));
    try {
        if (!zip_helper_type_name_.empty()) Zip::SetZipHelper(CreateHelper<IZipHelper>("Zip", zip_helper_type_name_));
    } catch (const GameException& error) {
        Log::Error(error.what());  // the game also works without compression
    }
    ITickSystem& ticks = GameModuleManager::GetModule<ITickSystem>();
    // The tick system takes only one timer. If it already has one, that timer and its frame time
    // stay in use.
    if (ticks.GetTimer()) {
        Log::Error("Can not InitTickSystem duplicate.");
    } else {
        // The tick system keeps a pointer to this member, so Destroyed has to take it back.
        ticks.SetTimer(&timer_);
        ticks.SetFrameTime(frame_rate_);
    }
    Application::set_maxBatteryFrameRate(frame_rate_);
    Time::SetScale("game", game_speed_);
    Application::set_runInBackground(run_in_backgroud_);
    Application::set_neverSleep(never_sleep_);
}

void BaseComponent::Start() { timer_.Start(); }

void BaseComponent::Update() {
    // Advances before the modules, so that they work with the time of the current frame.
    timer_.Update();
    GameModuleManager::Update(Time::get_deltaTime(), Time::get_unscaledDeltaTime());
}

float BaseComponent::get_GameSpeed() { return game_speed_; }
void BaseComponent::set_GameSpeed(float to) {
    Time::SetScale("game", to);
    // A negative speed is stored as 0, so -2 counts as paused.
    game_speed_ = std::max(to, 0.0f);
}
bool BaseComponent::get_IsGamePaused() { return game_speed_ <= 0; }
bool BaseComponent::get_IsNormalGameSpeed() { return game_speed_ == 1; }

bool BaseComponent::get_RunInBackground() { return run_in_backgroud_; }
void BaseComponent::set_RunInBackground(bool to) {
    run_in_backgroud_ = to;
    Application::set_runInBackground(to);
}

bool BaseComponent::get_NeverSleep() { return never_sleep_; }
void BaseComponent::set_NeverSleep(bool to) {
    never_sleep_ = to;
    Application::set_neverSleep(to);
}

int BaseComponent::get_FrameRate() { return frame_rate_; }
void BaseComponent::set_FrameRate(int to) {
    // The tick system and the engine both need the new rate, or ticks and frames would run at
    // different rates.
    GameModuleManager::GetModule<ITickSystem>().SetFrameTime(to);
    frame_rate_ = to;
    Application::set_maxBatteryFrameRate(to);
}

bool BaseComponent::get_EditorResourceMode() { return is_editor_resource_mode_; }
void BaseComponent::set_EditorResourceMode(bool to) { is_editor_resource_mode_ = to; }

void BaseComponent::PauseGame() {
    // A second pause would otherwise save the speed 0, and ResumeGame could no longer leave the
    // pause. With speed 2, pausing twice and resuming once gives 2 again.
    if (get_IsGamePaused()) return;
    game_speed_before_pause_ = game_speed_;
    set_GameSpeed(0);
}

void BaseComponent::ResumeGame() {
    if (get_IsGamePaused()) set_GameSpeed(game_speed_before_pause_);
}

void BaseComponent::ResetNormalGameSpeed() {
    // Also ends a pause, because the speed 0 isn't the normal speed.
    if (!get_IsNormalGameSpeed()) set_GameSpeed(1);
}

/// Removes the timer from the tick system, which can exist longer than this component. Ticks then pause until another
/// timer is set.
void BaseComponent::Destroyed() {
    ITickSystem& ticks = GameModuleManager::GetModule<ITickSystem>();
    // The check leaves a timer alone that belongs to another component.
    if (ticks.GetTimer() == &timer_) ticks.SetTimer(nullptr);
}

// The object is kept across scenes, so loading another scene wouldn't remove it.
void BaseComponent::Shutdown() { Scene::Destroy(get_object()); }

void BaseComponent::OnLowMemory() {
    Log::Info("Low memory reported...");
    // Each of the two steps is skipped if its component isn't registered.
    if (auto pools = GameComponentManager::GetComponent<ObjectPoolComponent>()) pools->ReleaseAllUnused();
    if (auto resources = GameComponentManager::GetComponent<ResourceComponent>())
        resources->ForceUnloadUnusedAssets(true);
}

}  // namespace brawl::GameRuntime
