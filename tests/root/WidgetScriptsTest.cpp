/*
 * Runs short scripts against the bound controls and compares what they return, as text, with what
 * is expected. The fixture registers the core, ui and widgets types, binds them into a script
 * state and leaves three helper functions there as globals. Scripts of one test share that state,
 * so an object put into a global by one is used by those after it, and their order matters. Where
 * a script can't raise an event itself, the test finds the object by a name the script gave it and
 * raises the event from C++.
 */
#include <gtest/gtest.h>

#include "core/RegisterTypes.h"
#include "root/LuaBinder.h"
#include "script/DelegateFactory.h"
#include "support/ScriptState.h"
#include "ui/RegisterTypes.h"
#include "ui/controls/Button.h"
#include "ui/graphics/Image.h"
#include "widgets/RegisterTypes.h"
#include "widgets/events/EventTriggerListener.h"
#include "widgets/views/ListViewDelegate.h"

// Scripts reach each member of the toolkit's controls.
class WidgetScriptsTest : public testing::Test, public test::ScriptState {
protected:
    // Make returns the component, not its object, so scripts reach the object through sceneObject.
    // The object is named 'o' until a script renames it. Note gives a callback that ignores its
    // arguments and appends its name to heard; Heard joins the names with spaces and empties the
    // list, so each call tells only what came since the last one.
    WidgetScriptsTest() {
        core::RegisterTypes(world.engine.types);
        ui::RegisterTypes(world.engine.types);
        widgets::RegisterTypes(world.engine.types);
        LuaBinder::Bind(*state);
        DelegateFactory::Init();
        state->Start();
        Eval(
            "function Make(type) local o = Engine.SceneObject.New('o') return o:AddComponent(typeof(type)) "
            "end "
            "heard = {} function Note(name) return function(...) heard[#heard + 1] = name end end "
            "function Heard() local all = table.concat(heard, ' ') heard = {} return all end");
    }
    // Runs before the bases are destroyed, so the state is disposed of while the engine world
    // still exists.
    ~WidgetScriptsTest() override { state->Dispose(); }

    // Several returned values come back joined by commas, none as an empty string, and a script
    // error as text beginning with "error: ". A mismatch doesn't stop the rows after it, so one
    // failed row that should have set a global can make later ones fail too; the first failure is
    // the one to look at.
    void Check(std::initializer_list<std::pair<const char*, const char*>> cases) {
        for (auto [code, expected] : cases) EXPECT_EQ(Eval(code), expected) << code;
    }
};

TEST_F(WidgetScriptsTest, ListenersGetEventsAndHandThemOn) {
    // The loop puts method names together, such as 'Add' .. 'Drag' .. 'Listener'. The click
    // listener differs from the others: it keeps its argument in the global event, which the next
    // scripts hand to the other handlers.
    Check(
        {{"listener = Make(EventTriggerListener) listener.sceneObject.name = 'first' "
          "for _, event in ipairs{'PointerUp', 'PointerExit', 'PointerEnter', 'PointerDown', 'EndDrag', "
          "'Drag', "
          "'BeginDrag'} do listener['Add' .. event .. 'Listener'](listener, Note(event)) end "
          "listener:AddPointerClickListener(function(e) event = e end)",
          ""}});
    // The scripts here get their event data from this call; without it the global event would
    // still be nil below.
    world.engine.Find("first")->Get<Kestrel::EventTriggerListener>()->OnPointerClick(
        std::make_shared<PointerEventData>());
    // The names are heard in the order of the calls, not in that of adding the listeners.
    // PointerExit and PointerEnter are listened to but not raised, and OnSelect has no listener
    // here, so six calls leave five names.
    Check(
        {{"listener:OnBeginDrag(event) listener:OnDrag(event) listener:OnEndDrag(event) "
          "listener:OnPointerDown(event) listener:OnPointerUp(event) listener:OnSelect(event) return Heard()",
          "BeginDrag Drag EndDrag PointerDown PointerUp"},
         {"local drag = Make(UIDrag) drag:ListenDropCallback(UIDrag.DropCallBackAction(print)) "
          "drag:OnBeginDrag(event) drag:OnDrag(event) drag:OnEndDrag(event) drag:Resume()",
          ""}});
    // The strings are completed to scripts such as Make(UIDrag):OnDrag(nil). A missing event has
    // to end as a script error with this text, not as a crash.
    for (const char* call :
         {"UIDrag):OnDrag", "Engine.UI.ScrollRect):OnBeginDrag", "ListViewPageScroll):OnEndDrag"})
        EXPECT_EQ(Eval("Make(" + std::string(call) + "(nil)"),
                  "error: the object is missing or has been destroyed");
}

