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

/// Lets the own user change name, signature, gender, and what others may do.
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
    // Put into the fields what the profile has.
    void StartEditName();
    void StartEditIntro();
    void SaveName();
    void SaveIntro();
    void OnChangeSetting(const std::string& key, bool receives);
    void OnChangeGender(const std::string& gender, bool isOn);
    void ShowNotice(int key);
    void Saved();

    Ref<PersonalPanel> parent;
    Ref<engine::Image> PlayerHeadIcon, NationFlag;
    Ref<engine::InputField> EditNameInput, EditIntroInput;
    std::map<std::string, Ref<engine::Toggle>> ConfigToggle;  // by setting
    std::map<std::string, Ref<engine::Toggle>> GenderToggle;  // by gender
};

}  // namespace brawl
