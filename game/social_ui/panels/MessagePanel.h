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

/// The talk with one other user, whose account id it is opened with.
class SCRIPT MessagePanel : public UmboUIPanel {
public:
    void Created() override;
    void Start() override;
    void Destroyed() override;

    void SetPlayerID(const std::string& id, bool is_update);
    /// To what the other one plays.
    SCRIPT void OnClickPlayGame();

protected:
    void OnPanelUpdate() override;
    void OnOpen() override;
    void OnClose() override;

private:
    using Line = std::shared_ptr<ChatMessageData>;

    void FullUpdate();
    void ShowProfile();
    void ShowPeople();
    void ResetScrollView();
    void ShowEarlier();
    void AddMessageItem(const Line& line);
    void PutInPlace(const Line& line);
    void OnNewMessage(const Line& line);
    void UpdateOperateState();
    void AskForProfile();
    /// Once the layout has found room for the new lines.
    void GoToEnd();
    Routine ResetContentSizeDelta();
    bool IsTallerThanView() const;

    void OnSendBtnClicked();
    void OnOperateBtnClicked();
    void OnClickNewTips();
    void OnMsgScrollRectChange();
    void OnClickMore();
    void OnCloseMore();
    void OnClickMoreHome();
    void OnClickMoreUnstar();
    void ShowTip(int key);

    std::string player_id;
    std::shared_ptr<UmboUserProfile> profile;  // of the other user; none while the lobby is still asked
    std::shared_ptr<Conversation> conversation_;
    std::vector<Ref<MessageRow>> rows;
    std::unordered_map<ChatMessageData*, Ref<MessageRow>> rowOfLine;
    Routine goingToEnd;
    int m_newMessageCount = 0;  // while the player reads further up

    Ref<engine::Text> playerNameText, newMsgTipsText;
    Ref<engine::InputField> chatInput;
    Ref<SceneObject> inviteMessageTemplate, enquireMessageTemplate, otherMessageTemplate, myMessageTemplate;
    Ref<engine::ScrollView> msgScrollRect;
    Ref<engine::Rectangle> content;
    Ref<SceneObject> enterGame, operateButton, followObj, newMsgTips, m_moreObject, m_moreUnstar;
    Ref<engine::Image> nationFlagImage, genderImage;
};

}  // namespace brawl
