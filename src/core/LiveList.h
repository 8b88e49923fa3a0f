// Subscribers that may come and go while they are being called.
#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <vector>

template <class... A>
class LiveList {
public:
    using Callback = std::function<void(A...)>;
    struct Node {
        Callback callback;
        bool removed = false;
    };
    using Handle = std::shared_ptr<Node>;  // harmless after its removal

    LiveList() = default;
    LiveList(const LiveList&) = delete;
    LiveList& operator=(const LiveList&) = delete;
    ~LiveList() { Clear(); }  // a callback may hold its own handle

    Handle Add(Callback callback) {
        return nodes.emplace_back(std::make_shared<Node>(Node{std::move(callback)}));
    }
    void Remove(const Handle& node) {
        if (!node || node->removed) return;
        node->removed = true;
        if (!walking) Sweep();
    }
    void Clear() {
        for (const Handle& node : nodes) node->removed = true;
        if (!walking) Sweep();
    }

    // Calls `visit(node)` in the order of adding. What is added meanwhile joins the walk, except what the
    // last one adds. An exception ends the walk.
    template <class Visit>
    void Walk(Visit visit) {
        struct Guard {
            LiveList& list;
            ~Guard() {
                if (--list.walking == 0) list.Sweep();
            }
        };
        ++walking;
        Guard guard{*this};
        bool more = true;
        for (size_t i = 0; more && i < nodes.size(); ++i) {
            Handle node = nodes[i];
            more = i + 1 < nodes.size();
            if (!node->removed) visit(node);
        }
    }

private:
    void Sweep() {
        auto removed = [](const Handle& node) { return node->removed; };
        if (std::none_of(nodes.begin(), nodes.end(), removed)) return;
        std::vector<Handle> gone;
        std::copy_if(nodes.begin(), nodes.end(), std::back_inserter(gone), removed);
        std::erase_if(nodes, removed);
        for (const Handle& node : gone) node->callback = nullptr;  // may come back here
    }

    std::vector<Handle> nodes;
    int walking = 0;
};
