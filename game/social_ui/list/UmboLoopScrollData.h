#pragma once
#include <cstdint>

#include "game/Engine.h"

namespace brawl {

/// Provides the items of a UmboLoopScrollRect.
class UmboLoopScrollData {
public:
    UmboLoopScrollData();
    virtual ~UmboLoopScrollData();
    /// Shows the item with this index in the cell. The index can be any number if the list is endless, even negative.
    virtual void ProvideData(const Ref<SceneObject>& cell, int32_t index) = 0;
    /// Called when a row of cells was added or removed. The items from "itemTypeStart" up to, but not including,
    /// "itemTypeEnd" now have cells. Some of these cells may be outside the view.
    virtual void UpdateItemChange(int32_t itemTypeStart, int32_t itemTypeEnd);
};

/// Stores unused cells of a list, so that they can be used again.
class UmboLoopScrollObject {
public:
    UmboLoopScrollObject();
    virtual ~UmboLoopScrollObject();
    /// Hides the template and creates copies of it. Cells in use become children of "root".
    void InitPool(const Ref<SceneObject>& original, const Ref<SceneObject>& root, int32_t size);
    virtual Ref<SceneObject> GetObject();
    virtual void ReturnObject(const Ref<SceneObject>& cell);
    /// Does nothing, because the cells are destroyed together with the list.
    void ReleasePool();

private:
    void PopulatePool(int32_t count);
    void AddObjectToPool(const Ref<SceneObject>& object);

    Ref<SceneObject> rootObject, prefabObject;
    std::vector<Ref<SceneObject>> availableObjStack;
};

}  // namespace brawl
