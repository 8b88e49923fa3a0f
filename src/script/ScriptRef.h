// Counted references to script functions and tables; they know when their state has been closed.
#pragma once

#include <memory>
#include <stdexcept>

class LuaState;

// An error raised by a script, with its traceback, or a mistake in talking to one.
struct ScriptError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// One for each referenced value of a state. The last holder may let go on any thread.
struct ScriptRefNode;

class ScriptRef {
public:
    ScriptRef() = default;
    explicit ScriptRef(std::shared_ptr<ScriptRefNode> n) : node(std::move(n)) {}

    // Absent, or disposed while its state lives on.
    bool IsReleased() const;
    // Calls to it do nothing any more.
    bool IsStateClosed() const;
    LuaState* State() const;  // null when closed
    int Id() const;           // one for each distinct value of a state; 0 when absent
    void Dispose();           // for every holder: later calls fail with the disposed-function error

    explicit operator bool() const { return node != nullptr; }
    friend bool operator==(const ScriptRef& a, const ScriptRef& b) { return a.node == b.node; }

private:
    std::shared_ptr<ScriptRefNode> node;
};
