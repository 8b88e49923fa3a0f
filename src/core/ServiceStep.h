// Rows of the orders in which services start, step and stop, and the one way to run them.
#pragma once

#include <span>
#include <string_view>

struct ServiceStep {
    std::string_view name;
    void (*run)() = nullptr;  // null: nothing to do there
};

namespace ServiceOrder {

// A row that throws is logged by its name, and the next one runs. Ends early, with false, once a row has
// asked for a restart: the rest belongs to a run that is over.
bool Run(std::span<const ServiceStep> steps);

}  // namespace ServiceOrder
