#pragma once
#include <memory>

#include "game/lobby/models/ChatMessageData.h"
#include "game/social_ui/list/UmboLoopScrollView.h"

namespace brawl::engine {
class Text;
}

namespace brawl {

/// A line of a talk with who wrote it. Its data is a ChatMessageData.
class SCRIPT MessageRow : public UmboLoopScrollViewItem {
public:
    void Created() override;
    void SetData(const std::any& data) override;
    void Refresh() override;

protected:
    void Listen(const char* path, const char* key, std::function<void()> clicked);
    /// Tells the other user that the offer was accepted, once that has worked.
    void Answer(int key) const;
    /// Pales the buttons of an offer that can't be accepted any more.
    void ShowOpen(bool isOpen);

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

/// An invitation into a team.
class SCRIPT MessageScrollViewInviteItem : public MessageRow {
public:
    void Created() override;
    void Update() override;
    void Refresh() override;

private:
    void OnClickJoin();
    void OnClickIgnore();
};

/// Somebody asks to be let into the own team.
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
