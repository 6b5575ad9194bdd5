#pragma once
#include <memory>

#include "game/social_ui/core/UmboUIPanel.h"

namespace brawl {

class PersonalFrameInfo;
class PersonalGameList;
class UmboUserProfile;

enum class PersonalPanelFrameType : int32_t {
    FrameTypeInfo,
    FrameTypeSettings,
    FrameTypeSettingsNation,
    FrameTypeSettingsPhoto,
};

/// Shows the profile of a user. It is opened with a profile, or with a pair of a profile and the number of a frame.
/// Without an argument it shows the player's own profile.
class SCRIPT PersonalPanel : public UmboUIPanel {
public:
    void Created() override;
    void Start() override;

    void SwitchFrame(PersonalPanelFrameType frame_type);
    Ref<SceneObject> FrameSetting() const;

protected:
    void OnPanelUpdate() override;
    void OnOpen() override;
    void OnClose() override;
    void OnClickCloseBtn() override;

private:
    void OnClickBGClose();

    Ref<SceneObject> frames[4];  // by PersonalPanelFrameType
    Ref<PersonalFrameInfo> info;
    Ref<PersonalGameList> gameList;
};

}  // namespace brawl
