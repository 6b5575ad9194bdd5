#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace brawl::engine {
struct Type;
}

namespace brawl {

/// A panel that can be opened by its name.
struct UmboUIPanelData {
    enum class DestroyType { Immediate = 1, Never = 2 };  ///< whether closing destroys or only hides it

    std::string PanelName;
    std::string PanelPath;  ///< of its template
    int32_t PanelLayer;
    DestroyType PanelDestroyType;
    const engine::Type* ClassType;
};

class UmboUIPanelConfig {
public:
    /// All panels, in the order in which they are closed together.
    static const std::vector<UmboUIPanelData>& get_DictPanelConfig();
    /// None, with a line in the log, for a name that isn't listed.
    static const UmboUIPanelData* GetPanelData(const std::string& key);
};

enum class NoticeType : int32_t { OnlyOK = 1, OKandCancel = 2 };

/// What a notice shows.
struct NoticeData {
    std::string TextConent;
    NoticeType Type = NoticeType::OnlyOK;
    std::function<void()> ActionClickOK, ActionClickCancel;
    std::string BtnOKText = "OK", BtnCancelText = "Cancel";
};

/// What a question to the player shows.
struct GameNoticeData {
    std::string TextConent;
    std::function<void()> ActionClickOK, ActionClickCancel;
};

}  // namespace brawl
