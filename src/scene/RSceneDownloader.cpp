/*
 * Brings one scene's description and then the archives that its first picture needs, and tells all
 * who wait. DownloadScene queues the callers and starts one download, whose pack is turned into
 * sceneData by ReadSceneData. FetchSceneBaseResAbs then gathers archive names in abNameSet,
 * DownloadBaseResAb requests them, and OnDownloadComplete sets loadState and answers the queue.
 * The callbacks hold a shared reference to the downloader, so it outlives its requests.
 */
#include "scene/RSceneDownloader.h"

#include <utility>

#include "assets/MaterialDatas.h"
#include "base/Format.h"
#include "core/QELScheduler.h"
#include "core/QELTime.h"
#include "delivery/FetchPack.h"
#include "delivery/OpenPack.h"
#include "delivery/WebGLAssetBundleManifest.h"
#include "delivery/WebGLDatabase.h"
#include "delivery/WebGLLzmaBundles.h"
#include "engine/Engine.h"
#include "engine/Http.h"

namespace QelEngine::WebGL {

// Callers that come while a download runs only join the queue, and their name is not looked at.
// After LoadFail the whole chain runs again.
void RSceneDownloader::DownloadScene(const std::string& name, std::function<void(bool)> complete) {
    if (loadState == LoadState::LoadSucc) return complete(true);
    completes.push_back(std::move(complete));
    if (loadState == LoadState::Loading) return;
    loadState = LoadState::Loading;
    sceneName = name;
    DownloadSceneData();
}

// Any byte received by the client, for whatever request, restarts the minute. With the last byte
// at second 100, the answer false comes in the first frame at or after second 160. The loop ends
// once `waiting` is empty, whoever emptied it.
static engine::Routine AnswerWhenSilent(std::shared_ptr<std::function<void(bool)>> waiting) {
    constexpr float SilentSeconds = 60;
    const engine::Http& http = *engine::Current().http;
    uint64_t received = http.ReceivedBytes();
    for (float since = QELTime::GetFrameTime(); *waiting; co_await engine::NextFrame()) {
        if (std::exchange(received, http.ReceivedBytes()) != received) since = QELTime::GetFrameTime();
        if (QELTime::GetFrameTime() - since >= SilentSeconds) std::exchange(*waiting, nullptr)(false);
    }
}

// To be told once: what comes later counts for nothing.
static std::function<void(bool)> InTime(std::function<void(bool)> complete) {
    // The routine and the returned function share this one slot. Each empties it before calling,
    // so whichever comes second finds nothing to call.
    auto waiting = std::make_shared<std::function<void(bool)>>(std::move(complete));
    QELScheduler::RunRoutine(AnswerWhenSilent(waiting));
    return [waiting](bool success) {
        if (const auto answer = std::exchange(*waiting, nullptr)) answer(success);
    };
}

// Only this caller's wait is cut short: the download itself goes on, and other callers still get
// its real result.
void RSceneDownloader::DownloadSceneInTime(const std::string& name, std::function<void(bool)> complete) {
    DownloadScene(name, InTime(std::move(complete)));
}

// ---- the description ----------------------------------------------------------------------------

void RSceneDownloader::DownloadSceneData() {
    const std::string packName = base::Format("lzmas/{0}", sceneName);
    auto complete = [self = shared_from_this()](const PackAnswer& answer) {
        if (answer.ok) {
            // Must come before DownloadBaseResAb, which requests just what is in abNameSet by
            // then.
            self->FetchSceneBaseResAbs();
            return self->DownloadBaseResAb();
        }
        if (!answer.isDamaged)
            engine::LogError(base::Format(
                "[RSceneDownloader] DownloadSceneData，场景数据加载失败, 请确保Scene名字以_Main结尾, {0}",
                answer.url));
        self->OnDownloadComplete(false);
    };
    FetchPack({.filePath = base::Format("{0}_{1}", packName, WebGLLzmaBundles::GetLzmaMd5(packName)),
               .read = [self = shared_from_this()](
                           BufferHandle pack) { return self->ReadSceneData(std::move(pack)); },
               .complete = complete,
               .tryCount = 16,
               .timeout = 15,
               .silentCount = 2});
}

// The description stands in its pack as it is, whatever the head tells of a compression.
bool RSceneDownloader::ReadSceneData(BufferHandle pack) {
    int32_t packSize = 0, unusedSize = 0;
    bool unusedFlag = false;
    // A pack whose length differs from the size in its own head is refused before anything is
    // parsed from it.
    if (!MemoryStreamUtility::TryReadLzmaHeader(*pack, packSize, unusedFlag, unusedSize) ||
        packSize != pack->length) {
        engine::LogError(
            base::Format("[RSceneDownloader] ReadLzma Fail, 大小不一致， {0}, {1}", pack->length, packSize));
        return false;
    }
    base::ByteReader container(pack->Content());
    container.Skip(MemoryStreamUtility::LzmaHeadByteSize);
    sceneData = RSceneDatas::CreateSceneData(sceneName, container);
    // Only now, because the container reads from the pack's memory.
    pack.Release(DestroyType::Delay);
    return sceneData != nullptr;
}

// ---- the archives -------------------------------------------------------------------------------

void RSceneDownloader::AddArchiveOf(int32_t guidStrId) {
    // A GUID without a path adds nothing. Assets that share an archive give one entry, hence one
    // request.
    std::string abName, assetName;
    if (WebGLDatabase::GuidToPath(guidStrId, abName, assetName)) abNameSet.insert(abName);
}

void RSceneDownloader::FetchSceneBaseResAbs() {
    AddArchiveOf(sceneData->skyboxMeshGuidStrId);
    AddArchiveOf(sceneData->skyboxTextureGuidStrIdLod);
    for (const int32_t lightmap : sceneData->lightmapGuidStrIdsLod) AddArchiveOf(lightmap);
    GetTextureAbList();
    const std::string meshs =
        base::Format("scenes/map/{0}/scenemeshs/high", base::ReplaceAll(sceneName, "_main"));
    if (WebGLAssetBundleManifest::IsExists(meshs)) abNameSet.insert(meshs);
}

// The set makes each material looked up once: 300 renderers with 12 different materials cost 12
// lookups.
void RSceneDownloader::GetTextureAbList() {
    std::set<int32_t> materialIds;
    for (const auto& renderer : sceneData->renderers) materialIds.insert(renderer.materialId);
    for (const int32_t materialId : materialIds)
        for (const auto& texture : *MaterialDatas::GetSharedMaterialAttachTextures(materialId))
            if (texture.assetGuidStrIdLod1 > 0) AddArchiveOf(texture.assetGuidStrIdLod1);
}

// One that is missing doesn't keep the scene from being shown, nor does one that the server is silent about.
// Their names are copied because the last answer may restart the client, and this goes with it.
void RSceneDownloader::DownloadBaseResAb() {
    // Without a request no answer would ever count down to zero, so the end is reported here.
    if (abNameSet.empty()) return OnDownloadComplete(true);
    // The full count stands before the first request, since an answer may come inside the call.
    // Three archives go 3, 2, 1, 0; counting up in the loop could reach 0 after the first.
    waitingCount = abNameSet.size();
    const auto go = InTime([self = shared_from_this()](bool) { self->OnDownloadComplete(true); });
    for (const std::string& name : std::set(abNameSet))
        WebGLLoadUtility::DownloadAssetBundle(
            name,
            [self = shared_from_this(), go](const engine::Ref<engine::Archive>&, LoadResult) {
                if (--self->waitingCount == 0) go(true);
            },
            LoadPriority::WxSync, LoadRequester::Scene);
}

// The state is set before the answers, so a waiter that asks again from its callback is answered
// at once after a success and starts a new try after a failure. Taking the queue out first keeps
// such a request out of the list that is being walked.
void RSceneDownloader::OnDownloadComplete(bool success) {
    loadState = success ? LoadState::LoadSucc : LoadState::LoadFail;
    for (const auto& complete : std::exchange(completes, {})) engine::Guarded([&] { complete(success); });
}

}  // namespace QelEngine::WebGL
