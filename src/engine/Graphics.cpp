/*
 * Runs frames through the render pipeline and plays command buffers against a model of a graphics
 * device. `RenderFrame` calls the will-render callbacks, sorts the cameras and hands them to the
 * pipeline; `Execute` sends each recorded operation to its `Do` overload, which checks it, changes
 * the bound target or the values that shaders read, and may add a line to the trace. Temporary
 * textures move between `lent` and `idle`, and those taken by a command buffer also stand in
 * `named` until they are given back or the render ends. `BeginFrame` comes before a frame's work,
 * as it resets the trace and the counts and thins out the pool.
 */
#include "engine/Graphics.h"

#include <algorithm>

#include "base/Format.h"
#include "engine/Engine.h"
#include "engine/Visuals.h"

namespace engine {

using base::Format;

static int32_t MainTexture() {
    static const int32_t id = Shader::PropertyToID("_MainTex");
    return id;
}

// Only logs: each caller decides whether the operation still goes on.
void Graphics::Fault(std::string_view from, std::string_view what) {
    LogError(Format("[Graphics] {0}: {1}", from, what));
}

// ---- the pipeline -------------------------------------------------------------------------------

void Graphics::SetPipelineAsset(const Ref<RenderPipelineAsset>& asset) {
    // The same asset keeps its live pipeline. None always passes on, so that a pipeline made from
    // the quality level's asset ends too.
    if (asset && pipelineAsset == asset) return;
    pipelineAsset = asset;
    // `old` dies at the end of this method, when `pipeline` is already empty. If a render is under
    // way, the copy in `RenderCameras` keeps it alive until that is over.
    auto old = std::exchange(pipeline, nullptr);  // its end may ask for the pipeline
}

void Graphics::BeginFrame() {
    trace.clear();
    // Forgotten so that the frame's first draw with a material counts as a change of pass, even if
    // the last frame ended with the same one.
    lastPass = {};
    lastWork = std::exchange(work, {});
    // `draws` is counted in any case and the rest of `work` only on demand, so the two are joined
    // here.
    lastWork.draws = countsWork ? draws : 0;
    draws = 0;
    Current().visuals.BeginFrame();
    constexpr int64_t Patience = 15;  // frames
    const int64_t now = Current().visuals.Frame();
    std::erase_if(idle, [&](const Idle& old) {
        // A texture given back in frame 100 can still be lent in frame 115 and is destroyed in
        // frame 116.
        if (now - old.since <= Patience) return false;
        DestroyImmediate(old.texture);
        return true;
    });
}

// Before the pipeline runs, so that a camera rendered by hand in a callback has it to itself.
void Graphics::TellWillRender() {
    preparations.clear();
    const std::vector<Component*> willing = Current().WillRender();
    if (willing.empty()) return;
    struct Seen {
        Ref<Component> component;
        Ref<Camera> camera;
    };
    // Gathered in full before the first callback runs, since callbacks may add or remove cameras
    // and components. The references tell afterwards whether an object still exists.
    std::vector<Seen> seen;
    for (Camera* camera : Current().visuals.cameras) {
        const FrustumPlanes planes = PlanesOf(camera->CullingMatrix());
        for (Component* component : willing) {
            auto renderer = component->Get<Renderer>();
            if (!renderer || !renderer->IsActiveAndEnabled() || renderer->forceRenderingOff) continue;
            // One bit for each layer: layer 5 is seen if the mask contains 32.
            if (!(uint32_t(camera->cullingMask) >> (component->Owner().layer & 31) & 1)) continue;
            // A component in view of two cameras is listed twice and so is called once for each.
            if (Intersects(planes, renderer->WorldBounds())) seen.push_back({component, camera});
        }
    }
    for (auto& [component, camera] : seen) {
        // An earlier callback may have destroyed or disabled this one, or destroyed the camera.
        if (!component || !camera || !component->IsActiveAndEnabled()) continue;
        renderingCamera = camera;
        Guarded([&, &c = component] { c->OnWillRenderObject(); });
    }
    renderingCamera = nullptr;
}

void Graphics::Prepare(const Camera& camera) {
    for (const auto& [drawing, act] : preparations)
        if (drawing.Get() == &camera) Guarded(act);
    // Done when acts were left for any camera in this frame, even if none was for this one.
    if (!preparations.empty()) Current().visuals.Refresh();
}

void Graphics::RenderFrame() {
    invertCulling = false;  // an exception may have left it on
    TellWillRender();
    const auto& enabled = Current().visuals.cameras;
    // A copy that holds references, so that the pipeline may enable or disable cameras while it
    // goes through them.
    std::vector<Ref<Camera>> cameras(enabled.begin(), enabled.end());
    // Stable, so cameras of equal depth keep the order in which they are listed.
    std::stable_sort(cameras.begin(), cameras.end(),
                     [](const auto& a, const auto& b) { return a->depth < b->depth; });
    RenderCameras(cameras);
}

void Graphics::RenderNow(Camera& camera) {
    // The will-render callbacks run before `isRendering` is set, so they may still render a camera
    // by hand. Such a render makes no will-render calls of its own.
    if (isRendering) return Fault("Render", "a camera can't be rendered inside a render");
    context.isByHand = true;
    RenderCameras({&camera});
    context.isByHand = false;
}

void Graphics::RenderCameras(const std::vector<Ref<Camera>>& cameras) {
    isRendering = true;
    Current().visuals.Refresh();
    Guarded([&] {
        Ref<RenderPipelineAsset> asset = pipelineAsset ? pipelineAsset : qualityPipelineAsset;
        // Made at the first render and kept for later ones. An asset that returns none draws
        // nothing and is asked again next time.
        if (!pipeline && asset) pipeline = asset->CreatePipeline();
        // `current` shares ownership, as `Render` may set another asset and so empty `pipeline`
        // while it runs.
        if (auto current = pipeline) current->Render(context, cameras);
    });
    isRendering = false;
    // Outside the guarded part, so that temporaries which the buffers never gave back return to
    // the pool in any case.
    SubmitNamed();  // after an exception, too
}

// ---- textures for a while -----------------------------------------------------------------------

Ref<RenderTexture> Graphics::GetTemporary(const RenderTextureDescriptor& descriptor) {
    // The descriptor must match exactly. Entries whose texture was destroyed while idle are passed
    // over.
    auto known = std::find_if(idle.begin(), idle.end(),
                              [&](const Idle& i) { return i.descriptor == descriptor && i.texture; });
    Ref<RenderTexture> texture;
    if (known == idle.end()) {
        texture = RenderTexture::Create(descriptor, "Temporary");
    } else {
        texture = known->texture;
        idle.erase(known);
        texture->isGivenBack = false;
    }
    // Kept by id, so that the texture goes back under the descriptor it was asked for with, and
    // the loan can be closed even if the texture is gone.
    lent[texture.InstanceId()] = descriptor;
    return texture;
}

void Graphics::ReleaseTemporary(const Ref<RenderTexture>& texture) {
    auto found = lent.find(texture.InstanceId());
    // A second release ends here too, as the first one has erased the loan. An empty reference is
    // passed over without a fault.
    if (found == lent.end()) {
        if (texture) Fault("ReleaseTemporary", Format("{0} was not lent", texture->Name()));
        return;
    }
    if (texture) {  // it may have been destroyed instead
        // `Bind` and `CheckDraw` report a use of the texture from here on, until `GetTemporary`
        // lends it again.
        texture->isGivenBack = true;
        idle.push_back({found->second, texture, Current().visuals.Frame()});
    }
    lent.erase(found);
}

bool Graphics::Supports(RenderTextureFormat format) const {
    const auto& missing = Current().device.missingRenderFormats;
    // The device lists what it lacks, so a format it doesn't mention counts as supported.
    return std::find(missing.begin(), missing.end(), int32_t(format)) == missing.end();
}

void Graphics::SubmitNamed() {
    for (auto& [id, texture] : std::exchange(named, {})) ReleaseTemporary(texture);
}

// ---- state --------------------------------------------------------------------------------------

Vector4 Graphics::GlobalVector(int32_t id) const {
    auto found = vectors.find(id);
    return found == vectors.end() ? Vector4() : found->second;
}
// The span looks into the stored array, so it holds only until the next command that sets this id.
std::span<const Vector4> Graphics::GlobalVectors(int32_t id) const {
    auto found = vectorArrays.find(id);
    return found == vectorArrays.end() ? std::span<const Vector4>() : found->second;
}
std::span<const Matrix4x4> Graphics::GlobalMatrices(int32_t id) const {
    auto found = matrixArrays.find(id);
    return found == matrixArrays.end() ? std::span<const Matrix4x4>() : found->second;
}
Ref<Texture> Graphics::GlobalTexture(int32_t id) const {
    // A temporary hides a global texture of the same id; once it is given back, that one shows
    // again.
    if (auto temporary = named.find(id); temporary != named.end()) return temporary->second;
    auto found = textures.find(id);
    return found == textures.end() ? nullptr : found->second;
}
bool Graphics::IsKeywordEnabled(std::string_view keyword) const {
    auto found = keywords.find(Shader::PropertyToID(keyword));
    return found != keywords.end() && found->second;
}

Ref<Texture> Graphics::Resolve(const TargetId& id) const {
    // A name is looked up at each call, so it means whatever texture bears it at that moment.
    return id.kind == TargetId::Named ? GlobalTexture(id.nameId) : id.texture;
}

std::string Graphics::NameOf(const TargetId& id) const {
    switch (id.kind) {
        case TargetId::None:
            return "nothing";
        case TargetId::Camera:
            return "camera";
        case TargetId::Named:
            return Shader::PropertyName(id.nameId);
        case TargetId::Picture:
            break;
    }
    if (!id.texture) return "a texture that is gone";
    return id.texture->Name() + (id.mip ? Format("[{0}]", id.mip) : "");
}

// ---- buffers ------------------------------------------------------------------------------------

CommandBuffer* Graphics::TakeBuffer(std::string_view name) {
    if (buffers.empty()) buffers.push_back(std::make_unique<CommandBuffer>());
    // The caller owns the buffer from here on and must return it through `GiveBuffer`, or it is
    // never freed.
    CommandBuffer* buffer = buffers.back().release();
    buffers.pop_back();
    buffer->name = name;
    return buffer;
}
void Graphics::GiveBuffer(CommandBuffer* buffer) {
    // Cleared on return, so `TakeBuffer` needs to set only the name. The giver must not use the
    // pointer any more.
    buffer->Clear();
    buffers.emplace_back(buffer);
}

void Graphics::Execute(const CommandBuffer& buffer) {
    // Strictly in recorded order, since later operations depend on the target and globals that
    // earlier ones set. The buffer goes along for its name and for the arrays its operations point
    // into.
    for (const auto& operation : buffer.operations)
        std::visit([&](const auto& o) { Do(buffer, o); }, operation);
}

static std::string Numbers(Vector4 v, int count = 4) {
    std::string text;
    const float all[] = {v.x, v.y, v.z, v.w};
    // `count` is 4 at most; with 3 the vector (1, 0.5, 0, 0) becomes "1 0.5 0".
    for (int i = 0; i < count; ++i) text += Format(i ? " {0}" : "{0}", all[i]);
    return text;
}
static std::string Pixels(Rect r) { return Numbers(Vector4{r.x, r.y, r.width, r.height}); }

void Graphics::Bind(std::string_view from, Bound target) {
    for (const TargetId* id : {&target.color, &target.depth}) {
        if (id->kind != TargetId::Picture && id->kind != TargetId::Named) continue;
        // One texture for both is checked once, or its fault would be logged twice.
        if (id == &target.depth && target.depth == target.color) continue;
        auto texture = Cast<RenderTexture>(Resolve(*id));
        if (!texture)
            Fault(from, Format("{0} can't be drawn into", NameOf(*id)));
        else if (texture->isGivenBack)
            Fault(from, Format("{0} was given back", texture->Name()));
    }
    // Bound even after a fault, so that the draws that follow are checked against the target they
    // were meant for.
    bound = std::move(target);
}

void Graphics::Do(const CommandBuffer& buffer, const CommandBuffer::BindTarget& o) {
    Bind(buffer.name, {o.color, o.depth, o.colorActions, o.depthActions});
    Trace(buffer.name, [&] {
        auto actions = [](BufferActions a) {
            return Format("{0}, {1}", a.load == LoadAction::Load ? "load" : "no load",
                          a.store == StoreAction::Store ? "store" : "no store");
        };
        std::string text = Format("target {0} ({1})", NameOf(o.color), actions(o.colorActions));
        if (o.ownDepth) text += Format(" depth {0} ({1})", NameOf(o.depth), actions(o.depthActions));
        return text;
    });
}

void Graphics::Do(const CommandBuffer& buffer, const CommandBuffer::ClearTarget& o) {
    if (bound.color.kind == TargetId::None) Fault(buffer.name, "a clear without a target");
    Trace(buffer.name, [&] {
        const char* what[] = {"nothing", "colour", "depth", "colour and depth"};
        // The two lowest bits choose the word: 1 is colour, 2 is depth, 3 is both.
        std::string text = Format("clear {0}", what[int(o.flags) & 3]);
        if (int(o.flags) & int(ClearFlag::Color))
            text += " to " + Numbers({o.color.r, o.color.g, o.color.b, o.color.a});
        return text;
    });
}

void Graphics::Do(const CommandBuffer& buffer, const CommandBuffer::Viewport& o) {
    Trace(buffer.name, [&] { return "viewport " + Pixels(o.pixels); });
}
void Graphics::Do(const CommandBuffer& buffer, const CommandBuffer::Scissor& o) {
    Trace(buffer.name, [&] { return o.enabled ? "scissor " + Pixels(o.pixels) : "scissor off"; });
}
void Graphics::Do(const CommandBuffer& buffer, const CommandBuffer::Look&) {
    Trace(buffer.name, [] { return "view and projection"; });
}
void Graphics::Do(const CommandBuffer& buffer, const CommandBuffer::InvertCulling& o) {
    // Outlasts the buffer: it stays until another command changes it or the next `RenderFrame`
    // resets it.
    invertCulling = o.inverted;
    Trace(buffer.name, [&] { return Format("invert culling {0}", o.inverted ? "on" : "off"); });
}

// ---- drawing ------------------------------------------------------------------------------------

bool Graphics::CheckDraw(std::string_view from, const Material* material, int32_t pass) {
    if (bound.color.kind == TargetId::None) {
        Fault(from, "a draw without a target");
        return false;
    }
    // Without a material or shader there are no passes or textures to check, and the draw goes on.
    if (!material || !material->shader) return true;
    // With 3 passes, -1 to 2 are allowed. The size is made signed, as -1 would otherwise compare
    // as a huge number.
    if (pass < -1 || pass >= int32_t(material->shader->passes.size())) {
        Fault(from, Format("{0} has no pass {1}", material->Name(), pass));
        return false;
    }
    if (bound.color.kind == TargetId::Camera) return true;
    const Ref<Texture> target = Resolve(bound.color);
    // `Bind` has checked this already, but the texture may have been given back since. This fault
    // and the next are logged without stopping the draw.
    if (auto picture = Cast<RenderTexture>(target); picture && picture->isGivenBack)
        Fault(from, Format("{0} is drawn into after its return", picture->Name()));
    for (const auto& [name, texture] : material->textures)
        if (texture && texture == target)
            Fault(from, Format("{0} reads {1}, which is drawn into", material->Name(), texture->Name()));
    return true;
}

static std::string PassName(const Material* material, int32_t pass) {
    if (!material) return "plain";
    if (pass < 0 || !material->shader) return material->Name();
    // The index needs no check, as the callers have been through `CheckDraw` by now.
    return material->Name() + ":" + material->shader->passes[size_t(pass)].name;
}

void Graphics::Do(const CommandBuffer& buffer, const CommandBuffer::Copy& o) {
    // The destination stays bound after the copy, so later draws go into it until something else
    // is bound.
    Bind(buffer.name, {o.to, o.to, {}, {}});
    Ref<Texture> from = Resolve(o.from);
    // Left behind as the main texture: a later full-screen `Draw` whose material has no picture of
    // its own reads it.
    textures[MainTexture()] = from;
    // The camera's picture has no texture in this model and may still be read.
    if (!from && o.from.kind != TargetId::Camera)
        return Fault(buffer.name, Format("{0} can't be read", NameOf(o.from)));
    // Another mip of the same texture is allowed, such as reading mip 0 while drawing into mip 1.
    if (from && from == Resolve(o.to) && o.from.mip == o.to.mip)
        Fault(buffer.name, Format("{0} is read while it is drawn into", NameOf(o.from)));
    if (!CheckDraw(buffer.name, o.material.Get(), o.pass)) return;
    // A copy counts as a single triangle.
    CountDraw(o.material.Get(), o.pass, [] { return 1; });
    Trace(buffer.name, [&] {
        return Format("blit {0} to {1} with {2}", NameOf(o.from), NameOf(o.to),
                      PassName(o.material.Get(), o.pass));
    });
}

void Graphics::Do(const CommandBuffer& buffer, const CommandBuffer::Draw& o) {
    if (!o.mesh || !o.material) return Fault(buffer.name, "a mesh is drawn without itself or its material");
    if (!CheckDraw(buffer.name, o.material.Get(), o.pass)) return;
    // Full-screen steps read what was last copied; materials with a picture of their own and instances don't.
    const bool readsCopied = !o.instanced && !o.material->GetTexture(MainTexture());
    const Ref<Texture> read = readsCopied ? GlobalTexture(MainTexture()) : nullptr;
    // `CheckDraw` compares the target with the material's own textures; this does so for the
    // picture left by the last copy, which the material doesn't list.
    if (bound.color.kind != TargetId::Camera && read && read == Resolve(bound.color))
        Fault(buffer.name, Format("{0} is read while it is drawn into", NameOf(bound.color)));
    // A part of 360 indices has 120 triangles, so 50 places make 6000, yet it stays one draw.
    CountDraw(o.material.Get(), o.pass,
              [&] { return TriangleCount(*o.mesh, size_t(o.subMesh)) * (o.instanced ? o.places : 1); });
    Trace(buffer.name, [&] {
        std::string text = Format("mesh {0} with {1}", o.mesh->Name(), PassName(o.material.Get(), o.pass));
        return o.instanced ? text + Format(" x {0}", o.places) : text;
    });
}

// ---- what shaders read --------------------------------------------------------------------------

void Graphics::Do(const CommandBuffer& buffer, const CommandBuffer::GlobalVector& o) {
    vectors[o.id] = o.value;
    Trace(buffer.name, [&] { return Shader::PropertyName(o.id) + " = " + Numbers(o.value, o.size); });
}
void Graphics::Do(const CommandBuffer& buffer, const CommandBuffer::GlobalVectors& o) {
    auto first = buffer.vectors.begin() + ptrdiff_t(o.first);
    // Copied, as the buffer may be cleared and used again while the values are still read.
    // `assign` replaces the whole array, so nothing of a longer one remains.
    vectorArrays[o.id].assign(first, first + ptrdiff_t(o.count));
    Trace(buffer.name, [&] { return Format("{0} = {1} vectors", Shader::PropertyName(o.id), o.count); });
}
void Graphics::Do(const CommandBuffer& buffer, const CommandBuffer::GlobalMatrices& o) {
    auto first = buffer.matrices.begin() + ptrdiff_t(o.first);
    matrixArrays[o.id].assign(first, first + ptrdiff_t(o.count));
    Trace(buffer.name, [&] {
        return Shader::PropertyName(o.id) +
               (o.count == 1 ? " = a matrix" : Format(" = {0} matrices", o.count));
    });
}
void Graphics::Do(const CommandBuffer& buffer, const CommandBuffer::GlobalTexture& o) {
    // Resolved now: if the name is later given to another texture, this id keeps the one it had
    // here.
    textures[o.id] = Resolve(o.value);
    Trace(buffer.name, [&] { return Shader::PropertyName(o.id) + " = " + NameOf(o.value); });
}
void Graphics::Do(const CommandBuffer& buffer, const CommandBuffer::Keyword& o) {
    keywords[o.id] = o.enabled;
    Trace(buffer.name, [&] { return Shader::PropertyName(o.id) + (o.enabled ? " on" : " off"); });
}

void Graphics::Do(const CommandBuffer& buffer, const CommandBuffer::TakeTemporary& o) {
    // Taking a name twice gives the older texture back first, so the pool may hand out that same
    // one again just below.
    if (Ref<RenderTexture> old = std::exchange(named[o.id], nullptr)) ReleaseTemporary(old);
    Ref<RenderTexture> texture = GetTemporary(o.descriptor);
    // A texture from the pool still has the name and filter of its last use, and the descriptor
    // search ignores both, so they are set each time.
    texture->SetName(Shader::PropertyName(o.id));
    texture->filterMode = o.filter;
    named[o.id] = texture;
    Trace(buffer.name, [&] {
        return Format("take {0} {1} x {2}", texture->Name(), o.descriptor.width, o.descriptor.height);
    });
}
void Graphics::Do(const CommandBuffer& buffer, const CommandBuffer::GiveTemporary& o) {
    auto found = named.find(o.id);
    if (found == named.end()) return Fault(buffer.name, Shader::PropertyName(o.id) + " was not taken");
    // Must come before the erase, as it is passed a reference to the entry's own texture.
    ReleaseTemporary(found->second);
    named.erase(found);
    Trace(buffer.name, [&] { return "give back " + Shader::PropertyName(o.id); });
}

void Graphics::Do(const CommandBuffer& buffer, const CommandBuffer::ComputeTexture& o) {
    if (!o.shader || o.kernel < 0) return Fault(buffer.name, "a compute shader lacks the kernel");
    if (!Resolve(o.value)) return Fault(buffer.name, Format("{0} can't be read", NameOf(o.value)));
    // The compute commands are checked and traced only; they leave no value in the device's state.
    Trace(buffer.name, [&] { return Shader::PropertyName(o.id) + " = " + NameOf(o.value); });
}
void Graphics::Do(const CommandBuffer& buffer, const CommandBuffer::ComputeVector& o) {
    if (!o.shader) return Fault(buffer.name, "no compute shader");
    Trace(buffer.name, [&] { return Shader::PropertyName(o.id) + " = " + Numbers(o.value); });
}
void Graphics::Do(const CommandBuffer& buffer, const CommandBuffer::Compute& o) {
    if (!o.shader || o.kernel < 0 || o.kernel >= int32_t(o.shader->kernels.size()))
        return Fault(buffer.name, "a compute shader lacks the kernel");
    // No groups means no work: neither a fault nor a line in the trace.
    if (o.x <= 0 || o.y <= 0 || o.z <= 0) return;
    Trace(buffer.name, [&] {
        return Format("compute {0}:{1} {2} x {3} x {4}", o.shader->Name(),
                      o.shader->kernels[size_t(o.kernel)], o.x, o.y, o.z);
    });
}

}  // namespace engine
