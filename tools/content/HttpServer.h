// A small HTTP server on loopback: a thread for each connection, and one function that answers them all.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "content/Listener.h"

namespace content {

struct HttpCall {
    std::string method, target, body;            // the target with its query
    std::map<std::string, std::string> headers;  // names in lower case
};

class HttpServer {
public:
    using Connection = content::Connection;
    // On the connection's thread. False ends the connection.
    using Answer = std::function<bool(const HttpCall&, Connection&)>;

    explicit HttpServer(Answer answer);  // serves at once, on a free port
    ~HttpServer();                       // waits for all answers under way

    std::string Url() const;  // "http://127.0.0.1:port"

    // The first part of an answer; the body follows it.
    static std::string Head(int status, size_t bodySize,
                            const std::map<std::string, std::string>& headers = {});

private:
    struct Impl;
    std::unique_ptr<Impl> impl;
};

}  // namespace content
