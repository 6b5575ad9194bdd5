wait(3)
local rope = engine.Scene.Find("hook"):GetComponent(engine.RopeJoint)
assert(rope, "the fighter who has touched the hook must hang on the rope")
local length = (rope.connectedBody.object.position - rope.object.position).magnitude
assert(length < 2.6, "the rope must be at most 2.5 units long, not " .. length)
