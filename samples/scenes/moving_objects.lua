local mirrored = engine.Scene.Find("mirrored")
wait(3)
assert(mirrored.localScale.x < 0, "the object must shrink until it is turned inside out; its scale is " .. mirrored.localScale.x)
