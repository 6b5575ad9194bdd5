/*
 * Keeps unused list cells in a stack so that they can be shown again. InitPool hides a template
 * and stacks inactive copies of it, GetObject takes the top one, puts it under the root and shows
 * it, and ReturnObject hides a cell and stacks it again. InitPool has to run first, because the
 * others need the root and the template.
 */
#include "game/social_ui/list/UmboLoopScrollData.h"

#include "engine/console/Log.h"

namespace brawl {

UmboLoopScrollData::UmboLoopScrollData() = default;
UmboLoopScrollData::~UmboLoopScrollData() = default;
void UmboLoopScrollData::UpdateItemChange(int32_t, int32_t) {}

UmboLoopScrollObject::UmboLoopScrollObject() = default;
UmboLoopScrollObject::~UmboLoopScrollObject() = default;

void UmboLoopScrollObject::InitPool(const Ref<SceneObject>& original, const Ref<SceneObject>& root, int32_t size) {
    prefabObject = original;
    rootObject = root;
    prefabObject->SetActive(false);
    prefabObject->SetParent(rootObject->get_parent(), false);
    PopulatePool(std::max(size, 1));
}

void UmboLoopScrollObject::PopulatePool(int32_t count) {
    for (int32_t i = 0; i < count; ++i) AddObjectToPool(Scene::Copy(prefabObject, rootObject->get_parent()));
}

void UmboLoopScrollObject::AddObjectToPool(const Ref<SceneObject>& object) {
    object->SetActive(false);
    object->SetParent(rootObject->get_parent(), false);
    availableObjStack.push_back(object);
}

Ref<SceneObject> UmboLoopScrollObject::GetObject() {
    // Tops up while one cell is still left, so back() has an element to read even if the stack was
    // empty.
    if (availableObjStack.size() < 2) PopulatePool(1);
    Ref<SceneObject> object = availableObjStack.back();
    availableObjStack.pop_back();
    if (!object) return nullptr;
    object->SetParent(rootObject, false);
    object->set_localScale(Vector3::one);
    object->SetActive(true);
    return object;
}

void UmboLoopScrollObject::ReturnObject(const Ref<SceneObject>& cell) {
    if (cell)
        AddObjectToPool(cell);
    else
        engine::Log::Error("Trying to add object to incorrect pool error. name=");
}

void UmboLoopScrollObject::ReleasePool() {}

}  // namespace brawl
