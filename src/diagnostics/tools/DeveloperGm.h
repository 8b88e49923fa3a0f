// A command line for developers: its commands go to the scripts, and its history stays between starts.
#pragma once

#include <string>
#include <vector>

#include "engine/Component.h"

class DeveloperGm final : public engine::Component {
    TYPED(DeveloperGm, engine::Component, "DeveloperGm")

    static inline std::string GmContent;  // being edited

    static bool OnKeyUp();  // whether one of this frame's keys was meant for it
    static void ExecuteGm();
    static std::string GetLastGm();
    static void ReloadHistory();

private:
    static void LoadHistoryOnce();
    static bool Handle(int32_t key);
    static void Show(int32_t index);

    static constexpr size_t MaxHistory = 21;
    static inline std::vector<std::string> historyList;  // the newest last
    static inline int32_t history_index = 0;             // what the arrow keys show
    static inline bool is_reloaded = false;
};
