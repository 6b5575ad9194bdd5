-- Shows three buttons for weapons. A click on a button shows the weapon's name and number below the buttons. With a
-- gamepad, only these three buttons can be selected, because the fourth button doesn't belong to their group.
local label = gameObject:Find("sign"):GetComponent(engine.Text)

function Start()
    for i, weaponName in ipairs {"pistol", "sword", "bow"} do
        local button = gameObject:Find("rack/" .. i):GetComponent(game.GunButtonUI)
        button:Init(weaponName, i, function(name, number) label.text = name .. ", number " .. number end)
    end
end
