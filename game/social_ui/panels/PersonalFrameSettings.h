#pragma once
#include <map>
#include <memory>
#include <string>

#include "game/Engine.h"

namespace brawl::engine {
class InputField;
class Toggle;
}  // namespace brawl::engine

namespace brawl {

class PersonalPanel;

/// Lets players change their name, signature, gender and privacy settings.
class SCRIPT PersonalFrameSettings : public Component {
public:
    void Created() override;
    void Start() override;
    void Enabled() override;
    void Destroyed() override;

    void SetParentPanel(const Ref<PersonalPanel>& panel);
    void UpdateMyProfile();

private:
    void OnClickHeadIcon();
    void OnClickNation();
    void SetNationFlag(const std::string& flag);
    // Show the stored name and signature in the input fields.
    void StartEditName();
    void StartEditIntro();
    void SaveName();
    void SaveIntro();
    void OnChangeSetting(const std::string& key, bool receives);
    void OnChangeGender(const std::string& gender, bool isOn);
    void ShowNotice(int textKey);
    void ShowSavedChanges();

    Ref<PersonalPanel> parent;
    Ref<engine::Image> PlayerHeadIcon, NationFlag;
    Ref<engine::InputField> EditNameInput, EditIntroInput;
    std::map<std::string, Ref<engine::Toggle>> ConfigToggle;  // by name of the setting
    std::map<std::string, Ref<engine::Toggle>> GenderToggle;  // by gender
};

}  // namespace brawl
