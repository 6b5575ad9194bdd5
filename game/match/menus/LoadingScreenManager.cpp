/*
 * Fades a background image according to one flag and runs the sequence that follows a failed
 * connection. StartLoading, StopLoading and Load set isShowingLoadingScreen, and Update turns that
 * flag into opacity on each frame. LoadThenFail starts LoadFail, which disconnects, shows and
 * counts the error, waits, hides the screen and restarts the game. The error counts belong to the
 * whole program rather than to one object, and GetMostFrequentError reads them.
 */
#include "game/match/menus/LoadingScreenManager.h"

#include <algorithm>

#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/console/Log.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "game/framework/util/LanguageTextComponent.h"
#include "game/match/flow/GameManager.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/presentation/motion/CodeAnimation.h"

namespace brawl {

Ref<LoadingScreenManager> LoadingScreenManager::instance;

// Stores how often each connection error has occurred, in the order of the first occurrence.
static std::vector<std::pair<ConnectionErrorType, int>> mConnectionTries;

// Looks for the enumerator's name in the engine's type information. A value without an entry is
// returned as its number, so 42 becomes "42".
static std::string GetErrorName(ConnectionErrorType type) {
    for (const engine::EnumValue& value : engine::TypeOf<ConnectionErrorType>().values)
        if (value.value == static_cast<int64_t>(type)) return std::string(value.name);
    return std::to_string(static_cast<int>(type));
}

Ref<LoadingScreenManager> LoadingScreenManager::get_Instance() { return instance; }

std::string LoadingScreenManager::GetMostFrequentError() {
    // Among equal counts, max_element returns the first. With counts of 2, 3 and 3, the second
    // entry wins, which is the error that occurred earlier. An empty list gives the name of None.
    auto most = std::max_element(mConnectionTries.begin(), mConnectionTries.end(),
                                 [](const auto& a, const auto& b) { return a.second < b.second; });
    return GetErrorName(most == mConnectionTries.end() ? ConnectionErrorType::None : most->first);
}

std::string LoadingScreenManager::GetErrorMessageFor(ConnectionErrorType type) {
    // LoadFail passes these English sentences to Translate. If you change one, the table needs an
    // entry for the new wording, or players see it in English.
    switch (type) {
        case ConnectionErrorType::None: return "";
        case ConnectionErrorType::TimeOut: return "Host time out";
        case ConnectionErrorType::MatchFull: return "Match is full";
        case ConnectionErrorType::NoConnection: return "No connection to steam";
        case ConnectionErrorType::NoConnectionToHost:
            return "No connection to the host could be made, please check firewall, press enter for help";
        case ConnectionErrorType::Unknown: return "An unknown error occured!";
        case ConnectionErrorType::SteamNotInit: return "STEAM is not initialized";
        case ConnectionErrorType::InvalidVersion: return "Game version of host does not match local version";
        case ConnectionErrorType::Kicked: return "Kicked due to inactivity";
    }
    engine::Log::Error("Invalid Error Type: {} Not Setup!", GetErrorName(type));
    return "";
}

void LoadingScreenManager::Created() { instance = this; }

void LoadingScreenManager::Update() {
    float step = Time::get_deltaTime();
    // The timer stays at 0 while the screen is shown, and the background starts to fade more than
    // 0.5 seconds after loading has stopped. A new load within that time therefore causes no
    // flicker. The opacity changes by 2 per second, so a full fade takes half a second.
    sinceStopped = isShowingLoadingScreen ? 0 : sinceStopped + step;
    if (part) part->SetActive(isShowingLoadingScreen);
    if (!img || (!isShowingLoadingScreen && sinceStopped <= 0.5f)) return;
    img->color.a = Clamp01(img->color.a + (isShowingLoadingScreen ? 2 : -2) * step);
}

void LoadingScreenManager::StartLoading() { isShowingLoadingScreen = true; }

void LoadingScreenManager::StopLoading() {
    ChangeLoadingScreenText("");
    isShowingLoadingScreen = false;
}

void LoadingScreenManager::LoadForSeconds(float time) { StartRoutine(Load(time)); }

Routine LoadingScreenManager::Load(float time) {
    isShowingLoadingScreen = true;
    co_await Seconds{time};
    isShowingLoadingScreen = false;
}

void LoadingScreenManager::ChangeLoadingScreenText(const std::string& text) {
    // Without a text object, the message is neither shown nor logged.
    if (!m_ErrorText) return;
    m_ErrorText->GetComponent<engine::Text>()->text = text;
    m_ErrorText->SetActive(true);
    engine::Log::Info("Changing LoadingText to: {}", text);
}

void LoadingScreenManager::LoadThenFail(ConnectionErrorType type, const std::string& extraText) {
    StartRoutine(LoadFail(type, extraText, 2));
}

Routine LoadingScreenManager::KeepErrorOnScreen(ConnectionErrorType type) {
    const bool hasHelp = type == ConnectionErrorType::NoConnectionToHost;
    // Checks the key once per frame for three seconds of unscaled time. Pressing Enter opens the
    // help but doesn't shorten the wait.
    for (double end = Time::get_unscaledTime() + 3; Time::get_unscaledTime() < end; co_await NextFrame{})
        if (hasHelp && engine::Input::WasPressed(engine::Key::Return)) engine::Device::OpenWebPage(helpPage);
}

// The text is passed by value because the routine continues after LoadThenFail has returned, when
// the caller's string may no longer exist.
Routine LoadingScreenManager::LoadFail(ConnectionErrorType type, std::string extraText, float time) {
    // While one error is being handled, further errors are dropped: they are neither shown nor
    // counted.
    if (mIsPlayingDisconnect) co_return;
    // Set before Disconnect, so that an error reported during the disconnection can't start a
    // second sequence.
    mIsPlayingDisconnect = isShowingLoadingScreen = true;
    if (Ref<MatchmakingHandler> matchmaking = MatchmakingHandler::get_Instance()) matchmaking->Disconnect(false);
    // Half of the time passes before the message and half after it. With the 2 seconds from
    // LoadThenFail, the message appears after one second and stays for one more, plus the three of
    // KeepErrorOnScreen. For None there is no message, and the restart follows after 2 seconds.
    co_await RealSeconds{time / 2};
    if (crossPart) {
        crossPart->get_object()->SetActive(true);
        crossPart->Play();
    }
    if (type != ConnectionErrorType::None) {
        ChangeLoadingScreenText(LanguageTextComponent::Translate(GetErrorMessageFor(type)) + "\n" + extraText);
        engine::Log::Info("ConnectionError: ErrorType = {}", GetErrorName(type));
        // New errors go to the end of the list. GetMostFrequentError relies on this order when
        // counts are equal.
        auto known = std::find_if(mConnectionTries.begin(), mConnectionTries.end(),
                                  [type](const auto& entry) { return entry.first == type; });
        if (known == mConnectionTries.end())
            mConnectionTries.push_back({type, 1});
        else
            ++known->second;
    }
    co_await RealSeconds{time / 2};
    if (type != ConnectionErrorType::None) co_await KeepErrorOnScreen(type);
    StopLoading();
    mIsPlayingDisconnect = false;
    GameManager::get_Instance()->RestartGame();
}

}  // namespace brawl
