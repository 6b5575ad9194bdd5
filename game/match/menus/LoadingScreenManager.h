#pragma once
#include <cstdint>
#include <string>

#include "game/Engine.h"

namespace brawl::engine {
class Text;
}

namespace brawl {

class CodeAnimation;

/// The reason why an online match has ended or couldn't start.
enum class SCRIPT ConnectionErrorType : uint8_t {
    None,
    TimeOut,
    MatchFull,
    NoConnection,
    NoConnectionToHost,
    Unknown,
    SteamNotInit,
    InvalidVersion,
    Kicked,
};

/// Covers the screen while the game connects to an online match, and shows why a connection has failed.
class SCRIPT LoadingScreenManager : public Component {
public:
    SCRIPT bool isShowingLoadingScreen = false;
    Ref<engine::Image> img;        ///< the background, which fades in and out
    Ref<SceneObject> part;         ///< an animation that is shown while loading
    Ref<CodeAnimation> crossPart;  ///< crosses the animation out after an error
    Ref<SceneObject> m_ErrorText;  ///< shows a message
    std::string helpPage;          ///< web page with help for players who can't reach a host; opens with Enter

    SCRIPT static Ref<LoadingScreenManager> get_Instance();
    /// Returns the name of the error that has occurred most often since the program started.
    static std::string GetMostFrequentError();
    static std::string GetErrorMessageFor(ConnectionErrorType type);

    void Created() override;
    void Update() override;

    SCRIPT void StartLoading();
    SCRIPT void StopLoading();
    SCRIPT void LoadForSeconds(float time);
    /// Leaves the online match, shows the error for a few seconds, and returns to the home scene.
    SCRIPT void LoadThenFail(ConnectionErrorType type, const std::string& extraText);
    SCRIPT void ChangeLoadingScreenText(const std::string& text);

private:
    Routine Load(float time);
    Routine KeepErrorOnScreen(ConnectionErrorType type);
    Routine LoadFail(ConnectionErrorType type, std::string extraText, float time);

    static Ref<LoadingScreenManager> instance;
    float sinceStopped = 0;
    bool mIsPlayingDisconnect = false;
};

}  // namespace brawl
