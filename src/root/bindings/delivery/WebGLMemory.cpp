/*
 * Lets scripts keep memory totals per tag, raising and lowering them with a pair of calls, and ask
 * whether a tag has reached its warning state. monoMem is bound as a plain field, apart from the
 * tags.
 */
#include "delivery/WebGLMemory.h"

#include "script/Binding.h"

using QelEngine::WebGL::WebGLMemory;

void BindWebGLMemory(script::ClassTree& tree) {
    tree.Class<WebGLMemory>()
        .Fn<&WebGLMemory::Initialize>("Initialize")
        .Fn<&WebGLMemory::OnGameStop>("OnGameStop")
        .Fn<&WebGLMemory::IncMemoryTagSize>("IncMemoryTagSize")
        .Fn<&WebGLMemory::DecMemoryTagSize>("DecMemoryTagSize")
        .Fn<&WebGLMemory::GetMemoryTagSize>("GetMemoryTagSize")
        .Fn<&WebGLMemory::IsMemoryTagWarming>("IsMemoryTagWarming")
        .Fn<&WebGLMemory::Update>("Update")
        .Var<&WebGLMemory::monoMem>("monoMem");
}
