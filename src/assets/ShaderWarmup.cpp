/*
 * Picks one material for each shader that the warmup setting names, queues the materials group by
 * group and has the shader compiled when its material's turn comes. Initialize loads the setting
 * and the variant collection from the archive and fills the queue; Update then lets the queue call
 * InternalWarmup. All of it lives in the one static `state`, which Initialize replaces, queue
 * included, so StartWarmup belongs after Initialize.
 */
#include "assets/ShaderWarmup.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <set>
#include <utility>

#include "assets/MaterialTables.h"
#include "assets/WarmupQueue.h"
#include "engine/FieldVisitor.h"
#include "engine/Material.h"

namespace QelEngine::WebGL {

using engine::Material;
using engine::Ref;
using ShaderGroup = ShaderWarmupSetting::ShaderGroup;

// What is not said to belong to a group goes first.
static constexpr ShaderGroup Order[] = {ShaderGroup::Other,    ShaderGroup::RolePhong, ShaderGroup::RolePbr,
                                        ShaderGroup::MapPhong, ShaderGroup::MapPbr,    ShaderGroup::Effect};

namespace {

struct State {
    // While this is null, InternalWarmup only logs a failure.
    Ref<engine::ShaderVariantCollection> collection;
    WarmupQueue<Ref<Material>> queue{"Shader", 0.3f};
    std::set<std::string> warmupedSet;  // shader names
};
State state;

}  // namespace

void ShaderWarmupSetting::MaterialGroupItem::Fields(engine::FieldVisitor& v) {
    v("group", group);
    v("name", name);
}
void ShaderWarmupSetting::VariantItem::Fields(engine::FieldVisitor& v) {
    v("shaderName", shaderName);
    v("keywords", keywords);
    v("passName", passName);
}
void ShaderWarmupSetting::Fields(engine::FieldVisitor& v) {
    v("materialGroups", materialGroups);
    v("shaderVariants", shaderVariants);
}

// ---- what to warm -------------------------------------------------------------------------------

static std::map<ShaderGroup, std::vector<Ref<Material>>> CalcMaterialsDic(
    engine::Archive& shaders, const ShaderWarmupSetting& setting) {
    std::map<std::string, ShaderGroup> groups;
    // emplace keeps the first group given for a name; later duplicates in the setting are ignored.
    for (const auto& item : setting.materialGroups) groups.emplace(item.name, item.group);
    std::map<ShaderGroup, std::vector<Ref<Material>>> materials;
    std::set<std::string> taken;
    for (const auto& variant : setting.shaderVariants) {
        // Variants of one shader share this name, so three variants of a shader queue one
        // material. That is enough, as WarmUp is told the shader and not the keywords.
        const std::string name = "w_" + ShaderFileName(variant.shaderName);
        if (taken.contains(name)) continue;
        const auto material = shaders.Load<Material>(name + ".mat");
        if (!material) {
            WebGLLoginLog::LogStep(
                base::Format("[ShaderWarmup] CalcMaterialsDic, 找不到对应的材质球, 将烘焙失败!  {0}", name));
            continue;
        }
        // Noted only after a successful load, so a missing material is looked for and logged again
        // for each further variant of its shader.
        taken.insert(name);
        const auto group = groups.find(name);
        materials[group == groups.end() ? ShaderGroup::Other : group->second].push_back(material);
    }
    return materials;
}

void ShaderWarmup::Initialize(const Ref<engine::Archive>& shaders) {
    // Comes before the early return, so that a null archive, or one without the setting, leaves an
    // empty queue and not the former one.
    state = {};
    const auto setting = shaders ? shaders->Load<ShaderWarmupSetting>("shaderwarmup.asset") : nullptr;
    if (!setting) return;
    state.collection = shaders->Load<engine::ShaderVariantCollection>("allvariants.shadervariants");
    auto materials = CalcMaterialsDic(*shaders, *setting);
    // Within a group the setting's order stays. A group without materials gets an empty list from
    // operator[] and adds nothing.
    for (ShaderGroup group : Order)
        std::ranges::copy(materials[group], std::back_inserter(state.queue.waitList));
    WebGLLoginLog::LogStep(base::Format("[ShaderWarmup] 等待Warmup的Shader数:{0}，变种数:{1}",
                                        state.queue.waitList.size(), setting->shaderVariants.size()));
}

// The old contents die when this returns, with `state` already emptied, so whatever their
// destruction sets off finds the empty one.
void ShaderWarmup::Clear() { auto old = std::exchange(state, {}); }

// ---- warming ------------------------------------------------------------------------------------

void ShaderWarmup::StartWarmup(float delay, float interval) { state.queue.Start(delay, interval); }
void ShaderWarmup::StopWarmup() { state.queue.Stop(); }

static void InternalWarmup(const Ref<Material>& material) {
    using enum engine::VertexAttribute;
    using enum engine::VertexFormat;
    static const std::vector<engine::VertexElement> Layout{
        {Position, Float16, 4, 0}, {TexCoord0, Float16, 2, 1}, {TexCoord1, Float16, 2, 1},
        {Normal, SNorm8, 4, 1},    {Tangent, SNorm8, 4, 1},    {Color, UNorm8, 4, 1}};
    // If both logged flags are false, the material is there but has no shader.
    if (!state.collection || !material || !material->shader)
        return WebGLLoginLog::LogStep(
            base::Format("[ShaderWarmup] InternalWarmup Fail,  {0} {1}", !state.collection, !material));
    const std::string& shaderName = material->shader->Name();
    // Materials may share a shader; the second one ends here. The name goes in before the work, so
    // each is tried once until the state is reset.
    if (!state.warmupedSet.insert(shaderName).second) return;
    const float start = engine::Current().time.Realtime();
    state.collection->WarmUp(material->shader, Layout);
    WebGLLoginLog::LogStep(base::Format("[ShaderWarmup] InternalWarmup Succ {0}, {1}, costTime={2}",
                                        material->Name(), shaderName,
                                        engine::Current().time.Realtime() - start));
}

void ShaderWarmup::Update() { state.queue.Update(InternalWarmup); }

}  // namespace QelEngine::WebGL
