/*
 * Opens the configuration pack, splits its payload into sections and hands each to the reader at
 * the same index. ReadLzma drives this: OpenPack yields the payload, ReadCfg distributes it, and
 * OfferToHost gets the pack afterwards. Readers that this layer can't name are set through
 * SetReader, which has to happen before ReadLzma if their sections are to be read.
 */
#include "delivery/WebGLInitCfgLzmaBundle.h"

#include <iterator>

#include "base/Format.h"
#include "core/WebGLLoginLog.h"
#include "delivery/OpenPack.h"
#include "delivery/StringPool.h"
#include "delivery/WebGLAliasAtlas.h"
#include "delivery/WebGLAssetBundleManifest.h"
#include "delivery/WebGLDatabase.h"
#include "delivery/WebGLLzmaBundles.h"
#include "delivery/WebGLStealDownload.h"
#include "delivery/WebGLUpdateUrl.h"
#include "engine/Engine.h"
#include "script/WebGLLuaConfuse.h"

namespace QelEngine::WebGL {

namespace {

// Turns a reader with a second argument into a plain SectionReader. The setting id is a template
// argument because a function pointer can't carry data.
template <auto Read, int32_t SettingId>
bool ReadSetting(base::ByteReader section) {
    return Read(section, SettingId);
}

// By SerializeID.
WebGLInitCfgLzmaBundle::SectionReader readers[] = {
    StringPool::ReadDataInBuffer,
    WebGLAssetBundleManifest::ReadDataInBuffer,
    WebGLAssetBundleManifest::ReadLuaDataInBuffer,
    WebGLLzmaBundles::ReadLzmaInfoInBuffer,
    WebGLDatabase::ReadDataInBuffer,
    ReadSetting<WebGLStealDownload::ReadDataInBuffer, 0>,
    ReadSetting<WebGLStealDownload::ReadDataInBuffer, 1>,
    WebGLLuaConfuse::ReadDataInBuffer,
    WebGLAliasAtlas::ReadDataInBuffer,
    nullptr,  // StealLoad
    nullptr,  // StealLoad1
    WebGLLzmaBundles::ReadUILodLzmaInfoInBuffer,
    nullptr,  // MaterialDatas
    nullptr,  // RSceneLogicDatas
};
constexpr auto sectionCount = int32_t(WebGLInitCfgLzmaBundle::SerializeID::Max);
// The array takes its length from its rows, so a SerializeID added without a row stops the build
// here.
static_assert(std::size(readers) == sectionCount);

bool ReadCfg(std::span<const uint8_t> payload) {
    auto [headCount, sections, offsets] = base::ReadSections(payload, sectionCount);
    if (headCount != sectionCount)
        engine::LogError(
            base::Format("[WebGLUnCompressCfg] ReadCfg, Error!, headCount数量不对，{0}", headCount));
    bool isWhole = true;
    for (size_t i = 0; i < sections.size(); ++i) {
        // A null reader skips its section without checking it. A damaged section makes the result
        // false, but the loop goes on so that the later tables are still read.
        if (!readers[i] || (sections[i].Ok() && readers[i](sections[i]))) continue;
        engine::LogError(base::Format("[WebGLUnCompressCfg] ReadCfg, Error!, section {0} is damaged", i));
        isWhole = false;
    }
    return isWhole;
}

}  // namespace

void WebGLInitCfgLzmaBundle::SetReader(SerializeID section, SectionReader reader) {
    readers[size_t(section)] = reader;
}

std::string WebGLInitCfgLzmaBundle::FilePath() {
    // With asset version 7 this gives "lzmas/initcfg_brotli_7".
    return base::Format("{0}_{1}", packName, WebGLUpdateUrl::GetAssetVersion());
}

bool WebGLInitCfgLzmaBundle::ReadLzma(const std::string& lzmaName, const std::string& md5,
                                      BufferHandle download, const std::string& filePath) {
    const engine::Time& time = engine::Current().time;
    const float startTime = time.Realtime();
    auto pack =
        OpenPack(std::move(download), {.bufferName = "InItCfgDecompress",
                                       .sizeError = "[WebGLInitCfgLzmaBundle] ReadLzma Fail, 大小不一致， ",
                                       .hostName = base::Format("{0}_{1}", lzmaName, md5),
                                       .hostPath = filePath});
    // No reader has run at this point, so a pack that can't be opened leaves the tables as they
    // were.
    if (!pack) return false;
    // Splits the time into opening the pack and reading its tables, which are logged apart.
    const float openTime = time.Realtime();
    if (WebGLLoginLog::isOpenLog)
        WebGLLoginLog::LogStep(
            base::Format("[WebGLInitCfgLzmaBundle] ReadLzma，解压大小：{0}m => {1}m, Cost: {2}s ",
                         float(pack->packSize) / 1024 / 1024, float(pack->payload.size()) / 1024 / 1024,
                         openTime - startTime));

    const bool isWhole = ReadCfg(pack->payload);
    if (WebGLLoginLog::isOpenLog)
        WebGLLoginLog::LogStep(base::Format(
            "[WebGLInitCfgLzmaBundle] ReadLzma，反序列化读取数据：Cost: {0}s ", time.Realtime() - openTime));
    OfferToHost(*pack, lzmaName, md5);
    return isWhole;
}

}  // namespace QelEngine::WebGL
