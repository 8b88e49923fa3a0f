// The packs that hold the game's scripts: downloaded one at a time, and read one a frame into the script file
// reader. The login's comes with the start, the others when somebody asks for them.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "delivery/WebGLLuaLzmaBundles.h"
#include "root/LoadSteps.h"
#include "script/CallbackTypes.h"

namespace QelEngine::WebGL {

// One script pack on its way into the script file reader.
struct LuaAssetBundleItem {
    using State = LoadSteps::State;

    std::string abName, md5;
    int32_t size = 0;           // 0: unknown
    BufferHandle sharedBuffer;  // from its download until it is read
    std::shared_ptr<WebGLLuaLzmaBundles::LuaLzmaBundle> lzmaBundle;
    State state = State::WaitLoad;

    std::string FilePath() const;
    PackRequest Request(std::function<bool(BufferHandle)> read,
                        std::function<void(const PackAnswer&)> complete) const;
    void Dispose(DestroyType destroyType);
};

class ScriptPacks {
public:
    static inline const std::string loginLuaLzmaName = "lzmas/lua_login_brotli";
    static inline const std::string gameCfgLuaLzmaName = "lzmas/lua_gamecfg_brotli";
    static inline const std::string gameLuaLzmaName = "lzmas/lua_game_brotli";
    static inline const std::string miscLuaLzmaName = "lzmas/lua_misc_brotli";
    static inline const std::string xinshouLuaLzmaName = "lzmas/lua_xinshou_brotli";

    explicit ScriptPacks(const LoadParams& params) : loadParams(params) {}

    std::string ProfileName(const std::string& lzmaName) const;  // as it is fetched
    bool BuildItems();  // from the configuration; false when that lacks one
    bool ReadLogin(BufferHandle pack, const std::string& filePath);

    // The pack for new players, or all. Each call is answered once.
    void LoadLuaLzmaBundles(const Callback_float& loadLuaProgress, const Callback_bool& loadLuaComplete,
                            bool isXinshou);
    // After these are here: hands them to the script file reader.
    void DeCompressLuaLzmaBundles(const Callback_float& deCompressProgress,
                                  const Callback_bool& deCompressComplete, bool isXinshou);
    void Update();
    void Stop();  // nobody is answered any more

private:
    using State = LoadSteps::State;
    using Item = std::shared_ptr<LuaAssetBundleItem>;

    struct Waiter {
        int32_t target;  // the last pack it needs
        Callback_float progress;
        Callback_bool complete;
    };
    // What the packs go through one after the other.
    struct Stage {
        int32_t index = 0;  // the next pack that hasn't
        std::vector<Waiter> waiters;

        int32_t Target() const;  // the last pack that anybody needs; -1: none
        void Advance(int32_t newIndex);
        void Fail();  // for all who wait
    };

    bool Join(Stage& stage, const Callback_float& progress, const Callback_bool& complete, bool isXinshou);
    void TryUpdateLoadLuaLzmaBundle();
    void OnLuaLzmaBundleLoadComplete(const Item& item, const PackAnswer& answer);
    void TryDecompressLoadLuaLzmaBundle();
    int32_t FirstMissingPack() const;
    void OnFail(LuaAssetBundleItem& item, const PackAnswer& answer) const;
    bool Read(LuaAssetBundleItem& item, BufferHandle pack) const;
    void ReadAgain(const Item& item);
    void OnRead(const Item& item);
    void RequireAllLuaFiles(const Item& item);

    const LoadParams& loadParams;
    Item logingLuaAbItem;
    std::vector<Item> luaBundleItemList;  // in the order they are fetched; the first is for new players
    Stage loadLua, deCompressLua;
};

}  // namespace QelEngine::WebGL
