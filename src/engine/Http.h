// HTTP requests and reads of local files by address; every completion runs on the main thread in a later
// frame.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace engine {

enum class HttpResult { InProgress, Success, ConnectionError, ProtocolError, DataProcessingError };

struct HttpFile {
    std::string field, fileName, mimeType, content;
};

using Bytes = std::vector<uint8_t>;

struct HttpRequest {
    std::string url;              // http, https, file:// or jar:file://
    int timeoutSeconds = 60;      // for the whole exchange, on the engine's clock; 0: none
    int silenceSeconds = 0;       // it also ends when no new byte has come for so long; 0: it may wait
    int64_t maxSize = 128 << 20;  // a longer answer fails
    bool isPost = false;
    std::string body;  // of a post
    std::string contentType = "application/x-www-form-urlencoded";
    std::vector<HttpFile> files;  // makes the post a multipart form
    // Looks at a successful answer on the network's thread, for what would stop a frame. Must not throw, and
    // may reach only what nobody else touches before the completion.
    std::function<void(const Bytes&)> inspect;
};

struct HttpResponse {
    HttpResult result = HttpResult::InProgress;
    int status = 0;
    bool isSilent = false;        // it ended for time, and nothing was coming any more
    std::string error;            // why it failed
    std::shared_ptr<Bytes> body;  // never null once ended; of an HTTP error too
    bool Ok() const { return result == HttpResult::Success; }
    std::string Text() const { return body ? std::string(body->begin(), body->end()) : std::string(); }
};

// One exchange. Dropping the last holder doesn't end it; Abort does, without a completion, any number of
// times. A response that is there stays valid after it; share its `body` to keep the bytes beyond the
// transfer.
class HttpTransfer {
public:
    virtual ~HttpTransfer() = default;
    virtual const std::string& Url() const = 0;
    virtual const HttpResponse& Response() const = 0;
    virtual uint64_t ReceivedBytes() const = 0;
    virtual void Abort() = 0;
    bool IsDone() const { return Response().result != HttpResult::InProgress; }
};

class Http {
public:
    using Done = std::function<void(HttpTransfer&)>;

    Http();
    ~Http();
    std::shared_ptr<HttpTransfer> Send(HttpRequest request, Done done = {});
    std::shared_ptr<HttpTransfer> Get(std::string url, int timeoutSeconds, Done done = {});

    void Deliver();  // once a frame: what ended since, and what ran out of time
    // Exchanges the network still works on, given up ones until their connection is closed; a test that steps
    // time by hand waits for them.
    size_t Working() const;
    uint64_t ReceivedBytes() const;  // over the network, since the beginning

private:
    struct Impl;
    std::unique_ptr<Impl> impl;
};

// A request that a routine awaits with `co_await fetch`; given up with the routine.
class Fetch {
public:
    explicit Fetch(HttpRequest request);
    ~Fetch() { transfer->Abort(); }
    Fetch(const Fetch&) = delete;

    const HttpResponse& Response() const { return transfer->Response(); }
    const std::string& Url() const { return transfer->Url(); }

private:
    friend class Routine;
    const std::shared_ptr<HttpTransfer> transfer;
};

}  // namespace engine
