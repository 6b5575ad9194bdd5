#pragma once
#include <any>
#include <cstdint>
#include <functional>

#include "game/Engine.h"

namespace brawl {

/// Base class of rows that show one record. First call SetData, then Refresh.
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

/// A simple list in a scroll view. Creates one copy of "ItemInstance" for each record. The listeners fill these copies.
/// Only for external scripts and patches. The game uses UmboLoopScrollRect.
class SCRIPT UmboLoopScrollView : public Component {
public:
    Ref<SceneObject> ItemInstance;

    void SetDataSource(const std::shared_ptr<IUmboLoopScrollDataSource>& data_source);
    void AddItemCreateListener(std::function<void(Ref<SceneObject>)> listener);
    void FullUpdate();
    void CreateItems();
    void ClearItems();
    void RefreshItems();  ///< does nothing

    void Start() override;

private:
    std::shared_ptr<IUmboLoopScrollDataSource> ScrollDataSource;
    std::vector<Ref<SceneObject>> listItems;
    std::vector<std::function<void(Ref<SceneObject>)>> on_item_create_action;
};

}  // namespace brawl
