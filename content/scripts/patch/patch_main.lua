-- The first script of all. Those of this folder come in a small bundle of their own, which may be newer than the
-- program; they bring up all the others.
require "patch/updates"
require "patch/procedures"

ProcedureManager:Start()
