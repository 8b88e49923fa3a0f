/*
 * Exposes single audio items and the pool of audio sources to scripts; Delay has a getter only,
 * and the pool offers a constructor and nothing else.
 */
#include "audio/AudioItem.h"

#include "script/Binding.h"

using Kestrel::AudioItem;
using Kestrel::AudioSourcePool;

void BindAudioItem(script::ClassTree& tree) {
    tree.Class<AudioItem>()
        .Fn<&AudioItem::Reset>("Reset")
        .Fn<&AudioItem::Play>("Play")
        .Fn<&AudioItem::IsValid>("IsValid")
        .Get<&AudioItem::Delay>("Delay");
}

// Ctor needs a function with fixed parameter types, which this supplies around make_shared. Both
// roots have the same type, so swapping them would still compile.
static std::shared_ptr<AudioSourcePool> MakePool(const engine::Ref<engine::Transform>& usingRoot,
                                                 const engine::Ref<engine::Transform>& cacheRoot) {
    return std::make_shared<AudioSourcePool>(usingRoot, cacheRoot);
}
void BindAudioSourcePool(script::ClassTree& tree) { tree.Class<AudioSourcePool>().Ctor<&MakePool>(); }
