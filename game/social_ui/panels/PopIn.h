#pragma once
#include "game/Engine.h"
#include "game/lobby/models/ChatMessageData.h"

namespace brawl::engine {
class Animator;
class Text;
}  // namespace brawl::engine

namespace brawl {

/// A hint that appears above the game for some seconds. Its animator has the states "popin" and "popout".
class SCRIPT PopIn : public Component {
public:
    using Line = std::shared_ptr<ChatMessageData>;

    virtual void SetMsgData(const Line& data);
    /// Removes the message, so that the hint can be used again. "automatic": also notifies the listeners of
    /// ActionReset.
    void ResetPanel(bool automatic);

    void Created() override;
    void Update() override;

    CallbackList<> ActionReset;  ///< called when the hint has disappeared by itself

protected:
    explicit PopIn(float seconds) : DISAPPEAR_TIME(seconds) {}
    virtual void ShowTime(float share);  ///< shows how much time has passed, from 0 to 1

    Line MsgData;

private:
    const float DISAPPEAR_TIME;
    Ref<engine::Animator> MsgAnimator;
    float timeCounter = 0;
    bool isLeaving = false;
};

/// Shows a message that was sent to the player, or that a friend has come online.
class SCRIPT TalkMessagePanel : public PopIn {
public:
    TalkMessagePanel();
    void Created() override;
    void SetMsgData(const Line& data) override;

private:
    Ref<engine::Text> MsgText;
    Ref<engine::Image> PlayerIcon;
};

/// Shows an invitation to a team. Its buttons only react to the pointer, so that players don't accept by accident while
/// they control their fighter.
class SCRIPT InviteMessagePanel : public PopIn {
public:
    InviteMessagePanel();
    void Created() override;
    void SetMsgData(const Line& data) override;

protected:
    void ShowTime(float share) override;

private:
    void OnClickAgreeBtn();
    void OnClickIgnoreBtn();

    Ref<engine::Image> ProgressImage, PlayerIcon;
    Ref<engine::Text> InviteText;
};

}  // namespace brawl
