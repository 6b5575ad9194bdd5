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

/// Describes a panel that can be opened by its name.
struct UmboUIPanelData {
    enum class DestroyType { Immediate = 1, Never = 2 };  ///< whether closing the panel destroys it or only hides it

    std::string PanelName;
    std::string PanelPath;  ///< path of the template
    int32_t PanelLayer;
    DestroyType PanelDestroyType;
    const engine::Type* ClassType;
};

class UmboUIPanelConfig {
public:
    /// Returns all panels, in the order in which `UmboUIManager::CloseOtherPanel` closes them.
    static const std::vector<UmboUIPanelData>& get_DictPanelConfig();
    /// Returns the panel with this name. If the name is unknown, logs an error and returns null.
    static const UmboUIPanelData* GetPanelData(const std::string& key);
};

enum class NoticeType : int32_t { OnlyOK = 1, OKandCancel = 2 };

/// The contents of a NoticePanel.
struct NoticeData {
    std::string TextConent;
    NoticeType Type = NoticeType::OnlyOK;
    std::function<void()> ActionClickOK, ActionClickCancel;
    std::string BtnOKText = "OK", BtnCancelText = "Cancel";
};

/// The contents of a GameNoticePanel.
struct GameNoticeData {
    std::string TextConent;
    std::function<void()> ActionClickOK, ActionClickCancel;
};

}  // namespace brawl
