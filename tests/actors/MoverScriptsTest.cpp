// What scripts see of the movers and the camera, where it is more than passing on.
#include "actors/GroundWorld.h"
#include "actors/CameraFollow.h"
#include "actors/ClickManager.h"
#include "root/LuaBinder.h"
#include "script/DelegateFactory.h"
#include "support/ScriptState.h"

// Runs small scripts against the bound classes to see that the number of arguments picks the right
// form, and that a number no form takes gives an error.
TEST(MoverScripts, ChooseFormsByTheCountOfArguments) {
    test::ScriptState scripts;
    actors::RegisterTypes(scripts.world.engine.types);
    LuaBinder::Bind(*scripts.state);
    DelegateFactory::Init();
    scripts.state->Start();
    auto object = engine::SceneObject::Create("Hero");
    object->AddComponent<engine::Camera>();
    object->AddComponent<ClickManager>();
    // Put before every case. The cases share one object, found through the ClickManager on it, and
    // the MoveableObject that the first case adds is found again by the later ones.
    const std::string begin =
        "local go = ClickManager.Instance.sceneObject "
        "local m = go:GetComponent(MoveableObject) or go:AddComponent(MoveableObject) ";
    const std::pair<const char*, const char*> cases[] = {
        {"m:MoveTo(1, 2, 3)", "error: invalid arguments to method: MoveableObject.MoveTo"},
        {"m:MoveTo(1, 2, 3, 4) return m.IsMoving", "true"},
        {"m:SetAutoRotate(true)", ""},
        {"return m:Height(1)", "-inf"},
        {"CameraShake.Shake(1, 2)", "error: invalid arguments to method: CameraShake.Shake"},
        {"local n = 0 CameraShake.Shake(function() n = n + 1 end) CameraShake.Shake() return n", "1"},
        {"local f = CameraFollow.Bind(go) f:CreateFocalPoint() f.Distance = 3 return f.Distance", "3"},
        {"local c = ClickManager.Instance local d = c:ListenClickGround(function() end) "
         "c:UnlistenClickGround(d) return d ~= nil",
         "true"},
    };
    for (const auto& [code, expected] : cases) {
        const std::string result = scripts.Eval(begin + code);
        // The expected text need only occur somewhere in the result, since an error message may
        // carry more around it.
        EXPECT_NE(result.find(expected), result.npos) << code << ": " << result;
        // Success and failure must also agree, or an error that happens to contain the expected
        // text would pass.
        EXPECT_EQ(result.starts_with("error"), std::string_view(expected).starts_with("error")) << result;
    }
    scripts.state->Dispose();
}
