#pragma once
#include <any>
#include <string>
#include <vector>

#include "game/Engine.h"

namespace brawl::engine {
class Animator;
class Text;
}  // namespace brawl::engine

namespace brawl {

struct UmboUIPanelData;

/// A panel of the social interface. Its template has a button "btn_close" or "tween/btn_close", and an animation with
/// the states that it opens and closes with, on the panel, on "tween" or on "bg"; each may be missing.
class SCRIPT UmboUIPanel : public Component {
public:
    void Init(const UmboUIPanelData& data);
    /// Shows it, also again; every panel expects its own kind of argument.
    void Open(const std::any& argument);
    void Hide();
    SCRIPT void Close();
    SCRIPT bool IsOpen() const;
    const std::string& get_PanelName() const;
    /// Writes the template's own labels in the player's language; those that code has written since stay.
    void TranslateLabels();

    void Update() override;

protected:
    virtual void OnPanelUpdate();
    virtual void OnOpen();
    virtual void OnClose();
    /// The close button, or the way back of keyboard and gamepad.
    virtual void OnClickCloseBtn();

    const std::any& GetOpenArguments() const;
    /// Beside the notch, if the screen has one.
    void CheckNotchScreen(float offsetPosition);
    /// Slides out from behind the main panel, or over it where the screen has no room beside it.
    void OpenBesideMain();
    /// Plays a state of the animation, after some real seconds, and destroys the panel half a second later; at once
    /// when it has no animation. The panel answers no pointer meanwhile.
    void Leave(const std::string& state, float wait = 0);
    void Play(const std::string& state);

    Ref<engine::Animator> panelAnimator;

private:
    struct Label {
        Ref<engine::Text> text;
        std::string origin, shown;
    };
    void RememberLabels(const SceneObject& at);
    Routine LeaveSlowly(std::string state, float wait);
    void Place(bool covers);

    const UmboUIPanelData* PanelData = nullptr;
    bool showState = false;
    float wayToMain = 0;  // from the place beside the main panel to that panel's own; 0 for those that lie elsewhere
    bool coversMain = false;
    std::any openArgument;
    std::vector<Label> labels;
};

}  // namespace brawl
