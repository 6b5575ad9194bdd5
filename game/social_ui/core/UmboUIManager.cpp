/*
 * Keeps one manager object alive across scenes, which opens panels by name and translates their
 * texts. OpenPanel looks up the name in the panel table, reuses the panel from dictPanels or
 * copies its template into a layer, and hands the argument to the panel. dictPanels holds the open
 * and hidden panels; a panel that closes takes itself out through RemovePanelData before its
 * closing animation ends. Created must run before texts can be translated, and Start must create
 * the layers before a panel can be loaded. SetLanguage reloads the texts and translates the
 * registered panels again.
 */
#include "game/social_ui/core/UmboUIManager.h"

#include <algorithm>
#include <cstdlib>

#include "engine/assets/Assets.h"
#include "engine/assets/TextAsset.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Text.h"
#include "engine/console/Log.h"
#include "engine/input/Input.h"
#include "engine/render/Window.h"
#include "engine/scene/Template.h"
#include "engine/store/Settings.h"
#include "game/lobby/UmboLogger.h"
#include "game/lobby/UmboText.h"
#include "game/social_ui/core/NoticePanel.h"
#include "game/social_ui/core/TipsPanel.h"
#include "game/social_ui/panels/MainPanel.h"
#include "game/social_ui/panels/MessageHintPanel.h"
#include "game/social_ui/panels/MessagePanel.h"
#include "game/social_ui/panels/PersonalPanel.h"

