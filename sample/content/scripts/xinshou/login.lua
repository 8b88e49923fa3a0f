-- The first screen, whose button logs the hero in.

require("connection")
require("finger")
require("screens")

function log_in_by_screen()
    local find, close = open_screen("login")
    Engine.Object.Destroy(Engine.SceneObject.Find("GameRoot/UILayer/Loading"))
    local is_pressed = false
    find("enter", Engine.UI.Button):AddClickListener(function() is_pressed = true end)
    tap_until(function() return is_pressed end, function() return place_of(find("enter")) end)
    print_log("the player enters")
    log_in("Rowan")
    close()
end
