// How much may be under way, or be started in a frame: in all, and in each group of priorities.
#pragma once

#include <array>
#include <cstdint>

#include "core/LoadTypes.h"

class FrameBudget {
    using LoadPriority = QelEngine::WebGL::LoadPriority;
    using LimitCountGroup = QelEngine::WebGL::LimitCountGroup;

public:
    static constexpr size_t GroupCount = size_t(LimitCountGroup::Max);
    using Counts = std::array<int32_t, GroupCount>;
    using LastPriorities = std::array<LoadPriority, GroupCount>;  // the most urgent one of each group

    FrameBudget(const Counts& l, const LastPriorities& g) : limits(l), groups(g) {}

    // While a full-screen UI is open, what it doesn't show counts as `Low`.
    LimitCountGroup GroupOf(LoadPriority priority, bool isInFullScreenView) const {
        const LastPriorities& last = isInFullScreenView ? GroupsOnFullUI : groups;
        size_t group = 0;
        while (priority > last[group]) ++group;
        return LimitCountGroup(group);
    }

    bool HasRoom(LimitCountGroup group, int32_t totalLimit) const {
        return total < totalLimit && counts[size_t(group)] < limits[size_t(group)];
    }
    void Take(LimitCountGroup group) {
        ++total;
        ++counts[size_t(group)];
    }
    void GiveBack(LimitCountGroup group) {
        --total;
        --counts[size_t(group)];
    }
    int32_t Total() const { return total; }

    // For what is counted by frames: a list has the whole of its group's limit to itself.
    void BeginFrame() { total = 0; }
    void BeginList(LimitCountGroup group) { counts[size_t(group)] = 0; }

private:
    static constexpr LastPriorities GroupsOnFullUI{LoadPriority::Steal, LoadPriority::SceneActorHigh,
                                                   LoadPriority::SceneActorHigh, LoadPriority::High,
                                                   LoadPriority::WxSync};

    Counts limits;
    LastPriorities groups;
    Counts counts{};
    int32_t total = 0;
};
