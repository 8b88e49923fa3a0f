#include "engine/AsyncOperation.h"

#include "script/Binding.h"
#include "script/CallbackTypes.h"

using Operation = engine::AsyncOperation;

static void AddCompletedListener(const std::shared_ptr<Operation>& operation,
                                 const Callback_AsyncOp& completed) {
    if (!operation) throw script::MissingObject();
    operation->WhenDone([self = std::weak_ptr(operation), completed] { completed(self.lock()); });
}

void BindAsyncOperation(script::ClassTree& tree) {
    tree.Class<Operation>()
        .Get<&Operation::IsDone>("isDone")
        .Get<&Operation::Progress>("progress")
        .Fn<&AddCompletedListener>("AddCompletedListener");
}
