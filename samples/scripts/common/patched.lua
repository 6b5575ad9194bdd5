-- Starts the patch module. The scene file lists this object before the patched object, so that the methods are already
-- replaced when the patched object is created.
game.HotPatch.RuntimeLoad.InitHotfixRunner(engine.Assets.Load("hotfix/start"))
