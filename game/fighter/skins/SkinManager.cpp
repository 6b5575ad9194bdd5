// SkinManager, part 1: the skeleton for clothes.
#include "game/fighter/skins/SkinManager.h"

#include <cmath>

#include "game/fighter/body/Rotation.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/framework/boot/GameException.h"
#include "game/framework/boot/Log.h"
#include "game/framework/util/ObjectExtensions.h"

namespace brawl {

namespace {

constexpr float kClothesX = -0.5f;  // x coordinate of the clothes, between the body and the camera

struct Bone {
    const char* name;
    Vector3 facingLeft, facingRight;  // rotation of clothes on this bone, as Euler angles
    bool turns = false;               // true: clothes rotate with this bone
};

constexpr Vector3 kTrunkFacingLeft{-90, 0, 0}, kTrunkFacingRight{-90, 180, 0};
constexpr Vector3 kLegFacingLeft{-90, 180, 180}, kLegFacingRight{90, 180, 180};
constexpr Bone kBones[] = {
    {"head", kTrunkFacingLeft, kTrunkFacingRight},        {"neck", kTrunkFacingLeft, kTrunkFacingRight},
    {"arm_left", {0, 90, 180}, {0, 90, 180}, true},       {"elbow_left", {0, 90, 180}, {180, 90, 0}, true},
    {"hand_left", {0, 90, 180}, {0, 90, 180}, true},      {"arm_right", {0, -90, 180}, {0, -90, 180}, true},
    {"elbow_right", {0, -90, 180}, {180, -90, 0}, true},  {"hand_right", {0, -90, 180}, {0, -90, 180}, true},
    {"torso", kTrunkFacingLeft, kTrunkFacingRight},       {"hip", kTrunkFacingLeft, kTrunkFacingRight},
    {"leg_left", kLegFacingLeft, kLegFacingRight, true},  {"knee_left", kLegFacingLeft, kLegFacingRight, true},
    {"leg_right", kLegFacingLeft, kLegFacingRight, true}, {"knee_right", kLegFacingLeft, kLegFacingRight, true},
};

/// Returns the rotation of clothes on a rotating bone. Usually, the bone rotates only in the plane of the fight, and
/// its rotation is applied to the clothes. Otherwise, only its angle about the z axis is applied.
Quaternion CombineRotations(Quaternion bone, Quaternion clothes) {
    bool inPlane = std::abs((bone * Vector3::right).y) < 0.0002f;
    return inPlane ? bone * clothes : clothes * Quaternion::Euler({0, 0, bone.get_eulerAngles().z});
}

}  // namespace

void SkinManager::Created() {
    SceneObject& fighter = *get_object();
    skeleton_ = fighter.Find("bone_root");
    if (!skeleton_) throw GameException("Can not find bone_root");
    rotation_ = GetComponent<Rotation>();
    char_info_ = GetComponent<CharacterInformation>();
    skin_root_ = Scene::New("skin_manager", &fighter);
    skin_root_->set_position({});
    for (size_t i = 0; i < std::size(kBones); ++i) {
        Ref<SceneObject> bone = fighter.Find(std::string("physics_bone/") + kBones[i].name);
        if (!bone) throw GameException(std::string("Can not find physics_bone/") + kBones[i].name);
        physics_bone_dict_[i] = bone;
        Vector3 restPosition = bone->get_localPosition();
        position_bone_dict_[i] = {restPosition.x, -restPosition.y, restPosition.z};
    }
    for (size_t i = 0; i < std::size(kBones); ++i) {
        Ref<SceneObject> bone = VentrelExtension::FindInChildren(skeleton_, kBones[i].name);
        if (!bone) throw GameException(std::string("Can not find ") + kBones[i].name + " from skeleton.");
        skeleton_bone_dict_[i] = bone;
    }
}

void SkinManager::Update() { UpdateSkeletonTransform(); }

bool SkinManager::HasSkeleton() { return static_cast<bool>(skeleton_); }

void SkinManager::UpdateSkeletonTransform() {
    static const auto boneRotations = [] {  // rotations for each bone when the fighter looks left and right
        std::array<std::array<Quaternion, 2>, std::size(kBones)> result;
        for (size_t i = 0; i < result.size(); ++i)
            result[i] = {Quaternion::Euler(kBones[i].facingLeft), Quaternion::Euler(kBones[i].facingRight)};
        return result;
    }();
    for (size_t i = 0; i < std::size(kBones); ++i) {
        if (!skeleton_bone_dict_[i] || !physics_bone_dict_[i]) continue;
        engine::Pose bodyPose = physics_bone_dict_[i]->get_pose();
        Quaternion rotation = boneRotations[i][rotation_->lookingRight ? 1 : 0];
        if (kBones[i].turns) rotation = CombineRotations(bodyPose.rotation, rotation);
        skeleton_bone_dict_[i]->set_pose({{kClothesX, bodyPose.position.y, bodyPose.position.z}, rotation});
    }
}

}  // namespace brawl
