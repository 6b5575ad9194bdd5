/*
 * Draws the colliders and joints of the simulation as lines for debugging. `Physics::Draw` first
 * updates the simulation from the scene, then moves each collider's outline to the position of its
 * body and passes it to `DrawOutline`.
 */
#include <box2d/b2_joint.h>

#include <numbers>

#include "engine/physics/Physics.h"
#include "engine/physics/Solver.h"
#include "engine/render/Renderer.h"

namespace brawl::engine {
namespace {

/// Draws the outline of a shape. If the shape has a radius, its corners are drawn as arcs.
void DrawOutline(const Outline& outline, float x, Color color) {
    constexpr float kPi = std::numbers::pi_v<float>;
    std::vector<Vector3> line;
    for (int i = 0; i < outline.count; ++i) {
        b2Vec2 corner = outline.corners[i],
               previousEdge = corner - outline.corners[(i + outline.count - 1) % outline.count],
               nextEdge = outline.corners[(i + 1) % outline.count] - corner;
        // The corners are in counter-clockwise order, so an edge's direction minus 90 degrees
        // points outwards. The arc turns from the normal of the previous edge to that of the next
        // one.
        float startAngle = std::atan2(previousEdge.y, previousEdge.x),
              turnAngle = std::atan2(b2Cross(previousEdge, nextEdge), b2Dot(previousEdge, nextEdge));
        // The edges of a circle have no length and those of a capsule reverse, so their angles are
        // useless or ambiguous. A circle gets one full turn, and each end of a capsule a half
        // turn.
        if (outline.count < 3) turnAngle = 2 * kPi / outline.count;
        // A right angle is split into 4 sections of 22.5 degrees.
        int sectionCount = outline.radius > 0 ? static_cast<int>(std::ceil(turnAngle / (kPi / 8))) : 1;
        for (int section = 0; section <= sectionCount; ++section) {
            float angle = startAngle - kPi / 2 + turnAngle * static_cast<float>(section) / sectionCount;
            line.push_back(FromPlane(corner + outline.radius * b2Vec2(std::cos(angle), std::sin(angle)), x));
        }
    }
    for (size_t i = 0; i < line.size(); ++i) Renderer::DrawLine(line[i], line[(i + 1) % line.size()], color);
}

}  // namespace

void Physics::Draw() {
    Solver& solver = Solver::Get();
    solver.UpdateSimulationFromScene();
    for (const Collider* collider : solver.colliders) {
        if (!collider->solverBody) continue;
        Color color = !collider->owner                  ? Color(0.3f, 1, 0.6f)
                      : collider->solverBody->IsAwake() ? Color(1, 0.9f, 0.2f)
                                                        : Color(0.5f, 0.7f, 1);
        if (collider->isTrigger || !collider->solid) color.a = 0.4f;
        DrawOutline(collider->outline.Transformed(collider->solverBody->GetTransform()), collider->location.x, color);
    }
    for (b2Joint* joint = solver.world.GetJointList(); joint; joint = joint->GetNext()) {
        const Color color(1, 0.4f, 0.4f);
        Vector3 from = FromPlane(joint->GetAnchorA()), to = FromPlane(joint->GetAnchorB());
        // The static anchor stands for the scene itself, so a line from its center would mean
        // nothing.
        if (joint->GetBodyA() != solver.staticAnchor)
            Renderer::DrawLine(FromPlane(joint->GetBodyA()->GetWorldCenter()), from, color);
        Renderer::DrawLine(from, to, color);
        Renderer::DrawLine(to, FromPlane(joint->GetBodyB()->GetWorldCenter()), color);
    }
}

}  // namespace brawl::engine