TEST_F(WidgetScriptsTest, ControlsTellTheirChanges) {
    // Values are brought into range when set: with maxValue 5 the slider turns 9 into 5, a limit
    // of two characters cuts 'abc' to 'ab', and the dropdown turns 7 into 1, the last index of two
    // options, then 0 once it is cleared. Three changes of isOn leave two notes, one from each
    // listener. Kill() without an argument stops the slider's tween where it is, so the value
    // stays 5 and no second note comes. Selecting a button takes the focus from the input field,
    // which ends its editing.
    Check({
        {"local t = Make(Engine.UI.Toggle) t:AddValueChangedListener(Note('value')) t.isOn = true "
         "t:AddClickListener(Note('click')) t.isOn = false t.isOn = true "
         "t.group = Make(Engine.UI.ToggleGroup) return Heard(), t.group.allowSwitchOff",
         "value click,false"},
        {"local s = Make(Engine.UI.Slider) s:AddValueChangedListener(Note('slider')) s.maxValue = 5 s.value "
         "= 9 "
         "s:DoValueLiner(0, 1, 1, nil, true):Kill() return s.value, s.minValue, s.wholeNumbers, Heard()",
         "5,0,false,slider"},
        {"local f = Make(Engine.UI.InputField) f:AddEndEditListener(Note('end')) f.characterLimit = 2 "
         "f.text = 'abc' f:Select() Make(Engine.UI.Button):Select() return f.text, f.isFocused, Heard()",
         "ab,false,end"},
        {"local d = Make(DropdownEx) d:AddOptions({'a', 'b'}) d.value = 7 d:Show() d:Hide() local value = "
         "d.value "
         "d:ClearOptions() return value, d.value",
         "1,0"},
        {"local b = Make(Engine.UI.Button) b:AddClickListener(Note('old')) b:SetClickListener(Note('new')) "
         "b.sceneObject.name = 'button'",
         ""},
    });
    // The button has had two listeners. Hearing "new" alone shows that SetClickListener drops what
    // AddClickListener had added before it.
    world.engine.Find("button")->Get<Button>()->onClick.Raise();
    EXPECT_EQ(Eval("return Heard()"), "new");
}

