// SkinManager, part 2: clothes, effects and the color of a fighter.
#include <algorithm>

#include "engine/render/Material.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "engine/scene/Template.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/skins/SkinManager.h"
#include "game/framework/boot/GameEntry.h"
#include "game/framework/boot/GameException.h"
#include "game/framework/boot/Log.h"
#include "game/framework/lua/CSCallback.h"
#include "game/framework/resources/ResourceComponent.h"
#include "game/framework/util/ObjectExtensions.h"

namespace brawl {

namespace {

template <class T>
T* FindSlot(std::array<T, 8>& worn, SkinBigPartType slot) {
    // Slots are numbered from 1: slot 1 is element 0, and slot 8 is element 7. A slot of 0 wraps
    // around to the largest size_t value, so the single comparison below rejects it along with
    // numbers above 8.
    auto index = static_cast<size_t>(slot) - 1;
    return index < worn.size() ? &worn[index] : nullptr;
}

/// Returns the root object of a template, or an empty reference if the asset isn't a template.
Ref<SceneObject> GetTemplateRoot(Ref<Object> asset) {
    // The cast of an empty asset also gives null, so callers cover an empty result and a wrong
    // asset type with one test.
    auto* original = dynamic_cast<engine::Template*>(asset.get());
    return original ? original->get_root() : nullptr;
}

LoadReports LogLoadFailure(const std::string& itemKind) {
    LoadReports reports;
    reports.failure = [itemKind](std::string name, LoadResourceStatus status, std::string reason, std::any) {
        Log::Warning("[SkinManager] load " + itemKind + ": " + name + " failed");
        Log::Fatal(ToString(status) + " " + reason);
    };
    return reports;
}

template <class T>
std::string FormatSavedPart(SkinPartType part, const T& worn, size_t index) {
    // The index becomes a slot number again: bone 9 with item 310 at index 2 gives "9_310_3".
    return std::to_string(static_cast<int>(part)) + "_" + std::to_string(worn.shop_item_id_) + "_" +
           std::to_string(index + 1);
}

}  // namespace

// --- Clothes

bool SkinManager::AddSkinPart(SkinPartType part, const std::string& asset_name, int shop_item_id,
                              SkinBigPartType slot) {
    // A preloaded item needs no load, so it is put on even while the slot is busy. It goes to the
    // slot that was given when it was preloaded, not to the argument.
    if (auto ready = pre_load_asset_dict_.find(asset_name); ready != pre_load_asset_dict_.end()) {
        PutOnClothes(part, ready->second.ResGo, asset_name, shop_item_id, ready->second.SkinBigType);
        return true;
    }
    auto* worn = FindSlot(skin_part_dict_, slot);
    // False is reserved for a busy slot, so this error and a failed load also return true.
    if (!worn) {
        Log::Error("loading skin part data error. skin_asset_name: " + asset_name);
        return true;
    }
    if (*worn && (*worn)->skin_asset_name_ == asset_name) return true;
    std::string& loading = *FindSlot(loading_part_asset_name_dict_, slot);
    if (!loading.empty()) return false;

    // Marks the slot as busy during the load: another call for it that arrives meanwhile returns
    // false. The mark is removed before the result is checked, so that an empty result doesn't
    // block the slot.
    loading = asset_name;
    Ref<SceneObject> original = GetTemplateRoot(GameEntry::Resource->LoadAssetSynch(asset_name));
    loading.clear();
    if (original)
        PutOnClothes(part, original, asset_name, shop_item_id, slot);
    else
        Log::Error("skin part res object is null. skin_asset_name: " + asset_name);
    return true;
}

void SkinManager::PutOnClothes(SkinPartType part, Ref<SceneObject> original, const std::string& asset_name,
                               int shop_item_id, SkinBigPartType slot) {
    auto* worn = FindSlot(skin_part_dict_, slot);
    // Checked before the old item is destroyed, so a call with an unusable slot or an unknown bone
    // changes nothing.
    if (!skin_root_ || !worn || part == SkinPartType::kUnknow) return;
    if (*worn) (*worn)->Destroy();
    // Bones are numbered from 1 too, so bone 9 is element 8, the torso.
    size_t bone = static_cast<size_t>(part) - 1;
    *worn = std::make_shared<SkinPart>(physics_bone_dict_.at(bone)->get_name(), skin_root_, skeleton_bone_dict_,
                                       position_bone_dict_[bone], original, asset_name, shop_item_id, part);
    if ((*worn)->go_) MoveToFighterLayer((*worn)->go_);
    CSCallback::CallIfDefined("OnSkinManagerAddSkinPart", get_object(), static_cast<int>(slot), shop_item_id);
}

/// Puts an item on the fighter's layer, so that cameras show or hide it together with the fighter.
void SkinManager::MoveToFighterLayer(const Ref<SceneObject>& item) {
    VentrelExtension::SetLayerRecursively(item, get_object()->get_layer());
}

void SkinManager::DelSkinPart(SkinBigPartType slot) {
    if (auto* worn = FindSlot(skin_part_dict_, slot); worn && *worn) {
        (*worn)->Destroy();
        worn->reset();
    }
    // This call is made even if nothing was worn in the slot.
    CSCallback::CallIfDefined("ONSkinManagerRemoveSkinPart", get_object(), static_cast<int>(slot));
}

void SkinManager::RemoveSkinPart(SkinBigPartType slot) { DelSkinPart(slot); }

bool SkinManager::HasSkinPart(SkinBigPartType slot) {
    auto* worn = FindSlot(skin_part_dict_, slot);
    return worn && *worn;
}

// --- Loading clothes in advance

void SkinManager::SkinRes::Destroy() {
    if (ResGo) Scene::Destroy(ResGo);
    ResGo = nullptr;
}

void SkinManager::PreAddSkinPart(SkinPartType part, const std::string& asset_name, int shop_item_id,
                                 SkinBigPartType slot) {
    PreloadItem({asset_name, nullptr, shop_item_id, part, slot}, "skin part");
}

void SkinManager::PreLoadFX(SkinPartType part, const std::string& asset_name, int shop_item_id, SkinBigPartType slot) {
    PreloadItem({asset_name, nullptr, shop_item_id, part, slot}, "fx");
}

void SkinManager::PreloadItem(const SkinRes& item, const std::string& itemKind) {
    if (pre_load_asset_dict_.contains(item.SkinAssetName)) return;
    auto success = [self = Ref<SkinManager>(this), item, itemKind](std::string name, Ref<Object> asset, float,
                                                                   std::any) {
        if (!self) return;
        Ref<SceneObject> original = GetTemplateRoot(asset);
        if (!original) throw GameException(itemKind + " res object is null.");
        SkinRes& loadedItem = self->pre_load_asset_dict_[name];
        // Two requests for an asset can both pass the check above if neither has finished. The
        // second result then replaces the first, whose copy must be destroyed here. For a new
        // entry, this does nothing.
        loadedItem.Destroy();
        // This also overwrites ResGo with the empty reference of the item, so the copy has to be
        // assigned afterwards.
        loadedItem = item;
        loadedItem.ResGo = Scene::CopyAndPrepare(original, nullptr, [](SceneObject& copy) { copy.SetActive(false); });
        loadedItem.ResGo->set_name(original->get_name());  // SkinPart needs the original name, without "(Clone)"
        Scene::KeepAcrossScenes(loadedItem.ResGo);  // so that it doesn't have to be loaded again in the next arena
    };
    GameEntry::Resource->LoadAsset(item.SkinAssetName, nullptr, 0, {success, LogLoadFailure(itemKind)});
}

// Preloaded copies are kept across scenes and would outlive the fighter without this call.
void SkinManager::Destroyed() { ClearPreCache(); }

void SkinManager::ClearPreCache() {
    // SkinRes has no destructor that removes its object, so clearing the map alone isn't enough.
    for (auto& [name, ready] : pre_load_asset_dict_) ready.Destroy();
    pre_load_asset_dict_.clear();
}

// --- Effects

void SkinManager::LoadFX(SkinPartType part, const std::string& asset_name, int shop_item_id, SkinBigPartType slot) {
    // Remembers the latest request. If effect A is requested and then B, the callback of A finds B
    // here and stops, even if A finishes last.
    wanted_fx = asset_name;
    if (auto found = pre_load_asset_dict_.find(asset_name); found != pre_load_asset_dict_.end()) {
        const SkinRes& ready = found->second;
        return ShowEffect(ready.SkinType, ready.ResGo, asset_name, ready.ShopItemId, ready.SkinBigType);
    }
    auto success = [=, self = Ref<SkinManager>(this)](std::string name, Ref<Object> asset, float, std::any) {
        if (!self || self->wanted_fx != name) return;
        Ref<SceneObject> original = GetTemplateRoot(asset);
        if (!original) throw GameException("fx res object is null.");
        self->ShowEffect(part, original, name, shop_item_id, slot);
    };
    GameEntry::Resource->LoadAsset(asset_name, nullptr, 0, {success, LogLoadFailure("fx")});
}

void SkinManager::ShowEffect(SkinPartType part, Ref<SceneObject> original, const std::string& asset_name,
                             int shop_item_id, SkinBigPartType slot) {
    auto* worn = FindSlot(fx_part_dict_, slot);
    if (!skin_root_ || !worn || part == SkinPartType::kUnknow) return;
    Ref<SceneObject> bone = BoneOf(skeleton_bone_dict_, part);
    // The checks come before ClearFx, so the current effect stays if there is no bone to carry the
    // new one.
    if (!bone) return;
    Ref<SceneObject> copy = Scene::Copy(original, bone);
    // The original may be a preloaded item, which is kept inactive.
    copy->SetActive(true);
    copy->set_name(original->get_name());
    copy->set_localPosition({});
    copy->set_localRotation({});
    MoveToFighterLayer(copy);
    ClearFx();
    // ClearFx has emptied this name, so it is set again for the effect that is now shown.
    wanted_fx = asset_name;
    *worn = std::make_shared<FxPart>(part, copy, asset_name, "", shop_item_id);
}

void SkinManager::ClearFx() {
    // Also drops a load in progress, because its callback no longer finds its name here.
    wanted_fx.clear();
    for (std::shared_ptr<FxPart>& worn : fx_part_dict_) {
        if (worn) worn->Destroy();
        worn.reset();
    }
}

// --- Color

void SkinManager::SetLineMaterialDir(const std::string& folder) { line_materials_dir_ = folder; }

void SkinManager::SetColorMaterial(const std::string& name, int shop_item_id) {
    if (name == color_material_name_) return;
    // Must be set before the load starts, because the callback compares this name and drops the
    // results of earlier requests.
    color_material_name_ = name;
    color_shop_item_id_ = shop_item_id;
    LoadColorMaterial(name);
}

void SkinManager::LoadColorMaterial(const std::string& name) {
    // The empty name is stored as the choice, but the material of the fighter stays as it is.
    if (name.empty()) return;
    std::string asset = line_materials_dir_ + "/" + name + ".mat";
    if (!GameEntry::Resource->HasAsset(asset))
        return Log::Warning("[SkinManager] line skin mat assert not exist : " + asset);
    auto success = [self = Ref<SkinManager>(this), name](std::string, Ref<Object> loaded, float, std::any) {
        if (self && self->color_material_name_ == name)
            self->char_info_->SetCharMaterial(dynamic_cast<Material*>(loaded.get()));
    };
    GameEntry::Resource->LoadAsset(asset, nullptr, 0, {success, LogLoadFailure("line mat")});
}

// --- Trying on clothes in the shop

void SkinManager::SaveWear() {
    color_material_name_pre = color_material_name_;
    color_shop_item_pre_id_ = color_shop_item_id_;
    for (size_t i = 0; i < skin_part_dict_.size(); ++i) {
        const auto& part = skin_part_dict_[i];
        const auto& fx = fx_part_dict_[i];
        // Empties both entries first, so that items from an earlier snapshot don't remain in slots
        // that are now empty.
        skin_part_dict_pre[i] = fx_part_dict_pre[i] = nullptr;
        // SkinBigType keeps its default value, because RestoreWear derives the slot from the
        // index.
        if (part)
            skin_part_dict_pre[i] = std::make_shared<SkinRes>(
                SkinRes{part->skin_asset_name_, nullptr, part->shop_item_id_, part->skin_part_});
        if (fx)
            fx_part_dict_pre[i] =
                std::make_shared<SkinRes>(SkinRes{fx->fx_asset_path_, nullptr, fx->shop_item_id_, fx->part_name_});
    }
}

void SkinManager::RestoreWear() {
    // Calls "wear" for each filled element and passes the index plus 1 as the slot, so element 2
    // goes to slot 3.
    auto each = [](const SkinResources& worn, auto wear) {
        for (size_t i = 0; i < worn.size(); ++i)
            if (const auto& res = worn[i]) wear(*res, static_cast<SkinBigPartType>(i + 1));
    };
    each(skin_part_dict_pre, [&](const SkinRes& res, SkinBigPartType slot) {
        AddSkinPart(res.SkinType, res.SkinAssetName, res.ShopItemId, slot);
    });
    SetColorMaterial(color_material_name_pre, color_shop_item_pre_id_);
    each(fx_part_dict_pre, [&](const SkinRes& res, SkinBigPartType slot) {
        LoadFX(res.SkinType, res.SkinAssetName, res.ShopItemId, slot);
    });
}

bool SkinManager::IsCurrentUsing(int kind, SkinBigPartType slot, int shop_item_id, const std::string& color_name) {
    if (kind < 1 || kind > 3) return color_material_name_pre == color_name;
    auto* worn = FindSlot(kind == 3 ? fx_part_dict_pre : skin_part_dict_pre, slot);
    return worn && *worn && (*worn)->ShopItemId == shop_item_id;
}

// --- Saving clothes

std::vector<std::string> SkinManager::GetSaveSkinPartType() {
    std::vector<std::string> parts;
    // Skips empty slots in the same order as GetSaveSkinAssetName, which keeps the two lists
    // aligned. With items in slots 1 and 4, both have 2 elements.
    for (size_t i = 0; i < skin_part_dict_.size(); ++i)
        if (const auto& worn = skin_part_dict_[i]) parts.push_back(FormatSavedPart(worn->skin_part_, *worn, i));
    return parts;
}

std::vector<std::string> SkinManager::GetSaveSkinAssetName() {
    std::vector<std::string> names;
    for (const auto& worn : skin_part_dict_)
        if (worn) names.push_back(worn->skin_asset_name_);
    return names;
}

std::vector<std::string> SkinManager::GetSaveFXPartType() {
    std::vector<std::string> parts;
    for (size_t i = 0; i < fx_part_dict_.size(); ++i)
        if (const auto& worn = fx_part_dict_[i]) parts.push_back(FormatSavedPart(worn->part_name_, *worn, i));
    return parts;
}

std::vector<std::string> SkinManager::GetSaveFXAssetName() {
    std::vector<std::string> names;
    for (const auto& worn : fx_part_dict_)
        if (worn) names.push_back(worn->fx_asset_path_);
    return names;
}

void SkinManager::LoadWear(const std::string& color_name, const std::vector<std::string>& skinPartType,
                           const std::vector<std::string>& assetName, const std::vector<int>& shop_item_ids,
                           const std::vector<SkinBigPartType>& skinBigPartType, int color_shop_item_id) {
    if (skinPartType.size() != assetName.size())
        Log::Warning("load skinPartType {0} and assetName {1} error,count is not equal",
                     std::to_string(skinPartType.size()), std::to_string(assetName.size()));
    bool isFx = false;
    for (size_t i = 0; i < assetName.size(); ++i) {
        // The separator takes up an index in the other lists too. For the names "shirt", "|" and
        // "glow", index 1 of the others is skipped, and "glow" uses index 2.
        if (assetName[i] == "|") {
            isFx = true;
            continue;
        }
        // The conversion stops at the first character that isn't a digit, so "1_205_1" gives bone
        // 1. Text without a leading number throws.
        auto part = static_cast<SkinPartType>(std::stoi(skinPartType.at(i)));
        if (isFx)
            LoadFX(part, assetName[i], shop_item_ids.at(i), skinBigPartType.at(i));
        else
            AddSkinPart(part, assetName[i], shop_item_ids.at(i), skinBigPartType.at(i));
    }
    SetColorMaterial(color_name, color_shop_item_id);
}

// --- Combining meshes

void SkinManager::GenerateCombine() {
    // Collects the parts, materials and bones of all items, then gives them to one renderer on the
    // skeleton. There is one material for each part, in the same order.
    auto* mesh = new engine::Mesh;
    std::vector<Ref<SceneObject>> bones;
    std::vector<Ref<Material>> materials;
    for (const std::shared_ptr<SkinRes>& res : res_part_dict_) {
        if (!res || !res->ResGo) continue;
        auto renderer = res->ResGo->GetComponentInChildren<engine::SkinnedMeshRenderer>(true);
        if (!renderer || !renderer->sharedMesh) continue;
        for (int part = 0; part < renderer->sharedMesh->get_subMeshCount(); ++part) {
            // The last argument is the number of bones collected so far, which is where the bones
            // of this renderer will begin. If the first item has 3 bones, the second gets 3. The
            // bones must therefore be added after this loop.
            mesh->AppendPart(*renderer->sharedMesh, part, static_cast<int>(bones.size()));
            // A mesh can have more parts than its renderer has materials. The remaining parts use
            // sharedMaterial, so that each part still gets an entry.
            bool hasOwnMaterial = part < static_cast<int>(renderer->sharedMaterials.size());
            materials.push_back(hasOwnMaterial ? renderer->sharedMaterials[part] : renderer->sharedMaterial);
        }
        for (const Ref<SceneObject>& bone : renderer->bones) {
            auto hasSameName = [&](const Ref<SceneObject>& own) {
                // Matched by name, because the renderer refers to the bones of the item and not to
                // those of this fighter.
                return own && bone && own->get_name() == bone->get_name();
            };
            auto own = std::find_if(skeleton_bone_dict_.begin(), skeleton_bone_dict_.end(), hasSameName);
            // A bone without a match still adds an empty element. Leaving it out would shift the
            // indexes of the bones after it.
            bones.push_back(own != skeleton_bone_dict_.end() ? *own : nullptr);
        }
    }
    // The renderer of an earlier call is removed at once, before the new one is added, so that the
    // two don't exist side by side.
    if (auto old = skeleton_->GetComponent<engine::SkinnedMeshRenderer>()) {
        if (old->sharedMesh) Scene::Destroy(old->sharedMesh);
        Scene::DestroyNow(old);
    }
    auto combined = skeleton_->AddComponent<engine::SkinnedMeshRenderer>();
    combined->sharedMesh = mesh;
    combined->bones = bones;
    combined->sharedMaterials = materials;
}

}  // namespace brawl
