#pragma once
#include <array>
#include <memory>

#include "game/Engine.h"

namespace brawl {

/// The bones that clothes hang on, in the order of the skeleton's tables.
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

/// Where a fighter can wear something: one thing in each place.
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

/// One scene object for each bone. Scripts reach them by SkinPartType, C++ through BoneOf.
using SkinBones = std::array<Ref<SceneObject>, 14>;
inline Ref<SceneObject>& BoneOf(SkinBones& bones, SkinPartType part) { return bones.at(static_cast<size_t>(part) - 1); }

/// A piece of clothing that a fighter wears.
class SCRIPT SkinPart {
public:
    /// A template whose name ends in "_skin_G" hangs stiffly on the bone; any other one holds a skinned mesh, which is
    /// bound to the fighter's own bones by their names.
    SkinPart(const std::string& bone_name, Ref<SceneObject> skin_root, SkinBones& skeleton, Vector3 rest_position,
             Ref<SceneObject> original, const std::string& asset_name, int shop_item_id, SkinPartType part);

    SCRIPT std::string part_name_;  ///< the bone's
    SCRIPT Ref<SceneObject> go_;    ///< empty when the template was of no use
    SCRIPT std::string skin_asset_name_;
    SCRIPT std::string color_material_name_;
    SCRIPT int shop_item_id_ = 0;
    SCRIPT SkinPartType skin_part_ = SkinPartType::kUnknow;

    SCRIPT const std::string& GetSkinAssetName();
    void Destroy();
    /// Takes the material of that name from the folder "material" beside the part's template.
    SCRIPT void UpdateColor(const std::string& color_name);
    /// Plain grey, as for something that isn't owned yet.
    SCRIPT void UpdateShader();

private:
    void Hang(SkinBones& skeleton, Vector3 rest_position, Ref<SceneObject> original);
    void Bind(Ref<SceneObject> skin_root, SkinBones& skeleton, Ref<SceneObject> original);
};

/// An effect that a fighter wears: particles, a trail.
class SCRIPT FxPart {
public:
    FxPart(SkinPartType part, Ref<SceneObject> go, const std::string& asset_path,
           const std::string& color_material_name, int shop_item_id);

    SCRIPT SkinPartType part_name_ = SkinPartType::kUnknow;
    SCRIPT Ref<SceneObject> go_;
    SCRIPT std::string fx_asset_path_;
    SCRIPT std::string color_material_name_;  ///< effects keep their own colours so far
    SCRIPT int shop_item_id_ = 0;

    SCRIPT void SetParam(SkinPartType part, Ref<SceneObject> go, const std::string& asset_path,
                         const std::string& color_material_name, int shop_item_id);
    SCRIPT const std::string& GetFxSkinAssetName();
    /// At once, unlike clothes: the next effect takes its place in the same frame.
    void Destroy();
};

}  // namespace brawl
