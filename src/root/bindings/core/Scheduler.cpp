/*
 * Lets scripts run a task later through Scheduler, or clear it.
 */
#include "core/Scheduler.h"

#include "script/Binding.h"
#include "script/CallbackTypes.h"

using Kestrel::Scheduler;

void BindScheduler(script::ClassTree& tree) {
    // The first Delay form leaves the time to Scheduler itself, so no default value is repeated
    // here.
    tree.Class<Scheduler>()
        .Fn<&Scheduler::Clear>("Clear")
        .Fn<[](const Callback& task) { Scheduler::Delay(task); },
            [](const Callback& task, float time) { Scheduler::Delay(task, time); }>("Delay");
}
