/*
 * Shows the scripts' heap and the frame rate through the engine's gui while the component is
 * enabled. Update adds up time and frames, and Draw turns the sums into a mean and starts them
 * again.
 */
#include "diagnostics/Statistics.h"

#include <cmath>
#include <lua.hpp>

#include "base/Format.h"
#include "base/Numbers.h"
#include "engine/Bind.h"
#include "engine/Engine.h"
#include "engine/Graphics.h"
#include "script/LuaState.h"

namespace Kestrel {

void Statistics::OnEnable() {
    engine::Current().graphics->gui.users += engine::Bind<&Statistics::Draw>(this);
}
void Statistics::OnDisable() {
    engine::Current().graphics->gui.users -= engine::Bind<&Statistics::Draw>(this);
}

void Statistics::Update() {
    timeCount += engine::Current().time.delta;
    ++frameCount;
}

void Statistics::Draw() {
    const auto state = LuaState.lock();
    if (!state || state->IsClosed()) return;
    engine::Gui& gui = engine::Current().graphics->gui;
    const float screen = float(engine::Current().device.screenHeight);
    const float height = screen / 768 * itemHeight, width = screen / 768 * itemWidth;

    // LUA_GCCOUNT answers in kilobytes; flooring the hundredfold cuts to two decimals, so 1000 KB
    // show as 0.97.
    const double heap = std::floor(lua_gc(state->L, LUA_GCCOUNT, 0) * 100.0 / 1024) / 100;
    gui.Label({0, screen - height, width, height}, base::Format("lua: {0}MB", heap));
    if (gui.Button({width, screen - height, width, height}, "Lua GC")) lua_gc(state->L, LUA_GCCOLLECT, 0);
    // A mean over at least ten frames keeps the figure steady: 16 frames in 0.5 s give 32.
    if (frameCount > 9) {
        fps = base::TruncToInt(std::floor(1 / (timeCount / float(frameCount))));
        timeCount = 0;
        frameCount = 0;
    }
    gui.Label({0, screen - 2 * height, width, height}, base::Format("fps: {0}", fps));
}

}  // namespace Kestrel
