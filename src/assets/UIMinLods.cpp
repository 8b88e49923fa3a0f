/*
 * Fetches one pack and answers, by archive name, with the bytes of that archive's small copy.
 * StartLoadLzmas requests the pack, Read indexes it through UnSerialize into abDic, and the
 * completion turns the result into a LoadState. GetArchiveBytes returns views into the pack and
 * copies nothing, so they are good only as long as the pack is held; OnGameStop lets go of it.
 */
#include "assets/UIMinLods.h"

#include <unordered_map>
#include <utility>

#include "base/ByteReader.h"
#include "base/Format.h"
#include "delivery/FetchPack.h"
#include "delivery/OpenPack.h"
#include "delivery/StringPool.h"
#include "delivery/WebGLLzmaBundles.h"
#include "engine/FieldVisitor.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

static const std::string lzmaName = "lzmas/minlods";

namespace {

struct State {
    bool isUse = false;
    UIMinLods::LoadState loadState = UIMinLods::LoadState::None;
    BufferHandle pack;
    std::unordered_map<std::string, std::span<const uint8_t>> abDic;  // inside the pack
};
State state;

}  // namespace

void UIMinLodsSetting::Fields(engine::FieldVisitor& v) { v("isUse", isUse); }

void UIMinLods::Initialize(const UIMinLodsSetting& setting) { state.isUse = setting.isUse; }
void UIMinLods::OnGameStop() { auto old = std::exchange(state, {}); }
bool UIMinLods::IsUse() { return state.isUse; }
UIMinLods::LoadState UIMinLods::GetLoadState() { return state.loadState; }

std::span<const uint8_t> UIMinLods::GetArchiveBytes(const std::string& bundleName) {
    const auto found = state.abDic.find(bundleName);
    return found == state.abDic.end() ? std::span<const uint8_t>() : found->second;
}

// The archive that a small one stands for.
static std::string FullName(const std::string& name) {
    // Slashes are evened out first, or the second replacement would miss `uis\minlods\bag`, which
    // has to become `uis/bag`.
    return base::ReplaceAll(base::ReplaceAll(name, "\\", "/"), "uis/minlods/", "uis/");
}

// Count; for each archive the id of its name, its offset from the table's end and its size; the archives.
static bool UnSerialize(std::span<const uint8_t> content) {
    base::ByteReader table(content);
    const int32_t count = table.I32();
    // An entry takes 12 bytes, three 32-bit numbers. With a count of 2 the table ends 28 bytes
    // into the content, and an offset of 0 means that byte. The product is taken in 64 bits so
    // that a huge count cannot wrap round to a small one.
    base::ByteReader entries(table.Take(12 * int64_t(count)));
    const base::ByteReader payload(table.Take(int64_t(table.Left())));
    for (int32_t i = 0; i < count && table.Ok(); ++i) {
        const std::string name = FullName(StringPool::GetString(entries.I32()));
        const int32_t offset = entries.I32(), size = entries.I32();
        base::ByteReader archive = payload.Part(offset, size);
        state.abDic.try_emplace(name, archive.Take(size));
        // A bad offset or size is carried over to `table`, which ends the loop and fails the whole
        // pack.
        if (!archive.Ok()) table.Fail();
    }
    if (table.Ok()) return true;
    engine::LogError(base::Format("[UIMinLods] UnSerialize，反序列化失败! {0}, {1}, 个数：{2}",
                                  MemoryStreamUtility::LzmaHeadByteSize, content.size(), count));
    return false;
}

static bool Read(BufferHandle pack) {
    state.abDic.clear();
    if (!UnSerialize(pack->Content().subspan(MemoryStreamUtility::LzmaHeadByteSize))) return false;
    state.pack = std::move(pack);
    return true;
}

void UIMinLods::StartLoadLzmas() {
    if (!state.isUse || state.loadState != LoadState::None) return;
    state.loadState = LoadState::Loading;
    auto complete = [](const PackAnswer& answer) {
        // OnGameStop puts the state back to None, and an answer that comes after it is dropped
        // here.
        if (state.loadState != LoadState::Loading) return;
        state.loadState = answer.ok          ? LoadState::LoadSucc
                          : answer.isDamaged ? LoadState::LoadError
                                             : LoadState::LoadFail;
        if (!answer.ok) engine::LogError(base::Format("[UIMinLods] StartLoadLzmas 加载失败 {0}", answer.url));
    };
    FetchPack({.filePath = base::Format("{0}_{1}", lzmaName, WebGLLzmaBundles::GetLzmaMd5(lzmaName)),
               .read = Read,
               .complete = complete,
               .tryCount = 1,
               .timeout = 15,
               .isOptional = true});
}

}  // namespace QelEngine::WebGL
