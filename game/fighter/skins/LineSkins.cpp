/*
 * Links the lines of a fighter's body to points on its bones and cuts them back under clothes. The
 * constructor finds the line objects and one point for each bone, and throws if one is absent.
 * UpdateLines then hands each SetLinePositions a new list of these points, which that component
 * follows in its LateUpdate. ChangeColor works on the same lines, independently of the clothes.
 */
#include "game/fighter/skins/LineSkins.h"

#include "engine/render/LineRenderer.h"
#include "engine/render/SpriteRenderer.h"
#include "game/fighter/skins/PlayerColor.h"
#include "game/framework/boot/GameException.h"
#include "game/framework/util/ObjectExtensions.h"

namespace brawl {

namespace {

Ref<SceneObject> FindNode(Ref<SceneObject> body, const char* name) {
    if (Ref<SceneObject> node = VentrelExtension::FindInChildren(body, name)) return node;
    throw GameException(std::string("Can not find ") + name + ".");
}

}  // namespace

LineSkins::LineSkins(Ref<SceneObject> line_body, const SkinBones& physics_bones) {
    head_sprite_renderer_ = FindNode(line_body, "head")->GetComponent<engine::Visual>();
    auto findLine = [&](const char* name) { return FindNode(line_body, name)->GetComponent<SetLinePositions>(); };
    spine_line_position_ = findLine("spine");
    hand_left_line_position_ = findLine("hand_left");
    hand_right_line_position_ = findLine("hand_right");
    leg_left_line_position_ = findLine("leg_left");
    leg_right_line_position_ = findLine("leg_right");
    for (size_t i = 0; i < physics_bones.size(); ++i) {
        skin_pos_dict_[i] = VentrelExtension::FindInChildren(physics_bones[i], "skin_pos");
        if (!skin_pos_dict_[i]) throw GameException("Can not find skin pos node.");
    }
}

void LineSkins::UpdateLines(const engine::LuaTable& worn) {
    auto updateLine = [&](Ref<SetLinePositions> line, std::vector<SkinPartType> bones, size_t hiddenPoints,
                          SkinPartType coveringBone) {
        // The list is a copy made for this call, so a line gets its full length back when the bone
        // is no longer covered. A covered torso cuts the spine from 4 points to 2, which leaves
        // the head and the neck.
        if (worn.Get(static_cast<int>(coveringBone))) bones.resize(bones.size() - hiddenPoints);
        line->transforms.clear();
        for (SkinPartType bone : bones) line->transforms.push_back(BoneOf(skin_pos_dict_, bone));
        // SetLinePositions sets one point for each transform, so the count of the renderer must
        // change together with the list.
        line->GetComponent<LineRenderer>()->set_positionCount(static_cast<int>(bones.size()));
    };
    using enum SkinPartType;
    updateLine(spine_line_position_, {kHead, kNeck, kTorso, kHip}, 2, kTorso);
    updateLine(hand_left_line_position_, {kNeck, kArmLeft, kElbowLeft, kHandLeft}, 1, kHandLeft);
    updateLine(hand_right_line_position_, {kNeck, kArmRight, kElbowRight, kHandRight}, 1, kHandRight);
    updateLine(leg_left_line_position_, {kHip, kLegLeft, kKneeLeft}, 1, kKneeLeft);
    updateLine(leg_right_line_position_, {kHip, kLegRight, kKneeRight}, 1, kKneeRight);
}

void LineSkins::ChangeColor(Ref<Material> material) {
    // Only the renderers change here. When a flash ends, SetLinePositions applies the fighter's
    // own material again if there is one.
    for (const Ref<SetLinePositions>& line : {spine_line_position_, hand_left_line_position_, hand_right_line_position_,
                                              leg_left_line_position_, leg_right_line_position_})
        line->GetComponent<LineRenderer>()->sharedMaterial = material;
    // Sprites have their own color. Other renderers use the color of the material.
    if (auto sprite = engine::As<engine::SpriteRenderer>(head_sprite_renderer_.get()))
        sprite->color = material->get_color();
    else
        head_sprite_renderer_->sharedMaterial = material;
}

}  // namespace brawl
