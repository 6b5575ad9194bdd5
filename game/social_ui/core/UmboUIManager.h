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

/// One of the canvases that panels lie on. An upright screen has room for one panel: they are larger there, and lie
/// over each other instead of side by side. So they are when a finger opens them: then two fill the screen.
class SCRIPT UmboUILayer : public Component {
public:
    static bool IsUpright();

    void Init(int32_t order);
    void Update() override;
    int32_t panelOrder = 1;

private:
    bool isForFingers = false;
};

/// Keeps the panels of the social interface, which lie over the game's own, and speaks the player's language.
class SCRIPT UmboUIManager : public Component {
public:
    struct LayerType {
        static constexpr int32_t BgLayer = 1, MainLayer = 2, ContentLayer = 3, InfoLayer = 4, MsgLayer = 5;
    };

    /// Makes the one manager with its layers. They outlive every scene.
    static Ref<UmboUIManager> Create();
    SCRIPT static Ref<UmboUIManager> get_Instance();

    // --- Texts. Without a manager: none for a key, and a text stays as it is.
    SCRIPT static std::string GetTextFormatByKey(int32_t key, const std::vector<std::string>& arguments = {});
    static std::string _T(const std::string& origin);
    static std::string GetTextFormat(const std::string& origin, const std::vector<std::string>& arguments);
    /// By its number from 1 on, as the player's setting "language_index" keeps it.
    SCRIPT void SetLanguage(int32_t index);
    /// Other texts than the built-in ones, until the next SetLanguage.
    static void SetLanguageConfig(const std::map<int32_t, LangItem>& data);

    // --- Panels
    void OpenPanel(const std::string& panelName, const std::any& argument = {});
    SCRIPT Ref<UmboUIPanel> GetPanel(const std::string& panelName) const;
    SCRIPT void ClosePanel(const std::string& panelName);
    /// All that closing destroys, but for the listed ones.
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

    SCRIPT bool IsMainPanelEnabled = false;  ///< a main panel is there, if only to close
    Listeners<> RefreshRedDot;               ///< the number of unread lines has changed

private:
    void InitLayer();
    Ref<SceneObject> LoadUIPanelResource(const UmboUIPanelData& data);

    std::unique_ptr<UmboI18N> _i18n;
    int32_t language = 1;
    std::map<int32_t, Ref<UmboUILayer>> dictLayers;
    std::map<std::string, Ref<UmboUIPanel>> dictPanels;
};

}  // namespace brawl
