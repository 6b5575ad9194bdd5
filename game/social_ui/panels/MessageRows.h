#pragma once
#include <memory>

#include "game/lobby/models/ChatMessageData.h"
#include "game/social_ui/list/UmboLoopScrollView.h"

namespace brawl::engine {
class Text;
}

namespace brawl {

/// Base class of the rows in a conversation. Shows who sent the message. The data of a row is a ChatMessageData.
class SCRIPT MessageRow : public UmboLoopScrollViewItem {
public:
    void Created() override;
    void SetData(const std::any& data) override;
    void Refresh() override;

protected:
    void AddLoggedClickListener(const char* path, const char* listenerName, std::function<void()> onClick);
    /// Sends a message to the other user that the player has accepted. Waits until the lobby has confirmed this.
    void ScheduleAcceptanceMessage(int textKey) const;
    /// Makes the buttons pale if the invitation or request has expired.
    void UpdateButtonOpacity(bool isOfferValid);

    std::shared_ptr<ChatMessageData> msg_data_;

private:
    Ref<engine::Text> playerNameText;
    Ref<engine::Image> headImg;
};

class SCRIPT MessageScrollViewItem : public MessageRow {
public:
    void Created() override;
    void Refresh() override;

private:
    Ref<engine::Text> contentText;
    Ref<SceneObject> acceptObject;
    float opacity = 1;
};

/// A row with an invitation to a team.
class SCRIPT MessageScrollViewInviteItem : public MessageRow {
public:
    void Created() override;
    void Update() override;
    void Refresh() override;

private:
    void OnClickJoin();
    void OnClickIgnore();
};

/// A row with a request of another user to join the player's team.
class SCRIPT MessageScrollViewAskJoinItem : public MessageRow {
public:
    void Created() override;
    void Update() override;
    void Refresh() override;

private:
    void OnClickAcceptJoin();
    void OnClickRefuseJoin();
};

}  // namespace brawl
