#pragma once
#include "game/Engine.h"
#include "game/lobby/models/ChatMessageData.h"

namespace brawl::engine {
class Animator;
class Text;
}  // namespace brawl::engine

namespace brawl {

/// A hint that appears above the game for some seconds. Its animator has the states "popin" and "popout".
class SCRIPT TimedHint : public Component {
public:
    using ChatMessage = std::shared_ptr<ChatMessageData>;

    virtual void SetMsgData(const ChatMessage& data);
    /// Clears the hint, so that it can show another message. "notifyListeners" says whether to call the listeners of
    /// ActionReset.
    void ResetPanel(bool notifyListeners);

    void Created() override;
    void Update() override;

    CallbackList<> ActionReset;  ///< called when the hint has disappeared after some seconds or a click

protected:
    explicit TimedHint(float seconds) : DISAPPEAR_TIME(seconds) {}
    virtual void ShowElapsedTime(float fraction);  ///< shows how much time has passed, from 0 to 1

    ChatMessage MsgData;

private:
    const float DISAPPEAR_TIME;
    Ref<engine::Animator> MsgAnimator;
    float timeCounter = 0;
    bool isLeaving = false;
};

/// Shows a message that was sent to the player, or that a friend has come online.
class SCRIPT TalkMessagePanel : public TimedHint {
public:
    TalkMessagePanel();
    void Created() override;
    void SetMsgData(const ChatMessage& data) override;

private:
    Ref<engine::Text> MsgText;
    Ref<engine::Image> PlayerIcon;
};

/// Shows an invitation to a team. Its buttons only react to the pointer, so that players don't accept by accident while
/// they control their fighter.
class SCRIPT InviteMessagePanel : public TimedHint {
public:
    static CallbackList<> ActionIgnoreInvite;  ///< called when the player refuses an invitation

    InviteMessagePanel();
    void Created() override;
    void SetMsgData(const ChatMessage& data) override;

protected:
    void ShowElapsedTime(float fraction) override;

private:
    void OnClickAgreeBtn();
    void OnClickIgnoreBtn();

    Ref<engine::Image> ProgressImage, PlayerIcon;
    Ref<engine::Text> InviteText;
};

}  // namespace brawl
