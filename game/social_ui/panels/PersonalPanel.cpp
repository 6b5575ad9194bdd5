/*
 * Runs a panel with four frames, of which SwitchFrame shows one at a time: the profile, the
 * settings and two pickers. Created must run first, because it finds the frames and attaches the
 * components that the other methods use. OnPanelUpdate then takes the profile and the starting
 * frame from the arguments of the opening and passes the profile to the info frame and the game
 * list. The settings and the pickers get a reference to this panel, through which the pickers
 * return to the settings.
 */
#include "game/social_ui/panels/PersonalPanel.h"

#include "game/lobby/core/UmboManager.h"
#include "game/lobby/models/UmboUserProfile.h"
#include "game/social_ui/core/FindChild.h"
#include "game/social_ui/core/UmboUIManager.h"
#include "game/social_ui/panels/PersonalFrameInfo.h"
#include "game/social_ui/panels/PersonalFrameSettings.h"
#include "game/social_ui/panels/PersonalPickers.h"

namespace brawl {

using enum PersonalPanelFrameType;

void PersonalPanel::Created() {
    Ref<SceneObject> tween = FindChild<SceneObject>(get_object(), "tween");
    // The order must match PersonalPanelFrameType, because SwitchFrame uses the enum value as the
    // index. For example, FrameTypeSettingsNation is 2 and therefore shows "setting_nation".
    const char* names[] = {"info", "setting", "setting_nation", "setting_profile_photo"};
    for (int i = 0; i < 4; ++i) frames[i] = FindChild<SceneObject>(tween, names[i]);
    FindChild<SceneObject>(tween, "gameinfo")->SetActive(false);
    AddClickListener(*this, "tween/bg_close", "OnClickBGClose", [this] { OnClickBGClose(); });

    info = frames[0]->AddComponent<PersonalFrameInfo>();
    info->SetParentPanel(this);
    gameList = FindChild<SceneObject>(frames[0], "gamelist")->AddComponent<PersonalGameList>();
    frames[1]->AddComponent<PersonalFrameSettings>()->SetParentPanel(this);
    frames[2]->AddComponent<PersonalFrameSettingsNation>()->SetParentPanel(this);
    frames[3]->AddComponent<PersonalFrameSettingsPhoto>()->SetParentPanel(this);
}

void PersonalPanel::Start() { CheckNotchScreen(88); }

void PersonalPanel::OnPanelUpdate() {
    using Profile = std::shared_ptr<UmboUserProfile>;
    Profile profile;
    int frame = 0;
    // This form of any_cast returns null unless the stored type matches exactly, so at most one of
    // the two casts succeeds. With any other argument, the profile stays empty and the frame stays
    // 0. A pair of an empty profile and 1 opens the settings with the player's own profile.
    if (const auto* shown = std::any_cast<Profile>(&GetOpenArguments())) profile = *shown;
    if (const auto* both = std::any_cast<std::pair<Profile, int>>(&GetOpenArguments()))
        std::tie(profile, frame) = *both;
    if (!profile) profile = UmboManager::get_Instance()->GetMyProfile();
    info->SetProfile(profile);
    gameList->SetUserData(profile->GetGameList());
    SwitchFrame(static_cast<PersonalPanelFrameType>(frame));
}

void PersonalPanel::OnOpen() { OpenBesideMainPanel(); }

void PersonalPanel::OnClose() { CloseWithAnimation(UmboUIManager::get_Instance()->HasMainPanel() ? "out" : "close"); }

Ref<SceneObject> PersonalPanel::FrameSetting() const { return frames[1]; }
void PersonalPanel::OnClickBGClose() { Close(); }

/// Returns from the settings to the profile. If the profile is already shown, closes the panel.
void PersonalPanel::OnClickCloseBtn() {
    if (frames[0]->get_activeSelf())
        Close();
    else
        SwitchFrame(FrameTypeInfo);
}

void PersonalPanel::SwitchFrame(PersonalPanelFrameType frame_type) {
    // A number outside 0 to 3 matches no index and hides all four frames.
    for (int i = 0; i < 4; ++i) frames[i]->SetActive(i == static_cast<int>(frame_type));
}

}  // namespace brawl
