/*
 * Builds the clothes of a fighter from templates and keeps the resulting object in go_. A rigid
 * item becomes a child of one bone, while a skinned mesh is taken out of a copy of its template
 * and connected to the fighter's bones by name. Later color changes go through GetMainMaterial and
 * work on the renderer below go_. For effects, the caller hands in a finished object, which is
 * only stored here until Destroy.
 */
#include "game/fighter/skins/SkinPart.h"

#include "engine/render/Material.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "game/framework/boot/GameEntry.h"
#include "game/framework/boot/Log.h"
#include "game/framework/resources/ResourceComponent.h"

namespace brawl {

using engine::SkinnedMeshRenderer;

namespace {

Ref<SceneObject> FindBone(const SkinBones& skeleton, const std::string& name) {
    for (const Ref<SceneObject>& bone : skeleton)
        if (bone && bone->get_name() == name) return bone;
    return nullptr;
}

// Prefers the object named after the bone, such as "Head_mesh", and otherwise takes the object of
// a skinned renderer in the copy. That object can be the copy itself.
Ref<SceneObject> FindMesh(SceneObject& copy, const std::string& bone_name) {
    if (Ref<SceneObject> mesh = copy.Find(bone_name + "_mesh")) return mesh;
    Log::Warning("模型没有找到_mesh对象， name=" + copy.get_name());
    if (auto renderer = copy.GetComponentInChildren<SkinnedMeshRenderer>()) return renderer->get_object();
    Log::Error("模型没有找到SkinnedMeshRenderer， name=" + copy.get_name());
    return nullptr;
}

void BindTo(const SkinBones& skeleton, SkinnedMeshRenderer& renderer) {
    // The entries are replaced in place, because the mesh refers to its bones by index and their
    // order must stay the same. A bone without a match becomes empty.
    for (Ref<SceneObject>& bone : renderer.bones) {
        std::string name = bone ? bone->get_name() : "";
        bone = FindBone(skeleton, name);
        if (!bone) Log::Warning("Can not find bone: " + name);
    }
    if (renderer.rootBone) renderer.rootBone = FindBone(skeleton, renderer.rootBone->get_name());
}

/// Returns the material of the whole mesh, or that of its first part if the parts have their own materials.
Ref<Material>& GetMainMaterial(SkinnedMeshRenderer& renderer) {
    // The result is a reference into the renderer, so callers can replace the material by
    // assigning to it.
    return renderer.sharedMaterials.empty() ? renderer.sharedMaterial : renderer.sharedMaterials.front();
}

}  // namespace

SkinPart::SkinPart(const std::string& bone_name, Ref<SceneObject> skin_root, SkinBones& skeleton, Vector3 rest_position,
                   Ref<SceneObject> original, const std::string& asset_name, int shop_item_id, SkinPartType part)
    : part_name_(bone_name), skin_asset_name_(asset_name), shop_item_id_(shop_item_id), skin_part_(part) {
    if (original->get_name().ends_with("_skin_G"))
        AttachRigidItem(skeleton, rest_position, original);
    else
        AttachSkinnedMesh(skin_root, skeleton, original);
    if (go_) go_->set_name(part_name_ + "_skin");
}

/// Attaches a rigid item to a bone. Its template is positioned relative to a whole fighter at rest. Therefore the first
/// child object is moved by the rest position of the bone.
void SkinPart::AttachRigidItem(SkinBones& skeleton, Vector3 rest_position, Ref<SceneObject> original) {
    Ref<SceneObject> bone = FindBone(skeleton, part_name_);
    // Without the bone, nothing is copied and go_ stays empty.
    if (!bone) return;
    go_ = Scene::Copy(original, bone);
    go_->SetActive(true);
    go_->set_localPosition({});
    go_->set_localEulerAngles({90, 0, 0});
    go_->set_localScale(Vector3::one);
    if (go_->get_childCount() > 0) go_->GetChild(0)->set_localPosition(rest_position);
}

void SkinPart::AttachSkinnedMesh(Ref<SceneObject> skin_root, SkinBones& skeleton, Ref<SceneObject> original) {
    Ref<SceneObject> copy = Scene::Copy(original);
    copy->SetActive(true);
    go_ = FindMesh(*copy, part_name_);
    if (go_) {
        // The mesh must leave the copy before the copy is destroyed below, or it would be
        // destroyed with it.
        go_->set_parent(skin_root);
        if (auto renderer = go_->GetComponentInChildren<SkinnedMeshRenderer>()) BindTo(skeleton, *renderer);
    }
    // If FindMesh returned the copy itself, the copy is the item and must survive. If it found
    // nothing, the whole copy is removed.
    if (go_ != copy) Scene::Destroy(copy);
}

const std::string& SkinPart::GetSkinAssetName() { return skin_asset_name_; }

void SkinPart::Destroy() {
    if (go_) Scene::Destroy(go_);
    go_ = nullptr;
}

void SkinPart::UpdateColor(const std::string& color_name) {
    if (color_name.empty()) return;
    // For example, "skins/hat/hat.prefab" and the color "red" give "skins/hat/material/red.mat".
    // Without a slash, rfind returns npos, npos + 1 wraps around to 0, and the folder is empty.
    std::string folder = skin_asset_name_.substr(0, skin_asset_name_.rfind('/') + 1);
    std::string name = folder + "material/" + color_name + ".mat";
    if (!GameEntry::Resource->HasAsset(name)) return Log::Error("[SkinPart] skin mat assert not exist : " + name);
    color_material_name_ = name;
    // Captures the object instead of `this`, so the callback doesn't need the SkinPart to exist
    // when loading ends.
    auto success = [go = go_](std::string, Ref<Object> asset, float, std::any) {
        if (!go) return;
        go->SetActive(true);
        if (auto renderer = go->GetComponentInChildren<SkinnedMeshRenderer>())
            GetMainMaterial(*renderer) = dynamic_cast<Material*>(asset.get());
    };
    LoadReports reports;
    reports.failure = [](std::string name, LoadResourceStatus status, std::string reason, std::any) {
        Log::Error("[SkinPart] load mat: " + name + " failed");
        Log::Fatal(ToString(status) + " " + reason);
    };
    GameEntry::Resource->LoadAsset(name, nullptr, 0, {success, reports});
}

void SkinPart::UpdateShader() {
    Ref<SkinnedMeshRenderer> renderer = go_ ? go_->GetComponent<SkinnedMeshRenderer>() : nullptr;
    if (!renderer) return;
    Ref<Material>& material = GetMainMaterial(*renderer);
    // If the renderer has a list of materials, its first entry must be put into sharedMaterial
    // before the copy is made. If the list is empty, `material` already refers to sharedMaterial
    // and nothing changes.
    renderer->sharedMaterial = material;
    // `get_material` copies `sharedMaterial`, so that the item keeps its color on other fighters.
    material = renderer->get_material();
    material->set_shader("Sprites/Default");
    // Each channel is 210 / 255 = 0.8235294.
    material->set_color({0.8235294f, 0.8235294f, 0.8235294f});
}

FxPart::FxPart(SkinPartType part, Ref<SceneObject> go, const std::string& asset_path,
               const std::string& color_material_name, int shop_item_id) {
    SetParam(part, go, asset_path, color_material_name, shop_item_id);
}

// Overwrites the fields without calling Destroy on the effect that go_ held before.
void FxPart::SetParam(SkinPartType part, Ref<SceneObject> go, const std::string& asset_path,
                      const std::string& color_material_name, int shop_item_id) {
    part_name_ = part;
    go_ = go;
    fx_asset_path_ = asset_path;
    color_material_name_ = color_material_name;
    shop_item_id_ = shop_item_id;
}

const std::string& FxPart::GetFxSkinAssetName() { return fx_asset_path_; }

void FxPart::Destroy() {
    if (go_) Scene::DestroyNow(go_);
    go_ = nullptr;
}

}  // namespace brawl
