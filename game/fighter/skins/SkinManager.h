#pragma once
#include <map>

#include "game/fighter/skins/SkinPart.h"
#include "game/framework/resources/ResourceCallbacks.h"

namespace brawl {

class CharacterInformation;
class Rotation;

/// Shows the clothes, the effect and the color of a fighter. The scripts choose them.
///
/// Clothes aren't attached to the physical body, but to a second skeleton, "bone_root". Its bones follow the body
/// parts, half a unit closer to the camera.
class SCRIPT SkinManager : public Component {
public:
    /// An item that was loaded in advance, or an entry in a snapshot; see SaveWear.
    struct SCRIPT SkinRes {
        SCRIPT std::string SkinAssetName;
        SCRIPT Ref<SceneObject> ResGo;  ///< inactive copy of the template; empty in a snapshot
        SCRIPT int ShopItemId = 0;
        SCRIPT SkinPartType SkinType = SkinPartType::kUnknow;
        SCRIPT SkinBigPartType SkinBigType = SkinBigPartType::kUnknow;
        SCRIPT void Destroy();
    };
    // Arrays with one element for each slot (SkinBigPartType). An element is empty if nothing is worn in its slot.
    using SkinParts = std::array<std::shared_ptr<SkinPart>, 8>;
    using FxParts = std::array<std::shared_ptr<FxPart>, 8>;
    using SkinResources = std::array<std::shared_ptr<SkinRes>, 8>;

    // --- Skeleton
    SCRIPT Ref<SceneObject> skeleton_;
    SCRIPT SkinBones physics_bone_dict_;
    SCRIPT SkinBones skeleton_bone_dict_;
    SCRIPT std::array<Vector3, 14> position_bone_dict_;  ///< local positions of the body parts at rest, with inverted y

    void Created() override;
    void Update() override;
    void Destroyed() override;

    // --- Clothes, effects and color
    SCRIPT SkinParts skin_part_dict_;
    SCRIPT FxParts fx_part_dict_;  ///< contains at most one effect
    SCRIPT std::string wanted_fx;  ///< asset name of the current effect, or of the next one while it is loading
    SCRIPT std::array<std::string, 8> loading_part_asset_name_dict_;  ///< for each slot, the item that is being loaded
    SCRIPT SkinResources res_part_dict_;                              ///< the items for GenerateCombine
    SCRIPT std::string color_material_name_;
    SCRIPT int color_shop_item_id_ = 0;

    /// Puts on an item of clothing. Returns false if another item for this slot is still loading.
    SCRIPT bool AddSkinPart(SkinPartType part, const std::string& asset_name, int shop_item_id, SkinBigPartType slot);
    /// Loads an item in advance, so that AddSkinPart can show it without delay.
    SCRIPT void PreAddSkinPart(SkinPartType part, const std::string& asset_name, int shop_item_id,
                               SkinBigPartType slot);
    SCRIPT void DelSkinPart(SkinBigPartType slot);
    SCRIPT void PreLoadFX(SkinPartType part, const std::string& asset_name, int shop_item_id, SkinBigPartType slot);
    /// Loads and shows an effect. It replaces the current effect, even if that is in another slot.
    SCRIPT void LoadFX(SkinPartType part, const std::string& asset_name, int shop_item_id, SkinBigPartType slot);
    SCRIPT void ClearFx();
    SCRIPT void ClearPreCache();  ///< destroys all items that were loaded in advance
    /// Gives the fighter a color. "name" is the name of a material in the folder that was set with SetLineMaterialDir.
    SCRIPT void SetColorMaterial(const std::string& name, int shop_item_id);
    SCRIPT void SetLineMaterialDir(const std::string& folder);

    // --- Trying on clothes in the shop
    SCRIPT SkinResources skin_part_dict_pre;
    SCRIPT SkinResources fx_part_dict_pre;
    SCRIPT std::string color_material_name_pre;
    SCRIPT int color_shop_item_pre_id_ = 0;

    /// Stores everything that the fighter wears in a snapshot. RestoreWear puts it on again.
    SCRIPT void SaveWear();
    SCRIPT void RestoreWear();

    // --- Saving clothes. Elements with the same index in the two lists belong together. An element of the type list
    // contains the numbers of the bone, the item and the slot, for example "1_205_1".
    SCRIPT std::vector<std::string> GetSaveSkinPartType();
    SCRIPT std::vector<std::string> GetSaveSkinAssetName();
    SCRIPT std::vector<std::string> GetSaveFXPartType();
    SCRIPT std::vector<std::string> GetSaveFXAssetName();

    // --- Only for external scripts and patches
    SCRIPT bool HasSkeleton();
    SCRIPT void RemoveSkinPart(SkinBigPartType slot);  ///< does the same as DelSkinPart
    SCRIPT bool HasSkinPart(SkinBigPartType slot);
    /// Returns whether the clothes stored by `SaveWear` include this item. "kind" is 1 or 2 for clothes, 3 for effects,
    /// and any other number for colors.
    SCRIPT bool IsCurrentUsing(int kind, SkinBigPartType slot, int shop_item_id, const std::string& color_name);
    /// Puts on saved clothes. The list "assetName" contains clothes first, then the separator "|", then effects.
    SCRIPT void LoadWear(const std::string& color_name, const std::vector<std::string>& skinPartType,
                         const std::vector<std::string>& assetName, const std::vector<int>& shop_item_ids,
                         const std::vector<SkinBigPartType>& skinBigPartType, int color_shop_item_id);
    /// Combines the meshes of all items in "res_part_dict_" into one mesh.
    void GenerateCombine();

private:
    void UpdateSkeletonTransform();
    void PutOnClothes(SkinPartType part, Ref<SceneObject> original, const std::string& asset_name, int shop_item_id,
                      SkinBigPartType slot);
    void ShowEffect(SkinPartType part, Ref<SceneObject> original, const std::string& asset_name, int shop_item_id,
                    SkinBigPartType slot);
    void MoveToFighterLayer(const Ref<SceneObject>& item);
    void PreloadItem(const SkinRes& item, const std::string& itemKind);
    void LoadColorMaterial(const std::string& name);

    Ref<SceneObject> skin_root_;
    Ref<Rotation> rotation_;
    Ref<CharacterInformation> char_info_;
    std::map<std::string, SkinRes> pre_load_asset_dict_;
    std::string line_materials_dir_;
};

}  // namespace brawl
