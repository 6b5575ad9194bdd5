#pragma once
#include <array>
#include <memory>

#include "game/Engine.h"

namespace brawl {

/// The bones to which clothes can be attached. The number of a bone is its index in the SkinBones arrays, plus 1.
enum class SCRIPT SkinPartType {
    kUnknow,
    kHead,
    kNeck,
    kArmLeft,
    kElbowLeft,
    kHandLeft,
    kArmRight,
    kElbowRight,
    kHandRight,
    kTorso,
    kHip,
    kLegLeft,
    kKneeLeft,
    kLegRight,
    kKneeRight
};

/// The slots for clothes and effects. A fighter can wear one item in each slot.
enum class SCRIPT SkinBigPartType {
    kUnknow,
    kHead,
    kBack,
    kLeftHand,
    kRightHand,
    kFxHead,
    kFxBack,
    kFxLeftHand,
    kFxRightHand
};

/// One scene object for each bone. Scripts use SkinPartType as index, and C++ code uses BoneOf.
using SkinBones = std::array<Ref<SceneObject>, 14>;
inline Ref<SceneObject>& BoneOf(SkinBones& bones, SkinPartType part) { return bones.at(static_cast<size_t>(part) - 1); }

/// An item of clothing that a fighter wears.
class SCRIPT SkinPart {
public:
    /// Creates the item from a template. If the template's name ends with "_skin_G", the item is rigid and attached to
    /// one bone. Otherwise, the template must contain a skinned mesh, which is attached to the fighter's bones with the
    /// same names.
    SkinPart(const std::string& bone_name, Ref<SceneObject> skin_root, SkinBones& skeleton, Vector3 rest_position,
             Ref<SceneObject> original, const std::string& asset_name, int shop_item_id, SkinPartType part);

    SCRIPT std::string part_name_;  ///< name of the bone
    SCRIPT Ref<SceneObject> go_;    ///< the visible object; empty if the template was invalid
    SCRIPT std::string skin_asset_name_;
    SCRIPT std::string color_material_name_;
    SCRIPT int shop_item_id_ = 0;
    SCRIPT SkinPartType skin_part_ = SkinPartType::kUnknow;

    SCRIPT const std::string& GetSkinAssetName();
    void Destroy();
    /// Loads another material for the item, from the folder "material" beside the item's template.
    SCRIPT void UpdateColor(const std::string& color_name);
    /// Shows the item in gray, for items that the player doesn't own yet.
    SCRIPT void UpdateShader();

private:
    void AttachRigidItem(SkinBones& skeleton, Vector3 rest_position, Ref<SceneObject> original);
    void AttachSkinnedMesh(Ref<SceneObject> skin_root, SkinBones& skeleton, Ref<SceneObject> original);
};

/// An effect that a fighter wears, such as particles or a trail.
class SCRIPT FxPart {
public:
    FxPart(SkinPartType part, Ref<SceneObject> go, const std::string& asset_path,
           const std::string& color_material_name, int shop_item_id);

    SCRIPT SkinPartType part_name_ = SkinPartType::kUnknow;
    SCRIPT Ref<SceneObject> go_;
    SCRIPT std::string fx_asset_path_;
    SCRIPT std::string color_material_name_;  ///< not used yet; effects keep their own colors
    SCRIPT int shop_item_id_ = 0;

    SCRIPT void SetParam(SkinPartType part, Ref<SceneObject> go, const std::string& asset_path,
                         const std::string& color_material_name, int shop_item_id);
    SCRIPT const std::string& GetFxSkinAssetName();
    /// Destroys the effect immediately, not at the end of the frame, because the next effect may appear in the same
    /// frame.
    void Destroy();
};

}  // namespace brawl
