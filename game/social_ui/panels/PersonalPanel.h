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

/// A user's page. It is opened with a profile, or with a profile and the number of a frame; without one it shows the
/// own user.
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

    Ref<SceneObject> frames[4];  // by type
    Ref<PersonalFrameInfo> info;
    Ref<PersonalGameList> gameList;
};

}  // namespace brawl
