// Every name in the downloaded tables, once, known by its index; and a ring of texts that scripts hand over
// as numbers.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "base/ByteReader.h"
#include "engine/Asset.h"
#include "engine/FieldVisitor.h"

namespace QelEngine::WebGL {

// The pool of a client that runs on authoring data.
class WebGLStringPoolSetting : public engine::DataAsset {
    TYPED(WebGLStringPoolSetting, engine::DataAsset, "QelEngine.WebGL.WebGLStringPoolSetting")

    std::vector<std::string> strings;
    void Fields(engine::FieldVisitor& v) override { v("strings", strings); }
};

class StringPool {
public:
    static constexpr base::TypeInfo Info{"QelEngine.WebGL.StringPool", &base::Typed::Info};
    static constexpr int32_t maxLuaStrCount = 2000;

    static bool ReadDataInBuffer(base::ByteReader section);
    static void ReadDataInSo(const WebGLStringPoolSetting& setting);
    static void Initialize();  // empties the ring

    // Empty for an index outside the pool. Valid until the next read.
    static const std::string& GetString(int32_t index);

    // The number holds until 2,000 further texts were stored; -1 for an empty text.
    static int32_t LuaStringToId(const std::string& str);
    static std::optional<std::string> IdToLuaString(int32_t id);
    // The same for the client's own use: empty when there is none.
    static std::string LuaText(int32_t id) { return IdToLuaString(id).value_or(std::string()); }
};

}  // namespace QelEngine::WebGL
