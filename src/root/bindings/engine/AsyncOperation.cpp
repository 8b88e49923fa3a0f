#include "engine/AsyncOperation.h"

#include "script/Binding.h"

void BindAsyncOperation(script::ClassTree& tree) {
    using Operation = engine::AsyncOperation;
    tree.Class<Operation>().Get<&Operation::IsDone>("isDone").Get<&Operation::Progress>("progress");
}
