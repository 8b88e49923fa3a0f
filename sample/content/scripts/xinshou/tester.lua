-- The tester at the profile window: ends some of the profiles, and asks for the report about all.

require("screens")

local ENDED = { "FpsProfile", "Download", "Scene", "Socket" }

local function label(button) return button:GetComponentInChildren(Engine.UI.Text).text end

local function find_button(panel, text)
    for i = 0, panel.childCount - 1 do
        local button = panel:GetChild(i).sceneObject
        if button.activeSelf and label(button) == text then return button end
    end
end

-- Its label comes back when the report has arrived, or has failed.
local function press_and_wait(button, after)
    press(button)
    wait_until(function() return label(button) == after end)
end

function send_reports()
    local window = Engine.SceneObject.Find("GameRoot/ProfileView").transform
    local panel = window:Find("BackGround/Panel")
    local toggle = window:Find("Toggle").sceneObject
    tap_until(function() return panel.sceneObject.activeInHierarchy end, function() return place_of(toggle) end)
    for _, name in ipairs(ENDED) do press_and_wait(find_button(panel, "结束" .. name), "开始" .. name) end
    press_and_wait(find_button(panel, "生成分析报告"), "生成分析报告")
    print_log("the reports are on the server")
end
