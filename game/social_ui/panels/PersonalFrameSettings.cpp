/*
 * Lets the player edit the own profile: name, intro, gender, portrait, nation and the notification
 * settings. Created connects the input fields and toggles to handlers that check the input and
 * pass it to the lobby. In the other direction, UpdateMyProfile copies the stored profile into the
 * controls, at the start, whenever the frame is enabled and after each reported profile change. It
 * does so without triggering the toggle listeners, as the two directions would otherwise feed each
 * other. Portrait and nation are chosen in other frames, which the parent panel opens.
 */
#include "game/social_ui/panels/PersonalFrameSettings.h"

#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Toggle.h"
#include "engine/types/SanitizeText.h"
#include "engine/types/Unicode.h"
#include "game/lobby/models/UmboChat.h"
#include "game/lobby/models/UmboSettings.h"
#include "game/lobby/models/UmboUser.h"
#include "game/social_ui/core/FindChild.h"
#include "game/social_ui/core/Lobby.h"
#include "game/social_ui/core/PanelText.h"
#include "game/social_ui/core/UmboTool.h"
#include "game/social_ui/core/UmboUIManager.h"
#include "game/social_ui/panels/PersonalPanel.h"

namespace brawl {

using engine::Button;
using engine::InputField;
using engine::Toggle;

// Limit for the result of GetCharLength, not for the number of bytes. A name with a length of
// exactly 16 is still accepted.
static const int kMaxNameLength = 16;

void PersonalFrameSettings::Created() {
    Ref<SceneObject> settings = FindChild<SceneObject>(get_object(), "setting_panel/Scroll View/Viewport/Content");
    Ref<SceneObject> info = FindChild<SceneObject>(settings, "info_panel");
    PlayerHeadIcon = FindChild<engine::Image>(info, "head_bg/btn_change");
    NationFlag = FindChild<engine::Image>(info, "nation/btn_nation/flagmask/flag");
    EditNameInput = FindChild<InputField>(info, "nickname/InputField");
    EditIntroInput = FindChild<InputField>(info, "intro/InputField");
    FindChild<SceneObject>(info, "nickname/nickname")->SetActive(false);  // the input field shows this text
    FindChild<SceneObject>(info, "intro/introduce_content")->SetActive(false);
    // The key under which a toggle is stored is also the key that is sent to the lobby when the
    // toggle changes. A new setting therefore needs only an entry here, and the loops below and in
    // UpdateMyProfile include it.
    ConfigToggle[SettingKey::ReceiveOnlineNotify] = FindChild<Toggle>(settings, "settinggroup/row1/set_panel1/Toggle");
    ConfigToggle[SettingKey::ReceiveOtherInvite] = FindChild<Toggle>(settings, "settinggroup/row1/set_panel2/Toggle");
    ConfigToggle[SettingKey::ReceiveChatMessage] = FindChild<Toggle>(settings, "settinggroup/row2/set_panel3/Toggle");
    ConfigToggle[SettingKey::ReceiveStrangerMessage] =
        FindChild<Toggle>(settings, "settinggroup/row2/set_panel4/Toggle");
    GenderToggle[Gender::Male] = FindChild<Toggle>(info, "gender/Toggle_gender1");
    GenderToggle[Gender::Female] = FindChild<Toggle>(info, "gender/Toggle_gender2");
    GenderToggle[Gender::Secret] = FindChild<Toggle>(info, "gender/Toggle_gender3");

    // Saving starts when editing ends, not with each typed character, so the checks see the
    // complete text.
    EditNameInput->onEndEdit.Add({this, "SaveName", [this](const std::string&) { SaveName(); }});
    EditIntroInput->onEndEdit.Add({this, "SaveIntro", [this](const std::string&) { SaveIntro(); }});
    PlayerHeadIcon->GetComponent<Button>()->onClick.AddListener(
        {this, "OnClickHeadIcon", [this] { OnClickHeadIcon(); }});
    FindChild<Button>(info, "nation/btn_nation")->onClick.AddListener({this, "OnClickNation", [this] {
                                                                           OnClickNation();
                                                                       }});
    // The key is copied into the lambda by an explicit capture. C++17 doesn't allow capturing a
    // structured binding directly, and a reference wouldn't be bound to the lifetime of the
    // listener.
    for (const auto& [key, toggle] : ConfigToggle)
        toggle->AddListener({this, "OnChangeSetting", [this, key = key](bool isOn) { OnChangeSetting(key, isOn); }});
    for (const auto& [gender, toggle] : GenderToggle)
        toggle->AddListener(
            {this, "OnChangeGender", [this, gender = gender](bool isOn) { OnChangeGender(gender, isOn); }});
    // Registered with this component as the key, which Destroyed uses to remove the callback
    // before the captured pointer becomes invalid.
    Lobby()->get_UmboUser()->ActionProfileUpdate.Add([this] { UpdateMyProfile(); }, this);
}

void PersonalFrameSettings::Start() {
    // A default flag for the time in which there is no profile yet. If there is one, the next call
    // replaces it immediately.
    SetNationFlag("btn_nation_none");
    UpdateMyProfile();
}

/// Shows the stored values. Discards text that was typed but not confirmed the last time.
void PersonalFrameSettings::Enabled() { UpdateMyProfile(); }

void PersonalFrameSettings::Destroyed() {
    // Skips the removal if the lobby has already released the user model.
    if (std::shared_ptr<UmboUser> user = Lobby()->get_UmboUser()) user->ActionProfileUpdate.Remove(this);
}

void PersonalFrameSettings::SetParentPanel(const Ref<PersonalPanel>& panel) { parent = panel; }

/// Shows the values of the profile. Doesn't trigger the listeners of the toggles, and doesn't change a field in which
/// the player is typing.
void PersonalFrameSettings::UpdateMyProfile() {
    std::shared_ptr<UmboUserProfile> profile = Lobby()->GetMyProfile();
    // Without a profile the controls keep their state. This check also covers StartEditName and
    // StartEditIntro, which use the profile without checking it.
    if (!profile) return;
    if (!EditNameInput->get_isFocused()) StartEditName();
    if (!EditIntroInput->get_isFocused()) StartEditIntro();
    SetNationFlag(profile->nation);
    UmboTool::ShowPortrait(PlayerHeadIcon, profile->icon);
    // The stored value is the opposite of what the toggle shows: true means that the player does
    // not want these messages. A stored true therefore switches the toggle off. OnChangeSetting
    // inverts the value in the same way, so both places must change together.
    for (const auto& [key, toggle] : ConfigToggle) toggle->SetIsOnWithoutNotify(!profile->GetConfigValue(key));
    // Switches on the toggle whose key equals the stored gender and all others off. With a value
    // that matches none of the keys, no toggle is on.
    for (const auto& [gender, toggle] : GenderToggle) toggle->SetIsOnWithoutNotify(gender == profile->gender);
}

// Needs a loaded profile. Besides the refresh, SaveName uses this to put the stored name back
// after a rejected one.
void PersonalFrameSettings::StartEditName() { EditNameInput->set_text(Lobby()->GetMyProfile()->name); }
void PersonalFrameSettings::StartEditIntro() { EditIntroInput->set_text(Lobby()->GetMyProfile()->intro); }
void PersonalFrameSettings::SetNationFlag(const std::string& flag) { UmboTool::ShowNation(NationFlag, flag); }
void PersonalFrameSettings::OnClickHeadIcon() { parent->SwitchFrame(PersonalPanelFrameType::FrameTypeSettingsPhoto); }
void PersonalFrameSettings::OnClickNation() { parent->SwitchFrame(PersonalPanelFrameType::FrameTypeSettingsNation); }

// Returns the name without the characters in the given set. ReadUtf8Character moves index past the
// character it reads, so begin and index enclose its bytes, and a character is copied or dropped
// as a whole. For "a·b" index goes from 0 to 1, 3 and 4, and the two bytes of the dot are left
// out, which gives "ab".
static std::string RemoveCharacters(std::u32string_view removed, const std::string& name) {
    std::string cleaned;
    for (size_t index = 0; index < name.size();) {
        size_t begin = index;
        if (removed.find(engine::ReadUtf8Character(name, index)) == removed.npos)
            cleaned.append(name, begin, index - begin);
    }
    return cleaned;
}

/// Characters that are removed from names: ASCII punctuation except the apostrophe and braces, and some others.
static constexpr std::u32string_view kPunctuation = U"!\"#$%&()*+,-./:;<=>?@[\\]^_`|~·×—―‘’“”•…、。《》！，：；？￥";

/// Checks the name in the input field and saves it. A name that is empty or too long stays in the field, so that the
/// player can correct it.
void PersonalFrameSettings::SaveName() {
    std::shared_ptr<UmboUserProfile> profile = Lobby()->GetMyProfile();
    // Editing also ends when the player only clicked into the field and left it. Nothing is sent
    // or announced if the text is unchanged.
    if (!profile || profile->name == EditNameInput->get_text()) return;
    // Punctuation goes first, because removing it can expose new outer spaces: "- Bob" becomes "
    // Bob" and only then "Bob".
    std::string cleaned = UmboTool::RemoveOuterSpaces(RemoveCharacters(kPunctuation, EditNameInput->get_text()));
    // Puts the cleaned text into the field before the checks, so that the player sees what a
    // following notice is about.
    EditNameInput->set_text(cleaned);
    // The lobby refuses a profile whose name has no visible characters. It would then also refuse all later changes of
    // the profile, because they contain the name, too.
    if (SanitizeText(cleaned, cleaned.size()).empty()) return ShowNotice(PanelText::NameIsEmpty);
    // The length is measured after the review, since the reviewed name is the one that gets sent.
    std::string name = UmboTool::ReviewNickName(cleaned);
    if (UmboTool::GetCharLength(name) > kMaxNameLength) return ShowNotice(PanelText::NameIsTooLong);
    // The three asterisks can only come from the review here, as the asterisk is among the
    // characters removed above.
    if (name == "***") return StartEditName();  // rejected; the player has already seen a message
    Lobby()->RpcChangeName(name);
    ShowSavedChanges();
}

void PersonalFrameSettings::SaveIntro() {
    std::shared_ptr<UmboUserProfile> profile = Lobby()->GetMyProfile();
    // Keeps the typed text, because it is compared again after the review. An empty intro is not
    // refused here, unlike an empty name.
    const std::string typed = EditIntroInput->get_text();
    if (!profile || profile->intro == typed) return;
    std::string intro = UmboTool::ReviewWords(typed);
    // The text was rejected, so show the old one again.
    if (intro == "***" && intro != typed) return EditIntroInput->set_text(profile->intro);
    Lobby()->RpcChangeIntro(intro);
    ShowSavedChanges();
}

// Called after the change was passed to the lobby. Name and intro share it, while toggles change
// without a message.
void PersonalFrameSettings::ShowSavedChanges() {
    Lobby()->get_UmboUser()->UpdateProfileAction();
    Lobby()->get_UmboChat()->ShowTips(UmboUIManager::GetTextFormatByKey(PanelText::Saved));
}

void PersonalFrameSettings::ShowNotice(int textKey) {
    UmboUIManager::get_Instance()->ShowNotice(UmboUIManager::GetTextFormatByKey(textKey), NoticeType::OnlyOK, nullptr,
                                              nullptr, "", "");
}

// The toggle says what the player wants to receive, but the lobby stores what is blocked.
// Switching a toggle on therefore sends false.
void PersonalFrameSettings::OnChangeSetting(const std::string& key, bool receives) {
    UmboLogger::LogDebug(std::string("Setting Change ") + (receives ? "True " : "False ") + key);
    Lobby()->RpcChangeSetting(key, !receives);
}

void PersonalFrameSettings::OnChangeGender(const std::string& gender, bool isOn) {
    // When the choice moves from one gender to another, the toggle that goes off reports a change,
    // too. Only the one that goes on carries the new value, so the other is ignored.
    if (!isOn) return;
    UmboLogger::LogDebug("Select Gender: " + gender);
    Lobby()->RpcChangeGender(gender);
}

}  // namespace brawl
