#pragma once
#include "engine/script/LuaValue.h"
#include "game/presentation/skins/SkinPart.h"

namespace brawl {

namespace engine {
class Visual;
}
class SetLinePositions;

/// The lines of a fighter's body, shortened where clothes hide them. Scripts make one for whom they dress.
class SCRIPT LineSkins {
public:
    /// Of the fighter's "line_renderers", and its body's bones as its SkinManager knows them.
    SCRIPT LineSkins(Ref<SceneObject> line_body, const SkinBones& physics_bones);

    Ref<engine::Visual> head_sprite_renderer_;
    Ref<SetLinePositions> spine_line_position_, hand_left_line_position_, hand_right_line_position_,
        leg_left_line_position_, leg_right_line_position_;
    SkinBones skin_pos_dict_;  ///< where the lines run through each bone

    /// `worn` has an entry for each bone that is covered. A torso leaves out the trunk below the neck; a hand or a
    /// knee, the end of its line.
    SCRIPT void UpdateLines(const engine::LuaTable& worn);
    /// Of this body only, and without telling anybody: to show how a colour would look.
    SCRIPT void ChangeColor(Ref<Material> material);
};

}  // namespace brawl
