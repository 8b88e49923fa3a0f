#include "render/RenderTextures.h"

#include "root/bindings/Bindings.h"
#include "script/Binding.h"

using QelEngine::RenderTextures;

static RenderTextures::Texture GetSized(int32_t width, int32_t height, int32_t depthBufferBits) {
    return RenderTextures::GetTemporary(width, height, depthBufferBits);
}
static RenderTextures::Texture GetFormatted(int32_t width, int32_t height, int32_t depthBufferBits,
                                            engine::RenderTextureFormat colorFormat) {
    return RenderTextures::GetTemporary(width, height, depthBufferBits, colorFormat);
}

void BindRenderTextures(script::ClassTree& tree) {
    tree.Class<RenderTextures>()
        .Fn<&RenderTextures::Initialize>("Initialize")
        .Fn<&RenderTextures::Dispose>("Dispose")
        .Fn<&RenderTextures::Update>("Update")
        .Fn<&GetSized, &GetFormatted>("GetTemporary")
        .Fn<&RenderTextures::ReleaseTemporary>("ReleaseTemporary");
}
