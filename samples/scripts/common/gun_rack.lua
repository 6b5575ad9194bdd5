-- Three buttons that stand for weapons. Whoever clicks one reads its name and number below them. With a controller the
-- focus stays among the three: the fourth button is out of the group.
local sign = gameObject:Find("sign"):GetComponent(engine.Text)

function Start()
    for i, name in ipairs {"pistol", "sword", "bow"} do
        local button = gameObject:Find("rack/" .. i):GetComponent(game.GunButtonUI)
        button:Init(name, i, function(weapon, number) sign.text = weapon .. ", number " .. number end)
    end
end
