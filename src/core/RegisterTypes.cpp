#include "core/RegisterTypes.h"

#include "core/QELEngine.h"
#include "core/Scheduler.h"
#include "core/UpdateOrder.h"

void core::RegisterTypes(engine::Types& types) {
    types.Add<Kestrel::Scheduler>(UpdateOrder::Scheduler);
    types.Add<QelEngine::QELEngine>(UpdateOrder::QELEngine);
}
