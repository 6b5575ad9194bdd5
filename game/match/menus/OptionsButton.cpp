/*
 * Lets the player step through a list of values and stores the chosen index in the settings. Start
 * reads the index, and Move changes it, updates the label and saves it. WindowButton and
 * LanguageButton override the reading or saving, so the same steps also control the window and the
 * language. WindowButton additionally copies the window's real state back into the row on each
 * frame. Init locks a row in online matches in which the player may not change options, and Move
 * then does nothing.
 */
#include "game/match/menus/OptionsButton.h"

#include <strings.h>

#include <algorithm>

#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/render/Window.h"
#include "engine/store/Settings.h"
#include "game/framework/boot/GameEntry.h"
#include "game/framework/util/LanguageTextComponent.h"
#include "game/match/menus/OptionsHolder.h"
#include "game/match/menus/PauseManager.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/MultiplayerManager.h"
#include "game/presentation/sound/AudioManager.h"
#include "game/social_ui/core/UmboUIManager.h"

namespace brawl {

using engine::Settings;

using engine::Window;

// WindowButton::Update searches the list for this exact text, so the list and the current size
// must both be formatted here.
static std::string FormatSize(Window::Size size) {
    return std::to_string(size.width) + " × " + std::to_string(size.height);
}

static std::vector<std::string> GetResolutionNames() {
    std::vector<std::string> names;
    for (const Window::Size& size : Window::get_resolutions()) names.push_back(FormatSize(size));
    return names;
}

// The name of the parent object is the key, so renaming a row in the scene disconnects it from its
// stored value.
std::string OptionsButton::GetSettingKey() { return get_object()->get_parent()->get_name(); }

void OptionsButton::Created() {
    // Registered in Created because ArrowHandler::Start ignores buttons that have no listener yet.
    if (Ref<engine::Button> button = GetComponent<engine::Button>())
        button->onValueStep.Add(
            {this, "MoveIndex", [this](int step) { step > 0 ? MoveIndexRight() : MoveIndexLeft(); }});
}

void OptionsButton::Start() {
    optionsHolder = get_object()->get_root()->GetComponent<OptionsHolder>();
    text = GetComponentInChildren<engine::Text>();
    OptionsHolder::CheckOptions();
    // A row without its own values offers the display's resolutions.
    if (values.empty()) values = GetResolutionNames();
    if (values.empty()) return;
    // A stored index may lie outside the list. With five values, 12 becomes 4 and -1 becomes 0.
    currentIndex = std::clamp(ReadValueIndexFromSettings(), 0, static_cast<int>(values.size()) - 1);
    if (text) text->text = values[currentIndex];
    if (GameEntry::audioManager) GameEntry::audioManager->SetMixers();
}

int OptionsButton::ReadValueIndexFromSettings() {
    int stored = Settings::GetInt(GetSettingKey(), currentIndex);
    // Early versions stored a volume in percent. Convert it to an index in the list of values, which contains 100, 0,
    // 10, 20 and so on.
    return stored > 10 && values.size() == 11 ? (stored / 10 + 1) % 11 : stored;
}

void OptionsButton::SaveValueIndexToSettings() {
    Settings::SetInt(GetSettingKey(), currentIndex);
    OptionsHolder::CheckOptions();
    if (GameEntry::audioManager) GameEntry::audioManager->SetMixers();
    if (optionsHolder && OptionsHolder::IsDisplayOption(GetSettingKey())) optionsHolder->SetNonStatic();
}

void OptionsButton::Move(int offset) {
    // The check for empty labels also covers an empty list. Without it, the loop below would never
    // end, or would divide by zero.
    if (mLocked || std::ranges::all_of(values, [](auto& label) { return label.empty(); })) return;
    int count = static_cast<int>(values.size());
    // Adding the count keeps the result from being negative: with five values, a step of -1 from
    // index 0 gives 4. Empty labels are skipped in the direction of the step.
    do currentIndex = (currentIndex + offset + count) % count;
    while (values[currentIndex].empty());
    if (text) text->text = values[currentIndex];
    SaveValueIndexToSettings();
}

void OptionsButton::MoveIndexRight() { Move(1); }
void OptionsButton::MoveIndexLeft() { Move(-1); }

void OptionsButton::OpenWeaponScreen() {
    if (mLocked) return;
    if (Ref<PauseManager> pause = Scene::FindFirst<PauseManager>()) pause->OpenWeaponSelect();
}

// --- Online matches

bool OptionsButton::get_Locked() { return mLocked; }

void OptionsButton::Init() {
    if (MatchmakingHandler::get_IsNetworkMatch() && !MultiplayerManager::get_IsAllowedToChangeOptions())
        LockButton();
    else
        UnlockButton();
    // Uses mLocked and not the condition above, because LockButton leaves a row unlocked if it has
    // no lock image.
    if (Ref<SceneObject> arrows = get_object()->get_parent()->Find("arrows")) arrows->SetActive(!mLocked);
}

void OptionsButton::LockButton() {
    Ref<SceneObject> lock = FindObject("Lock");
    if (!lock || !lock->GetComponent<engine::Image>()) return;
    text->get_object()->SetActive(false);
    lock->SetActive(true);
    mLocked = true;
}

void OptionsButton::UnlockButton() {
    if (Ref<SceneObject> lock = FindObject("Lock")) lock->SetActive(false);
    if (text) text->get_object()->SetActive(true);
    mLocked = false;
}

Ref<SceneObject> OptionsButton::FindObject(const std::string& name) {
    // The lambda receives itself as an argument in order to call itself. It searches depth first,
    // starting with this object, ignores case and returns the first match.
    auto search = [&](auto& search, const Ref<SceneObject>& at) -> Ref<SceneObject> {
        if (strcasecmp(at->get_name().c_str(), name.c_str()) == 0) return at;
        for (const Ref<SceneObject>& child : at->get_children())
            if (Ref<SceneObject> found = search(search, child)) return found;
        return nullptr;
    };
    return search(search, get_object());
}

// --- The window

void WindowButton::Update() {
    bool showsResolution = GetSettingKey() == "Resolution";
    Window::Size size{Window::get_width(), Window::get_height()};
    // Index 0 of the window mode means fullscreen and index 1 windowed, as in
    // SaveValueIndexToSettings.
    std::string newText = showsResolution ? FormatSize(size) : values.at(Window::get_fullscreen() ? 0 : 1);
    if (showsResolution) values = GetResolutionNames();  // the player may have moved the window to another display
    // The index follows the real window, so the next step starts from the value that the player
    // sees.
    auto currentValue = std::find(values.begin(), values.end(), newText);
    if (currentValue != values.end())
        currentIndex = static_cast<int>(currentValue - values.begin());
    else if (OptionsHolder::resolutionIndex >= 0)  // some desktops make a large window smaller than the chosen size
        currentIndex = OptionsHolder::resolutionIndex;
    // The label is written only when the value differs from the last one written here.
    if (newText != shown && text) text->text = shown = newText;
}

void WindowButton::SaveValueIndexToSettings() {
    // Stores the index first, and then applies it to the window.
    OptionsButton::SaveValueIndexToSettings();
    if (GetSettingKey() == "Resolution")
        OptionsHolder::ChooseResolution(Window::get_resolutions().at(currentIndex));
    else
        OptionsHolder::ApplyWindowMode(currentIndex == 0);
    shown.clear();  // the window may not have changed, so replace the chosen value with the real one
}

// --- Language

int LanguageButton::ReadValueIndexFromSettings() {
    // The setting is a string that counts from 1. Text that isn't a number gives -1 here, which
    // Start raises to 0.
    return std::atoi(Settings::GetString(GetSettingKey(), "1").c_str()) - 1;
}

void LanguageButton::SaveValueIndexToSettings() {
    // Replaces the base method, which would store an integer. Index 2 is written as "3", the form
    // that ReadValueIndexFromSettings expects.
    Settings::SetString(GetSettingKey(), std::to_string(currentIndex + 1));
    LanguageTextComponent::TranslateAllLabels();
    if (Ref<UmboUIManager> social = UmboUIManager::get_Instance()) social->SetLanguage(currentIndex + 1);
}

}  // namespace brawl
