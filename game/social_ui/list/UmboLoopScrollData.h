#pragma once
#include <cstdint>

#include "game/Engine.h"

namespace brawl {

/// Where a recycling list takes its items from.
class UmboLoopScrollData {
public:
    UmboLoopScrollData();
    virtual ~UmboLoopScrollData();
    /// Makes the cell show the item. An endless list asks for any number, also a negative one.
    virtual void ProvideData(const Ref<SceneObject>& cell, int32_t index) = 0;
    /// The items from the first up to, but not including, the second have a cell now.
    virtual void UpdateItemChange(int32_t itemTypeStart, int32_t itemTypeEnd);
};

/// Keeps the cells that a list doesn't need just now.
class UmboLoopScrollObject {
public:
    UmboLoopScrollObject();
    virtual ~UmboLoopScrollObject();
    /// Hides the template, and makes some copies that will lie below `root`.
    void InitPool(const Ref<SceneObject>& original, const Ref<SceneObject>& root, int32_t size);
    virtual Ref<SceneObject> GetObject();
    virtual void ReturnObject(const Ref<SceneObject>& cell);

private:
    void PopulatePool(int32_t count);
    void AddObjectToPool(const Ref<SceneObject>& object);

    Ref<SceneObject> rootObject, prefabObject;
    std::vector<Ref<SceneObject>> availableObjStack;
};

}  // namespace brawl
