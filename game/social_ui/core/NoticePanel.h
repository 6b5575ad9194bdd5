#pragma once
#include "game/social_ui/core/UmboUIPanel.h"
#include "game/social_ui/core/UmboUIPanelData.h"

namespace brawl {

/// Shows a message that the player has to confirm. It is opened with a NoticeData. If it is already open, the second
/// message isn't shown.
class SCRIPT NoticePanel : public UmboUIPanel {
public:
    void Start() override;

private:
    /// Closes the panel, then runs the action. In this order, the action can open the next notice.
    void CloseAndRun(const std::function<void()>& action);

    NoticeData Data;
};

/// Asks the player a question with the answers yes and no. It is opened with a GameNoticeData.
class SCRIPT GameNoticePanel : public UmboUIPanel {
public:
    void Start() override;

protected:
    void OnOpen() override;
    void OnClose() override;

private:
    void CloseAndRun(const std::function<void()>& action);

    GameNoticeData Data;
};

}  // namespace brawl
