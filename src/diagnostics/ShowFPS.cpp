/*
 * Writes a block of live figures into a Text on each Update while the switch is on. SetSwich only
 * sets a static flag; Update notices the change, shows or hides the canvas, and starts or stops
 * the engine's counting of draw work. It then measures frame rate and battery and joins the texts
 * of the segments table in order. A segment is a label and a function that reads totals from other
 * parts of the program, and many of them go through WithPeak, which remembers the highest value in
 * peaks.
 */
#include "diagnostics/ShowFPS.h"

#include <cmath>

#include "assets/AssetLoadPools.h"
#include "assets/BakeMeshPools.h"
#include "assets/MaterialDatas.h"
#include "assets/SceneObjects.h"
#include "assets/SkeletonDataPools.h"
#include "assets/SpriteAtlasPools.h"
#include "assets/TypedPools.h"
#include "assets/UILods.h"
#include "assets/WebGLStealLoad.h"
#include "audio/AudioClips.h"
#include "audio/WebGLWXAudio.h"
#include "base/Format.h"
#include "base/Numbers.h"
#include "core/QELTime.h"
#include "core/SystemInfos.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLDiskCache.h"
#include "delivery/WebGLLoadUtility.h"
#include "delivery/WebGLSharedBuffers.h"
#include "delivery/WebGLStealDownload.h"
#include "diagnostics/RootAccess.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/Graphics.h"
#include "net/BaseNetClient.h"
#include "platform/WebGLDevice.h"
#include "platform/WebGLJSUtility.h"
#include "platform/WebGLPlayerPrefs.h"
#include "render/Cameras.h"
#include "render/QELEffect.h"
#include "render/RenderTextures.h"
#include "scene/SceneLoads.h"

using namespace QelEngine;
using namespace QelEngine::WebGL;
using base::Format;

// ---- the switch ---------------------------------------------------------------------------------

void ShowFPS::SetSwich(const std::string& on) {
    engine::LogInfo(on);
    isShowfps = on == "true";
    if (!isShowfps) return;
    static const std::string key = "QualityData.default_pixel_ratio";
    // Read only at switching on, so a later change shows after the next "true". A stored setting
    // goes before the device's own ratio.
    defaultPixelRatio = WebGLPlayerPrefs::HasKey(key) ? WebGLPlayerPrefs::GetFloat(key, 0)
                                                      : WebGLJSUtility::WebJS_GetDevicePixelRatio();
}

void ShowFPS::TryStartRecording() {
    // Called on each Update while the block is shown; the exchange lets only the first call
    // through. With isUseRecored off the flag stays false, and TryStopRecording has nothing to
    // undo.
    if (isUseRecored && !std::exchange(isRecordering, true)) engine::Current().graphics->countsWork = true;
}
void ShowFPS::TryStopRecording() {
    // Turns the engine's counting off only if this component had turned it on.
    if (std::exchange(isRecordering, false)) engine::Current().graphics->countsWork = false;
}

void ShowFPS::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("text", text);
    v("isUseRecored", isUseRecored);
}

void ShowFPS::Show(bool value) {
    // Both parts are optional: either may not have been found in OnEnable.
    if (canvas) canvas->SetEnabled(value);
    if (safeAreaAdpater) safeAreaAdpater->SetEnabled(value);
}

void ShowFPS::OnEnable() {
    canvas = Get<Canvas>();
    // Matched by the name of its type, so the class itself need not be known here. If several
    // children match, the last one is kept.
    for (const auto& component : Owner().GetInChildren<engine::Component>(true))
        if (component->Type().ShortName() == "SafeAreaAdpater") safeAreaAdpater = component;
    Show(false);
    // Agrees with the hidden canvas. If the switch is already on, the next Update sees the
    // difference and shows the block again.
    isProfiling = false;
    timePassed = 0;
}

// A disabled component gets no more Update calls, so the counting has to be stopped here.
void ShowFPS::OnDisable() { TryStopRecording(); }

