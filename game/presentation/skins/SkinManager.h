#pragma once
#include <map>

#include "game/framework/resources/ResourceCallbacks.h"
#include "game/presentation/skins/SkinPart.h"

namespace brawl {

class CharacterInformation;
class Rotation;

/// Dresses a fighter, as the scripts ask. Clothes never touch the jointed body: they hang on a second skeleton,
/// "bone_root", whose bones follow the body's, half a unit nearer to the camera.
class SCRIPT SkinManager : public Component {
public:
    /// A piece of clothing that is ready to be worn, or was worn once.
    struct SCRIPT SkinRes {
        SCRIPT std::string SkinAssetName;
        SCRIPT Ref<SceneObject> ResGo;  ///< an inactive copy; empty in a snapshot
        SCRIPT int ShopItemId = 0;
        SCRIPT SkinPartType SkinType = SkinPartType::kUnknow;
        SCRIPT SkinBigPartType SkinBigType = SkinBigPartType::kUnknow;
        SCRIPT void Destroy();
    };
    // By SkinBigPartType, as scripts count. Empty = nothing there.
    using SkinParts = std::array<std::shared_ptr<SkinPart>, 8>;
    using FxParts = std::array<std::shared_ptr<FxPart>, 8>;
    using SkinResources = std::array<std::shared_ptr<SkinRes>, 8>;

    // --- The skeleton
    SCRIPT Ref<SceneObject> skeleton_;
    SCRIPT SkinBones physics_bone_dict_;
    SCRIPT SkinBones skeleton_bone_dict_;
    SCRIPT std::array<Vector3, 14> position_bone_dict_;  ///< the body's bones at rest, upside down

    void Created() override;
    void Update() override;
    void Destroyed() override;
    SCRIPT bool HasSkeleton();

    // --- What is worn
    SCRIPT SkinParts skin_part_dict_;
    SCRIPT FxParts fx_part_dict_;  ///< one at most
    SCRIPT std::string wanted_fx;  ///< that one, or the next, which is still being loaded
    SCRIPT std::array<std::string, 8> loading_part_asset_name_dict_;
    SCRIPT SkinResources res_part_dict_;
    SCRIPT std::string color_material_name_;
    SCRIPT int color_shop_item_id_ = 0;

    SCRIPT bool AddSkinPart(SkinPartType part, const std::string& asset_name, int shop_item_id, SkinBigPartType slot);
    SCRIPT void PreAddSkinPart(SkinPartType part, const std::string& asset_name, int shop_item_id,
                               SkinBigPartType slot);
    SCRIPT void DelSkinPart(SkinBigPartType slot);
    SCRIPT void RemoveSkinPart(SkinBigPartType slot);
    SCRIPT bool HasSkinPart(SkinBigPartType slot);
    SCRIPT void PreLoadFX(SkinPartType part, const std::string& asset_name, int shop_item_id, SkinBigPartType slot);
    /// Takes the place of any other effect.
    SCRIPT void LoadFX(SkinPartType part, const std::string& asset_name, int shop_item_id, SkinBigPartType slot);
    SCRIPT void ClearFx();
    SCRIPT void ClearPreCache();
    SCRIPT void SetColorMaterial(const std::string& name, int shop_item_id);
    SCRIPT void SetLineMaterialDir(const std::string& folder);

    // --- Trying on
    SCRIPT SkinResources skin_part_dict_pre;
    SCRIPT SkinResources fx_part_dict_pre;
    SCRIPT std::string color_material_name_pre;
    SCRIPT int color_shop_item_pre_id_ = 0;

    SCRIPT void SaveWear();
    SCRIPT void RestoreWear();
    /// Whether the snapshot holds it. Kinds 1 and 2 are clothes, 3 effects, all others colours.
    SCRIPT bool IsCurrentUsing(int kind, SkinBigPartType slot, int shop_item_id, const std::string& color_name);

    // --- Keeping it: lists of the same order. A part reads "bone_item_slot", all numbers.
    SCRIPT std::vector<std::string> GetSaveSkinPartType();
    SCRIPT std::vector<std::string> GetSaveSkinAssetName();
    SCRIPT std::vector<std::string> GetSaveFXPartType();
    SCRIPT std::vector<std::string> GetSaveFXAssetName();
    /// Clothes first, then "|" among the asset names, then effects.
    SCRIPT void LoadWear(const std::string& color_name, const std::vector<std::string>& skinPartType,
                         const std::vector<std::string>& assetName, const std::vector<int>& shop_item_ids,
                         const std::vector<SkinBigPartType>& skinBigPartType, int color_shop_item_id);

    /// Makes one mesh of all that `res_part_dict_` holds.
    void GenerateCombine();

private:
    void UpdateSkeletonTransform();
    void PutOn(SkinPartType part, Ref<SceneObject> original, const std::string& asset_name, int shop_item_id,
               SkinBigPartType slot);
    void PlaceFx(SkinPartType part, Ref<SceneObject> original, const std::string& asset_name, int shop_item_id,
                 SkinBigPartType slot);
    void TakeAlong(const Ref<SceneObject>& worn);
    void PreLoad(const SkinRes& wanted, const std::string& what);
    void ChangeLineColor(const std::string& name);

    Ref<SceneObject> skin_root_;
    Ref<Rotation> rotation_;
    Ref<CharacterInformation> char_info_;
    std::map<std::string, SkinRes> pre_load_asset_dict_;
    std::string line_materials_dir_;
};

}  // namespace brawl
