#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Text;
}

namespace brawl {

class OptionsHolder;

/// A button that shows the value of an option. Pressing the button selects the next value. The index of the value is
/// stored in the settings, under the name of the parent object.
class SCRIPT OptionsButton : public Component {
public:
    /// The values of the option. Empty entries are skipped. If the whole list is empty, the resolutions of the display
    /// are used.
    std::vector<std::string> values;
    SCRIPT int currentIndex = 0;  ///< index of the current value; initially the default
    Ref<engine::Text> text;
    Ref<OptionsHolder> optionsHolder;

    void Created() override;
    void Start() override;
    /// Locks the button and hides its arrows in an online match if this player isn't allowed to change the options.
    SCRIPT void Init();
    SCRIPT bool get_Locked();
    SCRIPT void MoveIndexRight();
    SCRIPT void MoveIndexLeft();
    SCRIPT void OpenWeaponScreen();

protected:
    virtual int ReadValueIndexFromSettings();
    virtual void SaveValueIndexToSettings();

    std::string GetSettingKey();

private:
    void Move(int offset);
    void LockButton();
    void UnlockButton();
    /// Returns this object or one of its descendants with the given name, ignoring upper and lower case.
    Ref<SceneObject> FindObject(const std::string& name);

    bool mLocked = false;
};

/// A button for the options "Full screen" and "Resolution". It always shows the current state of the window, even if
/// the player has changed it without this button.
class WindowButton : public OptionsButton {
public:
    void Update() override;

protected:
    void SaveValueIndexToSettings() override;

private:
    std::string shown;
};

/// A button for the language. The setting contains a number as a string, for example "1" for English, because the
/// social menus expect this format.
class LanguageButton : public OptionsButton {
protected:
    int ReadValueIndexFromSettings() override;
    void SaveValueIndexToSettings() override;
};

}  // namespace brawl
