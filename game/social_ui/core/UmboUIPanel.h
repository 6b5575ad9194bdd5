#pragma once
#include <any>
#include <string>
#include <vector>

#include "game/Engine.h"
#include "game/social_ui/core/UmboUIPanelData.h"

namespace brawl::engine {
class Animator;
class Text;
}  // namespace brawl::engine

namespace brawl {

/// Base class of the panels in the social interface. Their templates can contain a button "btn_close" or
/// "tween/btn_close". They can also contain an animator with states for opening and closing, on the panel itself, on
/// "tween" or on "bg".
class SCRIPT UmboUIPanel : public Component {
public:
    void Init(const UmboUIPanelData& data);
    /// Shows the panel. If it is already open, updates its contents. The type of the argument depends on the panel.
    void Open(const std::any& argument);
    void Hide();
    SCRIPT void Close();
    SCRIPT bool IsOpen() const;
    const std::string& get_PanelName() const;
    /// Translates the labels from the template into the player's language. Doesn't change labels that code has set.
    void TranslateLabels();

    void Update() override;

protected:
    virtual void OnPanelUpdate();
    virtual void OnOpen();
    virtual void OnClose();
    /// Called when the player presses the close button, Escape, or the back button of a gamepad.
    virtual void OnClickCloseBtn();

    const std::any& GetOpenArguments() const;
    /// Moves the panel sideways by this distance if the screen has a notch.
    void CheckNotchScreen(float offsetPosition);
    /// Shows the panel beside the main panel, or above the main panel if the screen is too narrow.
    void OpenBesideMainPanel();
    /// Waits for some real seconds, plays a closing animation, and destroys the panel half a second later. The panel
    /// ignores the pointer during this time. If it has no animator, destroys it immediately.
    void CloseWithAnimation(const std::string& state, float delaySeconds = 0);
    void PlayAnimation(const std::string& state);

    Ref<engine::Animator> panelAnimator;

private:
    struct Label {
        Ref<engine::Text> text;
        std::string origin, shown;  // text of the template, and its translation
    };
    void CollectLabels(const SceneObject& parent);
    Routine PlayClosingAnimation(std::string state, float delaySeconds);
    void SetAboveMainPanel(bool isAbove);

    UmboUIPanelData PanelData{};  // the name is empty if the panel wasn't opened by UmboUIManager
    bool showState = false;
    // Horizontal distance between the position beside the main panel and the main panel itself. 0 for panels that are
    // never beside it.
    float distanceToMainPanel = 0;
    bool isAboveMainPanel = false;
    std::any openArgument;
    std::vector<Label> labels;
};

}  // namespace brawl
