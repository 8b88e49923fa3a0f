-- The screen of the game: the joystick, the chat, and the numbers of a fight.

require("screens")

local LINES = 4  -- that the chat shows

local find, numbers
local lines = {}

-- `walk` gets the stick's way to the right and upward while it is held, `stop` comes when it is let go.
function open_hud(walk, stop)
    find = open_screen("game")
    local stick = find("joystick", UIJoystick)
    stick:AddDragUpdateListener(walk)
    stick:AddDragEndListener(stop)
    numbers = create("ui/fight", "damage", find("numbers").transform)
end

function joystick() return find("joystick") end
function bag_button() return find("bag") end

-- A click on the text's first link calls `on_link`.
function chat(text, on_link)
    local line = Engine.Object.Instantiate(find("line"), find("chat"))
    line:SetActive(true)
    local shown = line:GetComponent(EmojiText)
    shown.text = text
    if on_link then shown:AddClickListener(on_link, 1) end
    lines[#lines + 1] = line
    if #lines > LINES then Engine.Object.Destroy(table.remove(lines, 1)) end
    return line
end

function show_damage(target, amount)
    local place = numbers.transform:InverseTransformPoint(place_over(target.position))
    numbers:GetComponent(DamageTextControllerUV):ShowDamage("hit", tostring(amount), false, place)
end
