#include "game/framework/debug/DebuggerComponent.h"

#include <fmt/format.h>
#include <imgui.h>

#include <cmath>

#include "engine/audio/AudioClip.h"
#include "engine/canvas/Animation.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Selectable.h"
#include "engine/input/Input.h"
#include "engine/render/Font.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"
#include "engine/render/Window.h"
#include "engine/scene/Application.h"

namespace brawl::GameRuntime {
namespace {

constexpr float kDragHeight = 25;

/// Applies the colors and the scale of the debugger to ImGui. The destructor restores the previous style for other
/// tools.
class ScopedStyle {
public:
    ScopedStyle(const DebuggerSkin& skin, float scale)
        : previousStyle(ImGui::GetStyle()), previousScale(ImGui::GetIO().FontGlobalScale) {
        ImGuiStyle& style = ImGui::GetStyle();
        auto shade = [&](float factor) {
            return ImVec4(skin.accent.r * factor, skin.accent.g * factor, skin.accent.b * factor, skin.accent.a);
        };
        style.Colors[ImGuiCol_WindowBg] = {skin.background.r, skin.background.g, skin.background.b, skin.background.a};
        style.Colors[ImGuiCol_TitleBg] = style.Colors[ImGuiCol_TitleBgActive] = shade(0.5f);
        style.Colors[ImGuiCol_ChildBg] = {0, 0, 0, 0.35f};
        style.Colors[ImGuiCol_Button] = shade(0.5f);
        style.Colors[ImGuiCol_ButtonHovered] = shade(0.75f);
        style.Colors[ImGuiCol_ButtonActive] = shade(1);
        style.Colors[ImGuiCol_FrameBg] = {1, 1, 1, 0.07f};
        style.Colors[ImGuiCol_FrameBgHovered] = {1, 1, 1, 0.12f};
        style.Colors[ImGuiCol_FrameBgActive] = {1, 1, 1, 0.16f};
        style.Colors[ImGuiCol_Header] = shade(0.6f);
        style.Colors[ImGuiCol_HeaderHovered] = shade(0.45f);
        style.Colors[ImGuiCol_CheckMark] = {1, 1, 1, 1};
        style.ScaleAllSizes(scale);
        ImGui::GetIO().FontGlobalScale = scale;
        ImGui::PushFont(ImGui::GetFont());
    }
    ~ScopedStyle() {
        ImGui::PopFont();
        ImGui::GetIO().FontGlobalScale = previousScale;
        ImGui::GetStyle() = previousStyle;
    }
    ScopedStyle(const ScopedStyle&) = delete;

private:
    ImGuiStyle previousStyle;
    float previousScale;
};

/// Returns the scale of the debugger on high-resolution screens. It is a whole number, so that the text stays sharp.
float GetScreenScale() {
    float fit = std::min(static_cast<float>(engine::Window::get_width()) / 1280,
                         static_cast<float>(engine::Window::get_height()) / 720);
    return std::max(std::floor(fit), 1.0f);
}

}  // namespace

void DebuggerComponent::Created() {
    GameComponent::Created();
    gm_window_ = std::make_shared<GMWindow>();
    console_window_ = std::make_shared<ConsoleWindow>();
    debugger_manager_ = &GameModuleManager::GetModule<IDebuggerManager>();
    set_ActiveWindow(IsEnabledAtStart(active_window_type_, !engine::Application::get_options().content.empty()));
    fps_counter_ = std::make_shared<FpsCounter>(0.5f);
    event_system_ = Scene::Find("EventSystem");
}

bool DebuggerComponent::IsEnabledAtStart(DebuggerActiveWindowType type, bool isDeveloper) {
    return type == DebuggerActiveWindowType::Open || (type == DebuggerActiveWindowType::Auto && isDeveloper);
}

void DebuggerComponent::Start() {
    RegisterDebuggerWindow("GM", gm_window_);
    RegisterDebuggerWindow("Console", console_window_);
    auto registerMemoryPage = [&](const char* path, const engine::Type& kind) {
        RegisterDebuggerWindow(path, std::make_shared<MemoryInfoWindow>(kind));
    };
    registerMemoryPage("Memory/All", engine::TypeOf<Object>());
    registerMemoryPage("Memory/Texture", engine::TypeOf<engine::Texture>());
    registerMemoryPage("Memory/Mesh", engine::TypeOf<engine::Mesh>());
    registerMemoryPage("Memory/Material", engine::TypeOf<Material>());
    registerMemoryPage("Memory/AnimationClip", engine::TypeOf<engine::Animation>());
    registerMemoryPage("Memory/AudioClip", engine::TypeOf<AudioClip>());
    registerMemoryPage("Memory/Font", engine::TypeOf<engine::Font>());
    registerMemoryPage("Memory/SceneObject", engine::TypeOf<SceneObject>());
    registerMemoryPage("Memory/Component", engine::TypeOf<Component>());
}

void DebuggerComponent::Update() {
    UpdateFpsCounter();
    gm_window_->RunQueuedCommands();
}

/// Measures how many frames are drawn per second. The number of updates doesn't show this, because there are always 50
/// updates per second.
void DebuggerComponent::UpdateFpsCounter() {
    int drawn = engine::Renderer::get_drawnFrameCount() - countedFrames;
    if (drawn == 0) return;
    countedFrames += drawn;
    double now = Time::get_realtimeSinceStartup();
    auto secondsPerFrame = static_cast<float>((now - std::exchange(lastCountTime, now)) / drawn);
    for (int i = 0; i < drawn; ++i) fps_counter_->Update(Time::get_deltaTime(), secondsPerFrame);
}

bool DebuggerComponent::get_ActiveWindow() { return debugger_manager_->get_ActiveWindow(); }
void DebuggerComponent::set_ActiveWindow(bool to) {
    debugger_manager_->set_ActiveWindow(to);
    set_enabled(to);
    if (!to) SetInterfaceEnabled(true);
}

void DebuggerComponent::RegisterDebuggerWindow(const std::string& path, std::shared_ptr<IDebuggerWindow> window,
                                               const std::vector<Ref<Object>>& arguments) {
    debugger_manager_->RegisterDebuggerWindow(path, std::move(window), arguments);
}
std::shared_ptr<IDebuggerWindow> DebuggerComponent::GetDebuggerWindow(const std::string& path) {
    return debugger_manager_->get_DebuggerWindowRoot().GetDebuggerWindow(path);
}
bool DebuggerComponent::SelectDebuggerWindow(const std::string& path) {
    return debugger_manager_->get_DebuggerWindowRoot().SelectDebuggerWindow(path);
}
void DebuggerComponent::SendGMMsg(const std::string& text) { gm_window_->AddToOutput(text); }

// --- Drawing

void DebuggerComponent::DrawGui() {
    if (!ImGui::GetCurrentContext()) return;
    ScopedStyle style(gui_skin_, window_scale_ * GetScreenScale());
    SetInterfaceEnabled(!show_full_window_);
    if (show_full_window_)
        DrawWindow();
    else
        DrawDebuggerWindowIcon();
    DrawNewestErrors();
}

void DebuggerComponent::SetInterfaceEnabled(bool isEnabled) {
    if (!event_system_) return;
    for (Component* component : event_system_->get_components()) component->set_enabled(isEnabled);
}

/// Returns the position of a window in pixels. The window moves to the left if the screen is too narrow. Its title
/// stays below the upper edge of the screen.
static ImVec2 GetWindowPosition(const engine::Rect& rect) {
    const float scale = DebuggerMarkup::ScaleLength(1);
    const float last = ImGui::GetIO().DisplaySize.x - (rect.width + 10) * scale;
    return {std::floor(std::max(0.f, std::min(rect.x * scale, last))), std::floor(std::max(0.f, rect.y * scale))};
}

/// Begins an ImGui window at the position `rect`. Updates `rect` if the user has moved or resized the window.
static void BeginWindow(const char* title, engine::Rect& rect, int flags) {
    const float scale = DebuggerMarkup::ScaleLength(1);
    const ImVec2 expectedPosition = GetWindowPosition(rect);
    ImGui::SetNextWindowPos(expectedPosition, ImGui::IsMouseDown(0) ? ImGuiCond_Appearing : ImGuiCond_Always);
    ImGui::SetNextWindowSize({rect.width * scale, rect.height * scale}, ImGuiCond_Appearing);
    ImGui::PushStyleVar(ImGuiStyleVar_FramePadding,
                        {ImGui::GetStyle().FramePadding.x, (kDragHeight * scale - ImGui::GetFontSize()) / 2});
    ImGui::Begin(title, nullptr, flags | ImGuiWindowFlags_NoCollapse);
    ImGui::PopStyleVar();
    const ImVec2 position = ImGui::GetWindowPos(), size = ImGui::GetWindowSize();
    const bool isMoved = position.x != expectedPosition.x || position.y != expectedPosition.y;
    rect = {isMoved ? position.x / scale : rect.x, isMoved ? position.y / scale : rect.y, size.x / scale,
            size.y / scale};
}

/// Returns the color of the most severe message in the log, or white if there are no warnings and errors.
Color32 DebuggerComponent::GetIconColor() {
    console_window_->RefreshCount();
    using Level = engine::LogLevel;
    Level worst = console_window_->get_FatalCount() > 0     ? Level::Exception
                  : console_window_->get_ErrorCount() > 0   ? Level::Error
                  : console_window_->get_WarningCount() > 0 ? Level::Warning
                                                            : Level::Info;
    return console_window_->GetLogStringColor(worst);
}

/// Returns whether a control of the game, such as a button, is below the mouse pointer. In a small window, such a
/// control may overlap the debugger's button.
static bool IsPointerOverControl() {
    const Ref<SceneObject> below = engine::Canvas::FindElementAt(engine::Input::get_mousePosition());
    return below && below->GetComponentInParent<engine::Selectable>();
}

/// Returns whether to show the button that opens the debugger. By default, it appears only while the mouse pointer is
/// near it. It doesn't appear for touches, or while the mouse is used for aiming.
bool DebuggerComponent::ShouldShowIcon() {
    if (active_window_type_ != DebuggerActiveWindowType::Auto) return true;
    if (!engine::Input::get_touches().empty()) last_touched_ = engine::Input::get_mousePosition();
    if (engine::Input::get_mousePosition() == last_touched_) return false;
    // The button is 10 units away from the edges of the screen, so 11 units also reach a pointer in the corner. Much
    // more would reach the editor's button "Try it", where the pointer rests while players test their map.
    constexpr float kNear = 11;
    const float scale = DebuggerMarkup::ScaleLength(1), near = kNear * scale;
    const ImVec2 place = GetWindowPosition(icon_rect_), pointer = ImGui::GetIO().MousePos;
    return !engine::Input::get_pointerConfined() && pointer.x > place.x - near &&
           pointer.x < place.x + icon_rect_.width * scale + near && pointer.y > place.y - near &&
           pointer.y < place.y + icon_rect_.height * scale + near && !IsPointerOverControl();
}

void DebuggerComponent::DrawDebuggerWindowIcon() {
    if (!ShouldShowIcon()) return;
    BeginWindow("Debugger", icon_rect_, ImGuiWindowFlags_AlwaysAutoResize);
    std::string text = fmt::format("<color=#{}><b>FPS: {:.2f}</b></color>", GetIconColor().ToHexText(),
                                   fps_counter_->get_CurrentFps());
    ImGui::PushStyleColor(ImGuiCol_Button, {0, 0, 0, 0.5f});  // dark, so that all text colors are readable
    if (DebuggerMarkup::DrawButton(text, 100, 40)) show_full_window_ = true;
    ImGui::PopStyleColor();
    ImGui::End();
}

/// Shows the newest errors on the screen. After saving a file with a mistake, a developer looks at the game, and would
/// miss an error in the terminal.
void DebuggerComponent::DrawNewestErrors() {
    constexpr std::chrono::seconds kVisibleTime{10};
    constexpr float kWidth = 900, kBottomMargin = 12;
    const bool isWaitingForFix = engine::Application::get_waitsForFix();
    const LocalTime since = isWaitingForFix ? LocalTime() : LocalTime::clock::now() - kVisibleTime;
    const auto faults = console_window_->FindNewestMessages(engine::LogLevel::Exception, 3, since);
    if (faults.empty()) return;
    const ImVec2 screen = ImGui::GetIO().DisplaySize;
    ImGui::SetNextWindowPos({screen.x / 2, screen.y - DebuggerMarkup::ScaleLength(kBottomMargin)}, ImGuiCond_Always,
                            {0.5f, 1});
    ImGui::SetNextWindowSize({std::min(DebuggerMarkup::ScaleLength(kWidth), screen.x), 0});
    ImGui::PushStyleColor(ImGuiCol_WindowBg, {0.5f, 0.1f, 0.1f, 0.92f});
    ImGui::Begin("##fault", nullptr,
                 ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoInputs | ImGuiWindowFlags_NoFocusOnAppearing);
    for (const std::string& fault : faults) ImGui::TextWrapped("%.500s", fault.c_str());
    if (isWaitingForFix) ImGui::TextUnformatted("The game starts again as soon as you save a corrected file.");
    if (isWaitingForFix && engine::Application::get_options().content.size() > 1)
        ImGui::TextWrapped(
            "If your mod is older than the game, copy the game's new files and add your lines again: see "
            "docs/content.md");
    ImGui::End();
    ImGui::PopStyleColor();
}

void DebuggerComponent::DrawWindow() {
    BeginWindow("##debugger", window_rect_, 0);
    DrawDebuggerWindowGroup(debugger_manager_->get_DebuggerWindowRoot(), true);
    ImGui::End();
    if (engine::Input::WasPressed(engine::Key::Escape)) show_full_window_ = false;
}

void DebuggerComponent::DrawDebuggerWindowGroup(DebuggerWindowGroup& group, bool isRoot) {
    std::vector<std::string> labels;
    for (const std::string& name : group.get_DebuggerWindowNames()) labels.push_back("<b>" + name + "</b>");
    if (isRoot) labels.push_back("<b>Close</b>");
    ImGui::PushID(&group);
    int picked = DebuggerMarkup::DrawToolbar(group.get_SelectedIndex(), labels, 30);
    ImGui::PopID();
    if (picked >= group.get_DebuggerWindowCount()) {
        show_full_window_ = false;
        return;
    }
    if (picked != group.get_SelectedIndex()) {
        group.get_SelectedWindow()->OnLeave();
        group.set_SelectedIndex(picked);
        group.get_SelectedWindow()->OnEnter();
    }
    std::shared_ptr<IDebuggerWindow> window = group.get_SelectedWindow();
    ImGui::PushID(window.get());
    if (auto* inner = dynamic_cast<DebuggerWindowGroup*>(window.get())) DrawDebuggerWindowGroup(*inner, false);
    window->OnDraw();
    ImGui::PopID();
}

}  // namespace brawl::GameRuntime
