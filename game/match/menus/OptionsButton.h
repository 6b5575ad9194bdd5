#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Text;
}

namespace brawl {

class OptionsHolder;

/// A button that shows the value of one option, and changes it to the next one. The index of the value is stored in the
/// settings, under the name of the parent object.
class SCRIPT OptionsButton : public Component {
public:
    /// The values of the option. Empty entries are skipped. If there are no values at all, these are the resolutions of
    /// the display.
    std::vector<std::string> values;
    SCRIPT int currentIndex = 0;  ///< index of the current value; initially the default
    Ref<engine::Text> text;
    Ref<OptionsHolder> optionsHolder;

    void Start() override;
    /// Locks the option if only the host of the online match may change it.
    SCRIPT void Init();
    SCRIPT bool get_Locked();
    SCRIPT void MoveIndexRight();
    SCRIPT void MoveIndexLeft();
    SCRIPT void OpenWeaponScreen();

protected:
    virtual int ReadIndex();
    virtual void StoreIndex();

    std::string Key();

private:
    void Move(int by);
    void LockButton();
    void UnlockButton();
    /// Returns this object or one of its descendants with the given name. Upper and lower case don't matter.
    Ref<SceneObject> FindObject(const std::string& name);

    bool mLocked = false;
};

/// The options "Full screen" and "Resolution". They show the current state of the window, even if it was changed in
/// another way.
class WindowButton : public OptionsButton {
public:
    void Update() override;

private:
    std::string shown;
};

/// The option for the language. It is stored as the social interface expects it: "1" is English.
class LanguageButton : public OptionsButton {
protected:
    int ReadIndex() override;
    void StoreIndex() override;
};

}  // namespace brawl
