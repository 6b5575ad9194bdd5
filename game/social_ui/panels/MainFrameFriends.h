#pragma once
#include <memory>

#include "game/social_ui/list/UmboLoopScrollData.h"
#include "game/social_ui/list/UserScrollItems.h"

namespace brawl {

class PlayerRelation;
class UmboLoopScrollRect;

/// The rows of those followed or of the fans. Asks for the next page as the list's end comes near.
class LoopScrollFriendData : public UmboLoopScrollData {
public:
    LoopScrollFriendData();
    void SetPageType(FriendPageType type);
    FriendPageType get_pageType() const;
    int32_t GetPageFriendCount() const;
    std::shared_ptr<PlayerRelation> GetData(int32_t idx) const;
    void ProvideData(const Ref<SceneObject>& cell, int32_t idx) override;
    void UpdateItemChange(int32_t itemTypeStart, int32_t itemTypeEnd) override;

    /// The first page again, or the next one.
    void AskForPage(bool reset) const;

private:
    void OnClickItem(const std::string& player_id);

    FriendPageType pageType = FriendPageType::Follow;
    bool isPageEndChange = false, isPageStartChange = false;  // what may ask for a page
};

/// Whom the own user follows, or who follows the own user.
class SCRIPT MainFrameFriends : public Component {
public:
    void Created() override;
    void Destroyed() override;

    void SwitchDataSource(FriendPageType ds_type);
    /// Shows the page from its top, and asks for it again unless that was just done.
    void RefreshView();
    void RefreshShow();  ///< an invitation or a request was answered
    /// How many people each page has.
    void UpdateMyProfile();

    CallbackList<> setGetFriendFrame;  ///< the player wants to find people

private:
    void UpdateScrollView();
    void ShowHint();

    Ref<engine::Text> FollowingText1, FollowingText2, FansText1, FansText2;
    Ref<SceneObject> m_frameEmptyObject;
    std::shared_ptr<LoopScrollFriendData> m_loopScrolData;
    Ref<UmboLoopScrollRect> m_loopScrollRect;
    float lastFollowRefreshTime = 0, lastFanRefreshTime = 0;  // real seconds
};

}  // namespace brawl
