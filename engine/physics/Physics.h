#pragma once
#include <functional>
#include <vector>

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"

namespace brawl::engine {

/// A result of a raycast, a circle cast or an overlap query.
struct SCRIPT Hit {
    SCRIPT Ref<Collider> collider;
    SCRIPT Ref<Rigidbody> rigidbody;  ///< empty for static ground
    /// The point where the ray touches the collider. For overlap queries, the point of the collider that is nearest to
    /// the center of the query.
    SCRIPT Vector3 point;
    /// The direction away from the surface. Zero if the center of an overlap query is inside the collider.
    SCRIPT Vector3 normal;
    SCRIPT float distance = 0;
};

/// The settings of the physics simulation, and queries that find colliders. The simulation is two-dimensional: bodies
/// move in the plane of the y and z axes.
///
/// Queries see the current positions of all objects, even if an object was moved or created in this frame. `layerMask`
/// is a bit mask of the layers to search (bit n = layer n). Triggers and colliders that aren't solid are ignored.
/// Colliders that don't overlap the query on the x axis, which points into the screen, are ignored, too. A ray along
/// this axis finds the colliders at one point of the screen, the nearest first.
class SCRIPT Physics {
public:
    static constexpr int kAllLayers = -1;
    static constexpr float kMaxDistance = 10000;

    /// Simulates one fixed step, and then calls the contact callbacks of all components. These callbacks may create and
    /// destroy any object.
    static void Step();

    SCRIPT static Vector3 get_gravity();
    SCRIPT static void set_gravity(Vector3 newGravity);

    /// Sets whether the colliders of two layers can collide with each other. By default, all layers can.
    SCRIPT static void SetLayersCollide(int layerA, int layerB, bool doCollide);
    SCRIPT static bool DoLayersCollide(int layerA, int layerB);

    /// Finds the nearest collider in the path of a ray. Returns false if there is none. Colliders that contain the
    /// start of the ray are ignored.
    SCRIPT static bool Raycast(Vector3 origin, Vector3 direction, out<Hit> hit, float maxDistance = kMaxDistance,
                               int layerMask = kAllLayers);
    /// Finds the nearest collider in the path of a moving circle. Returns false if there is none. Colliders that touch
    /// the circle at its start are ignored.
    SCRIPT static bool CircleCast(Vector3 origin, float radius, Vector3 direction, out<Hit> hit,
                                  float maxDistance = kMaxDistance, int layerMask = kAllLayers);
    /// Returns all colliders in the path of a ray, the nearest first.
    SCRIPT static std::vector<Hit> RaycastAll(Vector3 origin, Vector3 direction, float maxDistance = kMaxDistance,
                                              int layerMask = kAllLayers);

    /// Returns all colliders that overlap a circle, the nearest first.
    SCRIPT static std::vector<Hit> OverlapCircle(Vector3 center, float radius, int layerMask = kAllLayers);
    /// Returns all colliders that overlap a box, the nearest first. `angle` rotates the box around the x axis, in
    /// degrees.
    SCRIPT static std::vector<Hit> OverlapBox(Vector3 center, Vector3 halfSize, float angle = 0,
                                              int layerMask = kAllLayers);
    /// Returns all colliders that overlap this one, the nearest first. The collider itself may be disabled.
    SCRIPT static std::vector<Hit> OverlapCollider(Ref<Collider> collider, int layerMask = kAllLayers);

    /// Draws the state of the simulation for one game frame, for debugging. The outlines of moving colliders are
    /// yellow, those of sleeping ones blue, and static ground is green. Triggers and colliders that aren't solid are
    /// paler. The joints between bodies are drawn as red lines.
    SCRIPT static void Draw();

private:
    using HitCallback = std::function<void(const Hit&)>;
    /// Calls `onFound` for each collider whose bounding box overlaps a box, with the collider's outline in world space.
    static void FindCollidersInBox(b2Vec2 lowerCorner, b2Vec2 upperCorner, float centerX, float halfDepth,
                                   int layerMask, const std::function<void(Collider&, const Outline&)>& onFound);
    static void FindCollidersInPath(Vector3 origin, float radius, Vector3 direction, float maxDistance, int layerMask,
                                    const HitCallback& onFound);
    static void FindCollidersAlongX(Vector3 origin, float radius, bool forward, float maxDistance, int layerMask,
                                    const HitCallback& onFound);
    /// Returns all colliders that overlap an area, the nearest first. `halfDepth` is the extent of the area to each
    /// side along the x axis.
    static std::vector<Hit> FindCollidersInArea(const Outline& area, Vector3 center, float halfDepth, int layerMask);
};

}  // namespace brawl::engine
