wait(3)
assert(#engine.Scene.FindAll("Scaler") > 0, "parts of the map must begin to change their size")
