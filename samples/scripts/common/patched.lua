-- Starts the patch module. In the scene file, this object comes before the patched one, so that its methods are already
-- replaced when it is created.
game.HotPatch.RuntimeLoad.InitHotfixRunner(engine.Assets.Load("hotfix/start"))
