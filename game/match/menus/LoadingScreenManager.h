#pragma once
#include <cstdint>
#include <string>

#include "game/Engine.h"

namespace brawl::engine {
class Text;
}

namespace brawl {

class CodeAnimation;

/// Why an online match ended, or never began.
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

/// Lies over everything while a connection is made, and tells why one failed.
class SCRIPT LoadingScreenManager : public Component {
public:
    SCRIPT bool isShowingLoadingScreen = false;
    Ref<engine::Image> img;        ///< fades in and out
    Ref<SceneObject> part;         ///< turns while something is loaded
    Ref<CodeAnimation> crossPart;  ///< strikes it out
    Ref<SceneObject> m_ErrorText;  ///< carries a text
    std::string helpPage;          ///< for whoever can't reach a host, opened with Enter

    SCRIPT static Ref<LoadingScreenManager> get_Instance();
    /// The name of the one shown most often since the program started.
    static std::string GetMostFrequentError();
    static std::string GetErrorMessageFor(ConnectionErrorType type);

    void Created() override;
    void Update() override;

    SCRIPT void StartLoading();
    SCRIPT void StopLoading();
    SCRIPT void LoadForSeconds(float time);
    /// Leaves the online lobby, shows why, and starts anew.
    SCRIPT void LoadThenFail(ConnectionErrorType type, const std::string& extraText);
    SCRIPT void ChangeLoadingScreenText(const std::string& text);

private:
    Routine Load(float time);
    Routine LetRead(ConnectionErrorType type);
    Routine LoadFail(ConnectionErrorType type, std::string extraText, float time);

    float sinceStopped = 0;
    bool mIsPlayingDisconnect = false;
};

}  // namespace brawl
