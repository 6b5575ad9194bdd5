/*
 * Builds one visible copy of a hidden template for each record and hands each copy to the
 * registered listeners. Start checks the setup, hides the template and runs FullUpdate, which
 * destroys the old copies before it makes new ones. SetDataSource and AddItemCreateListener change
 * nothing on the screen by themselves, so call them before Start or call FullUpdate afterwards.
 */
#include "game/social_ui/list/UmboLoopScrollView.h"

#include "engine/canvas/ScrollView.h"
#include "engine/console/Log.h"

namespace brawl {

using engine::Log;

void UmboLoopScrollViewItem::SetData(const std::any& data) { data_obj = data; }

IUmboLoopScrollDataSource::IUmboLoopScrollDataSource() = default;
IUmboLoopScrollDataSource::~IUmboLoopScrollDataSource() = default;

void UmboLoopScrollView::SetDataSource(const std::shared_ptr<IUmboLoopScrollDataSource>& data_source) {
    ScrollDataSource = data_source;
}

void UmboLoopScrollView::AddItemCreateListener(std::function<void(Ref<SceneObject>)> listener) {
    on_item_create_action.push_back(std::move(listener));
}

void UmboLoopScrollView::Start() {
    auto view = GetComponent<engine::ScrollView>();
    if (!view) return Log::Error("Need Scroll Rect !!!");
    if (!ItemInstance) return Log::Error("Need Item Instance !!");
    if (!view->content) return Log::Error("Need Set Scroll Rect's Content !");
    ItemInstance->SetActive(false);
    FullUpdate();
}

void UmboLoopScrollView::FullUpdate() {
    ClearItems();
    CreateItems();
}

// Without a data source, the loop doesn't run and the list stays empty.
void UmboLoopScrollView::CreateItems() {
    for (int32_t index = 0; ScrollDataSource && index < ScrollDataSource->GetDataCount(); ++index) {
        Ref<SceneObject> row = Scene::Copy(ItemInstance, ItemInstance->get_parent());
        listItems.push_back(row);
        // Start has switched the template off, so its copy must be switched on.
        row->SetActive(true);
        for (const auto& listener : on_item_create_action) listener(row);
    }
}

void UmboLoopScrollView::ClearItems() {
    for (const Ref<SceneObject>& row : listItems) Scene::Destroy(row);
    listItems.clear();
}

void UmboLoopScrollView::RefreshItems() {}

}  // namespace brawl
