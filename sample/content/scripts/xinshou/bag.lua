-- The bag: some hundred cells, of which only those exist that are seen, and the hero as he looks.

require("finger")
require("screens")

local CELLS = 300
local SCALE = 150  -- units of the screen for a metre

local function show_cells(find)
    local cells = find("cells", PageViewSimpleDelegate)
    cells.NumberOfCellsDel = function() return CELLS end
    cells.CellRefreshDel = function(index, cell)
        cell:GetComponentInChildren(Engine.UI.Text).text = tostring(index + 1)
    end
    find("cells", Kestrel.ListView):Reload()
end

local function show_hero(find)
    local place = find("model")
    local model, id = create("actors/hero", "model", place.transform)
    model.transform.localScale = Vector3(SCALE, SCALE, SCALE)
    place:GetComponent(UI3DModel):OnAddSceneObject(model)
    return id
end

local function press(button)
    local is_pressed = false
    button:GetComponent(Engine.UI.Button):SetClickListener(function() is_pressed = true end)
    tap_until(function() return is_pressed end, function() return place_of(button) end)
end

-- The player opens it by this button, scrolls, and closes it.
function look_into_bag(button)
    press(button)
    local find, close = open_screen("bag")
    show_cells(find)
    local model = show_hero(find)
    drag(place_of(find("cells")), Vector2(0, 250), 10)
    WaitForSeconds(0.5)
    print_log("the bag has", CELLS, "cells, made:", find("content").transform.childCount)
    press(find("close"))
    SceneObjects.Release(model)
    close()
end
