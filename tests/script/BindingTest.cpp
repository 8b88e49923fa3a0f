/*
 * Runs short Lua snippets against a few C++ types bound through script::ClassTree and compares
 * what comes back as text. The fixture binds the types into the Lua state before each test; Eval
 * then runs a snippet and returns its results joined by commas, or the message after "error: ".
 * Lua globals last from one Eval to the next within a test, so the order of the calls matters.
 * Later tests turn to the state itself: disposal, delayed releases, garbage collection, coroutines
 * and modules.
 */
#include "script/Binding.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "script/CallbackTypes.h"
#include "script/ScriptCall.h"
#include "script/WebGLLuaConfuse.h"
#include "support/ScriptState.h"

namespace binding_test {  // named: templates keep these types in their lambdas

struct Inner {  // a value: scripts hold copies
    static constexpr base::TypeInfo Info{"Test.Inner"};
    std::string name;
    int32_t Rename(const std::string& to) {
        name = to;
        return int32_t(to.size());
    }
};

// Handed to scripts as a shared object, unlike Inner. Its members each stand for a kind of
// binding: output parameters, overloads, defaults, callbacks, events, statics and 64-bit numbers.
struct Shape : base::Typed {
    TYPED(Shape, base::Typed, "Test.Shape")
    std::string label = "shape";
    Callback_int picked;
    base::Event<Callback_int> moved;
    // Being static, it outlives the Lua state of a test, so the fixture clears it to keep handlers
    // of an earlier test from being called.
    static inline base::Event<Callback_string> said;
    static inline int32_t count = 5;
    std::string Describe() const { return label; }
    // Scripts pass placeholders for the two references and receive them as results: Corner(4, nil,
    // nil) returns 4 and 8. Leaving the placeholders out is an error.
    void Corner(int index, int& x, int& y) const {
        x = index;
        y = index * 2;
    }
    // Bound together with TakeText under one name; the word in front of the result shows which of
    // the two was chosen.
    std::string Take(int number) { return "int " + std::to_string(number); }
    std::string TakeText(const std::string& text) { return "text " + text; }
    // The binding supplies 3 and false for missing arguments: Grow(2) is 2 * 3 = 6, Grow(2, 2) is
    // 4, and a final true doubles that to 8.
    float Grow(float by, int times, bool twice) { return by * float(times) * (twice ? 2 : 1); }
    void Fail() { throw std::runtime_error("out of paint"); }
    void Each(const Callback_int& callback) {
        for (int i = 0; i < 3; ++i) callback(i);
    }
    int Ask(const ListNumberOfCellsDelegate& callback) { return callback(); }
    // A script function that returns nil arrives as an empty optional and becomes "none".
    std::string Title(const GetSceneNameDelegate& callback) { return callback(5).value_or("none"); }
    std::string Send(const std::string& url, int timeout) { return url + " for " + std::to_string(timeout); }
    std::string SendThen(const std::string& url, const Callback&) { return url + " then"; }
    int64_t wide = 5;
    bool IsType(const base::TypeInfo* type) { return Type().Is(*type); }
    // Not owned. The fixture points it at the state of the current test, so that Run can enter Lua
    // again from within a call that came from Lua.
    static inline LuaState* state;
    bool Run(const std::string& code) {
        try {
            state->DoString(code, "run");
            // Reached only if the code compiled and ran. A ScriptError ends here and turns into
            // false, so the calling script carries on.
            return true;
        } catch (const ScriptError&) {
            return false;
        }
    }
    // The reference refuses nil with an error, while the pointer accepts it and has a default of
    // none.
    static std::string Meet(const Shape& a, const Shape* b) { return a.label + (b ? b->label : " alone"); }
};
struct Circle : Shape {
    TYPED(Circle, Shape, "Test.Circle")
    int32_t radius = 7;
};

// The fixture leaves this type unbound, so it can show binding on demand.
struct Lazy : base::Typed {
    TYPED(Lazy, base::Typed, "Test.Lazy")
};

class Binding : public testing::Test, public test::ScriptState {
protected:
    Binding() {
        // The callback types are registered before any class is bound or any script can pass a
        // function.
        DelegateFactory::Init();
        script::ClassTree tree(*state);
        using script::Opt;
        tree.Module("", [&] {
            // Bound ahead of its base class, so the tests also cover that order:
            // Circle.New():Describe() still has to find the method of Shape.
            tree.Class<Circle>("Circle")
                .Var<&Circle::radius>("radius")
                .Ctor<[] { return std::make_shared<Circle>(); }>();
            tree.Class<Shape>("Shape")
                .Ctor<[] { return std::make_shared<Shape>(); }>()
                .Fn<&Shape::Describe>("Describe")
                .Fn<&Shape::Corner>("Corner")
                .Fn<&Shape::Take, &Shape::TakeText>("Take")
                .Fn<Opt<&Shape::Grow, 3, false>>("Grow")
                .Fn<&Shape::Fail>("Fail")
                .Fn<&Shape::Each>("Each")
                .Fn<&Shape::Ask>("Ask")
                .Fn<&Shape::Title>("Title")
                .Fn<&Shape::Send, &Shape::SendThen>("Send")
                .Fn<Opt<&Shape::Meet, script::none>>("Meet")
                .Fn<&Shape::IsType>("IsType")
                .Fn<&Shape::Run>("Run")
                .Var<&Shape::wide>("wide")
                .Var<&Shape::label>("label")
                .Var<&Shape::picked>("picked")
                .Var<&Shape::count>("count")
                .Event<&Shape::moved>("moved")
                .Event<&Shape::said>("said");
            tree.Class<Inner>("Inner")
                .Var<&Inner::name>("name")
                .Fn<&Inner::Rename>("Rename")
                .Ctor<[] { return Inner{"made"}; }>();
            // Opens the table of the class Shape again as a module, which makes the callback type
            // available as Shape.Picked.
            tree.Module("Shape", [&] { tree.Callback<Callback_int>("Picked"); });
            // This gives the type a name in scripts but no way to make one: calling it has to
            // report that the delegate is not registered.
            tree.Callback<TapHandler>("TapHandler");
            tree.Callback<ListNumberOfCellsDelegate>("CellCount");
        });
        state->Start();
        Shape::state = state.get();
        Shape::said.Clear();
    }
};

TEST_F(Binding, MembersChooseConvertAndFail) {
    // Numbers lose their fraction on the way to an integer, so Take(2.9) gets 2. The count in the
    // message for Corner(4) is 2 because the object itself is the first argument.
    const std::pair<const char*, const char*> cases[] = {
        {"return Shape.New():Describe()", "shape"},
        {"return Circle.New():Describe()", "shape"},
        {"return Shape.New():Corner(4, nil, nil)", "4,8"},
        {"return Shape.New():Corner(4)", "error: no overload for method takes '2' arguments"},
        {"return Shape.Describe('x')", "error: Test.Shape expected, got string"},
        {"return Shape.Describe(nil)", "error: the object is missing or has been destroyed"},
        {"return Circle.New():Take(2.9)", "int 2"},
        {"return Shape.New():Take('a')", "text a"},
        {"return Shape.New():Take(true)", "error: invalid arguments to method: Test.Shape.Take"},
        {"return Shape.New():Take()", "error: invalid arguments to method: Test.Shape.Take"},
        // Only what tells the overloads apart chooses; the rest converts as usual.
        {"return Shape.New():Send(7, 5)", "7 for 5"},
        {"return Shape.New():Send(nil, print)", " then"},
        {"return Shape.New():Send('u', '5')", "error: invalid arguments to method: Test.Shape.Send"},
        {"return Shape.New():Send({}, 5)", "error: string expected, got table"},
        {"return Shape.Meet(Shape.New()), Shape.Meet(Shape.New(), Circle.New())", "shape alone,shapeshape"},
        {"return Shape.Meet(nil)", "error: the object is missing or has been destroyed"},
        {"return Shape.New():Grow(2)", "6"},
        {"return Shape.New():Grow(2, 2)", "4"},
        {"return Shape.New():Grow(2, 2, true)", "8"},
        {"return Shape.New(1)", "error: invalid arguments to ctor method: Test.Shape.New"},
        {"return Shape.New():Fail()", "error: out of paint"},
        {"local s = Circle.New() s.label = 'x' s.radius = 3 return s.label, s.radius", "x,3"},
        {"Shape.count = Shape.count + 1 return Shape.count, Shape.New().count", "6,6"},
        {"return Shape.New().nothing", "nil"},
        {"Shape.New().nothing = 1",
         "error: [string \"Shape.New().nothing = 1\"]:1: no member 'nothing' to assign to"},
        {"function Shape:Extra() return self.label end return Circle.New():Extra()", "shape"},
        {"local a = Inner.New() local b = Inner.New() a.name = 'x' a:Rename('yy') return a.name, b.name",
         "yy,made"},
        {"local s = Shape.New() s.picked = nil local none = s.picked s.picked = Shape.Picked(nil) "
         "return none, s.picked == Shape.Picked(nil)",
         "nil,true"},
    };
    for (auto [code, expected] : cases) EXPECT_EQ(Eval(code), expected) << code;
    // Errors must leave nothing on the Lua stack either, as most later calls of a running client
    // would build on the leftovers.
    EXPECT_EQ(lua_gettop(state->L), 0);
}

TEST_F(Binding, ScriptFunctionsServeAsCallbacks) {
    // Each passes 0, 1 and 2, hence the sums of 3. A table given to Shape.Picked becomes the first
    // argument of the function. Results are cut toward zero, so -2.5 gives -2, and a numeric
    // string serves as a number, but a number does not serve as a string.
    const std::pair<const char*, const char*> cases[] = {
        {"local n = 0 Shape.New():Each(function(i) n = n + i end) return n", "3"},
        {"local t = {n = 0} Shape.New():Each(Shape.Picked(function(self, i) self.n = self.n + i end, t)) "
         "return t.n",
         "3"},
        {"return Shape.New():Ask(function() return 7.9 end)", "7"},
        {"return Shape.New():Ask(function() return -2.5 end)", "-2"},
        {"return Shape.New():Ask(function() return '12' end)", "12"},
        {"return Shape.New():Ask(nil)", "0"},
        {"return Shape.New():Title(function(id) return 's' .. id end)", "s5"},
        {"return Shape.New():Title(function() return nil end)", "none"},
        {"return Shape.New():Title(function() return 5 end)", "error: string expected, got number"},
        {"return Shape.New():Ask(function() end)", "error: number expected, got no value"},
        {"return Shape.New():Ask(Shape.Picked(print))",
         "error: ListViewSimpleDelegate.NumberOfCellsDelegate expected, got Callback_int"},
        {"return CellCount()", "error: function expected, got no value"},
        {"return CellCount(print, 1)", "error: table expected, got number"},
        {"TapHandler(print)", "error: Delegate TapHandler not register"},
        {"local s = Shape.New() return s:Ask(function() return s:Ask(function() return 1 end) + 1 end)", "2"},
        {"local co = coroutine.wrap(function() Shape.New():Each(function(i) last = i end) "
         "coroutine.yield(last) end)"
         " return co()",
         "2"},
    };
    for (auto [code, expected] : cases) EXPECT_EQ(Eval(code), expected) << code;
    EXPECT_EQ(lua_gettop(state->L), 0);
    // The number of registered callback types; it has to change along with the registrations.
    EXPECT_EQ(DelegateFactory::dict.size(), 51u);
    // An error in a callback passes through the C++ loop and reaches the outer script. Only part
    // of the text is compared because Lua puts the position in front.
    EXPECT_THAT(Eval("Shape.New():Each(function(i) error('deep') end)"), testing::HasSubstr("deep"));
}

TEST_F(Binding, EventsTakeOnlyWhatPlusAndMinusGive) {
    // Adding to an event yields an event object that describes the change, and the assignment
    // carries it out. Anything else on the right, even the function itself, is refused.
    EXPECT_EQ(Eval("heard = '' function hear(t) heard = heard .. t end Shape.said = Shape.said + hear"), "");
    Shape::said.Raise("a");
    // Assigning the event to itself changes nothing: hear stays subscribed once and has been
    // called once.
    EXPECT_EQ(Eval("Shape.said = Shape.said return heard"), "a");
    EXPECT_EQ(Eval("Shape.said = hear"),
              "error: The event 'Test.Shape.said' can only appear on the left hand side of += or -= when "
              "used outside of "
              "the type 'Test.Shape'");
    EXPECT_EQ(Eval("Shape.said = Shape.New()"), "error: EventObject expected, got Test.Shape");
    EXPECT_EQ(Eval("Shape.said = Shape.said - hear"), "");
    // Removing found the handler although the script named the plain function again, not the
    // callback made for it earlier.
    EXPECT_FALSE(Shape::said);
}

TEST_F(Binding, CallbacksOutliveTheirStateQuietly) {
    Eval("Shape.said = Shape.said + function(t) error('called') end");
    ScriptRef function = state->GetFunction("print", true);
    state->Dispose();
    // The handler would raise an error if it ran, so getting past this line shows that a callback
    // into a closed state does nothing.
    Shape::said.Raise("a");
    EXPECT_TRUE(function.IsStateClosed());
    script::Invoke(function);
    // The event can still be changed while it holds a handler whose state is gone.
    Shape::said += Callback_string([](const std::string&) {});
    Shape::said.Clear();

    state = std::make_unique<LuaState>();
    function = state->GetFunction("print", true);
    function.Dispose();
    // In a state that is still open, calling a disposed function is a mistake and throws, unlike
    // the quiet call after the state was closed.
    EXPECT_THROW(script::Invoke(function), ScriptError);
}

TEST_F(Binding, CallbackValuesCombine) {
    // The combined callback runs a, b, a for each of the three numbers, which gives "aba" three
    // times.
    EXPECT_EQ(Eval("n = '' function a() n = n .. 'a' end function b() n = n .. 'b' end "
                   "all = Shape.Picked(a) + b + a  Shape.New():Each(all) return n"),
              "abaabaaba");
    // Subtracting a takes away its first occurrence and leaves b, a, so the result is "ba" three
    // times. Subtracting print changes nothing, as it is not contained.
    EXPECT_EQ(Eval("n = '' Shape.New():Each(all - Shape.Picked(a) - print) return n"), "bababa");
    // Taking away the last function leaves nil rather than an empty callback, and nil works as the
    // neutral start of a sum.
    EXPECT_EQ(Eval("return Shape.Picked(a) - a, nil - all, (nil + all) == all"), "nil,nil,true");
}

// A function that was let go of and is handed over again makes new callbacks that work.
TEST_F(Binding, FunctionsComeBackAfterTheirDisposal) {
    Eval("calls = 0 function hear() calls = calls + 1 end Shape.said = Shape.said + hear");
    ScriptRef function = state->GetFunction("hear", true);
    function.Dispose();
    // The event now holds the disposed callback first and a working one second.
    Eval("Shape.said = Shape.said + hear");
    state->Collect();
    EXPECT_EQ(Eval("local s = Shape.New() s:Each(hear) return calls"), "3");
    // The first handler throws before the second is reached, so calls stays at 3.
    EXPECT_THROW(Shape::said.Raise("a"), ScriptError);
    Shape::said.Clear();
    // Drops the test's own reference before collecting, so the next subscription starts without
    // it.
    function = ScriptRef();
    state->Collect();
    EXPECT_EQ(Eval("Shape.said = Shape.said + hear"), "");
    Shape::said.Raise("a");
    // The three calls from Each and one from the event make 4. The removal must match the callback
    // that was made after the disposal.
    EXPECT_EQ(Eval("Shape.said = Shape.said - hear return calls"), "4");
    EXPECT_FALSE(Shape::said);
}

static int timesBound = 0;
static void BindLazy(script::ClassTree& tree) {
    ++timesBound;
    tree.Class<Lazy>("Lazy").Ctor<[] { return std::make_shared<Lazy>(); }>();
}
TEST_F(Binding, PreloadedClassesAreBoundWhenRequired) {
    script::ClassTree tree(*state);
    // The loader is registered between Begin and End; this does not run BindLazy yet, as the next
    // check shows.
    state->BeginPreLoad();
    tree.PreLoad<Lazy, &BindLazy>();
    state->EndPreLoad();
    EXPECT_EQ(Eval("return Test and Test.Lazy"), "nil");
    // The first require happens within a coroutine, yet the class has to end up in the global
    // table Test.
    EXPECT_EQ(Eval("return coroutine.wrap(function() return require('Test.Lazy') == Test.Lazy end)()"),
              "true");
    EXPECT_EQ(Eval("return require('Test.Lazy').New() ~= nil, require('Test') == Test"), "true,true");
    // Two calls of require, one binding: the second must find the class already loaded.
    EXPECT_EQ(timesBound, 1);
    EXPECT_EQ(lua_gettop(state->L), 0);
}

TEST_F(Binding, DestroyedObjectsReadAsMissing) {
    auto object = engine::SceneObject::Create("thing");
    // Pushed by the object's own handle without a shared pointer, so the script value does not
    // keep the object from being destroyed.
    state->Push(state->L, ScriptObject{object->self, nullptr});
    lua_setglobal(state->L, "thing");
    EXPECT_EQ(Eval("local n = thing.name thing.name = 'other' return n, thing.name, tostring(thing)"),
              "thing,other,other (Engine.SceneObject)");
    engine::DestroyImmediate(object);
    // The Lua variable still holds its value, but the access reports the same error as indexing
    // nil.
    EXPECT_EQ(Eval("return thing.name"), "error: attempt to index name on a nil value");
}

TEST_F(Binding, RenamedMembersKeepOnlyTheirNewName) {
    // Only members are renamed: Describe becomes a1, while the library Shape2 keeps its name in
    // spite of its entry.
    QelEngine::WebGL::WebGLLuaConfuse::oldNewDic = {{"Describe", "a1"}, {"Shape2", "never"}};
    script::ClassTree tree(*state);
    tree.Module("", [&] { tree.Library("Shape2").Fn<[] { return 1; }>("Describe"); });
    // The dictionary is static, so it is emptied once the names are bound; otherwise later
    // bindings would be renamed too.
    QelEngine::WebGL::WebGLLuaConfuse::oldNewDic.clear();
    EXPECT_EQ(Eval("return Shape2.a1(), Shape2.Describe"), "1,nil");
}

// A released object waits in a chain that is worked off in small steps.
TEST_F(Binding, ReleasesAreSpreadOverFrames) {
    // Collects what earlier work left and empties the queue, so that the counts below start from
    // zero.
    lua_gc(state->L, LUA_GCCOLLECT, 0);
    while (state->translator.Count()) state->Collect();
    Eval("kept = Shape.New() for i = 1, 1000 do Shape.New() end collectgarbage()");
    lua_gc(state->L, LUA_GCCOLLECT, 0);
    // The kept object and the 1000 dropped ones still count, since collecting in Lua merely queues
    // their release.
    EXPECT_EQ(state->translator.Count(), 1001u);
    state->Collect();
    // One step may release at most 20 here: 1001 - 20 = 981.
    EXPECT_GE(state->translator.Count(), 981u);
    state->translator.SetDelayGCEnable(false);
    // Switching the delay off works off the whole queue at once and leaves just the kept object.
    EXPECT_EQ(state->translator.Count(), 1u);
    Eval("Shape.New() collectgarbage()");
    lua_gc(state->L, LUA_GCCOLLECT, 0);
    EXPECT_EQ(state->translator.Count(), 1u);
    state->translator.SetDelayGCEnable(true);

    // Handed out again while its release waits: the new script value keeps it.
    auto shape = std::make_shared<Shape>();
    auto hand = [&] {
        state->Push(state->L, ScriptObject{{}, shape});
        lua_setglobal(state->L, "again");
    };
    hand();
    Eval("again = nil");
    // Queues the release of the object, which is then handed out again before the queue reaches
    // it. The three steps that follow must not take it from the new value.
    lua_gc(state->L, LUA_GCCOLLECT, 0);
    hand();
    for (int i = 0; i < 3; ++i) state->Collect();
    EXPECT_EQ(Eval("return again.label"), "shape");
}

TEST_F(Binding, ReleasesKeepUpWithBusyScripts) {
    for (int frame = 0; frame < 300; ++frame) {
        Eval("for i = 1, 100 do Shape.New() end");
        lua_gc(state->L, LUA_GCCOLLECT, 0);
        // Each frame drops 100 objects. Two steps of a fixed 20 would leave 60 of them, or 18000
        // after 300 frames, so the steps have to grow with the queue to stay below the limit.
        for (int step = 0; step < 2; ++step) state->Collect();
    }
    EXPECT_LT(state->translator.Count(), 3000u);
}

// What scripts can reach of the bridge by its metatables takes any arguments.
TEST_F(Binding, MistakesAreErrorsNotCrashes) {
    Eval("mt = getmetatable(Shape.New()) s = Shape.New() wide = getmetatable(s.wide)");
    // The cases share s, mt and wide and run in order. The last one needs the case before it,
    // which overwrites numbered entries of Circle: the table then no longer passes as a type,
    // although Circle.New() still works.
    const std::pair<const char*, const char*> cases[] = {
        {"return (mt.__index())", "nil"},
        {"return (mt.__index(s, 'nothing', {}))", "nil"},
        {"mt.__newindex(s, 'label') return #s.label", "0"},
        {"mt.__gc(5) mt.__gc({}) return mt.__tostring(5)", "nil"},
        {"return mt.__gc(s)", ""},
        {"return pcall(wide.__tostring, 'x')", "false,int64 expected, got string"},
        {"local fake = newproxy(true) debug.setmetatable(fake, wide) return pcall(tostring, fake)",
         "false,int64 expected, got userdata"},
        {"return Shape.New():IsType({1, 2, 3, Shape.New()})", "error: type expected, got table"},
        {"return Shape.New():IsType(Shape)", "true"},
        {"Circle[1], Circle[2], Circle[4] = 1, 2, print return Circle.New().label", "shape"},
        {"return s:IsType(Circle)", "error: type expected, got table"},
    };
    for (auto [code, expected] : cases) EXPECT_EQ(Eval(code), expected) << code;
    EXPECT_EQ(lua_gettop(state->L), 0);
    // Each level goes through C++ and back into Lua. The recursion must end as a Lua error before
    // it exhausts the native stack.
    EXPECT_THAT(Eval("local s = Shape.New() local function again() s:Each(again) end again()"),
                testing::HasSubstr("stack overflow"));
    EXPECT_THAT(Eval("LuaRoutines = {} WaitForNextFrame()"), testing::HasSubstr("only a coroutine can wait"));
    // A path that leads through something other than a table gives an empty reference instead of
    // an exception.
    EXPECT_FALSE(state->GetFunction("print.x", false));
    EXPECT_TRUE(state->GetFunction("string.format", false));
}

// An object is handed over anew while the collector is about to let its last script value go.
TEST_F(Binding, CollectedObjectsComeBack) {
    lua_State* L = state->L;
    auto shape = std::make_shared<Shape>();
    state->translator.SetDelayGCEnable(false);
    // The number of small collector steps differs each time, so the second push meets the
    // collector at many different points of its cycle.
    for (int steps = 0; steps < 200; ++steps) {
        state->Push(L, ScriptObject{{}, shape});
        lua_pop(L, 1);
        for (int i = 0; i < steps; ++i) lua_gc(L, LUA_GCSTEP, 0);
        // A step multiplier of 0 sets no limit on a step, and the restart makes the next
        // allocation trigger it. The call returns the old multiplier, which is put back below.
        int usual = lua_gc(L, LUA_GCSETSTEPMUL, 0);  // the rest of the cycle happens within the push
        lua_gc(L, LUA_GCRESTART, 0);
        state->Push(L, ScriptObject{{}, shape});
        ASSERT_EQ(InstanceAt(L, -1)->Get(), shape.get());
        lua_pop(L, 1);
        lua_gc(L, LUA_GCSETSTEPMUL, usual);
        // Finishes the cycle, so the next round starts from a collected heap.
        lua_gc(L, LUA_GCCOLLECT, 0);
    }
}

// Scripts that the client starts from within a coroutine run on top of it, and their errors end there.
TEST_F(Binding, CallsNestAcrossCoroutines) {
    // Level 0 adds no position, so the error starts out as the 4 characters of "deep". The first
    // case expects a longer message after its way through C++.
    Eval("s = Shape.New() function fail() error('deep', 0) end");
    // A callback cannot yield across the C++ loop that called it, so that case fails within pcall.
    // In the last case the first Run is false because return must end a block: the code does not
    // even compile.
    const std::pair<const char*, const char*> cases[] = {
        {"return coroutine.wrap(function() local ok, e = pcall(s.Each, s, fail) coroutine.yield(ok, #e > 4) "
         "end)()",
         "false,true"},
        {"return pcall(coroutine.wrap(function() s:Each(function() coroutine.yield() end) end)) == false",
         "true"},
        {"local inner = coroutine.wrap(function() s:Each(function(i) n = i end) coroutine.yield(n) return "
         "s:Ask(function() return 8 end) end) "
         "return coroutine.wrap(function() local a s:Each(function() a = a or inner() end) return a, inner() "
         "end)()",
         "2,8"},
        {"return coroutine.wrap(function() return s:Run('return 1 + 1; error(5)'), s:Run('x = 3'), x end)()",
         "false,true,3"},
    };
    for (auto [code, expected] : cases) EXPECT_EQ(Eval(code), expected) << code;
    // The state must be back on its main thread after each nested call, including those that ended
    // in an error.
    EXPECT_EQ(state->running, state->L);
    EXPECT_EQ(lua_gettop(state->L), 0);
}

TEST_F(Binding, ModulesNeedAnOpenParent) {
    // No module is open at this point, so there is nothing to put the library into.
    EXPECT_THROW(state->BeginStaticLibs("x"), ScriptError);
    Eval("number = 1");
    state->BeginModule("");
    // The root is open now, but the global named number is not a table and cannot hold members.
    EXPECT_THROW(state->BeginModule("number"), ScriptError);
    state->EndModule();
}

}  // namespace binding_test