TEST_F(WidgetScriptsTest, ObjectsHaveTheirExtensions) {
    // Kill(true) brings a tween to its end at once, so the end values can be read without stepping
    // the world: DoNumberTo(1, 5) leaves the text 5 and DoAlpha(1, 0.5) the alpha 0.5. The
    // callbacks are heard once for each tween. GetSize takes two nils in the places of its out
    // parameters and returns both sizes. GetOrAddComponent called through the transform has to
    // find the same Text that was added through the object.
    Check({
        {"rect = Make(Engine.RectTransform) rect.localScale = Vector3(2, 2, 2) rect:Reset() "
         "return rect.localScale, rect:GetWidth(), rect:GetHeight(), rect:GetSize(nil, nil)",
         "(1, 1, 1),100,100,100,100"},
        {"local o = rect.sceneObject local text = o:GetOrAddComponent(typeof(Engine.UI.Text)) "
         "text:DoNumberTo(1, 5, 1, nil):Kill(true) local number = text.text text:DOStrText('abc', 1, "
         "nil):Kill(true) "
         "text:DoFloatNumberTo(0, 1, 1, nil, Note('step')):Kill(true) "
         "return number, text.text, Heard(), rect:GetOrAddComponent(typeof(Engine.UI.Text)) == text",
         "5,abc,step,true"},
        {"rect.sceneObject:SetLayerRecursively(7) return rect.sceneObject.layer", "7"},
        {"local g = Make(Engine.UI.CanvasGroup) g:DoAlpha(1, 0.5, 1):Kill(true) return g.alpha", "0.5"},
        {"local s = Make(Engine.UI.ScrollRect) s:DoVerticalPosition(1, 0, 1, Note('up')):Kill(true) "
         "s:DoHorizontalPosition(1, 0, 1, Note('aside')):Kill(true) return Heard()",
         "up aside"},
        {"local s = Make(Engine.UI.Shadow) s:DoEffectDistance(Vector2(0, 0), Vector2(3, 4), 1, "
         "nil):Kill(true) "
         "s:DoEffectColor(Color(0, 0, 0, 0), Color(0, 0, 0, 1), 1, nil):Kill(true) "
         "return s.effectDistance.y, s.effectColor.a",
         "4,1"},
    });
}

TEST_F(WidgetScriptsTest, ListsAskScriptsForTheirCells) {
    // A delegate made in C++ with no script functions set. Its answers in the last row, 0, 0 and
    // nil, are what a list gets when nobody has told it anything.
    state->Push(state->L, ScriptObject{{}, std::make_shared<ListViewDelegate>()});
    lua_setglobal(state->L, "plain");
    // JumpToIndex takes one to three arguments and Reload none or one; one more is refused, with
    // an error that names ListView, where PageView has these methods from. CellSizeDel doubles the
    // index, so cell 3 has the size 6. Cells that show no data yet have the indices -1. The
    // globals pages, list and scroller carry over from row to row, so list still has its functions
    // when they are read back after the reload. JumpToPageImmidate(0) has to win over the
    // JumpToPage(1) just before it.
    Check({
        {"pages = Make(PageView) pages:OnBeginDrag(nil) pages:OnEndDrag(nil) pages:Reload() "
         "pages:Reload(Note('reload')) "
         "pages.GetCellSizeDel = function(i) return Vector2(i, 2) end "
         "return pages.ActiveCellsMiddleIndex, pages.GetCellSizeDel ~= nil, pages.IsJumping",
         "0,true,false"},
        {"pages:JumpToIndex(1) pages:JumpToIndex(1, 2) pages:JumpToIndex(1, 2, 3) return pages.IsJumping",
         "true"},
        {"pages:JumpToIndex(1, 2, 3, 4)", "error: invalid arguments to method: Kestrel.ListView.JumpToIndex"},
        {"pages:Reload(nil, 1)", "error: invalid arguments to method: Kestrel.ListView.Reload"},
        {"local d = Make(PageViewSimpleDelegate) d.NumberOfCellsDel = function() return 4 end "
         "d.CellRefreshDel = PageViewSimpleDelegate.CellRefreshDelegate(Note('page')) return "
         "d.CellRefreshDel ~= nil, d.NumberOfCellsDel ~= nil",
         "true,true"},
        {"for _, type in ipairs{ListViewPageScroll, ListViewPageScroll2} do local p = Make(type) "
         "p:SetPageCount(2) p:JumpToPage(1) p:JumpToPageImmidate(0) assert(p:GetNowPage() == 0) "
         "assert(p.OnBeginDrag and p.OnEndDrag) end",
         ""},
        {"list = Make(ListViewSimpleDelegate) scroller = Make(ListScroller.UI.RecyclingScroller) "
         "list.NumberOfCellsDel = function() return 5 end list.CellSizeDel = function(i) return i * 2 end "
         "list.CellRefreshDel = Note('cell') list.CellTemplate = Make(ListViewCell) "
         "return list:GetNumberOfCells(scroller), list:GetCellViewSize(scroller, 3), "
         "list:GetCellView(scroller, 0, 0), list:CreateCell().dataIndex, list.CellTemplate.cellIndex",
         "5,6,nil,-1,-1"},
        {"list.CellTemplate:RefreshCellView() scroller.scrollingChanged = Note('moves') scroller:Reload() "
         "scroller:RefreshActiveCellViews() return scroller.scrollingChanged ~= nil, list.CellSizeDel ~= "
         "nil, "
         "list.NumberOfCellsDel ~= nil, list.CellRefreshDel ~= nil",
         "true,true,true,true"},
        {"return plain:GetNumberOfCells(scroller), plain:GetCellViewSize(scroller, 1), "
         "plain:GetCellView(scroller, 1, 1)",
         "0,0,nil"},
    });
}

