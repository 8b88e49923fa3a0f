/*
 * Plays prepared replies to requests and keeps a list of the calls. Answer notes a call, picks its
 * reply and sends it whole, in part or after a wait. A withheld reply parks its thread in Withhold
 * until Release() removes its entry or Stop() ends the wait. One lock serves all servers, because
 * they share the map of withheld replies.
 */
#include "support/HttpServer.h"

#include <stdlib.h>

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>

namespace test {

using Connection = content::HttpServer::Connection;

static std::mutex lock;                                    // of everything the threads of all servers share
static std::map<const Connection*, const void*> withheld;  // with a reply outstanding, and their servers

struct HttpServer::Impl {
    void Stop() {
        std::lock_guard guard(lock);
        stopping = true;
        released.notify_all();
    }

    static std::string PathOf(const HttpCall& call) { return call.target.substr(0, call.target.find('?')); }

    // Returning false ends the connection, as after a raw or cut reply.
    bool Answer(const HttpCall& call, Connection& connection) {
        const HttpReply reply = Note(call);
        if (!reply.raw.empty()) {
            connection.Send(reply.raw);
            return false;
        }
        // The head states the full body size even when the body is cut, so the client can tell
        // that bytes are missing.
        const std::string head = content::HttpServer::Head(reply.status, reply.body.size(), reply.headers);
        const std::string text = head + reply.body;
        size_t sent = 0;
        if (reply.withholdAfter) {
            // With a head of 100 bytes and a body of 10, 4 sends 104 bytes now; 0 sends nothing,
            // not even the head.
            sent = *reply.withholdAfter ? std::min(head.size() + *reply.withholdAfter, text.size()) : 0;
            if (!connection.Send(text.substr(0, sent)) || !Withhold(connection)) return false;
        }
        const size_t end =
            reply.cutAfter ? std::min(head.size() + *reply.cutAfter, text.size()) : text.size();
        // If cutAfter lies below what was already sent, the min makes the length 0 where the
        // unsigned subtraction would wrap.
        return connection.Send(text.substr(sent, end - std::min(sent, end))) && !reply.cutAfter;
    }

    HttpReply Note(const HttpCall& call) {
        std::lock_guard guard(lock);
        calls.push_back(call);
        auto found = replies.find(PathOf(call));
        if (found == replies.end()) return {.status = 404, .body = "nothing here"};
        HttpReply reply = found->second.front();
        // The last reply is never removed, so the queue can't run empty.
        if (found->second.size() > 1) found->second.pop_front();
        return reply;
    }

    bool Withhold(const Connection& connection) {
        std::unique_lock guard(lock);
        withheld[&connection] = this;
        // The entry doubles as the signal: Release() erases it, which tells a real release from a
        // chance wakeup.
        released.wait(guard, [&] { return stopping || !withheld.contains(&connection); });
        withheld.erase(&connection);
        return !stopping;
    }

    std::condition_variable released;
    bool stopping = false;
    std::map<std::string, std::deque<HttpReply>> replies;
    std::vector<HttpCall> calls;
};

HttpServer::HttpServer() : impl(std::make_unique<Impl>()) {
    setenv("no_proxy", "127.0.0.1", 1);  // whatever the machine says
    server = std::make_unique<content::HttpServer>(
        [this](const HttpCall& call, Connection& connection) { return impl->Answer(call, connection); });
}
HttpServer::~HttpServer() {
    // Parked threads use impl and wake only on a stop or a release, so they are woken before the
    // server goes.
    impl->Stop();
    server.reset();
}

std::string HttpServer::Url(const std::string& path) const { return server->Url() + path; }

void HttpServer::OnEach(const std::string& path, std::vector<HttpReply> replies) {
    std::lock_guard guard(lock);
    impl->replies[path] = {replies.begin(), replies.end()};
}

void HttpServer::Release() {
    std::lock_guard guard(lock);
    std::erase_if(withheld, [&](const auto& entry) { return entry.second == impl.get(); });
    impl->released.notify_all();
}

std::vector<HttpCall> HttpServer::Calls() const {
    std::lock_guard guard(lock);
    return impl->calls;
}

size_t HttpServer::CountCalls(const std::string& path) const {
    const auto calls = Calls();
    return size_t(
        std::ranges::count_if(calls, [&](const HttpCall& call) { return Impl::PathOf(call) == path; }));
}

void HttpServer::ForgetCalls() {
    std::lock_guard guard(lock);
    impl->calls.clear();
}

size_t HttpServer::Withheld() {
    std::lock_guard guard(lock);
    // A client that has hung up may still have its entry, as its thread stays parked, so closed
    // connections are left out.
    return size_t(std::ranges::count_if(withheld, [](const auto& entry) { return entry.first->IsOpen(); }));
}

}  // namespace test
