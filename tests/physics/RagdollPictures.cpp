// Draws three ragdolls in a series of pictures: one falls, one is pushed, and one hangs from its head. To see them,
// run: ragdoll_pictures > strip.svg
#include <fmt/format.h>

#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"
#include "tests/physics/Ragdoll.h"

using namespace brawl::engine;

namespace {

// Pixels per unit of length, and the width of a column in units: each column is 256 pixels wide.
constexpr float kScale = 80, kApart = 3.2f;

void DrawRagdoll(const Ragdoll& ragdoll, float column, float row) {
    for (const auto& [name, body] : ragdoll.bodies) {
        SceneObject& object = *body->get_object();
        const auto& shape = *object.GetComponent<CapsuleCollider>();
        // These are the ends of the capsule's middle line. The round line caps set in main() add
        // the half circles.
        Vector3 a = object.TransformPoint({0, shape.halfLength, 0}),
                b = object.TransformPoint({0, -shape.halfLength, 0});
        // The screen's right is -z, so z is subtracted; 1.6 is half a column and puts z = 0 in its
        // middle.
        auto x = [&](Vector3 p) { return (column * kApart + 1.6f - p.z) * kScale; };
        // In SVG, y grows downwards. A row is 3.5 units high with the ground 3 below its top, so y
        // = 0 in the first row lands at 240.
        auto y = [&](Vector3 p) { return (row * 3.5f + 3 - p.y) * kScale; };
        bool left = name.ends_with("_l");
        // The extra 0.1 keeps the line from having no length if both ends coincide.
        fmt::print("<path d='M {:.1f} {:.1f} L {:.1f} {:.1f}' stroke='{}' stroke-width='{:.1f}'/>\n", x(a), y(a),
                   x(b) + 0.1f, y(b), left ? "#98b" : "#224", shape.radius * 2 * kScale);
    }
    fmt::print("<path d='M {0:.1f} {1:.1f} L {2:.1f} {1:.1f}' stroke='#999' stroke-width='2'/>\n",
               column * kApart * kScale, (row * 3.5f + 3) * kScale, (column + 1) * kApart * kScale - 20);
}

}  // namespace

int main() {
    constexpr int kColumns = 7;
    fmt::print(
        "<svg xmlns='http://www.w3.org/2000/svg' width='{}' height='{}' stroke-linecap='round'>\n"
        "<rect width='100%' height='100%' fill='white'/>\n",
        kColumns * kApart * kScale, 3 * 3.5f * kScale);
    Ref<SceneObject> ground = Scene::New("ground");
    // Puts the top of the ground at y = 0, where DrawRagdoll() draws its line.
    ground->set_position({0, -0.5f, 0});
    ground->AddComponent<BoxCollider>()->size = {1, 1, 40};
    for (int row = 0; row < 3; ++row) {
        Ragdoll ragdoll({0, row == 1 ? 0.8f : 0, 0});
        if (row == 1) ragdoll.SetFacing(-1);
        if (row == 1) ragdoll.bodies["torso"]->AddForce({0, 2, -12}, ForceMode::VelocityChange);
        if (row == 2) ragdoll.bodies["head"]->get_object()->AddComponent<FixedJoint>();
        for (int column = 0; column < kColumns; ++column) {
            DrawRagdoll(ragdoll, column, row);
            // The pauses grow by 15 frames each, so the pictures show frames 0, 15, 45, 90, 150,
            // 225 and 315: close together while much happens, and further apart later.
            for (int i = 0; i < 15 * (column + 1); ++i) Loop::RunFrame();
        }
        // All rows use the same place in the scene, so the old ragdoll must go before the next one
        // is created.
        Scene::DestroyNow(ragdoll.root);
    }
    fmt::print("</svg>\n");
}
