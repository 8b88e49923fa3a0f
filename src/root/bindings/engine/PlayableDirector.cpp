#include "engine/PlayableDirector.h"

#include "root/bindings/Bindings.h"
#include "script/Binding.h"

using namespace engine;

void BindPlayableDirector(script::ClassTree& tree) {
    tree.Class<PlayableDirector>()
        .Fn<&PlayableDirector::Play>("Play")
        .Fn<&PlayableDirector::Stop>("Stop")
        .Get<&PlayableDirector::IsPlaying>("isPlaying")
        .Var<&PlayableDirector::playOnAwake>("playOnAwake");
}
void BindAnimationPlayableAsset(script::ClassTree& tree) {
    tree.Class<AnimationPlayableAsset>().Var<&AnimationPlayableAsset::clip>("clip");
}
