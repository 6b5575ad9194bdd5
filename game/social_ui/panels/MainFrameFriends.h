#pragma once
#include <memory>

#include "game/social_ui/list/UmboLoopScrollData.h"
#include "game/social_ui/list/UserScrollItems.h"

namespace brawl {

class PlayerRelation;
class UmboLoopScrollRect;

/// Provides the rows for the list of followed users or fans. Requests the next page when the player scrolls near the
/// end of the list.
class LoopScrollFriendData : public UmboLoopScrollData {
public:
    LoopScrollFriendData();
    void SetPageType(FriendPageType type);
    FriendPageType get_pageType() const;
    int32_t GetPageFriendCount() const;
    std::shared_ptr<PlayerRelation> GetData(int32_t idx) const;
    void ProvideData(const Ref<SceneObject>& cell, int32_t idx) override;
    void UpdateItemChange(int32_t itemTypeStart, int32_t itemTypeEnd) override;

    /// Requests the next page, or the first one again if "fromStart" is true.
    void RequestUserPage(bool fromStart) const;

private:
    void OnClickItem(const std::string& player_id);

    FriendPageType pageType = FriendPageType::Follow;
    bool isPageEndChange = false, isPageStartChange = false;  // whether reaching the end or the start requests a page
};

/// Shows the users whom the player follows, and the fans of the player.
class SCRIPT MainFrameFriends : public Component {
public:
    void Created() override;
    void Destroyed() override;

    void SwitchDataSource(FriendPageType ds_type);
    /// Scrolls to the top of the list. Also requests the list again, unless this was done less than three seconds ago.
    void RefreshView();
    /// Updates all rows. Called when the lobby has answered a request about a team, for example an invitation.
    void RefreshShow();
    /// Shows the number of users in each list.
    void UpdateMyProfile();

    CallbackList<> setGetFriendFrame;  ///< called when the player wants to search for friends

private:
    void UpdateScrollView();
    void UpdateEmptyListHint();

    Ref<engine::Text> FollowingText1, FollowingText2, FansText1, FansText2;
    Ref<SceneObject> m_frameEmptyObject;
    std::shared_ptr<LoopScrollFriendData> m_loopScrolData;
    Ref<UmboLoopScrollRect> m_loopScrollRect;
    double lastFollowRefreshTime = 0, lastFanRefreshTime = 0;  // real seconds
};

}  // namespace brawl
