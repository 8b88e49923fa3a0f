#include "render/PostEffectHelperK2.h"

#include "script/Binding.h"

void BindPostEffectHelperK2(script::ClassTree& tree) {
    tree.Class<PostEffectHelperK2>()
        .Fn<&PostEffectHelperK2::StartDistortion>("StartDistortion")
        .Fn<&PostEffectHelperK2::OpenDepthOfField>("OpenDepthOfField")
        .Fn<&PostEffectHelperK2::SetDepthOfFieldActice>("SetDepthOfFieldActice")
        .Fn<&PostEffectHelperK2::OpenSSAO>("OpenSSAO")
        .Fn<&PostEffectHelperK2::OpenBloom>("OpenBloom")
        .Fn<&PostEffectHelperK2::EnablePostEffect>("EnablePostEffect");
}
