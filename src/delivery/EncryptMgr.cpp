#include "delivery/EncryptMgr.h"

#include <filesystem>
#include <optional>
#include <stdexcept>
#include <string_view>

#include "base/Files.h"
#include "base/Parse.h"
#include "base/Paths.h"
#include "core/ApkAssets.h"
#include "engine/Engine.h"
#include "platform/ChannelAgent.h"
#include "platform/WebGLChannelAgent.h"

namespace QelEngine::WebGL {

static std::vector<uint8_t> encryptKey;  // empty while packaged files are plain

void EncryptMgr::InitEncryptKey() {
    std::string key = Kestrel::ChannelAgent::GetEncryptKey();
    if (key.empty() && WebGLChannelAgent::platSetting) key = WebGLChannelAgent::platSetting->packagedFileKey;
    encryptKey = key.empty() ? std::vector<uint8_t>() : CalcEncryptKey(key);
}

std::vector<uint8_t> EncryptMgr::CalcEncryptKey(const std::string& key) {
    std::vector<uint8_t> bytes;
    for (const std::string_view piece : base::Split(key, ',')) {
        const auto value = base::ToInteger<uint8_t>(piece);
        if (!value) throw std::invalid_argument("the key of the packaged files is no list of bytes");
        bytes.push_back(*value);
    }
    return bytes;
}

bool EncryptMgr::IsEncryptAsset() { return !encryptKey.empty(); }

// The same step scrambles and restores. Nothing while packaged files are plain or there is no such file.
static std::optional<std::string> ReadThroughKey(const std::filesystem::path& path) {
    auto bytes = encryptKey.empty() ? std::nullopt : base::ReadFile(path);
    for (size_t i = 0; bytes && i < bytes->size(); ++i)
        (*bytes)[i] ^= char(encryptKey[i % encryptKey.size()]);
    return bytes;
}

std::string EncryptMgr::ReadEncryptFile(const std::string& path) { return ReadThroughKey(path).value_or(""); }

std::string EncryptMgr::DecryptAgentAssets(const std::string& path) {
    const engine::Folders& folders = engine::Current().folders;
    const std::string packaged = folders.packaged.string() + "/";
    std::error_code ignored;
    if (!IsEncryptAsset() || !path.starts_with(packaged) || !std::filesystem::exists(path, ignored))
        return "";
    auto target = base::ResolveInside(folders.persistent / "AgentAssets", path.substr(packaged.size()));
    if (!target) return "";
    if (std::filesystem::exists(*target, ignored)) return target->string();
    try {
        const std::string plain = ReadThroughKey(path).value_or("");
        base::WriteFile(*target, plain);
        return target->string();
    } catch (const std::exception& e) {
        engine::LogError("[EncryptMgr] DecryptAgentAssets 失败, " + std::string(e.what()));
        return "";
    }
}

std::string EncryptMgr::ReadPackagedText(const std::string& name) {
    if (!IsEncryptAsset()) return ApkAssets::ReadAllText(name);
    return ReadEncryptFile(engine::Current().folders.packaged / GetAliasResPath(name));
}

std::string EncryptMgr::PlainPath(const std::string& name) {
    const std::string path = engine::Current().folders.packaged / GetAliasResPath(name);
    return IsEncryptAsset() ? DecryptAgentAssets(path) : path;
}

}  // namespace QelEngine::WebGL
