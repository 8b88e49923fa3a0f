#include "render/RenderTextures.h"

#include "script/Binding.h"

using QelEngine::RenderTextures;

// A table of the parts that matter; what is left out keeps its default.
template <>
struct script::Kind<engine::RenderTextureDescriptor> {
    using Descriptor = engine::RenderTextureDescriptor;

    static bool Fits(lua_State* L, int i) { return lua_istable(L, i); }
    static Descriptor Get(lua_State* L, int i) {
        Descriptor descriptor;
        descriptor.SetDepthBits(Part(L, i, "depthBufferBits", 0));
        descriptor.width = Part(L, i, "width", descriptor.width);
        descriptor.height = Part(L, i, "height", descriptor.height);
        descriptor.format = Part(L, i, "colorFormat", descriptor.format);
        descriptor.mipCount = Part(L, i, "mipCount", descriptor.mipCount);
        return descriptor;
    }
    static void Push(lua_State* L, const Descriptor& descriptor) {
        lua_newtable(L);
        SetPart(L, "width", descriptor.width);
        SetPart(L, "height", descriptor.height);
        SetPart(L, "depthBufferBits", descriptor.depthBits);
        SetPart(L, "colorFormat", descriptor.format);
        SetPart(L, "mipCount", descriptor.mipCount);
    }

private:
    template <class T>
    static void SetPart(lua_State* L, const char* name, T value) {
        Kind<T>::Push(L, value);
        lua_setfield(L, -2, name);
    }
    template <class T>
    static T Part(lua_State* L, int i, const char* name, T otherwise) {
        lua_pushstring(L, name);
        lua_rawget(L, i);
        const T value = lua_isnil(L, -1) ? otherwise : Kind<T>::Get(L, lua_gettop(L));
        lua_pop(L, 1);
        return value;
    }
};

static RenderTextures::Texture GetDescribed(const engine::RenderTextureDescriptor& descriptor) {
    return RenderTextures::GetTemporary(descriptor);
}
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
        .Typed<&GetDescribed, &GetSized, &GetFormatted>("GetTemporary")
        .Fn<&RenderTextures::ReleaseTemporary>("ReleaseTemporary")
        .Fn<script::Opt<&RenderTextures::GetHDRColorDepthRtDescriptor, QelEngine::RtDimensionSize::Full,
                        false, 24>>("GetHDRColorDepthRtDescriptor");
}
