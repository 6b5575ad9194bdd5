#pragma once
#include "game/social_ui/core/UmboUIPanel.h"
#include "game/social_ui/core/UmboUIPanelData.h"

namespace brawl {

/// Tells the player something that has to be confirmed. Its argument is a NoticeData; a second one that comes while it
/// is open is not shown.
class SCRIPT NoticePanel : public UmboUIPanel {
public:
    void Start() override;

private:
    /// The panel closes first, so that the action may open the next notice.
    void Answer(const std::function<void()>& action);

    NoticeData Data;
};

/// Asks the player before something is done. Its argument is a GameNoticeData.
class SCRIPT GameNoticePanel : public UmboUIPanel {
public:
    void Start() override;

protected:
    void OnOpen() override;
    void OnClose() override;

private:
    void Answer(const std::function<void()>& action);

    GameNoticeData Data;
};

}  // namespace brawl
