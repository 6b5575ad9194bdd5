#pragma once
#include <map>
#include <string>
#include <vector>

#include "game/Engine.h"
#include "game/social_ui/core/Flag.h"

namespace brawl::engine {
class Toggle;
}

namespace brawl {

class PersonalPanel;

/// What both pickers of the personal panel do: back to the settings, with a choice or without.
class SCRIPT PersonalPicker : public Component {
public:
    void Created() override;
    void SetParentPanel(const Ref<PersonalPanel>& panel);

protected:
    virtual void Choose() = 0;
    /// A copy of the template that stands for a picture to choose.
    Ref<engine::Toggle> AddItem(const Ref<SceneObject>& original, Callback<bool> onChanged);

    Ref<SceneObject> content;

private:
    void OnClickBack();
    void OnClickConfirm();

    Ref<PersonalPanel> parent;
};

/// All flags, or those of a continent. A tab's items are made when it is first shown.
class SCRIPT PersonalFrameSettingsNation : public PersonalPicker {
public:
    void Created() override;
    void Start() override;

    void SwitchType(const std::string& Type);
    static std::vector<FlagItem> GetFlagListByType(const std::string& Type);
    /// Negative when the first one stands before the second.
    static int32_t ComapreFlag(const FlagItem& first, const FlagItem& second);

protected:
    void Choose() override;

private:
    void OnSelectFlag(bool isOn, const std::string& FlagName);

    Ref<SceneObject> SpecialItemInstance, ItemInstance;
    std::map<std::string, std::vector<Ref<SceneObject>>> FlagDictionary;  // by tab
    std::vector<std::pair<std::string, Ref<engine::Toggle>>> TypeDictionary;
    std::string SelectFlagName;
};

class SCRIPT PersonalFrameSettingsPhoto : public PersonalPicker {
public:
    void Start() override;

protected:
    void Choose() override;

private:
    void UpdateIcon();
    void OnSelectIcon(bool isOn, const std::string& icon);

    std::string SelectIcon;
};

}  // namespace brawl
