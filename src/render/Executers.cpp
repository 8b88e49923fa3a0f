/*
 * Passes each pipeline step to the registered modules in the order they were added. Entries whose
 * engine object is gone are skipped here and purged at the next addition.
 */
#include "render/Executers.h"

#include <algorithm>

#include "engine/Log.h"

namespace QelEngine {

Executers& Executers::Instance() {
    static Executers instance;
    return instance;
}

void Executers::Initialize() {
    if (isInitialized) return;
    isInitialized = true;
    list.clear();
}

void Executers::Add(ExecuterItem item) {
    std::erase_if(list, [](const ExecuterItem& known) { return known.IsGone(); });
    for (const ExecuterItem& known : list)
        if (known.executer == item.executer)
            return engine::LogError("[Executers] AddExecuter，不允许重复添加Executer");
    list.push_back(std::move(item));
}

void Executers::RemoveExectuter(const IExecute* executer) {
    std::erase_if(list, [&](const ExecuterItem& item) { return item.executer == executer; });
}

void Executers::Execute(ProcessStep processStep, PipelineContext& pipelineContext) {
    const bool perCamera =
        processStep == ProcessStep::CameraRenderBegin || processStep == ProcessStep::CamerRenderEnd;
    // Goes by index and copies the item, because a call may add or remove executers and move the
    // list's storage.
    for (size_t i = 0; i < list.size(); ++i) {
        const ExecuterItem item = list[i];
        if (item.IsGone()) continue;
        // Only the begin and end steps of a camera respect the edit mode setting; other steps
        // reach every living executer.
        if (perCamera && pipelineContext.isEditModeCamera && !item.isExecuteInEditMode) continue;
        item.executer->Execute(processStep, pipelineContext);
    }
}

}  // namespace QelEngine
