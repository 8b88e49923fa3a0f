-- What the scripts of a game hear from the parts of a screen, and do with them.

local parts = {}

local NORMAL = 7  -- load priority
local TEXTS = { "", "short", "<b>bold</b> and <size=40>large", "[smile][flag][heart]", "一二三四五六七八九十",
    "<button><1>come here</button>", "<button><1><line>a link that is much longer than the line that it stands in</line></button>" }

local camera = Engine.SceneObject.Find("GameRoot/UICamera"):GetComponent(Engine.Camera)

local function count() return Player.Any(200) end
local function tell() parts.surprise() end

local function fill(cell, index)
    local text = cell.sceneObject:GetComponentInChildren(Engine.UI.Text)
    if text then text.text = tostring(index) end
    tell()
end
local function size_of(index) return 60 + index % 5 * 20 end

-- A thing that stands among the graphics; how it is told, and what is known of it while it is there.
local function show_thing(archive, asset, scale, tell_of)
    return function(place)
        local id
        id = SceneObjects.Create(archive, asset, false, function(_, thing)
            if not thing then return end
            thing.transform.localScale = Vector3(scale, scale, scale)
            if tell_of then tell_of(place, thing) end
            Scheduler.Delay(function() SceneObjects.Release(id) end, Player.Any(40) / 10)
        end, NORMAL, place.transform)
    end
end
local function add_to_model(place, thing)
    if not Engine.Object.Equals(place, nil) then place:OnAddSceneObject(thing) end
end

