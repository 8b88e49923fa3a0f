-- The screens, each made from its template in the archive ui/screens.

require("waiting")

local layer = Engine.SceneObject.Find("GameRoot/UILayer").transform

-- Returns a function that finds a part of the screen by its name, and one that closes it.
function open_screen(name)
    local screen, id = create("ui/screens", name)
    screen.transform:SetParent(layer, false)
    local names = screen:GetComponent(UINameTable)
    local function find(part, class)
        local object = names:Find(part)
        return class and object:GetComponent(class) or object
    end
    return find, function() SceneObjects.Release(id) end
end