TEST_F(WidgetScriptsTest, ScreensAreOrderedAndFollow) {
    // Both names of the group manager have to lead to one instance. StopType is set on the class
    // UIFollowTarget, while type, Target, Camera and Canvas belong to the component. The point (0,
    // 0, 5) lies straight ahead of a new camera at the origin and so lands at (960, 540, 0), the
    // middle of 1920 by 1080. GuideMask.Instance has to be the mask just made. GetIsGrey still
    // answers false after SetIsGrey(true, nil) on this bare object.
    Check({
        {"groups = Kestrel.Singleton_OverrideOrderGroupMgr.Instance groups:SetUIBloomOrder(65537, 70) "
         "groups:SetGroupCanvasOrderInterval(60) groups:SetGroupCanvasDirty(Make(Engine.UI.Canvas)) "
         "groups:Update() groups:OnGameStop() return groups == OverrideOrderGroupMgr.Instance",
         "true"},
        {"local o = Make(UIOverrideOrder) return o:GetTarget() == o.sceneObject", "true"},
        {"local g = Make(UIGrey) g:SetIsGrey(true, nil) return g:GetIsGrey()", "false"},
        {"SafeAreaAdpater.SetSafeAreaChangeCallBack(Note('area')) "
         "local o = Engine.SceneObject.New('o') return SafeAreaAdpater.Bind(o).sceneObject == o",
         "true"},
        {"local f, camera, canvas = Make(UIFollowTarget), Make(Engine.Camera), Make(Engine.UI.Canvas) "
         "UIFollowTarget.StopType = 1 f.type = 1 f.Target = camera.transform f.Camera = camera f.Canvas = "
         "canvas return UIFollowTarget.CalculateScreenPosition(Vector3(0, 0, 5), camera, canvas, "
         "Make(Engine.RectTransform)), UIFollowTarget.StopType, f.type, f.Target == camera.transform, "
         "f.Camera == camera, f.Canvas == canvas",
         "(960, 540, 0),1,1,true,true,true"},
        {"local d = Make(UIFollowDistance) d.MaxDistance = 5 d.TargetTransform = d.transform "
         "return d.MaxDistance, d.TargetTransform == d.transform",
         "5,true"},
        {"local a = Make(UIAttachName) a.target = a.transform a.parent = a.target return a.parent == "
         "a.transform",
         "true"},
        {"local m = Make(GuideMask) m.ChangeSpeed = 2 m.Acceleration = 3 m.waitTime = 4 "
         "m.cam = Make(Engine.Camera) m.uiRect = Make(Engine.RectTransform) m.rootRect = m.uiRect "
         "m:DoChangeEffect() return GuideMask.Instance == m, m.ChangeSpeed, m.Acceleration, m.waitTime, "
         "m.cam ~= nil, m.rootRect == m.uiRect",
         "true,2,3,4,true,true"},
    });
}

