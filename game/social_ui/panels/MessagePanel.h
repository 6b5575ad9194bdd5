#pragma once
#include <memory>
#include <string>
#include <unordered_map>

#include "game/lobby/models/ChatMessageData.h"
#include "game/social_ui/core/UmboUIPanel.h"

namespace brawl::engine {
class Button;
class InputField;
class Rectangle;
class ScrollView;
}  // namespace brawl::engine

namespace brawl {

class Conversation;
class MessageRow;
class UmboUserProfile;

/// Shows the conversation with one other user. It is opened with the account id of this user.
class SCRIPT MessagePanel : public UmboUIPanel {
public:
    void Created() override;
    void Start() override;
    void Destroyed() override;

    void SetPlayerID(const std::string& id, bool is_update);
    /// Opens the game that the other user is playing.
    SCRIPT void OnClickPlayGame();

protected:
    void OnPanelUpdate() override;
    void OnOpen() override;
    void OnClose() override;
    void OnClickCloseBtn() override;

private:
    using ChatMessage = std::shared_ptr<ChatMessageData>;

    void FullUpdate();
    void ShowProfile();
    void UpdateProfileAndNames();
    void ResetScrollView();
    void AddOlderRows();
    void AddMessageItem(const ChatMessage& message);
    void SortRowByTime(const ChatMessage& message);
    void OnNewMessage(const ChatMessage& message);
    void UpdateOperateState();
    void FindOrRequestProfile();
    /// Scrolls to the last message after the layout was updated.
    void ScrollToEnd();
    Routine ResetContentSizeDelta();
    bool IsContentTallerThanView() const;

    void OnSendBtnClicked();
    void OnOperateBtnClicked();
    void OnClickNewTips();
    void OnMsgScrollRectChange();
    void OnClickMore();
    void OnCloseMore();
    void OnClickMoreHome();
    void OnClickMoreUnstar();
    void ShowTip(int textKey);

    std::string player_id;
    std::shared_ptr<UmboUserProfile> profile;  // profile of the other user; null until the lobby has sent it
    std::shared_ptr<Conversation> conversation_;
    std::vector<Ref<MessageRow>> rows;
    std::unordered_map<ChatMessageData*, Ref<MessageRow>> rowOfMessage;
    Routine scrollRoutine;
    int m_newMessageCount = 0;  // messages that have arrived while the player reads older ones

    Ref<engine::Text> playerNameText, newMsgTipsText;
    Ref<engine::InputField> chatInput;
    Ref<SceneObject> inviteMessageTemplate, enquireMessageTemplate, otherMessageTemplate, myMessageTemplate;
    Ref<engine::ScrollView> msgScrollRect;
    Ref<engine::Rectangle> content;
    Ref<SceneObject> enterGame, operateButton, followObj, newMsgTips, m_moreObject, m_moreUnstar;
    Ref<engine::Image> nationFlagImage, genderImage;
};

}  // namespace brawl
