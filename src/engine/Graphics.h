// The graphics device, which records instead of showing: every operation changes a small model of its state.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/Asset.h"
#include "engine/CommandBuffer.h"
#include "engine/Gui.h"
#include "engine/RenderContext.h"
#include "engine/RenderSettings.h"

namespace engine {

class RenderPipeline {
public:
    virtual ~RenderPipeline() = default;
    virtual void Render(RenderContext& context, const std::vector<Ref<Camera>>& cameras) = 0;
};

// Settings from which the engine makes the live pipeline when it is first needed.
class RenderPipelineAsset : public DataAsset {
    TYPED(RenderPipelineAsset, DataAsset, "Engine.RenderPipelineAsset")

    virtual std::unique_ptr<RenderPipeline> CreatePipeline() { return nullptr; }
};

class Graphics {
public:
    // Setting another asset, or none, ends the live pipeline at once.
    void SetPipelineAsset(const Ref<RenderPipelineAsset>& asset);
    const Ref<RenderPipelineAsset>& PipelineAsset() const { return pipelineAsset; }
    RenderPipeline* CurrentPipeline() const { return pipeline.get(); }
    Ref<RenderPipelineAsset> qualityPipelineAsset;  // of the quality level; serves while none is set

    void BeginFrame();
    void RenderFrame();              // all enabled cameras, lowest depth first
    void RenderNow(Camera& camera);  // this one by itself
    const Ref<Camera>& RenderingCamera() const { return renderingCamera; }  // during will-render callbacks
    // For these callbacks, which all run before the first camera draws: `act` runs just before theirs does.
    void BeforeItDraws(std::function<void()> act) {
        preparations.emplace_back(renderingCamera, std::move(act));
    }

    void Execute(const CommandBuffer& commands);
    CommandBuffer* TakeBuffer(std::string_view name);
    void GiveBuffer(CommandBuffer* buffer);

    // A texture for a while; the pool may hand out one that was given back before.
    Ref<RenderTexture> GetTemporary(const RenderTextureDescriptor& descriptor);
    void ReleaseTemporary(const Ref<RenderTexture>& texture);
    size_t TemporariesInUse() const { return lent.size(); }

    bool Supports(RenderTextureFormat format) const;

    // What the shaders read now.
    Vector4 GlobalVector(int32_t id) const;
    std::span<const Vector4> GlobalVectors(int32_t id) const;
    std::span<const Matrix4x4> GlobalMatrices(int32_t id) const;
    Ref<Texture> GlobalTexture(int32_t id) const;
    bool IsKeywordEnabled(std::string_view keyword) const;

    // What was done in this frame, "buffer: operation", while somebody asks for it.
    bool tracing = false;
    std::vector<std::string> trace;
    int64_t draws = 0;  // of this frame

    // What the last frame took, while somebody has it counted.
    struct Work {
        int64_t setPasses = 0, draws = 0, triangles = 0;
    };
    bool countsWork = false;
    Work lastWork;
    // Materials beyond the last part draw that one again.
    static int64_t TriangleCount(const Mesh& mesh, size_t subMesh) {
        const auto& counts = mesh.indexCounts;
        return counts.empty() ? 0 : counts[std::min(subMesh, counts.size() - 1)] / 3;
    }

    Gui gui;  // over the finished picture
    Environment environment;
    QualitySettings quality;

private:
    friend class RenderContext;

    struct Bound {
        TargetId color, depth;
        BufferActions colorActions, depthActions;
    };
    struct Idle {
        RenderTextureDescriptor descriptor;
        Ref<RenderTexture> texture;
        int64_t since;
    };

    void Do(const CommandBuffer& buffer, const CommandBuffer::BindTarget& o);
    void Do(const CommandBuffer& buffer, const CommandBuffer::ClearTarget& o);
    void Do(const CommandBuffer& buffer, const CommandBuffer::Viewport& o);
    void Do(const CommandBuffer& buffer, const CommandBuffer::Scissor& o);
    void Do(const CommandBuffer& buffer, const CommandBuffer::Look& o);
    void Do(const CommandBuffer& buffer, const CommandBuffer::InvertCulling& o);
    void Do(const CommandBuffer& buffer, const CommandBuffer::Copy& o);
    void Do(const CommandBuffer& buffer, const CommandBuffer::Draw& o);
    void Do(const CommandBuffer& buffer, const CommandBuffer::GlobalVector& o);
    void Do(const CommandBuffer& buffer, const CommandBuffer::GlobalVectors& o);
    void Do(const CommandBuffer& buffer, const CommandBuffer::GlobalMatrices& o);
    void Do(const CommandBuffer& buffer, const CommandBuffer::GlobalTexture& o);
    void Do(const CommandBuffer& buffer, const CommandBuffer::Keyword& o);
    void Do(const CommandBuffer& buffer, const CommandBuffer::TakeTemporary& o);
    void Do(const CommandBuffer& buffer, const CommandBuffer::GiveTemporary& o);
    void Do(const CommandBuffer& buffer, const CommandBuffer::ComputeTexture& o);
    void Do(const CommandBuffer& buffer, const CommandBuffer::ComputeVector& o);
    void Do(const CommandBuffer& buffer, const CommandBuffer::Compute& o);

    // `tell` makes the trace's line, and is called only while somebody reads it.
    template <class F>
    void Trace(std::string_view from, F tell) {
        if (tracing) trace.push_back(std::string(from) + ": " + tell());
    }
    static void Fault(std::string_view from, std::string_view what);  // a real device would punish it

    Ref<Texture> Resolve(const TargetId& id) const;
    std::string NameOf(const TargetId& id) const;
    void Bind(std::string_view from, Bound target);
    // `triangles` tells their number, and is called only while somebody has them counted.
    template <class F>
    void CountDraw(const Material* material, int32_t pass, F triangles) {
        ++draws;
        if (!countsWork) return;
        work.setPasses += std::exchange(lastPass, {material, pass}) != std::pair(material, pass);
        work.triangles += triangles();
    }
    // Whether one can draw now with this material; pass -1 stands for all.
    bool CheckDraw(std::string_view from, const Material* material, int32_t pass);
    void SubmitNamed();
    void TellWillRender();
    void Prepare(const Camera& camera);
    void RenderCameras(const std::vector<Ref<Camera>>& cameras);

    Ref<RenderPipelineAsset> pipelineAsset;
    std::shared_ptr<RenderPipeline> pipeline;  // shared: drawing may end it
    RenderContext context;
    Ref<Camera> renderingCamera;
    std::vector<std::pair<Ref<Camera>, std::function<void()>>> preparations;  // of this frame
    bool isRendering = false;

    std::vector<std::unique_ptr<CommandBuffer>> buffers;  // free ones

    Work work;                                       // of this frame
    std::pair<const Material*, int32_t> lastPass{};  // only compared

    Bound bound;
    bool invertCulling = false;
    std::unordered_map<int32_t, Vector4> vectors;
    std::unordered_map<int32_t, std::vector<Vector4>> vectorArrays;
    std::unordered_map<int32_t, std::vector<Matrix4x4>> matrixArrays;
    std::unordered_map<int32_t, Ref<Texture>> textures;
    std::unordered_map<int32_t, bool> keywords;

    std::unordered_map<int32_t, Ref<RenderTexture>> named;      // temporary textures by name
    std::unordered_map<int32_t, RenderTextureDescriptor> lent;  // by instance id
    std::vector<Idle> idle;
};

}  // namespace engine
