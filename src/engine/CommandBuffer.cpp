/*
 * Records graphics operations in order and hands them to the device later as a batch. Matrices,
 * vectors and property blocks go into side arrays, and the operations refer to them by index, so
 * both must be cleared together. Commands borrows a buffer for a scope, executes what it holds at
 * the end and gives it back.
 */
#include "engine/CommandBuffer.h"

#include <exception>

#include "engine/Engine.h"
#include "engine/Graphics.h"

namespace engine {

void CommandBuffer::SetRenderTarget(const TargetId& color, BufferActions actions) {
    // The colour target stands in for depth too; the false flag tells that no separate one was
    // given.
    operations.push_back(BindTarget{color, color, actions, actions, false});
}
void CommandBuffer::SetRenderTarget(const TargetId& color, BufferActions colorActions, const TargetId& depth,
                                    BufferActions depthActions) {
    operations.push_back(BindTarget{color, depth, colorActions, depthActions, true});
}
void CommandBuffer::ClearRenderTarget(ClearFlag flags, Color color) {
    // Clearing nothing leaves no operation, so a buffer with only such calls still counts as
    // empty.
    if (flags != ClearFlag::None) operations.push_back(ClearTarget{flags, color});
}
void CommandBuffer::SetViewport(Rect pixels) { operations.push_back(Viewport{pixels}); }
void CommandBuffer::EnableScissor(Rect pixels) { operations.push_back(Scissor{true, pixels}); }
void CommandBuffer::DisableScissor() { operations.push_back(Scissor{false, {}}); }
void CommandBuffer::SetViewProjection(const Matrix4x4& view, const Matrix4x4& projection) {
    operations.push_back(Look{view, projection});
}
void CommandBuffer::SetInvertCulling(bool inverted) { operations.push_back(InvertCulling{inverted}); }

void CommandBuffer::Blit(const TargetId& from, const TargetId& to, const Ref<Material>& material,
                         int32_t pass) {
    operations.push_back(Copy{from, to, material, pass});
}
void CommandBuffer::DrawMesh(const Ref<Mesh>& mesh, const Matrix4x4& place, const Ref<Material>& material,
                             int32_t subMesh, int32_t pass, const MaterialPropertyBlock* properties) {
    // matrices.size() is read before the matrix is added, so it is the index of this draw's place.
    // Swapping the two lines would point one past it.
    operations.push_back(Draw{mesh, material, subMesh, pass, 1, matrices.size(), false, Keep(properties)});
    matrices.push_back(place);
}
void CommandBuffer::DrawMeshInstanced(const Ref<Mesh>& mesh, std::span<const Matrix4x4> places,
                                      const Ref<Material>& material, int32_t subMesh, int32_t pass,
                                      const MaterialPropertyBlock* properties) {
    // With 2 matrices already stored and 3 places, the draw gets firstPlace 2 and a count of 3.
    // Keep the append after this.
    operations.push_back(
        Draw{mesh, material, subMesh, pass, int32_t(places.size()), matrices.size(), true, Keep(properties)});
    matrices.insert(matrices.end(), places.begin(), places.end());
}

void CommandBuffer::SetGlobalFloat(int32_t id, float value) {
    // A float travels as a vector whose size of 1 says that only x counts.
    operations.push_back(GlobalVector{id, {value, 0, 0, 0}, 1});
}
void CommandBuffer::SetGlobalVector(int32_t id, Vector4 value) {
    operations.push_back(GlobalVector{id, value, 4});
}
void CommandBuffer::SetGlobalColor(int32_t id, Color c) { SetGlobalVector(id, {c.r, c.g, c.b, c.a}); }
void CommandBuffer::SetGlobalMatrix(int32_t id, const Matrix4x4& value) {
    // Recorded as an array of one, so single matrices and arrays share one kind of operation.
    SetGlobalMatrices(id, {&value, 1});
}
void CommandBuffer::SetGlobalVectors(int32_t id, std::span<const Vector4> values) {
    // The values are copied, so the caller's span needs to last only for this call. An index stays
    // valid when the array grows; a pointer into it would not.
    operations.push_back(GlobalVectors{id, vectors.size(), values.size()});
    vectors.insert(vectors.end(), values.begin(), values.end());
}
void CommandBuffer::SetGlobalMatrices(int32_t id, std::span<const Matrix4x4> values) {
    operations.push_back(GlobalMatrices{id, matrices.size(), values.size()});
    matrices.insert(matrices.end(), values.begin(), values.end());
}
void CommandBuffer::SetGlobalTexture(int32_t id, const TargetId& value) {
    operations.push_back(GlobalTexture{id, value});
}
void CommandBuffer::SetKeyword(std::string_view keyword, bool enabled) {
    // The name is turned into an id now, so the string view needn't outlive the call.
    operations.push_back(Keyword{Shader::PropertyToID(keyword), enabled});
}

void CommandBuffer::GetTemporary(int32_t id, const RenderTextureDescriptor& descriptor, FilterMode filter) {
    operations.push_back(TakeTemporary{id, descriptor, filter});
}
void CommandBuffer::ReleaseTemporary(int32_t id) { operations.push_back(GiveTemporary{id}); }

void CommandBuffer::SetComputeTexture(const Ref<ComputeShader>& shader, int32_t kernel, int32_t id,
                                      const TargetId& value) {
    operations.push_back(ComputeTexture{shader, kernel, id, value});
}
void CommandBuffer::SetComputeVector(const Ref<ComputeShader>& shader, int32_t id, Vector4 value) {
    operations.push_back(ComputeVector{shader, id, value});
}
void CommandBuffer::Dispatch(const Ref<ComputeShader>& shader, int32_t kernel, int32_t x, int32_t y,
                             int32_t z) {
    operations.push_back(Compute{shader, kernel, x, y, z});
}

void CommandBuffer::Clear() {
    // Goes back to the default too, so a buffer that is filled again must be marked async anew.
    // The name stays.
    isAsync = false;
    operations.clear();
    vectors.clear();
    matrices.clear();
    blocks.clear();
}

int32_t CommandBuffer::Keep(const MaterialPropertyBlock* properties) {
    // -1 stands for a draw without properties of its own.
    if (!properties) return -1;
    // Stores a copy, so the caller's block may go away before the buffer is executed.
    blocks.push_back(*properties);
    return int32_t(blocks.size()) - 1;
}

// The count of exceptions in flight is noted at the start, so that the destructor can tell a new
// one from one that was already under way.
Commands::Commands(std::string_view name)
    : buffer(Current().graphics->TakeBuffer(name)), failing(std::uncaught_exceptions()) {}
Commands::~Commands() {
    // A higher count means that this scope is being left by an exception, and its half-recorded
    // work is dropped. A scope opened during another exception's unwinding starts with 1, ends
    // with 1 and still executes.
    if (std::uncaught_exceptions() == failing) Execute();
    Current().graphics->GiveBuffer(buffer);
}
void Commands::Execute() {
    Current().graphics->Execute(*buffer);
    // Without this, the destructor would execute the same operations again after an explicit
    // Execute.
    buffer->Clear();
}

}  // namespace engine
