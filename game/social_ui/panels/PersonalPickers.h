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

/// Base class of the nation and portrait pickers in the personal panel. Both have buttons to confirm or cancel, which
/// return to the settings.
class SCRIPT PersonalPicker : public Component {
public:
    void Created() override;
    void SetParentPanel(const Ref<PersonalPanel>& panel);

protected:
    virtual void SaveChoice() = 0;
    /// Adds a picture that the player can choose. Creates it by copying the template.
    Ref<engine::Toggle> AddItem(const Ref<SceneObject>& itemTemplate, Callback<bool> onChanged);

    Ref<SceneObject> content;

private:
    void OnClickBack();
    void OnClickConfirm();

    Ref<PersonalPanel> parent;
};

/// Lets players choose a flag. Has one tab for all flags and one for each continent. The items of a tab are created
/// when it is first opened.
class SCRIPT PersonalFrameSettingsNation : public PersonalPicker {
public:
    void Created() override;
    void Start() override;

    void SwitchType(const std::string& Type);
    static std::vector<FlagItem> GetFlagListByType(const std::string& Type);
    /// Returns a negative number if the first flag is listed before the second.
    static int32_t ComapreFlag(const FlagItem& first, const FlagItem& second);

protected:
    void SaveChoice() override;

private:
    void OnSelectFlag(bool isOn, const std::string& FlagName);

    Ref<SceneObject> SpecialItemInstance, ItemInstance;
    std::map<std::string, std::vector<Ref<SceneObject>>> FlagDictionary;  // items of each tab, by its name
    std::vector<std::pair<std::string, Ref<engine::Toggle>>> TypeDictionary;
    std::string SelectFlagName;
};

class SCRIPT PersonalFrameSettingsPhoto : public PersonalPicker {
public:
    void Start() override;

protected:
    void SaveChoice() override;

private:
    void UpdateIcon();
    void OnSelectIcon(bool isOn, const std::string& icon);

    std::string SelectIcon;
};

}  // namespace brawl
