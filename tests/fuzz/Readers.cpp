/*
 * Pairs functions that push arbitrary bytes through a reader with functions that build a valid
 * sample for it, and lists the pairs by name in one map. The reading functions go on to use what
 * was read, because bad ids or offsets may only matter at a later lookup. Where a reader leaves
 * something in shared state, several of them clear it at the end, so that one input doesn't weigh
 * on the next. A refused input simply returns early.
 */
#include "fuzz/Readers.h"

#include "assets/MaterialDatas.h"
#include "content/ArchiveWriter.h"
#include "content/Configuration.h"
#include "content/GameServer.h"
#include "content/SceneData.h"
#include "core/JsonConvert.h"
#include "core/SystemInfos.h"
#include "delivery/DecodeUtility.h"
#include "delivery/WebGLAliasAtlas.h"
#include "delivery/WebGLBundleCache.h"
#include "delivery/WebGLDatabase.h"
#include "delivery/WebGLInitCfgLzmaBundle.h"
#include "delivery/WebGLLuaLzmaBundles.h"
#include "delivery/WebGLLzmaBundles.h"
#include "engine/Engine.h"
#include "net/MessageBuffers.h"
#include "scene/GridFindWay.h"
#include "scene/RSceneData.h"
#include "scene/RSceneLogicDatas.h"
#include "support/Packs.h"

using namespace QelEngine::WebGL;

