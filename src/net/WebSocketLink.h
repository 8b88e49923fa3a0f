// The half of a WebSocket that works on the I/O thread, behind an interface without its libraries.
#pragma once

#include <atomic>
#include <deque>
#include <mutex>

#include "net/WebSocket.h"

namespace QelEngine::WebGL {

class WebSocket::Link : public std::enable_shared_from_this<Link> {
public:
    static std::shared_ptr<Link> Make(const std::string& host, int32_t port, bool isSecure);
    virtual ~Link() = default;

    // From the main thread.
    virtual void Connect() = 0;
    virtual void Send(std::vector<uint8_t> message) = 0;
    virtual void Close() = 0;  // after what is to be sent
    virtual void Abort() = 0;
    bool TakeEvent(Event& event);  // the oldest
    bool IsOpen() const { return isOpen; }

protected:
    void Raise(Event event);
    bool IsFull();  // then the next read waits for Resume
    virtual void Resume() = 0;

    std::atomic<bool> isOpen = false;

private:
    std::mutex eventQueueLock;
    std::deque<Event> eventQueue;  // this and the next two under the lock
    size_t waitingBytes = 0;
    bool isPaused = false;
};

}  // namespace QelEngine::WebGL
