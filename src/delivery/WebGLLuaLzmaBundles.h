// Script packs: hands out each script once and gives back the memory of those taken.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "delivery/OpenPack.h"

namespace QelEngine::WebGL {

class WebGLLuaLzmaBundles {
public:
    class LuaLzmaBundle {
    public:
        enum class ClearState : int32_t {
            None,
            WaitRelease,     // in a buffer that the next pack needs, until its owner releases it
            WaitCompaction,  // moves whenever more than half of it was taken
            Destroy
        };

        // The script's bytes, valid until the next call; nothing for an unknown script and for one taken
        // before.
        std::optional<std::string_view> LoadLuaBytes(const std::string& luaName);
        void ReleaseLoadedBuffer(DestroyType destroyType);
        void TryCompactionBuffer();
        void Dispose(DestroyType destroyType);

        const std::string& Name() const { return name; }
        const std::vector<std::string>& GetAllAssetNames() const { return luaNames; }

    private:
        friend class WebGLLuaLzmaBundles;
        struct Header {
            int32_t offset = 0;  // from the head's end
            int32_t size = 0;
            bool loaded = false;
        };

        void ClearLoadedBuffer(DestroyType destroyType, const char* reason);

        std::string name;
        std::unordered_map<std::string, Header> headerDic;
        std::vector<std::string> luaNames;  // in the pack's order
        int32_t totalSize = 0;              // of the scripts held since the last move,
        int32_t costSize = 0;               // of these taken
        int32_t headEndPos = 0;
        ClearState clearState = ClearState::None;
        OpenedPack pack;
    };

    // Null for a bad pack. `useFixedDecompressSize` gives it a buffer of its own; `cacheable` lets the host
    // keep the decompressed pack.
    static std::shared_ptr<LuaLzmaBundle> ReadLzma(const std::string& lzmaName, const std::string& md5,
                                                   BufferHandle pack, const std::string& filePath,
                                                   bool useFixedDecompressSize, bool cacheable);
};

}  // namespace QelEngine::WebGL
