/*
 * Gives scripts a Log library with three levels; the lambdas fix each entry to one text argument
 * and forward it unchanged.
 */
#include "engine/Log.h"

#include "script/Binding.h"

void BindLog(script::ClassTree& tree) {
    tree.Library("Log", "Engine.Log")
        .Fn<[](const std::string& text) { engine::LogInfo(text); }>("Info")
        .Fn<[](const std::string& text) { engine::LogWarning(text); }>("Warning")
        .Fn<[](const std::string& text) { engine::LogError(text); }>("Error");
}