-- By class: what is listened to once, and what is done again and again.
local KINDS = {
    { Engine.UI.Button, function(button) button:SetClickListener(tell) end, {
        function(button) button.interactable = not button.interactable end,
        function(button) button:Select() end,
    } },
    { Engine.UI.Toggle, function(toggle) toggle:AddValueChangedListener(tell) end, {
        function(toggle) toggle.isOn = not toggle.isOn end,
    } },
    { Engine.UI.Slider, function(slider) slider:AddValueChangedListener(tell) end, {
        function(slider) slider.value = Player.Any(10) / 10 end,
        function(slider) slider:DoValueLiner(0, 1, 0.5, tell, true) end,
    } },
    { Engine.UI.InputField, function(field) field:AddEndEditListener(tell) end, {
        function(field) field.text = TEXTS[Player.Any(#TEXTS) + 1] end,
        function(field) field:Select() end,
    } },
    { DropdownEx, function(dropdown) dropdown.onValueChanged = dropdown.onValueChanged + tell end, {
        function(dropdown) dropdown:Show() end,
        function(dropdown) dropdown:Hide() end,
        function(dropdown) dropdown:AddOptions({ "further" }) end,
        function(dropdown) dropdown:ClearOptions() end,
    } },
    { UIDrag, function(drag) drag:ListenDropCallback(tell) end, { function(drag) drag:Resume() end } },
    { UIGrey, nil, { function(grey) grey:SetIsGrey(not grey:GetIsGrey(), nil) end } },
    { UIGrayscale, nil, { function(grey) grey.GrayScale = Player.Any(256) end } },
    { Engine.UI.Text, nil, {
        function(text) text.text = TEXTS[Player.Any(#TEXTS) + 1] end,
        function(text) text:DoNumberTo(0, Player.Any(10000), 0.5, tell) end,
        function(text) text:DOStrText("letter by letter", 0.5, tell) end,
    } },
    { EmojiText, function(text) text:AddClickListener(tell, 1) end, {
        function(text) text.text = TEXTS[Player.Any(#TEXTS) + 1] end,
        function(text) text.IconScale = 1 + Player.Any(3) end,
    } },
    { Engine.UI.ScrollRect, nil, {
        function(scroll) scroll.normalizedPosition = Vector2(Player.Any(11) / 10, Player.Any(11) / 10) end,
        function(scroll) scroll:DoVerticalPosition(0, 1, 0.3, tell) end,
        function(scroll) scroll:StopMovement() end,
    } },
    { PageViewSimpleDelegate, function(cells)
        cells.NumberOfCellsDel = count
        cells.CellRefreshDel = function(index, cell) fill(cell.transform, index) end
    end },
    { Kestrel.ListView, function(list)
        list.GetCellSizeDel = function(i) return Vector2(size_of(i), size_of(i)) end
    end, {
        function(list) list:Reload(tell) end,
        function(list) list:JumpToIndex(Player.Any(220)) end,
        function(list) list:JumpToIndex(Player.Any(220), 0, 1) end,
    } },
    { ListViewSimpleDelegate, function(cells)
        cells.NumberOfCellsDel = count
        cells.CellSizeDel = size_of
        cells.CellRefreshDel = fill
    end },
    { ListScroller.UI.RecyclingScroller, function(scroller) scroller.scrollingChanged = tell end, {
        function(scroller) scroller:Reload() end,
        function(scroller) scroller:RefreshActiveCellViews() end,
    } },
    { ListViewPageScroll, function(pages) pages:SetPageCount(20) end, {
        function(pages) pages:JumpToPage(Player.Any(20)) end,
        function(pages) pages:JumpToPageImmidate(Player.Any(20)) end,
    } },
    { ListViewPageScroll2, function(pages) pages:SetPageCount(3) end, {
        function(pages) pages:JumpToPage(Player.Any(3)) end,
        function(pages) pages:JumpToPageImmidate(Player.Any(3)) end,
    } },
    { CellScroll.K2.ScrollView, function(view) view.Context.OnCellUpdateContent = tell end, {
        function(view) view:UpdateData(Player.Any(20)) end,
        function(view) view:SelectCell(Player.Any(20)) end,
    } },
    { CellScroll.K2.CommonScrollView, function(view) view.Context.OnCellUpdateContent = tell end, {
        function(view) view:UpdateData(Player.Any(20)) end,
        function(view) view:SelectCellDelay(Player.Any(20), 0.3) end,
    } },
    { AccordionElement, nil, { function(section) section:Refresh() end } },
    { UI3DModel, function(model) model.OnDisableCall = tell end, {
        show_thing("actors/hero", "model", 150, add_to_model),
        show_thing("effects/village", "fire", 50, add_to_model),
        function(model) model:SetIsGrey(Player.Any(2) == 1) end,
        function(model) model:SetIsSupportClip(Player.Any(2) == 1) end,
    } },
    { UIEffect, nil, {
        show_thing("effects/village", "fire", 50),
        function(effect) effect:SetIsSupportMask(Player.Any(2) == 1) end,
    } },
    { GuideMask, nil, {
        function(guide)
            guide.uiRect, guide.rootRect, guide.cam = guide.transform.parent, guide.transform, camera
            guide.sceneObject:SetActive(true)
            guide:DoChangeEffect()
        end,
        function(guide) guide.sceneObject:SetActive(false) end,
    } },
    { DamageTextControllerUV, nil, {
        function(numbers) numbers:ShowDamage("hit", tostring(Player.Any(99999)), false, Vector3(0, 0, 0)) end,
        function(numbers) numbers:ResetMesh() end,
    } },
    { UIJoystick, function(stick)
        stick:AddDragBeginListener(tell)
        stick:AddDragUpdateListener(tell)
        stick:AddDragEndListener(tell)
    end, { function(stick) stick:ResetJoystick() end } },
}

-- Lists into `deeds` what can be done with the tree.
function parts.listen(tree, deeds)
    for _, kind in ipairs(KINDS) do
        local class, listen, actions = unpack(kind)
        local part = tree:GetComponent(class)
        if part then
            if listen then listen(part) end
            for _, action in ipairs(actions or {}) do deeds[#deeds + 1] = { part = part, action = action } end
        end
    end
    for i = 0, tree.childCount - 1 do parts.listen(tree:GetChild(i), deeds) end
end

return parts
