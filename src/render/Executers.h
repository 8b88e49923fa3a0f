// Through this registry modules outside the render pipeline see each of its processing steps.
#pragma once

#include <concepts>
#include <cstdint>
#include <string_view>
#include <vector>

#include "render/PipelineContext.h"

namespace QelEngine {

class Executers final : public IExecute {
public:
    struct ExecuterItem {
        IExecute* executer;
        std::string_view name;               // of its class
        engine::Ref<engine::Object> object;  // the same, if the engine owns it
        bool isExecuteInEditMode;

        bool IsGone() const { return object.InstanceId() != 0 && !object; }
    };

    static Executers& Instance();

    void Initialize();  // begins with an empty list
    void Dispose() { isInitialized = false; }

    // An engine object, which is skipped once it is gone, or something that lives until it is removed.
    template <std::derived_from<IExecute> T>
    void AddExecuter(T* executer, bool isExecuteInEditMode) {
        engine::Ref<engine::Object> object;
        if constexpr (std::derived_from<T, engine::Object>) object = executer;
        Add({executer, T::Info.ShortName(), object, isExecuteInEditMode});
    }
    void RemoveExectuter(const IExecute* executer);
    const std::vector<ExecuterItem>& List() const { return list; }

    void Execute(ProcessStep processStep, PipelineContext& pipelineContext) override;

private:
    Executers() { Initialize(); }
    void Add(ExecuterItem item);

    bool isInitialized = false;
    std::vector<ExecuterItem> list;
};

}  // namespace QelEngine
