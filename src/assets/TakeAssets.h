// Downloads an archive for the sake of a few assets that outlive it.
#pragma once

#include <functional>
#include <string>

#include "core/LoadTypes.h"
#include "engine/Archive.h"

namespace QelEngine::WebGL {

// The archive goes as soon as `loaded` has taken its assets. Either may run inside the call. False when
// neither ever will, because the downloads have been stopped.
bool TakeAssets(const std::string& bundleName, LoadPriority loadPriority,
                std::function<void(engine::Archive&)> loaded, std::function<void()> failed);

}  // namespace QelEngine::WebGL
