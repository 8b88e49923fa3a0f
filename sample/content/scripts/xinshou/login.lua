-- The first screen: the player chooses a village from a long list, and a spotlight shows how to enter it.

require("connection")
require("finger")
require("screens")

local VILLAGES = 200

local function show_villages(find, choose)
    local list = find("villages", ListViewSimpleDelegate)
    list.NumberOfCellsDel = function() return VILLAGES end
    list.CellRefreshDel = function(cell, index)
        local row = cell.sceneObject
        row:GetComponentInChildren(Engine.UI.Text).text = "Village " .. index + 1
        row:GetComponent(Engine.UI.Button):SetClickListener(function() choose(index + 1) end)
    end
end

function log_in_by_screen()
    local find, close = open_screen("login")
    Engine.Object.Destroy(Engine.SceneObject.Find("GameRoot/UILayer/Loading"))
    local village, is_pressed
    show_villages(find, function(number) village = number end)
    find("enter", Engine.UI.Button):AddClickListener(function() is_pressed = true end)

    local function middle() return place_of(find("villages")) end
    drag(middle(), Vector2(0, 200), 5)
    local aside = 30
    tap_until(function() return village end, function()
        aside = 30 - aside  -- the list may have stopped with a gap between two rows in its middle
        return middle() + Vector2(0, aside)
    end)
    point_at(find("guide", GuideMask), find("enter"))
    tap_until(function() return is_pressed end, function() return place_of(find("enter")) end)
    print_log("the player enters village", village)
    log_in("Rowan")
    close()
end
