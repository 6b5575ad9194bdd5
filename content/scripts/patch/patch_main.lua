-- The first script that runs. The scripts in this folder update the game's content and then load all other scripts.
-- They have their own small bundle, because they are loaded first.
require "patch/updates"
require "patch/procedures"

ProcedureManager:Start()
