-- Starts the patch module before the object below it in the scene awakes.
game.HotPatch.RuntimeLoad.InitHotfixRunner(engine.Assets.Load("hotfix/start"))