namespace brawl {

using engine::Log;

Ref<UmboUIManager> UmboUIManager::instance;

bool UmboDeviceInfo::IsNotchscreen = false;
void UmboDeviceInfo::SetNotchscreen(bool isNotchscreen) { IsNotchscreen = isNotchscreen; }

// A square window counts as landscape.
bool UmboUILayer::IsPortraitOrientation() { return engine::Window::get_height() > engine::Window::get_width(); }

void UmboUILayer::Init(int32_t order) { panelOrder = order; }

void UmboUILayer::Update() {
    // Widths in units of the canvas, including the margins.
    constexpr float kWidth = 1280, kOnePanelWidth = 568, kTwoPanelsWidth = 1012;
    // Don't change the scale while panels are open.
    if (get_object()->get_childCount() == 0) isForTouch = engine::Input::get_usesFingers();
    engine::Canvas& canvas = *GetComponent<engine::Canvas>();
    // Upright windows get a width of 568 with fingers or mouse. In landscape, touch gives 1012 and
    // other input 1280.
    canvas.referenceSize.x = IsPortraitOrientation() ? kOnePanelWidth : isForTouch ? kTwoPanelsWidth : kWidth;
    // The touch height keeps the ratio 16:9 for the width of two panels: 1012 * 9 / 16 = 569.25.
    canvas.referenceSize.y = isForTouch ? kTwoPanelsWidth * 9 / 16 : 720;
}

const std::vector<UmboUIPanelData>& UmboUIPanelConfig::get_DictPanelConfig() {
    using Layer = UmboUIManager::LayerType;
    using enum UmboUIPanelData::DestroyType;
    // PanelName is also the key in dictPanels, so it must be unique. ClassType must derive from
    // UmboUIPanel, because OpenPanel casts the new component to it. The table is built once and
    // never changes, so pointers to its entries stay valid.
    static const std::vector<UmboUIPanelData> kPanels{
        {"BlankPanel", "UmboUI/Prefab/btn_blackbuttom", Layer::BgLayer, Never, &engine::Type::Of(typeid(BlankPanel))},
        {"MainPanel", "UmboUI/Prefab/new/umbo_main_new", Layer::MainLayer, Immediate,
         &engine::Type::Of(typeid(MainPanel))},
        {"PersonalPanel", "UmboUI/Prefab/new/umbo_personal_new", Layer::MainLayer, Immediate,
         &engine::Type::Of(typeid(PersonalPanel))},
        {"MessagePanel", "UmboUI/Prefab/new/umbo_message_new", Layer::MainLayer, Immediate,
         &engine::Type::Of(typeid(MessagePanel))},
        {"HintPanel", "UmboUI/Prefab/hint_panel", Layer::InfoLayer, Never, &engine::Type::Of(typeid(MessageHintPanel))},
        {"NoticePanel", "UmboUI/Prefab/notice_universe", Layer::MsgLayer, Immediate,
         &engine::Type::Of(typeid(NoticePanel))},
        {"GameNoticePanel", "UmboUI/Prefab/notice", Layer::MsgLayer, Immediate,
         &engine::Type::Of(typeid(GameNoticePanel))},
        {"TipsPanel", "UmboUI/Prefab/umbo_barrage_tip", Layer::InfoLayer, Never, &engine::Type::Of(typeid(TipsPanel))},
    };
    return kPanels;
}

const UmboUIPanelData* UmboUIPanelConfig::GetPanelData(const std::string& key) {
    for (const UmboUIPanelData& panel : get_DictPanelConfig())
        if (panel.PanelName == key) return &panel;
    UmboLogger::LogError("Can't find panel data! Name is " + key);
    return nullptr;
}

Ref<UmboUIManager> UmboUIManager::Create() {
    Ref<SceneObject> root = Scene::New("UmboUIRoot");
    Scene::KeepAcrossScenes(root);
    return root->AddComponent<UmboUIManager>();
}

Ref<UmboUIManager> UmboUIManager::get_Instance() { return instance; }

void UmboUIManager::Created() {
    // Must be set before SetLanguage, because panels translate their labels through the static _T,
    // which returns texts unchanged without an instance.
    instance = this;
    // When a text asset is refreshed, setting the same language again reads the texts anew and
    // updates the labels of registered panels.
    engine::Assets::get_refreshed().Add({this, "SetLanguage", [this](const Ref<Asset>& asset) {
                                             if (asset->get_name().starts_with("texts/social")) SetLanguage(language);
                                         }});
    // Without a stored setting, the default "1" selects the first language.
    SetLanguage(std::atoi(engine::Settings::GetString("language_index", "1").c_str()));
}

void UmboUIManager::Start() {
    // The layers must exist first, since LoadUIPanelResource finds no parent for a panel otherwise
    // and only logs an error.
    InitLayer();
    OpenPanel("HintPanel");
    OpenPanel("TipsPanel");
}

void UmboUIManager::InitLayer() {
    const char* names[] = {"BgLayer", "MainLayer", "ContentLayer", "InfoLayer", "MsgLayer"};
    // The numbers must match LayerType, since panels find their layer by them. For example, number
    // 3 is "ContentLayer" with sorting order 300. Higher layers are drawn above lower ones, and
    // the gaps of 100 leave room for orders in between.
    for (int32_t number = 1; number <= 5; ++number) {
        Ref<SceneObject> layer = Scene::New(names[number - 1], get_object());
        layer->AddComponent<engine::Canvas>()->sortingOrder = number * 100;
        dictLayers[number] = layer->AddComponent<UmboUILayer>();
        dictLayers[number]->Init(number);
    }
}

// Translating texts

std::string UmboUIManager::GetTextFormatByKey(int32_t key, const std::vector<std::string>& arguments) {
    return instance && instance->_i18n ? instance->_i18n->GetTextFormatByKey(key, arguments) : "";
}

std::string UmboUIManager::_T(const std::string& origin) {
    return instance && instance->_i18n ? instance->_i18n->GetText(origin) : origin;
}

std::string UmboUIManager::GetTextFormat(const std::string& origin, const std::vector<std::string>& arguments) {
    // Translates the pattern before the arguments are filled in, so the lookup sees the original
    // text with its placeholders. The arguments themselves aren't translated.
    return UmboText::Format(_T(origin), arguments);
}

void UmboUIManager::SetLanguage(int32_t index) {
    if (!_i18n) _i18n = std::make_unique<UmboI18N>();
    // Remembered so that the handler for refreshed assets can apply the same language again.
    language = index;
    _i18n->set_Language(UmboI18N::GetColumnName(index));
    _i18n->InitData();
    for (const auto& [name, panel] : dictPanels)
        if (panel) panel->TranslateLabels();
}

void UmboUIManager::TextI18n(const Ref<SceneObject>& panel) {
    // Looks up whatever the label shows now, and doesn't remember the original. After a change of
    // language, a second call would therefore look up the translation; TranslateLabels avoids this
    // by keeping the origin.
    for (const Ref<engine::Text>& label : panel->GetComponentsInChildren<engine::Text>(true))
        if (label->get_object()->get_childCount() == 0) label->text = _T(label->text);
}

void UmboUIManager::SetLanguageConfig(const std::map<int32_t, LangItem>& data) {
    if (instance) instance->_i18n->SetConfigData(data);
}

// Opening and closing panels

void UmboUIManager::OpenPanel(const std::string& panelName, const std::any& argument) {
    const UmboUIPanelData* data = UmboUIPanelConfig::GetPanelData(panelName);
    if (!data) return;
    Log::Info("----->> Open Panel={}", panelName);
    // Also finds hidden panels, which are shown again with the new argument. A closing panel has
    // already left dictPanels, so a second object is created beside it while its animation runs.
    if (Ref<UmboUIPanel> open = GetPanel(panelName)) {
        open->Open(argument);
        return;
    }
    Ref<SceneObject> object = LoadUIPanelResource(*data);
    if (!object) return;
    auto* panel = dynamic_cast<UmboUIPanel*>(object->AddComponent(*data->ClassType).get());
    panel->Init(*data);
    panel->Open(argument);
    // Registered only after Open. While a new panel opens, GetPanel doesn't find it yet, so
    // HasPersonalPanel and HasMessagePanel don't count the opening panel as one that was there
    // before.
    dictPanels[panelName] = panel;
}

Ref<SceneObject> UmboUIManager::LoadUIPanelResource(const UmboUIPanelData& data) {
    auto layer = dictLayers.find(data.PanelLayer);
    if (layer == dictLayers.end()) {
        UmboLogger::LogError("Can't find layer ! Layer number is " + std::to_string(data.PanelLayer));
        return nullptr;
    }
    // If loading or copying throws, the error is logged and OpenPanel gives up without registering
    // anything.
    try {
        auto original = engine::Assets::Load<engine::Template>(data.PanelPath);
        Ref<SceneObject> object = Scene::Copy(original->get_root(), layer->second->get_object());
        object->set_name(data.PanelName);
        return object;
    } catch (const std::exception& error) {
        UmboLogger::LogError(error.what());
        return nullptr;
    }
}

Ref<UmboUIPanel> UmboUIManager::GetPanel(const std::string& panelName) const {
    auto found = dictPanels.find(panelName);
    return found == dictPanels.end() ? nullptr : found->second;
}

void UmboUIManager::ClosePanel(const std::string& panelName) {
    Ref<UmboUIPanel> panel = GetPanel(panelName);
    if (!panel) {
        UmboLogger::LogError("Panel Name : " + panelName + "can't be find ! Can not close panel !");
        return;
    }
    // The data can't be null here, because OpenPanel registers only names that it found in the
    // table. Hidden panels stay in dictPanels for the next OpenPanel; Close removes the others.
    if (UmboUIPanelConfig::GetPanelData(panelName)->PanelDestroyType == UmboUIPanelData::DestroyType::Never)
        panel->Hide();
    else
        panel->Close();
}

void UmboUIManager::CloseOtherPanel(const std::vector<std::string>& ignoreList) {
    // Goes through the table and not through dictPanels, because Close erases the panel from
    // dictPanels, which would invalidate an iterator to it.
    for (const UmboUIPanelData& data : UmboUIPanelConfig::get_DictPanelConfig()) {
        if (data.PanelDestroyType == UmboUIPanelData::DestroyType::Never) continue;
        if (std::find(ignoreList.begin(), ignoreList.end(), data.PanelName) != ignoreList.end()) continue;
        if (Ref<UmboUIPanel> panel = GetPanel(data.PanelName)) panel->Close();
    }
}

/// Removes a panel from the list, unless a new panel with the same name has already replaced it.
void UmboUIManager::RemovePanelData(const UmboUIPanel& panel) {
    auto found = dictPanels.find(panel.get_PanelName());
    // Compares the objects and not just the names. If an old panel is closed again after its
    // successor was opened, the entry belongs to the successor and stays.
    if (found != dictPanels.end() && found->second.get() == &panel) dictPanels.erase(found);
}

/// Returns whether this panel is open. A closing panel also counts if a new one is replacing it. In that case, there
/// are two panels of this class.
template <class Panel>
static bool IsPanelOpen(const UmboUIManager& manager, const std::string& name) {
    Ref<UmboUIPanel> panel = manager.GetPanel(name);
    // A panel that is closing alone gives a count of 1 and isn't open. Together with its
    // replacement the count is 2, even while the replacement isn't registered yet.
    return (panel && panel->IsOpen()) || Scene::FindAll<Panel>().size() > 1;
}

// Turns false as soon as the main panel starts to close, because Close removes it from dictPanels
// before the animation.
bool UmboUIManager::HasMainPanel() const { return GetPanel("MainPanel") != nullptr; }
bool UmboUIManager::HasPersonalPanel() const { return IsPanelOpen<PersonalPanel>(*this, "PersonalPanel"); }
bool UmboUIManager::HasMessagePanel() const { return IsPanelOpen<MessagePanel>(*this, "MessagePanel"); }

void UmboUIManager::ShowNotice(const std::string& content, NoticeType noticeType, std::function<void()> actionOK,
                               std::function<void()> actionCancel, const std::string& btnOKText,
                               const std::string& btnCancelText) {
    NoticeData notice{content, noticeType, std::move(actionOK), std::move(actionCancel)};
    // An empty text keeps the default of NoticeData, "OK" or "Cancel".
    if (!btnOKText.empty()) notice.BtnOKText = btnOKText;
    if (!btnCancelText.empty()) notice.BtnCancelText = btnCancelText;
    // If a notice is already open, the same panel gets the new data, so notices replace each other
    // and don't queue up.
    OpenPanel("NoticePanel", notice);
}

void UmboUIManager::ShowGameTips(const std::string& content, std::function<void()> ok, std::function<void()> cancel) {
    OpenPanel("GameNoticePanel", GameNoticeData{content, std::move(ok), std::move(cancel)});
}

}  // namespace brawl