// ---- what is measured here ----------------------------------------------------------------------

void ShowFPS::Measure() {
    ++m_FrameCount;
    timePassed += engine::Current().time.delta;
    // The rate is renewed after a little more than a second and rounded down: 61 frames in 1.02 s
    // give 59. Until the first renewal the block shows 0.
    if (timePassed > fpsMeasuringDelta) {
        m_FPS = std::floor(float(m_FrameCount) / timePassed);
        m_FrameCount = 0;
        timePassed = 0;
    }
    battery.Note(SystemInfos::s_batteryLevel, base::TruncToInt(QELTime::GetFrameTime()));
}

// Works out how many seconds one battery level lasts: since the last drop, at the shortest, and on
// average. With 80 as the highest level, 79 at 100 s only sets the starting point. 78 at 400 s
// gives 300 for all three. 76 at 800 s gives (800 - 400) / 2 = 200 for the last, 200 for the
// shortest and (800 - 100) / 3 = 233 for the average.
void ShowFPS::Battery::Note(int32_t level, int32_t now) {
    maxBatteryLevel = std::max(maxBatteryLevel, level);
    // The first drop is not measured, since nobody knows how long the level above it had already
    // lasted.
    if (level < maxBatteryLevel && lastCalcBatteryCostTimeStamp == 0) {
        firstCalcBatteryCostTimeStamp = lastCalcBatteryCostTimeStamp = now;
        firstCaclBatteryCostLevel = lastCaclBatteryCostLevel = level;
    }
    // Past this line the level is lower than at the last drop, so neither division below is by
    // zero. A level that stays or rises changes nothing, but that time counts towards the next
    // drop.
    if (level >= lastCaclBatteryCostLevel) return;
    caclBatteryCostTime = (now - lastCalcBatteryCostTimeStamp) / (lastCaclBatteryCostLevel - level);
    avageBatteryCostTime = (now - firstCalcBatteryCostTimeStamp) / (firstCaclBatteryCostLevel - level);
    // 0 means that there is no shortest time yet; a plain minimum would stay at 0 for good.
    minCaclBatteryCostTime = minCaclBatteryCostTime > 0
                                 ? std::min(minCaclBatteryCostTime, caclBatteryCostTime)
                                 : caclBatteryCostTime;
    lastCalcBatteryCostTimeStamp = now;
    lastCaclBatteryCostLevel = level;
}

std::string ShowFPS::WithPeak(Peak peak, int64_t now, const char* unit) {
    // The unit follows both numbers: 5 now, 9 at most and "m" give "5m/9m". A peak has one unit
    // throughout, so callers must convert before they pass the value in.
    int64_t& highest = peaks[size_t(peak)];
    highest = std::max(highest, now);
    return Format("{0}{2}/{1}{2}", now, highest, unit);
}

// ---- the block ----------------------------------------------------------------------------------

static int64_t Mb(int64_t bytes) { return bytes >> 20; }
// Cut down to whole MiB, so a tag below 1 MiB shows as 0.
static int64_t TagMb(MemoryTag tag) { return Mb(WebGLMemory::GetMemoryTagSize(tag)); }

