#pragma once
#include <any>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "game/Engine.h"
#include "game/lobby/Listeners.h"
#include "game/social_ui/core/Lang.h"
#include "game/social_ui/core/UmboUIPanelData.h"

namespace brawl {

class UmboUIPanel;

class UmboDeviceInfo {
public:
    static bool IsNotchscreen;
    static void SetNotchscreen(bool isNotchscreen);
};

/// One of the canvases that contain the panels. Chooses the scale: panels that are opened by touch are larger, so that
/// two panels fill the width. On an upright screen there is only room for one panel, so panels cover each other.
class SCRIPT UmboUILayer : public Component {
public:
    static bool IsPortraitOrientation();

    void Init(int32_t order);
    void Update() override;
    int32_t panelOrder = 1;

private:
    bool isForTouch = false;
};

/// Opens and closes the panels of the social interface, which are shown above the game. Also translates their texts.
class SCRIPT UmboUIManager : public Component {
public:
    struct LayerType {
        static constexpr int32_t BgLayer = 1, MainLayer = 2, ContentLayer = 3, InfoLayer = 4, MsgLayer = 5;
    };

    /// Creates the manager with its layers. They are kept when another scene is loaded.
    static Ref<UmboUIManager> Create();
    SCRIPT static Ref<UmboUIManager> get_Instance();

    // --- Texts. If there is no manager, a key returns an empty text, and other texts aren't translated
    SCRIPT static std::string GetTextFormatByKey(int32_t key, const std::vector<std::string>& arguments = {});
    static std::string _T(const std::string& origin);
    static std::string GetTextFormat(const std::string& origin, const std::vector<std::string>& arguments);
    /// Sets the language by its number, starting at 1. The setting "language_index" stores the same number.
    SCRIPT void SetLanguage(int32_t index);
    /// Replaces the built-in texts until the next call of SetLanguage.
    static void SetLanguageConfig(const std::map<int32_t, LangItem>& data);

    // --- Panels
    void OpenPanel(const std::string& panelName, const std::any& argument = {});
    SCRIPT Ref<UmboUIPanel> GetPanel(const std::string& panelName) const;
    SCRIPT void ClosePanel(const std::string& panelName);
    /// Closes all panels except those in the list, and those that are only hidden when they close.
    SCRIPT void CloseOtherPanel(const std::vector<std::string>& ignoreList);
    bool HasMainPanel() const;
    bool HasPersonalPanel() const;
    bool HasMessagePanel() const;
    void RemovePanelData(const UmboUIPanel& panel);

    void ShowNotice(const std::string& content, NoticeType noticeType, std::function<void()> actionOK,
                    std::function<void()> actionCancel, const std::string& btnOKText, const std::string& btnCancelText);
    void ShowGameTips(const std::string& content, std::function<void()> ok, std::function<void()> cancel);

    template <class T>
    static Ref<T> GetOrAddComponent(const Ref<SceneObject>& object) {
        Ref<T> found = object->GetComponent<T>();
        return found ? found : object->AddComponent<T>();
    }

    void Created() override;
    void Start() override;

    SCRIPT bool IsMainPanelEnabled = false;  ///< whether there is a main panel, even if it is closing
    Listeners<> RefreshRedDot;               ///< called when the number of unread messages has changed

    // --- Only for external scripts and patches
    /// Translates all texts of a panel. Panels that the manager opens don't need this.
    void TextI18n(const Ref<SceneObject>& panel);

private:
    void InitLayer();
    Ref<SceneObject> LoadUIPanelResource(const UmboUIPanelData& data);

    static Ref<UmboUIManager> instance;
    std::unique_ptr<UmboI18N> _i18n;
    int32_t language = 1;
    std::map<int32_t, Ref<UmboUILayer>> dictLayers;
    std::map<std::string, Ref<UmboUIPanel>> dictPanels;
};

}  // namespace brawl