TEST_F(WidgetScriptsTest, TextsAreSetFromScripts) {
    // The two commas in "a,,2" are no slip: the text is read once before Clear and once after it,
    // when it is empty. A TextOffect of -1 comes back as 0, while the 3 of TextOffect_line is
    // kept. The row with the damage numbers returns nothing, so it only asks that the calls raise
    // no error.
    Check({
        {"local t = Make(Engine.UI.Text) t.text = 'a' t.fontSize = 20 t.fontStyle = 1 t.lineSpacing = 2 "
         "t.alignment = 4 t.supportRichText = false t.resizeTextForBestFit = true t.resizeTextMinSize = 3 "
         "t.resizeTextMaxSize = 9 t.horizontalOverflow = 1 t.verticalOverflow = 1 "
         "return t.text, t.fontSize, t.alignment, t.supportRichText, t.preferredWidth, t.preferredHeight",
         "a,20,4,false,0,0"},
        {"local t = Make(EmojiText) t.text = 'a' t.IconScale = 2 t.TextOffect = -1 t.TextOffect_line = 3 "
         "t.NotChangeHeight = true t.Is_textOffect = true t:AddClickListener(Note('click'), 1) "
         "local text = t.text t:Clear() return text, t.text, t.IconScale, t.TextOffect, t.TextOffect_line, "
         "t.NotChangeHeight, t.Is_textOffect, t:HasEmoji(), t:GetRectSize().x, t.preferredWidth, "
         "t.preferredHeight",
         "a,,2,0,3,true,true,false,0,0,0"},
        {"local d = Make(DamageTextControllerUV) d:ShowDamage('hit', '12', false, Vector3(0, 0, 0)) "
         "d:ResetMesh()",
         ""},
    });
}

TEST_F(WidgetScriptsTest, TheRestIsReached) {
    // The joystick's four events are added by names put together in the loop, and OnDragEnd is
    // also assigned directly as a field. switch is left global for the row after it, which shows
    // that Select takes no argument or one, but not two.
    Check({
        {"local j = Make(UIJoystick) for _, what in ipairs{'DragBegin', 'DragUpdate', 'DragEnd', "
         "'IsTouched'} do "
         "j['Add' .. what .. 'Listener'](j, Note(what)) end j:SetDynamicRange(1, 2) j:ResetJoystick() "
         "j.OnDragEnd = Note('end') return j.OnDragEnd ~= nil",
         "true"},
        {"local m = Make(MeshSprite) m.sprite = nil return m.sprite", "nil"},
        {"switch = Make(User.UISpriteSwitch) switch:Select() switch:Select(3)", ""},
        {"switch:Select(1, 2)", "error: invalid arguments to method: User.UISpriteSwitch.Select"},
    });
}

TEST_F(WidgetScriptsTest, CarouselsAndListsAreReached) {
    // With UpdateData(0) there are no cells, so 'fill' is never heard and the position is still 0
    // after JumpTo(3); "moved" is the scroller's own listener. view stays global for the row that
    // passes a component where an object is needed; its error names both types. UpdateContent(0,
    // 1) leaves a cell's Index at -1. An event takes a further listener by + and has to be
    // assigned back, as onValueChanged is here.
    Check({
        {"view = Make(CellScroll.K2.ScrollView) view.scroller = Make(CellScroll.Scroller) "
         "view.Context.OnCellUpdateContent = Note('fill') view:UpdateData(0) view:SelectCell(1) "
         "view:SelectCellDelay(1, 0) local scroller = view.scroller scroller:OnValueChanged(Note('moved')) "
         "scroller:JumpTo(3) return scroller.Position, view:IsLeftOrRight(view.sceneObject), Heard()",
         "0,0,moved"},
        {"local common = Make(CellScroll.K2.CommonScrollView) common:UpdateData(0) common:SelectCell(0) "
         "common:SelectCellDelay(0, 0) return common.scroller",
         "nil"},
        {"local c = Make(CellScroll.K2.Cell) c:UpdateContent(0, 1) c:UpdatePosition(0.5) c:Initialize() "
         "c:SetVisible(false) return c.Index, c.IsVisible, c.currentPosition, c.animator, c.button, c.shadow",
         "-1,false,0.5,nil,nil,nil"},
        {"local c = Make(CellScroll.K2.CommonCell) c:UpdateContent(0, 1) c:UpdatePosition(1) "
         "return c.currentPosition, c.animator, c.button",
         "1,nil,nil"},
        {"view:IsLeftOrRight(Make(CellScroll.K2.Cell))",
         "error: Engine.SceneObject expected, got CellScroll.K2.Cell"},
        {"local s = Make(Engine.UI.ScrollRect) s.content = s.sceneObject:AddComponent(typeof(Engine."
         "RectTransform)) s.verticalNormalizedPosition = 0.5 s:StopMovement() s.onValueChanged = "
         "s.onValueChanged + Note('scroll') return s.velocity.x, s.vertical",
         "0,true"},
        {"local e = Make(Engine.UI.LayoutElement) e.preferredHeight = 5 local g = Make(Engine.UI."
         "VerticalLayoutGroup) g.spacing = 3 return e.preferredHeight, e.ignoreLayout, g.spacing",
         "5,false,3"},
    });
    // Refresh doesn't fail in the script when the content has no LayoutElement; it logs a message
    // instead. That message ends in the object's name, the 'o' from Make.
    EXPECT_EQ(Eval("Make(AccordionElement):Refresh()"), "");
    EXPECT_TRUE(world.Logged("[AccordionElement] content没有指定LayoutElement，将导致BUG!!!, o"));
}

