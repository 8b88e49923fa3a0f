// A scripted HTTP server on loopback: answers as a test says, also late, cut or wrong, and notes what was
// asked.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "content/HttpServer.h"

namespace test {

struct HttpReply {
    int status = 200;
    std::string body;
    std::map<std::string, std::string> headers;
    std::optional<size_t>
        withholdAfter;  // so many bytes of the body, the rest (and the head, with 0) on Release()
    std::optional<size_t> cutAfter;  // so many bytes of the body, then the connection ends
    std::string raw;                 // sent as it is, in place of all the above
};

using content::HttpCall;

class HttpServer {
public:
    HttpServer();
    ~HttpServer();

    std::string Url(const std::string& path) const;  // "http://127.0.0.1:port" and the path

    // Unknown paths get a 404. A query plays no part.
    void On(const std::string& path, HttpReply reply) { OnEach(path, {std::move(reply)}); }
    // One reply a request, the last one for all that follow.
    void OnEach(const std::string& path, std::vector<HttpReply> replies);

    void Release();  // sends what is withheld now
    std::vector<HttpCall> Calls() const;
    size_t CountCalls(const std::string& path) const;
    void ForgetCalls();

    // Replies that all servers withhold from clients that still wait for them.
    static size_t Withheld();

private:
    struct Impl;
    std::unique_ptr<Impl> impl;
    std::unique_ptr<content::HttpServer> server;
};

}  // namespace test
