#pragma once
#include <any>
#include <cstdint>
#include <functional>

#include "game/Engine.h"

namespace brawl {

/// A row that shows one record. Whoever fills it calls SetData, then Refresh.
class SCRIPT UmboLoopScrollViewItem : public Component {
public:
    virtual void SetData(const std::any& data);
    virtual void Refresh() = 0;

protected:
    std::any data_obj;
};

class IUmboLoopScrollDataSource {
public:
    IUmboLoopScrollDataSource();
    virtual ~IUmboLoopScrollDataSource();
    virtual int32_t GetDataCount() = 0;
    virtual std::any GetDataObject(int32_t index) = 0;
};

/// A plain list in a scroll view: one row for each record, copied from `ItemInstance` and filled by the listeners.
class SCRIPT UmboLoopScrollView : public Component {
public:
    Ref<SceneObject> ItemInstance;

    void SetDataSource(const std::shared_ptr<IUmboLoopScrollDataSource>& data_source);
    void AddItemCreateListener(std::function<void(Ref<SceneObject>)> listener);
    void FullUpdate();
    void CreateItems();
    void ClearItems();
    void RefreshItems();

    void Start() override;

private:
    std::shared_ptr<IUmboLoopScrollDataSource> ScrollDataSource;
    std::vector<Ref<SceneObject>> listItems;
    std::vector<std::function<void(Ref<SceneObject>)>> on_item_create_action;
};

}  // namespace brawl
