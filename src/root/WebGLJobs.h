// Runs long loops a slice a frame.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/QELScheduler.h"

namespace QelEngine {

class IWebGLJobParallelFor {
public:
    virtual ~IWebGLJobParallelFor() = default;
    virtual void Execute(int32_t forIndex) = 0;
};

struct WebGLJobHandle {
    std::shared_ptr<IWebGLJobParallelFor> webGLJobParallelFor;
    int32_t curIndex = 0;
    int32_t length = 0;
    int32_t loopCountInFrame = 0;

    bool IsDone() const { return curIndex >= length; }
};

class WebGLJobs {
public:
    static WebGLJobs& Instance();

    void Initialize();
    void Dispose();
    void Clear();
    void Update();  // a frame listener of the engine core's scheduler

    std::vector<std::shared_ptr<WebGLJobHandle>> jobLinkedList;

private:
    WebGLJobs() { Initialize(); }

    bool isInitialized = false;
    QELScheduler::ListenerHandle handle;
};

}  // namespace QelEngine