TEST_F(WidgetScriptsTest, NamesAndEffectsAreReached) {
    // Add answers true for a new name and false for one already there, and the count stays 1. The
    // two nils of GetBindPair2 hold the places of its out parameters, and name and widget come
    // back as results. Without them no overload fits; the '2' in the error counts names itself
    // besides the index. Index 1 is already out of range with one entry.
    Check({
        {"names = Make(UINameTable) local o = names.sceneObject local isNew = names:Add('me', o) "
         "local name, widget = names:GetBindPair2(0, nil, nil) return isNew, names:Add('me', o), name, "
         "widget == o, names:Find('me') == o, names.Lookup.me == o, names:GetCount()",
         "true,false,me,true,true,true,1"},
        {"names:GetBindPair2(0)", "error: no overload for method takes '2' arguments"},
        {"names:GetBindPair2(1, nil, nil)", "error: index out of range"},
        {"local g = Make(UIGradient) g.Color1 = Color(1, 0, 0, 1) g.Color2 = g.Color1 return g.Color2.g",
         "0"},
        {"local g = Make(UIGrayscale) g.GrayScale = 128 return g.GrayScale", "128"},
        {"grey = Make(K2Grey) grey.sceneObject.name = 'grey' "
         "image = grey.sceneObject:AddComponent(typeof(Engine.UI.Image))",
         ""},
    });
    // The material is given to the image from C++, so that the script below can take it from
    // image.material.
    world.engine.Find("grey")->Get<Image>()->SetMaterial(engine::CreateAsset<engine::Material>());
    // SetPercent turns the share into degrees: 0.5 of a full turn of 360 is the 180 read back from
    // _Angle.
    EXPECT_EQ(Eval("grey:SetPercent(0.5, image.material) return image.material:GetFloat('_Angle')"), "180");
}

TEST_F(WidgetScriptsTest, ModelsAndEffectsAreReached) {
    // Disabling the model calls OnDisableCall once, which is the one name heard. Its target is
    // still its own object after that object was added and removed again. UI3DShadow takes a
    // transform as its target, not an object.
    Check({
        {"local m = Make(UI3DModel) local o = m.sceneObject m.OnDisableCall = Note('model') "
         "m:OnAddSceneObject(o) m:SetIsGrey(true) m:SetIsSupportClip(true) m:OnRemoveSceneObject(o) "
         "m.enabled = false return m:GetTarget() == o, m.OnDisableCall ~= nil, Heard()",
         "true,true,model"},
        {"local e = Make(UIEffect) e:SetIsSupportMask(true) e:SetClipRect(Rect(0, 0, 1, 1), true) "
         "return e:GetTarget() == e.sceneObject",
         "true"},
        {"local s = Make(UI3DShadow) s:SetTarget(s.transform)", ""},
    });
}
