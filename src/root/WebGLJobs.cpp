/*
 * Gives long loops a bounded share of each frame: the scheduler calls Update, which advances the
 * jobs in jobLinkedList and then drops the finished ones.
 */
#include "root/WebGLJobs.h"

namespace QelEngine {

WebGLJobs& WebGLJobs::Instance() {
    static WebGLJobs impl;
    return impl;
}

void WebGLJobs::Initialize() {
    if (isInitialized) return;
    isInitialized = true;
    handle = QELScheduler::Instance().AddFrameListener([this] { Update(); });
}

void WebGLJobs::Dispose() {
    if (!isInitialized) return;
    isInitialized = false;
    QELScheduler::Instance().RemoveFrameListener(handle);
    Clear();
}

void WebGLJobs::Clear() {
    for (const auto& job : jobLinkedList) job->curIndex = job->length;  // one may be running
    jobLinkedList.clear();
}

void WebGLJobs::Update() {
    for (size_t i = 0; i < jobLinkedList.size(); ++i) {
        // The copied pointer keeps the job alive if Execute calls Clear. With length 10 and
        // loopCountInFrame 4, a job runs 4, 4 and 2 indices.
        auto job = jobLinkedList[i];
        for (int32_t count = 0; count < job->loopCountInFrame && !job->IsDone(); ++count)
            job->webGLJobParallelFor->Execute(job->curIndex++);
    }
    std::erase_if(jobLinkedList, [](const auto& job) { return job->IsDone(); });
}

}  // namespace QelEngine
