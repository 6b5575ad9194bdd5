-- A robin hops about where it stands, takes wing when a fight comes near, and is back once it is quiet.

lua_logic_scripts = lua_logic_scripts or {}
local robin = {}
lua_logic_scripts["props/robin"] = robin

local tooNear, quiet = 2.6, 5 -- units, seconds
local birds = {} -- by object

function robin.Start()
    local object = robin.transform__
    for old in pairs(birds) do
        if game.game_runtime.IsNull(old) then birds[old] = nil end
    end
    birds[object] = {bird = object:Find("bird"), home = object.position, away = 0, hop = 1 + 3 * math.random(), side = 1}
end

local function IsAnybodyNear(place)
    for _, fighter in ipairs(engine.Scene.FindAll(game.Controller)) do
        local torso = fighter.Torso
        if torso and not fighter.info.isDead then
            local way = torso.position - place
            if way.y * way.y + way.z * way.z < tooNear * tooNear then return true end
        end
    end
end

--- `way`: 0 on the ground, 1 out of the picture.
local function Show(self, way, height)
    local flight = way * way
    self.bird.localPosition = engine.Vector3(0, height + 14 * flight, -9 * way * self.side)
    self.bird.localScale = engine.Vector3(1, 1, self.side)
    local beat = way > 0 and math.sin(engine.Time.time * 45) * 60 or 0
    self.bird:Find("wing").localRotation = engine.Quaternion.Euler(engine.Vector3(beat, 0, 0))
end

function robin.Update()
    local self = birds[robin.transform__]
    local seconds = engine.Time.deltaTime
    self.look = (self.look or 0) - seconds
    if self.look <= 0 then
        self.look = 0.1
        self.scared = IsAnybodyNear(self.home)
    end
    if self.scared then
        self.calm = quiet
        if self.away == 0 then self.side = math.random() < 0.5 and 1 or -1 end
    end
    self.calm = math.max((self.calm or 0) - seconds, 0)
    self.away = self.calm > 0 and math.min(self.away + seconds * 0.9, 1) or math.max(self.away - seconds * 0.6, 0)

    self.hop = self.hop - seconds
    if self.hop < -0.25 then self.hop = 0.6 + 3 * math.random() end
    local jump = self.hop < 0 and self.away == 0 and math.sin(-self.hop / 0.25 * math.pi) * 0.22 or 0
    Show(self, self.away, jump)
end