// The order here is the order on the screen, and a label brings its own separator or line break.
// The functions capture nothing, so they fit a plain function pointer and get the component as
// `self`.
const ShowFPS::Segment ShowFPS::segments[] = {
    {"",
     [](ShowFPS& self) {
         const int32_t seconds = base::TruncToInt(QELTime::GetFrameTime());
         // Minutes and seconds without padding: 125 s shows as "[2.5]", 3725 s as "[62.5]".
         return Format("[{0}.{1}] {2}", seconds / 60, seconds % 60, self.m_FPS);
     }},
    {", bl:",
     [](ShowFPS& self) {
         const Battery& b = self.battery;
         // In order: the level now, the highest seen, then seconds a level for the last drop, the
         // shortest and the average.
         return Format("{0}/{1}/{2}s/{3}s/{4}s", SystemInfos::s_batteryLevel, b.maxBatteryLevel,
                       b.caclBatteryCostTime, b.minCaclBatteryCostTime, b.avageBatteryCostTime);
     }},
    {", dc:",
     [](ShowFPS& self) {
         // Without recording this component does not ask the engine to count, so only the label is
         // written.
         if (!self.isUseRecored) return std::string();
         const auto& work = engine::Current().graphics->lastWork;
         return self.WithPeak(Peak::SetPasses, work.setPasses) + "/" +
                self.WithPeak(Peak::DrawCalls, work.draws) + "/" +
                self.WithPeak(Peak::Triangles, work.triangles / 1000, "k");
     }},
    {", all:",
     [](ShowFPS& self) {
         // curMemMb goes in as it is, while the byte figures of the next segments pass through Mb
         // first.
         return self.WithPeak(Peak::Memory, WebGLMemory::curMemMb) +
                Format("/{0:0.0}", WebGLMemory::curKillLessHpPercent);
     }},
    {" \nreserve:", [](ShowFPS& self) { return self.WithPeak(Peak::Reserved, Mb(WebGLMemory::reserveMem)); }},
    {" graphic:", [](ShowFPS& self) { return self.WithPeak(Peak::Graphic, Mb(WebGLMemory::graphicMem)); }},
    {", mono:", [](ShowFPS& self) { return self.WithPeak(Peak::Heap, Mb(WebGLMemory::monoMem)); }},
    {", lua:",
     [](ShowFPS&) {
         const engine::Vector2 used = diagnostics::root.GetLuaMemoryInfo();
         // The values come in KiB, so 51200 shows as 50.
         return Format("{0}/{1}", base::TruncToInt(used.x / 1024), base::TruncToInt(used.y / 1024));
     }},
    {", buffer:",
     [](ShowFPS&) {
         const auto& buffers = WebGLSharedBuffers::GetTotals();
         return Format("{0}/{1}/{2}/{3}", Mb(buffers.allocatedSize), Mb(buffers.allocatedFixedSize),
                       Mb(buffers.totalBufferSize), Mb(buffers.usingBufferSize));
     }},
    {": net:",
     [](ShowFPS&) { return Format("{0:0.000}m", double(BaseNetClient::totalTransportSize) / (1 << 20)); }},
    {", download:",
     [](ShowFPS&) {
         const auto& downloads = WebGLLoadUtility::GetStatistics();
         return Format("{0}m/{1}m/{2}/{3}", Mb(downloads.downloadedAssetBundleSize),
                       Mb(downloads.totalDownloadedAssetBundleSize), downloads.downloadedAsstetBundleCount,
                       downloads.totaDownloadCount);
     }},
    {", ab:",
     [](ShowFPS& self) {
         const auto& archives = WebGLBundleCache::GetTotals();
         return self.WithPeak(Peak::Archives, archives.totalAbCount) + "/" +
                self.WithPeak(Peak::ArchiveSize, Mb(archives.totalABMemSize), "m") +
                Format("/{0}m", Mb(archives.totalDelayUnloadAbMemSize));
     }},
    {", load:",
     [](ShowFPS&) {
         // Textures and sprites are rounded down before they are added: 1.6 and 1.6 MiB show as 2,
         // not 3. The texture and mesh sizes further down are added the same way.
         return Format(
             "{0}m/{1}m/{2}m", Mb(TexturePools::GetTotalLoadSize()) + Mb(SpritePools::GetTotalLoadSize()),
             Mb(SpriteAtlasPools::GetTotals().totalLoadAssetSize), Mb(MeshPools::GetTotalLoadSize()));
     }},
    {"\nanim:",
     [](ShowFPS& self) { return self.WithPeak(Peak::Animations, AnimationClipPools::GetCount()); }},
    {", skeleton:",
     [](ShowFPS& self) { return self.WithPeak(Peak::Skeletons, SkeletonDataPools::GetCount()); }},
    {", rt:",
     [](ShowFPS&) {
         return Format("{0}/{1}m", RenderTextures::GetTotalRtCount(), Mb(RenderTextures::GetTotalRtSize()));
     }},
    {", atexture:",
     [](ShowFPS& self) {
         return self.WithPeak(Peak::Pictures, TexturePools::GetCount() + SpritePools::GetCount()) + "/" +
                self.WithPeak(Peak::PictureSize, Mb(TexturePools::GetSize()) + Mb(SpritePools::GetSize()),
                              "m");
     }},
    {", atlas:",
     [](ShowFPS& self) {
         const auto atlases = SpriteAtlasPools::GetTotals();
         return self.WithPeak(Peak::Atlases, atlases.atlasCount) + "/" +
                self.WithPeak(Peak::AtlasSize, Mb(atlases.atlasMemSize), "m");
     }},
    {", mat:",
     [](ShowFPS&) {
         const auto materials = MaterialDatas::GetCounts();
         return Format("{0}/{1}", materials.usingMaterialCount, materials.poolMaterialCount);
     }},
    {", amesh:",
     [](ShowFPS& self) {
         return self.WithPeak(Peak::Meshes, MeshPools::GetCount() + BakeMeshPools::GetMeshCount()) + "/" +
                self.WithPeak(Peak::MeshSize, Mb(MeshPools::GetSize()) + Mb(BakeMeshPools::GetMeshSize()),
                              "m");
     }},
    {", template:", [](ShowFPS& self) { return self.WithPeak(Peak::Templates, TemplatePools::GetCount()); }},
    {"\ngo:",
     [](ShowFPS& self) {
         const auto objects = SceneObjects::GetCounts();
         // The count in the pool stands first, then the objects now and their peak.
         return Format("{0}/", objects.goCountInPool) + self.WithPeak(Peak::Objects, objects.goCount);
     }},
    {",  audio:",
     [](ShowFPS& self) {
         const auto& clips = AudioClips::GetTotals();
         constexpr double MiB = 1 << 20;
         const int32_t count = clips.totalAudioClipCount + WebGLWXAudio::totalAudioClipCount;
         const double size = double(clips.totalAudioClipSize + WebGLWXAudio::totalAudioClipSize) / MiB;
         int64_t& mostClips = self.peaks[size_t(Peak::Sounds)];
         // WithPeak does not fit here: a known download total replaces the remembered maximum,
         // even if it is lower. Only while that total is 0 is the highest count so far kept.
         mostClips = clips.totalDownloadAudioClipCount > 0 ? clips.totalDownloadAudioClipCount
                                                           : std::max(mostClips, int64_t(count));
         // Same rule as for the count, but kept in its own double, because peaks holds whole
         // numbers and the size is shown with one decimal.
         self.maxAudioSize = clips.totalDownloadAudioClipSize > 0
                                 ? double(clips.totalDownloadAudioClipSize) / MiB
                                 : std::max(self.maxAudioSize, size);
         return Format("{0}/{1}/{2:0.0}m/{3:0.0}m", count, mostClips, size, self.maxAudioSize);
     }},
    {", asset:", [](ShowFPS& self) { return self.WithPeak(Peak::Assets, AssetLoadPools::GetAssetCount()); }},
    {", wait:",
     [](ShowFPS&) {
         const auto pools = WebGLAssetPools::GetTotals();
         return Format("{0}/{1}/{2}/{3}", WebGLLoadUtility::GetStatistics().downloadingCount,
                       pools.totalPoolWaitDownloadCount, pools.totalPoolWaitLoadCount,
                       SceneObjects::GetCounts().waitCreatCount);
     }},
    {", policy:",
     [](ShowFPS&) {
         return Format("{0}m/{1}/{2}", Mb(WebGLBundleCache::GetTotals().totalABSizeInMemPolicy),
                       WebGLAssetPools::GetTotals().totalAssetMemPolicyCount,
                       SceneObjects::GetCounts().goMemPolicyCountInPool);
     }},
    {", steal:",
     [](ShowFPS&) {
         const auto download = WebGLStealDownload::GetProgress();
         const auto load = WebGLStealLoad::GetProgress();
         // The first three figures are the position, target and fetched MiB of WebGLStealDownload;
         // the next two are the position and target of WebGLStealLoad.
         return Format("{0}/{1}/{2}m/{3}/{4}/{5}", download.stealDownloadIndex, download.targetDownloadIndex,
                       Mb(download.stealDownloadSize), load.stealLoadIndex, load.targetLoadIndex,
                       WebGLDiskCache::GetWaitCount());
     }},
    {", storge:",
     [](ShowFPS&) {
         // Dividing by 1024.0 keeps the fraction: 1536 shows as "1.50kb".
         return Format("{0}/{1:0.00}kb", WebGLPlayerPrefs::totalTimes, WebGLPlayerPrefs::totalSize / 1024.0);
     }},
    {", io:",
     [](ShowFPS&) {
         const auto pools = WebGLAssetPools::GetTotals();
         const auto& downloads = WebGLLoadUtility::GetStatistics();
         // Here the bytes are added before Mb rounds them, so small parts are not lost one by one.
         return Format(
             "{0}/{1}m",
             pools.totalPoolLoadAssetTimes + SceneLoads::totalLoadTimes + downloads.totaDownloadCount,
             Mb(pools.totalPoolLoadAssetSize + SceneLoads::totalLoadMeshSize +
                downloads.totalDownloadedAssetBundleSize));
     }},
    {"\nparticle:",
     [](ShowFPS& self) {
         return self.WithPeak(Peak::ActiveParticles, QELEffect::totalActParticleSystemCount) + "/" +
                self.WithPeak(Peak::Particles, QELEffect::totalParticleSystemCount);
     }},
    {", screen:",
     [](ShowFPS&) {
         // The last figure is the ratio that SetSwich stored, next to the one SystemInfos holds
         // now.
         return Format("{0}/{1}/{2}/{3}/{4}/{5}/{6}", Cameras::mainCameraPixelWidth(),
                       Cameras::mainCameraPixelHeight(), Cameras::mainCameraWidth(),
                       Cameras::mainCamerHeight(), Cameras::mainCameraScale(),
                       SystemInfos::s_devicePixelRatio, defaultPixelRatio);
     }},
    {", memtag:",
     [](ShowFPS&) {
         // Texture and mesh of the scene, the same for actors, then the two UI tags.
         return Format("{0}/{1}/{2}/{3}/{4}/{5}", TagMb(MemoryTag::SceneTexture), TagMb(MemoryTag::SceneMesh),
                       TagMb(MemoryTag::ActorTexture), TagMb(MemoryTag::ActorMesh),
                       TagMb(MemoryTag::UIRawImage), TagMb(MemoryTag::UIIconSpriteAtlas));
     }},
    {", uiLodStr:",
     [](ShowFPS&) {
         const auto small = UILods::GetTotals();
         return Format("{0}/{1}m", small.totalTextureCount, Mb(small.totalTextureSize));
     }},
};

void ShowFPS::Update() {
    if (!WebGLDevice::IsInitialized()) return;
    // The assignment inside the call brings isProfiling up to date, so Show runs only when the
    // switch has changed.
    if (isProfiling != isShowfps) Show(isProfiling = isShowfps);
    // Runs on each Update while the block is off; after the first it does nothing.
    if (!isProfiling) return TryStopRecording();
    TryStartRecording();
    // Comes before the segments, so they write this frame's rate and battery figures. As neither
    // runs while the block is off, rates and peaks cover only the time it is shown.
    Measure();
    std::string all;
    for (const Segment& segment : segments) all += segment.label + segment.write(*this);
    // The segments have run by now, so the peaks advance even without a text to show them.
    if (text) text->SetText(all);
}