namespace fuzz {

namespace {

// As the content of a sound pack.
BufferHandle Packed(Bytes payload) {
    // Stored raw, so a changed byte reaches the reader of the content as it is, with no
    // decompression in between.
    return test::Downloaded(content::WritePack(payload, content::Storage::Raw));
}

void Pack(Bytes bytes) {
    // Here the input is the pack itself, its header included, unlike in the functions that go
    // through Packed().
    WebGLLuaLzmaBundles::ReadLzma("pack", "", test::Downloaded({bytes.begin(), bytes.end()}), "", true,
                                  false);
}

void Configuration(Bytes bytes) {
    WebGLInitCfgLzmaBundle::ReadLzma("configuration", "", Packed(bytes), "");
    // A material is needed to build others from, so a small archive with one stands in for the
    // downloaded shaders.
    auto shaders = engine::Archive::Open(
        content::ArchiveWriter("shaders").AddAuthored("s.mat", R"({"type":"Engine.Material"})").Write());
    MaterialDatas::Initialize(shaders);
    std::string archive, name;
    // The ids start below the first valid one and run well past the few that the sample has, so
    // lookups that must fail are tried too.
    for (int32_t id = -1; id < 50; ++id) {
        WebGLDatabase::GuidToPath(id, archive, name);
        // The same two strings go in and come out, so the alias is looked up for whatever
        // GuidToPath left in them.
        WebGLAliasAtlas::TryGetAliasName(archive, name, WebGLAliasAtlas::AliasAtlasType::MainUI, archive,
                                         name);
        MaterialDatas::GetSharedMaterialAttachTextures(id);
        MaterialDatas::GetSharedMaterial(id);
    }
    // The materials are given up before the archive that their shaders come from is unloaded.
    MaterialDatas::OnGameStop();
    shaders->Unload(true);
}

void Scripts(Bytes bytes) {
    auto scripts = WebGLLuaLzmaBundles::ReadLzma("scripts", "", Packed(bytes), "", false, false);
    if (!scripts) return;
    bool take = false;
    // Loads the first, third, fifth script and so on, so the release below meets loaded and
    // untouched ones side by side. Asking for all names afterwards covers scripts whose buffer has
    // been released.
    for (const std::string& name : scripts->GetAllAssetNames())
        if (take = !take; take) scripts->LoadLuaBytes(name);
    scripts->ReleaseLoadedBuffer(DestroyType::Immediate);
    for (const std::string& name : scripts->GetAllAssetNames()) scripts->LoadLuaBytes(name);
    scripts->TryCompactionBuffer();
    scripts->Dispose(DestroyType::Immediate);
}

void Archives(Bytes bytes) {
    // Both are set up for each input, before anything is read into them.
    WebGLLzmaBundles::Initialize();
    WebGLBundleCache::Initialize();
    WebGLLzmaBundles::ReadLzmaAndLoadAB("archives", "", Packed(bytes), "");
    WebGLBundleCache::OnGameStop();
}

void Archive(Bytes bytes) {
    auto archive = engine::Archive::Open(bytes);
    if (!archive) return;
    // Opening may succeed although an asset inside is damaged, so each one is loaded as well.
    for (const std::string& name : archive->AssetNames()) archive->Load(name, engine::Object::Info);
    archive->Unload(true);
}

void Query(Bytes bytes) {
    const std::string answer(bytes.begin(), bytes.end());
    // Parses the bytes as they are and also what they give after Base64 and URL decoding. A
    // JsonAnalysisException is a normal refusal; any other exception leaves this function and ends
    // the fuzzer with a find.
    for (const std::string& text :
         {answer, DecodeUtility::UrlDecode(DecodeUtility::DecodeBase64(answer, "0123456789abcdef"))})
        try {
            Json::Analysis::JsonConvert::AnalysisJson(text);
        } catch (const Json::Analysis::JsonAnalysisException&) {
        }
}

// As received in pieces of the size that the first byte tells.
void Messages(Bytes bytes) {
    if (bytes.empty()) return;
    // Adding 1 makes the pieces 1 to 256 bytes long; a step of 0 would never reach the end.
    const size_t step = size_t(bytes.front()) + 1;
    // Starts at only 16 bytes, so longer messages force it to grow.
    QelEngine::Modules::NetBuffer received(16);
    QelEngine::Modules::ReadMessage messages;
    for (bytes = bytes.subspan(1); !bytes.empty(); bytes = bytes.subspan(std::min(step, bytes.size()))) {
        received.Append(bytes.first(std::min(step, bytes.size())));
        if (!CutMessages(received, messages)) return;
        // The last message stays unread, so the next piece is added behind one that still waits.
        for (; messages.MessageCount() > 1; messages.ConsumeBuffer())
            QelEngine::Modules::MessageId(messages.PeekBuffer());
    }
}

void Scene(Bytes bytes) {
    const RSceneDatas::Data scene = RSceneDatas::CreateSceneData("scene", base::ByteReader(bytes));
    if (!scene) return;
    // The ids of rotations and colours come from the input too, so each is looked up.
    for (const auto& renderer : scene->renderers) scene->Rotation(renderer.transform.rotationId);
    for (const auto& camera : scene->cameras) scene->Color(camera.colorId);
    RSceneDatas::OnGameStop();
}

void Grids(Bytes bytes) {
    RSceneLogicDatas::ReadDataInBuffer(base::ByteReader(bytes));
    // Room for 64 where 7 x 5 needs 35. The sample has no scene 0, and its scene 2 is 5 x 7, so
    // the calls cover a missing scene and one of another shape.
    std::array<uint8_t, 64> blocks;
    for (int32_t scene = 0; scene < 3; ++scene) RSceneLogicDatas::TryGetBlocks(scene, 7, 5, 32, blocks);
}

// The text that a script brings; then ways across.
void Mask(Bytes bytes) {
    QelEngine::SystemInfos::s_isAssetBundle = true;
    GridFindWay grid;
    // An exception is how a bad text is refused, so it is no find.
    try {
        grid.LoadData(0, 7, 5, {bytes.begin(), bytes.end()}, 32);
    } catch (const std::exception&) {
        return;
    }
    // Inflex points are made from a way, so they are asked for only after one was found.
    for (const bool ignoreBlock : {false, true})
        if (grid.FindWay(0, 2, 6, 2, false, ignoreBlock)) grid.GenerateInflexPoints(1);
}

content::Bytes SampleArchive() {
    return content::ArchiveWriter("a")
        .AddText("t", "text")
        .AddAuthored("o", R"({"name":"o","layer":3})")
        .Write();
}
// The second archive is just two bytes long, so a sound one and a broken one are read together.
content::Bytes SampleArchives() { return content::WriteArchives({{"a", SampleArchive()}, {"b", {1, 2}}}); }
// The last script is empty, a length that offsets and buffers have to cope with.
content::Bytes SampleScripts() { return content::WriteScripts({{"a", {1, 2}}, {"b", {3}}, {"c", {}}}); }
content::Bytes SamplePack() { return content::WritePack(SampleScripts()); }
content::Bytes SampleQuery() { return test::BytesOf(R"({"ret":"ok","list":[1,-2.5,true,null,"文"]})"); }

content::Bytes SampleMessages() {
    // The first byte is the one Messages() takes off: 5 makes pieces of 6 bytes. Even the first
    // frame, 4 bytes of length, 2 of id and 5 of text, is then split. An empty message and one
    // longer than the first buffer follow.
    return test::BytesOf('\x05' + content::Frame(content::Message(7, "seven")) + content::Frame("") +
                         content::Frame(std::string(300, 'm')));
}

content::Bytes SampleConfiguration() {
    // Each table filled here has one or two entries, with names that refer to each other, such as
    // the pack "p" that lists both archives.
    content::Configuration all;
    all.archives = {{"a", "1", 10, 2, {}}, {"b", "2", 20, 3, {"a"}}};
    all.scriptPacks = {{"s", "3", 30, 4, 50}};
    all.packs = {{"p", "4", 40, {"a", "b"}}};
    all.uiLodPacks = {{"q", "5", 50, {"c"}}};
    all.assets = {{"g", "a", "x"}};
    all.aheadArchives[0].all = {{"a", 1}};
    all.aheadAssets[1].lowMemory = {{"a", "x", 1}};
    all.scriptNames = {{"n", "m"}};
    all.aliasAtlases = {{"Login", "b", {{"a", "x", "y"}}}};
    all.materials.AddShader("S", {{"_A"}});
    all.materials.Add({"S", 2000, {"K"}, {{"_B", content::MaterialProperty::Type::Color}}, {{"_T", "g", ""}}},
                      "m");
    return all.Write();
}

content::Bytes SampleScene() {
    content::StringTable strings;
    // Holds renderers and cameras, so that Scene() has rotations and colours to look up.
    return content::WriteScene({.name = "a",
                                .lightmaps = {{"b", "c"}},
                                .renderers = {{.node = {.link = 1}}, {.node = {.parent = 1}}},
                                .effects = {{.node = {}}},
                                .cameras = {{.node = {}}},
                                .lights = {{.node = {}}},
                                .reflectionProbes = {{.node = {}}},
                                .empties = {{}},
                                .links = {{"d", 1}}},
                               strings);
}
content::Bytes SampleGrids() {
    // Both grids have 35 cells, 7 x 5 and 5 x 7, so they can share them.
    const content::Bytes cells(35, 1);
    return content::WriteGrids({{1, 7, 5, cells}, {2, 5, 7, cells}});
}
// Of 7 x 5 cells with a wall across the middle.
content::Bytes SampleMask() { return test::BytesOf("XQAAgAAAAOt8fQo6jF7////AEAAA"); }

}  // namespace

// The names are what the fuzzer takes as its first argument. A new reader needs a line here with a
// sample that it accepts, since the fuzzer starts from that.
const std::map<std::string_view, Reader> readers{
    {"archive", {Archive, SampleArchive}},
    {"archives", {Archives, SampleArchives}},
    {"configuration", {Configuration, SampleConfiguration}},
    {"messages", {Messages, SampleMessages}},
    {"grids", {Grids, SampleGrids}},
    {"mask", {Mask, SampleMask}},
    {"pack", {Pack, SamplePack}},
    {"query", {Query, SampleQuery}},
    {"scene", {Scene, SampleScene}},
    {"scripts", {Scripts, SampleScripts}},
};

}  // namespace fuzz
