#pragma once
#include "game/Engine.h"
#include "game/lobby/models/ChatMessageData.h"

namespace brawl::engine {
class Animator;
class Text;
}  // namespace brawl::engine

namespace brawl {

/// Something that slides in over the game for some seconds. Its animation has the states "popin" and "popout".
class SCRIPT PopIn : public Component {
public:
    using Line = std::shared_ptr<ChatMessageData>;

    virtual void SetMsgData(const Line& data);
    /// Makes it free again; `automatic`: it does so itself and tells.
    void ResetPanel(bool automatic);

    void Created() override;
    void Update() override;

    CallbackList<> ActionReset;  ///< it has finished

protected:
    explicit PopIn(float seconds) : DISAPPEAR_TIME(seconds) {}
    virtual void ShowTime(float share);  ///< the share that has passed

    Line MsgData;

private:
    const float DISAPPEAR_TIME;
    Ref<engine::Animator> MsgAnimator;
    float timeCounter = 0;
    bool isLeaving = false;
};

/// A line that somebody wrote to the player, or that somebody came online.
class SCRIPT TalkMessagePanel : public PopIn {
public:
    TalkMessagePanel();
    void Created() override;
    void SetMsgData(const Line& data) override;

private:
    Ref<engine::Text> MsgText;
    Ref<engine::Image> PlayerIcon;
};

/// Somebody invites the player into a team. Only pointers reach its buttons: whoever runs and jumps agrees to nothing.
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
