#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Text;
}

namespace brawl {

class OptionsHolder;

/// One option, which goes round through its labels. The number of the label is stored under the name of the parent
/// object.
class SCRIPT OptionsButton : public Component {
public:
    std::vector<std::string> values;  ///< without any: the display's resolutions; empty ones are passed over
    SCRIPT int currentIndex = 0;      ///< shown while the player has chosen nothing
    Ref<engine::Text> text;
    Ref<OptionsHolder> optionsHolder;

    void Start() override;
    /// Locks what only the host of an online match may change.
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
    /// Here or below, whatever the case of its letters.
    Ref<SceneObject> FindObject(const std::string& name);

    bool mLocked = false;
};

/// "Full screen" and "Resolution". They show what the window is, whoever made it so.
class WindowButton : public OptionsButton {
public:
    void Update() override;

private:
    std::string shown;
};

/// Chooses the language of all texts. It is stored as the social interface reads it: "1" is English.
class LanguageButton : public OptionsButton {
protected:
    int ReadIndex() override;
    void StoreIndex() override;
};

}  // namespace brawl
