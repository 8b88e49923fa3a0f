// Operations for the graphics device, gathered under a name that frame debuggers show and executed together.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/Material.h"
#include "engine/Matrix.h"
#include "engine/Mesh.h"
#include "engine/Texture.h"

namespace engine {

// Names something to draw into or to read from.
struct TargetId {
    enum Kind : uint8_t { None, Camera, Named, Picture };

    TargetId() = default;
    template <std::derived_from<engine::Texture> T>
    TargetId(const Ref<T>& t, int32_t mipLevel = 0) : kind(t ? Picture : None), mip(mipLevel), texture(t) {}
    static TargetId CameraTarget() { return TargetId(Camera, 0); }
    static TargetId Property(int32_t id) { return TargetId(Named, id); }  // a temporary or global texture

    bool operator==(const TargetId&) const = default;

    Kind kind = None;
    int32_t nameId = 0;
    int32_t mip = 0;
    Ref<engine::Texture> texture;

private:
    TargetId(Kind k, int32_t id) : kind(k), nameId(id) {}
};

enum class LoadAction : uint8_t { Load, DontCare };
enum class StoreAction : uint8_t { Store, DontCare };
struct BufferActions {
    LoadAction load = LoadAction::Load;
    StoreAction store = StoreAction::Store;
    bool operator==(const BufferActions&) const = default;
};
enum class ClearFlag : int32_t { None, Color, Depth, All };

class CommandBuffer {
public:
    // Where the following draws go. Without a depth target of its own, the colour target's is used alike.
    void SetRenderTarget(const TargetId& color, BufferActions actions = {});
    void SetRenderTarget(const TargetId& color, BufferActions colorActions, const TargetId& depth,
                         BufferActions depthActions);
    void ClearRenderTarget(ClearFlag flags, Color color);
    void SetViewport(Rect pixels);
    void EnableScissor(Rect pixels);
    void DisableScissor();
    void SetViewProjection(const Matrix4x4& view, const Matrix4x4& projection);
    void SetInvertCulling(bool inverted);

    // Binds `to`, sets "_MainTex" to `from` and draws over all of it; without a material, a plain copy.
    void Blit(const TargetId& from, const TargetId& to, const Ref<Material>& material = nullptr,
              int32_t pass = -1);
    // Pass -1: all of the material's.
    void DrawMesh(const Ref<Mesh>& mesh, const Matrix4x4& place, const Ref<Material>& material,
                  int32_t subMesh = 0, int32_t pass = -1, const MaterialPropertyBlock* properties = nullptr);
    void DrawMeshInstanced(const Ref<Mesh>& mesh, std::span<const Matrix4x4> places,
                           const Ref<Material>& material, int32_t subMesh = 0, int32_t pass = 0,
                           const MaterialPropertyBlock* properties = nullptr);

    // Values that all shaders read.
    void SetGlobalFloat(int32_t id, float value);
    void SetGlobalVector(int32_t id, Vector4 value);
    void SetGlobalColor(int32_t id, Color value);
    void SetGlobalMatrix(int32_t id, const Matrix4x4& value);
    void SetGlobalVectors(int32_t id, std::span<const Vector4> values);
    void SetGlobalMatrices(int32_t id, std::span<const Matrix4x4> values);
    void SetGlobalTexture(int32_t id, const TargetId& value);
    void SetKeyword(std::string_view keyword, bool enabled);

    // A texture that shaders read under this name until it is released or the camera's work is submitted.
    void GetTemporary(int32_t id, const RenderTextureDescriptor& descriptor,
                      FilterMode filter = FilterMode::Bilinear);
    void ReleaseTemporary(int32_t id);

    void SetComputeTexture(const Ref<ComputeShader>& shader, int32_t kernel, int32_t id,
                           const TargetId& value);
    void SetComputeVector(const Ref<ComputeShader>& shader, int32_t id, Vector4 value);
    void Dispatch(const Ref<ComputeShader>& shader, int32_t kernel, int32_t x, int32_t y, int32_t z);

    bool IsEmpty() const { return operations.empty(); }
    void Clear();

    std::string name;
    bool isAsync = false;  // beside the drawing, where the device can

private:
    friend class Graphics;

    struct BindTarget {
        TargetId color, depth;
        BufferActions colorActions, depthActions;
        bool ownDepth;
    };
    struct ClearTarget {
        ClearFlag flags;
        Color color;
    };
    struct Viewport {
        Rect pixels;
    };
    struct Scissor {
        bool enabled;
        Rect pixels;
    };
    struct Look {
        Matrix4x4 view, projection;
    };
    struct InvertCulling {
        bool inverted;
    };
    struct Copy {
        TargetId from, to;
        Ref<Material> material;
        int32_t pass;
    };
    struct Draw {
        Ref<Mesh> mesh;
        Ref<Material> material;
        int32_t subMesh, pass, places;  // how many of `matrices`, from `firstPlace` on
        size_t firstPlace;
        bool instanced;
        int32_t block;  // of `blocks`, or -1
    };
    struct GlobalVector {
        int32_t id;
        Vector4 value;
        int size;  // components that count
    };
    struct GlobalVectors {
        int32_t id;
        size_t first, count;  // of `vectors`
    };
    struct GlobalMatrices {
        int32_t id;
        size_t first, count;  // of `matrices`
    };
    struct GlobalTexture {
        int32_t id;
        TargetId value;
    };
    struct Keyword {
        int32_t id;
        bool enabled;
    };
    struct TakeTemporary {
        int32_t id;
        RenderTextureDescriptor descriptor;
        FilterMode filter;
    };
    struct GiveTemporary {
        int32_t id;
    };
    struct ComputeTexture {
        Ref<ComputeShader> shader;
        int32_t kernel, id;
        TargetId value;
    };
    struct ComputeVector {
        Ref<ComputeShader> shader;
        int32_t id;
        Vector4 value;
    };
    struct Compute {
        Ref<ComputeShader> shader;
        int32_t kernel, x, y, z;
    };
    using Operation = std::variant<BindTarget, ClearTarget, Viewport, Scissor, Look, InvertCulling, Copy,
                                   Draw, GlobalVector, GlobalVectors, GlobalMatrices, GlobalTexture, Keyword,
                                   TakeTemporary, GiveTemporary, ComputeTexture, ComputeVector, Compute>;

    std::vector<Operation> operations;
    std::vector<Vector4> vectors;
    std::vector<Matrix4x4> matrices;
    std::vector<MaterialPropertyBlock> blocks;

    int32_t Keep(const MaterialPropertyBlock* properties);
};

// A pooled buffer. What it still holds at the end of its scope is executed.
class Commands {
public:
    explicit Commands(std::string_view name);
    ~Commands();
    Commands(const Commands&) = delete;

    void Execute();  // and goes on empty
    CommandBuffer* operator->() const { return buffer; }
    CommandBuffer& operator*() const { return *buffer; }

private:
    CommandBuffer* buffer;
    int failing;
};

}  // namespace engine
