/*
 * Reads the scenes' grid sizes and their run-length coded cells from the configuration, and
 * unpacks a single scene's cells on request. ReadDataInBuffer fills the scene list, the lookup by
 * id and the shared masks, and then FindLargest derives the maxima from them. A scene refers to
 * its mask by an index, so several scenes may share one. All of this is static state that the
 * queries read, so the reading has to come first.
 */
#include "scene/RSceneLogicDatas.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <string>
#include <unordered_map>
#include <vector>

#include "base/Format.h"
#include "engine/Log.h"

namespace QelEngine::WebGL {

namespace {

struct SceneItem {
    int32_t sceneId = 0;
    int16_t width = 0, height = 0;
    int32_t valuedCellCount = 0;
    int16_t maskPoolIndex = 0;

    // Can't overflow: 32767 times 32767 is 1073676289, which fits into 32 bits.
    int32_t Area() const { return int32_t(width) * height; }
};

// Runs of equal cells.
struct MaskItem {
    std::vector<int32_t> counts;
    std::vector<uint8_t> maskBytes;
};

// The order is that of the sections in the container and of the readers in ReadDataInBuffer; Max
// is their number.
enum : int32_t { SceneInfos, MaskPool, Max };

std::vector<SceneItem> sceneInfos;                // as they were read
std::unordered_map<int32_t, SceneItem> sceneDic;  // the first of each id
std::vector<MaskItem> maskPools;
SceneItem maxSizeSceneItem;
int32_t maxValuedCellCount = 0;

bool ReadSceneInfos(base::ByteReader section, int64_t offset, size_t size) {
    // The bytes read of a record: 4 for the id, 4 skipped, 2 and 2 for the size, 4 for the cell
    // count, 2 for the mask index.
    constexpr int32_t usedLength = 18;
    sceneInfos.clear();
    sceneDic.clear();
    const int16_t count = section.I16();
    const uint16_t stride = section.U16();
    // A stride below the used length would make records overlap. With a single record the stride
    // is never applied, so any value will do.
    if (count < 0 || (count > 1 && stride < usedLength)) section.Fail();
    for (int32_t i = 0; i < count && section.Ok(); ++i) {
        // Placed by the stride, so longer records can be read and their extra bytes are passed
        // over. With a stride of 20 the third record starts at 4 + 2 * 20 = 44.
        base::ByteReader record = section.Part(4 + int64_t(i) * stride, usedLength);
        SceneItem item;
        item.sceneId = record.I32();
        record.Skip(4);
        item.width = record.I16();
        item.height = record.I16();
        item.valuedCellCount = record.I32();
        item.maskPoolIndex = record.I16();
        if (!record.Ok() || item.width < 0 || item.height < 0 || item.valuedCellCount < 0) {
            section.Fail();
            break;
        }
        sceneInfos.push_back(item);
        if (!sceneDic.emplace(item.sceneId, item).second)
            engine::LogError(
                base::Format("[RSceneLogicDatas] UnSerializeSceneInfos，BigBug!!!, sceneId 重复 {0}, {1}",
                             item.sceneId, ""));
    }
    // The last record needs no padding up to the stride: three records with a stride of 20 make 4
    // + 40 + 18 = 62 bytes. A different size is logged but doesn't fail the reading.
    const int64_t expected = count > 0 ? 4 + int64_t(count - 1) * stride + usedLength : 4;
    if (expected != int64_t(size))
        engine::LogError(
            base::Format("[RSceneLogicDatas] UnSerializeSceneInfos，反序列化失败! {0}, {1}, 个数：{2}",
                         offset, size, count));
    return section.Ok();
}

MaskItem ReadMask(base::ByteReader& section) {
    MaskItem mask;
    int32_t runs = section.I32();
    if (runs < 0) section.Fail();
    // A run takes 5 bytes, 4 for its count and 1 for its cell value.
    mask.counts.reserve(section.Capacity(runs, 5));
    mask.maskBytes.reserve(section.Capacity(runs, 5));
    for (; runs > 0 && section.Ok(); --runs) {
        mask.counts.push_back(section.I32());
        mask.maskBytes.push_back(section.U8());
        // A negative count could cancel out others in FindLargest's sum and would become a huge
        // size_t in TryGetBlocks.
        if (mask.counts.back() < 0) section.Fail();
    }
    return mask;
}

bool ReadMaskPools(base::ByteReader section, int64_t offset, size_t size) {
    maskPools.clear();
    const int32_t count = section.I32();
    if (count < 0) section.Fail();
    for (int32_t i = 0; i < count && section.Ok(); ++i) maskPools.push_back(ReadMask(section));
    if (!section.Ok() || section.Position() != size)
        engine::LogError(
            base::Format("[RSceneLogicData] UnSerializeMaskPools，反序列化失败! {0}, {1}, 个数：{2}", offset,
                         size, count));
    // All or nothing: after a failure no scene finds a mask, rather than some finding half of one.
    if (!section.Ok()) maskPools.clear();
    return section.Ok();
}

const MaskItem& MaskOf(const SceneItem& item) {
    // Static, so that the reference returned for a bad index stays valid. An empty mask sums to 0
    // and so fits no grid that has cells.
    static const MaskItem none;
    const bool hasMask = item.maskPoolIndex >= 0 && size_t(item.maskPoolIndex) < maskPools.size();
    return hasMask ? maskPools[size_t(item.maskPoolIndex)] : none;
}

// Only a size that its mask confirms: path finders make room for the largest.
void FindLargest() {
    for (const SceneItem& item : sceneInfos) {
        const std::vector<int32_t>& counts = MaskOf(item).counts;
        if (std::accumulate(counts.begin(), counts.end(), int64_t(0)) != item.Area()) continue;
        if (maxSizeSceneItem.Area() < item.Area()) maxSizeSceneItem = item;
        // Taken apart from the largest grid, so the two may come from different scenes: 200 by 100
        // with 9000 valued cells and 150 by 100 with 12000 give the size 200 by 100 and the count
        // 12000.
        maxValuedCellCount = std::max(maxValuedCellCount, item.valuedCellCount);
    }
}

}  // namespace

bool RSceneLogicDatas::ReadDataInBuffer(base::ByteReader section) {
    const auto bytes = section.Take(int64_t(section.Left()));
    const auto [headCount, sections, offsets] = base::ReadSections(bytes, Max);
    if (headCount != Max)
        engine::LogError(
            base::Format("[RGUIDatas] ReadDataInBuffer, Error!, headCount数量不对，{0}", headCount));
    // Indexed by section id, so the order must match the enum above.
    static constexpr std::array read{ReadSceneInfos, ReadMaskPools};
    for (size_t id = 0; id < sections.size(); ++id) {
        if (!sections[id].Ok()) return false;
        // Up to the container's end: a wrong size is only reported.
        const base::ByteReader rest(bytes.subspan(size_t(offsets[id])));
        if (!read[id](rest, offsets[id], sections[id].Left())) return false;
    }
    // Needs both sections, as it checks the sizes against the masks. When one fails, the maxima
    // stay as they were.
    FindLargest();
    return true;
}

void RSceneLogicDatas::GetMaxSizeSceneInfo(int32_t& sceneId, int32_t& width, int32_t& height,
                                           int32_t& valuedCellCount) {
    sceneId = maxSizeSceneItem.sceneId;
    width = maxSizeSceneItem.width;
    height = maxSizeSceneItem.height;
    valuedCellCount = maxValuedCellCount;
}

bool RSceneLogicDatas::TryGetBlocks(int32_t sceneId, int32_t width, int32_t height, int32_t valuedCellCount,
                                    std::span<uint8_t> blocks) {
    auto fail = [](std::string_view pattern, auto... values) {
        engine::LogError(base::Format(pattern, values...));
        return false;
    };
    const auto found = sceneDic.find(sceneId);
    if (found == sceneDic.end())
        return fail("[RSceneLogicDatas] TryGetBlocks，找不到对应的场景配置： {0}", sceneId);
    const SceneItem& item = found->second;
    // A larger span is accepted, and the blocks behind the grid are left untouched.
    if (int64_t(blocks.size()) < item.Area())
        return fail("[RSceneLogicDatas] TryGetBlocks，blocks容器太小： {0}, {1}, {2}, {3}", sceneId,
                    blocks.size(), item.width, item.height);
    if (item.width != width || item.height != height || item.valuedCellCount != valuedCellCount)
        return fail("[RSceneLogicDatas] TryGetBlocks，场景大小与指定的不同： {0}, {1}, {2}, {3}, {4}",
                    sceneId, item.width, item.height, width, height);

    const MaskItem& mask = MaskOf(item);
    size_t total = 0;
    for (size_t i = 0; i < mask.counts.size(); ++i) {
        const size_t count = size_t(mask.counts[i]);
        // Written as a subtraction because total never exceeds the span, so nothing can wrap
        // around as total + count might.
        if (count > blocks.size() - total)
            return fail("[RSceneLogicDatas] TryGetBlocks，blocks溢出： {0}, {1}, {2}, {3}", sceneId,
                        blocks.size(), width, height);
        // The runs {3, 0} and {2, 1} write 0 0 0 1 1.
        std::ranges::fill(blocks.subspan(total, count), mask.maskBytes[i]);
        total += count;
    }
    // The loop checks against the span alone. A mask of 7 cells for a grid of 2 by 3 fits into 10
    // blocks and is refused only here, after it was written.
    if (int64_t(total) != item.Area())
        return fail("[RSceneLogicDatas] TryGetBlocks，地图大小与block大小不一致： {0}, {1}, {2}, {3}",
                    sceneId, total, width, height);
    return true;
}

}  // namespace QelEngine::WebGL
