/*
 * Runs the engine's HTTP client against a small local server and checks what each request ends
 * with: a result, a status, a text and an error. Requests start at once, but they finish and call
 * back only while the world steps, so the tests decide when an answer may appear. Timeouts follow
 * the time passed to Step, not real time, which lets a test cover a minute without waiting.
 * Answers that the server withholds keep transfers open until Release.
 */
#include "engine/Http.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <openssl/ssl.h>

#include <boost/asio/ip/tcp.hpp>
#include <thread>

#include "support/HttpServer.h"
#include "support/TestEngine.h"

using namespace engine;
using testing::HasSubstr;

namespace {

struct HttpTest : testing::Test {
    // Steps until the answer is there, which is at most one frame.
    HttpResponse Fetch(HttpRequest request) {
        auto transfer = http.Send(std::move(request));
        world.Step();
        EXPECT_TRUE(transfer->IsDone());
        return transfer->Response();
    }

    // Members are destroyed in reverse order, so the engine with its open transfers ends before
    // the server does. The reference to http needs world to be constructed first.
    test::HttpServer server;
    test::TestEngine world;
    Http& http = *world.engine.http;
};

// An answer with an error status is a ProtocolError and keeps its body. A transfer that breaks is
// a ConnectionError, which keeps the status and bytes that had arrived, as in "/cut" with 200 and
// "hel".
TEST_F(HttpTest, OutcomesOfARequest) {
    std::string big(3 << 20, 'x');
    server.On("/ok", {.body = "hello"});
    server.On("/big", {.body = big});
    server.On("/empty", {.body = ""});
    server.On("/missing", {.status = 404, .body = "gone"});
    server.On("/cut", {.body = "hello", .cutAfter = 3});
    server.On("/garbage", {.raw = "\x01\x02 no HTTP\r\n\r\n"});
    server.On("/moved", {.status = 302, .headers = {{"Location", "/ok"}}});
    // Points at itself, so following must give up at some point; the last redirect's status, 302,
    // is what remains.
    server.On("/loop", {.status = 302, .headers = {{"Location", "/loop"}}});
    struct {
        std::string url;
        HttpResult result;
        int status;
        std::string text;
    } cases[] = {
        {server.Url("/ok"), HttpResult::Success, 200, "hello"},
        {server.Url("/big"), HttpResult::Success, 200, big},
        {server.Url("/empty"), HttpResult::Success, 200, ""},
        {server.Url("/missing"), HttpResult::ProtocolError, 404, "gone"},
        {server.Url("/cut"), HttpResult::ConnectionError, 200, "hel"},
        {server.Url("/garbage"), HttpResult::ConnectionError, 0, ""},
        {server.Url("/moved"), HttpResult::Success, 200, "hello"},
        {server.Url("/loop"), HttpResult::ConnectionError, 302, ""},
        {"http://127.0.0.1:1/", HttpResult::ConnectionError, 0, ""},
        {"ftp://127.0.0.1/x", HttpResult::ConnectionError, 0, ""},
        {"", HttpResult::ConnectionError, 0, ""},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.url);
        HttpResponse response = Fetch({.url = expected.url});
        EXPECT_EQ(response.result, expected.result);
        EXPECT_EQ(response.status, expected.status);
        // Compared as a bool, so that a failure doesn't print three megabytes.
        EXPECT_TRUE(response.Text() == expected.text);
        // Whatever isn't Ok must say why, including a 404 that arrived whole.
        EXPECT_EQ(response.error.empty(), response.Ok());
    }
}

TEST_F(HttpTest, ReadsLocalFilesButIsNeverSentToThem) {
    // The name holds a literal "%41", which would turn into "A" if the path were decoded like a
    // web address; the file is found only if the path is taken as it stands.
    world.folder.Write("a %41 file", "local");
    std::string path = (world.folder.path / "a %41 file").string();
    server.On("/to-file", {.status = 302, .headers = {{"Location", "file:///etc/hostname"}}});
    EXPECT_EQ(Fetch({.url = "file://" + path}).Text(), "local");
    EXPECT_EQ(Fetch({.url = "jar:file://" + path}).Text(), "local");
    // Local reads are for existing regular files with absolute paths. /dev/zero has no end, so
    // reading it would never finish, and a server must not be able to redirect a request to a
    // local file.
    for (const std::string& url :
         {"file://" + path + "x", "file://" + world.folder.path.string(), std::string("file:///dev/zero"),
          std::string("file://relative"), server.Url("/to-file")}) {
        HttpResponse response = Fetch({.url = url});
        EXPECT_EQ(response.result, HttpResult::ConnectionError) << url;
        EXPECT_EQ(response.Text(), "") << url;
    }
}

TEST_F(HttpTest, AnswersHaveALimit) {
    server.On("/x", {.body = "12345"});
    world.folder.Write("x", "12345");
    for (const std::string& url : {server.Url("/x"), "file://" + (world.folder.path / "x").string()}) {
        // The limit is inclusive: five bytes pass with maxSize 5 and fail with 4, for files as
        // well as for servers.
        EXPECT_EQ(Fetch({.url = url, .maxSize = 5}).Text(), "12345");
        const HttpResponse response = Fetch({.url = url, .maxSize = 4});
        EXPECT_FALSE(response.Ok());
        EXPECT_THAT(response.error, HasSubstr("too long"));
    }
}

// Meets one client with a certificate that it signed itself.
class ForgedServer {
public:
    // Sets up the key and certificate first and starts the thread last, when all that it uses is
    // ready. The handshake needs its own thread because the client runs on the test's.
    ForgedServer() {
        EVP_PKEY* key = EVP_EC_gen("P-256");
        X509* certificate = X509_new();
        // Valid from an hour ago until an hour from now, so the dates give no ground for refusal.
        X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
        X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
        X509_set_pubkey(certificate, key);
        X509_NAME* name = X509_get_subject_name(certificate);
        X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, (const unsigned char*)"127.0.0.1", -1, -1, 0);
        // Issuer and subject are the same and the key signs its own certificate, so no known
        // authority stands behind it.
        X509_set_issuer_name(certificate, name);
        X509_sign(certificate, key, EVP_sha256());
        SSL_CTX_use_certificate(context, certificate);
        SSL_CTX_use_PrivateKey(context, key);
        // The context holds its own references to both, so ours can be released.
        X509_free(certificate);
        EVP_PKEY_free(key);
        thread = std::thread([this] {
            auto socket = acceptor.accept();
            SSL* session = SSL_new(context);
            SSL_set_fd(session, socket.native_handle());
            // SSL_accept returns 1 only after a complete handshake, which a client that rejects
            // the certificate doesn't finish.
            accepted = SSL_accept(session) == 1;
            SSL_free(session);
        });
    }
    // Whether the client went on; waits for it.
    bool Accepted() {
        // Joining makes it valid to read the flag that the thread writes, and the check allows a
        // second call from the destructor. If no client ever connects, this waits forever.
        if (thread.joinable()) thread.join();
        return accepted;
    }
    ~ForgedServer() {
        // The thread uses the context, so it must end before the context is freed; destroying a
        // thread that is still joinable would also end the program.
        Accepted();
        SSL_CTX_free(context);
    }
    std::string Url() const {
        return "https://127.0.0.1:" + std::to_string(acceptor.local_endpoint().port()) + "/";
    }

private:
    boost::asio::io_context io;
    // Port 0 lets the system pick a free port, which Url() then asks for.
    boost::asio::ip::tcp::acceptor acceptor{io, {boost::asio::ip::address_v4::loopback(), 0}};
    SSL_CTX* context = SSL_CTX_new(TLS_server_method());
    bool accepted = false;
    std::thread thread;
};

TEST_F(HttpTest, RefusesACertificateNobodyVouchesFor) {
    ForgedServer forged;
    HttpResponse response = Fetch({.url = forged.Url()});
    EXPECT_EQ(response.result, HttpResult::ConnectionError);
    EXPECT_THAT(response.error, HasSubstr("certificate"));
    EXPECT_FALSE(forged.Accepted());
}

TEST_F(HttpTest, SendsAddressesAndPosts) {
    server.On("/x", {.body = "ok"});
    // The space and the two bytes of the accented letter get escaped, while the existing %20 stays
    // as it is and doesn't become %2520.
    EXPECT_TRUE(Fetch({.url = server.Url("/x?model=Phone 5\xc3\xa9&v=%20")}).Ok());
    EXPECT_TRUE(Fetch({.url = server.Url("/x"), .isPost = true, .body = "a=b%20c"}).Ok());
    EXPECT_TRUE(Fetch({.url = server.Url("/x"), .isPost = true}).Ok());
    // The length 7 is given because the content has a zero byte in the middle, where a plain C
    // string would end.
    EXPECT_TRUE(Fetch({.url = server.Url("/x"),
                       .isPost = true,
                       .files = {{"file", "log.txt", "text/plain", std::string("one\0two", 7)}}})
                    .Ok());
    auto calls = server.Calls();
    // Stops the test here if a call is missing, since the checks below index all four.
    ASSERT_EQ(calls.size(), 4u);
    EXPECT_EQ(calls[0].method, "GET");
    EXPECT_EQ(calls[0].target, "/x?model=Phone%205%C3%A9&v=%20");
    EXPECT_EQ(calls[1].method, "POST");
    EXPECT_EQ(calls[1].body, "a=b%20c");
    EXPECT_EQ(calls[1].headers["content-type"], "application/x-www-form-urlencoded");
    EXPECT_EQ(calls[2].method, "POST");
    EXPECT_EQ(calls[2].body, "");
    EXPECT_THAT(calls[3].headers["content-type"], HasSubstr("multipart/form-data; boundary="));
    EXPECT_THAT(calls[3].body,
                HasSubstr("name=\"file\"; filename=\"log.txt\"\r\nContent-Type: text/plain\r\n\r\n" +
                          std::string("one\0two", 7) + "\r\n--"));
}

TEST_F(HttpTest, ManyRunSideBySideAndCompleteInALaterFrame) {
    server.On("/slow", {.body = "late", .withholdAfter = 0});
    int completed = 0;
    // A timeout of 0 means no limit, so none of the 64 ends in the million seconds stepped below.
    for (int i = 0; i < 64; ++i)
        http.Get(server.Url("/slow"), 0, [&](HttpTransfer& transfer) {
            completed += transfer.Response().Text() == "late";
            // Only the first completion sees a count of 1, so just one more request starts, from
            // inside a callback. Its own callback must wait for the next step: the count is 64
            // first and 164 after.
            if (completed == 1) http.Get("file:///nowhere", 0, [&](HttpTransfer&) { completed += 100; });
        });
    world.Step(1e6f);
    // All 64 wait at the server at the same time, so none is queued behind another.
    EXPECT_EQ(test::HttpServer::Withheld(), 64u);
    EXPECT_EQ(completed, 0);
    server.Release();
    world.Step();
    EXPECT_EQ(completed, 64);
    world.Step();
    EXPECT_EQ(completed, 164);
}

TEST_F(HttpTest, TimeRunsOnTheEnginesClock) {
    server.OnEach("/x", {{.body = "late", .withholdAfter = 2}, {.body = "again"}});
    std::string outcome;
    auto note = [&](HttpTransfer& transfer) {
        outcome += transfer.Response().error + transfer.Response().Text() + ";";
    };
    http.Get(server.Url("/x"), 10, [&](HttpTransfer& transfer) {
        note(transfer);
        // Started from the callback of the first, at 10.1 s, with a full 10 seconds of its own;
        // another 9.9 must not end it.
        http.Get(server.Url("/x"), 10, note);
    });
    world.Step(9.9f);
    EXPECT_EQ(outcome, "");
    world.Step(0.2f);
    EXPECT_EQ(outcome, "the request timed out;");
    world.Step(9.9f);
    EXPECT_EQ(outcome, "the request timed out;again;");
    // The late rest of the first answer must not lead to a second callback.
    server.Release();
    world.Step(100);
    EXPECT_EQ(outcome, "the request timed out;again;");
}

TEST_F(HttpTest, SilenceEndsATransferThoughOthersGoOn) {
    server.On("/silent", {.body = "hello", .withholdAfter = 2});
    server.On("/ok", {.body = "hello"});
    const auto send = [&](int silenceSeconds) {
        return http.Send(
            {.url = server.Url("/silent"), .timeoutSeconds = 60, .silenceSeconds = silenceSeconds});
    };
    // One gives up after 15 silent seconds. For the other, 0 sets no such limit, so only the 60
    // seconds for the whole transfer end it.
    const auto impatient = send(15), patient = send(0);
    for (int second = 0; second < 15; ++second) {  // the first sees the two bytes
        EXPECT_FALSE(impatient->IsDone());
        // Silence is counted for each transfer by itself, so lively traffic beside it doesn't keep
        // the silent one going.
        http.Get(server.Url("/ok"), 60);
        world.Step(1);
    }
    world.Step(1);
    EXPECT_TRUE(impatient->Response().isSilent);
    EXPECT_FALSE(patient->IsDone());
    // 15 + 1 + 44 steps make the 60 seconds; a transfer that ends this way after long silence is
    // marked silent too.
    for (int second = 0; second < 44; ++second) world.Step(1);
    EXPECT_TRUE(patient->Response().isSilent);
}

TEST_F(HttpTest, AFrozenAppIsNoSilentServer) {
    server.On("/held", {.withholdAfter = 0});
    const auto impatient =
        http.Send({.url = server.Url("/held"), .timeoutSeconds = 60, .silenceSeconds = 15});
    // Each step is longer than the 15 seconds of silence allowed, but one long frame says nothing
    // about the server and doesn't count as such. Three make 57 seconds, still under 60; the
    // fourth makes 76.
    for (int pause = 0; pause < 3; ++pause) world.Step(19);
    EXPECT_FALSE(impatient->IsDone());
    world.Step(19);  // the time for the whole transfer runs on
    EXPECT_EQ(impatient->Response().error, "the request timed out");
    EXPECT_FALSE(impatient->Response().isSilent);
}

TEST_F(HttpTest, AbortedTransfersNeverCallBack) {
    server.On("/held", {.withholdAfter = 0});
    server.On("/x", {.body = "kept"});
    int completed = 0;
    auto count = [&](HttpTransfer&) { ++completed; };
    auto held = http.Get(server.Url("/held"), 0, count);
    world.Step();
    held->Abort();
    // Aborting twice is allowed and changes nothing.
    held->Abort();
    EXPECT_EQ(held->Response().result, HttpResult::ConnectionError);
    EXPECT_EQ(held->Response().Text(), "");

    // One completion aborts the next, which has ended in the same frame, and itself.
    std::shared_ptr<HttpTransfer> second;
    // The lambda refers to second before it's assigned, which works because completions run only
    // in Step.
    auto first = http.Get(server.Url("/x"), 0, [&](HttpTransfer& transfer) {
        ++completed;
        second->Abort();
        transfer.Abort();
        // The exception is logged and must not keep the third transfer from completing, so the
        // count ends at 2: the first and the third.
        throw std::runtime_error("broken completion");
    });
    second = http.Get(server.Url("/x"), 0, count);
    auto third = http.Get(server.Url("/x"), 0, count);
    world.Step();
    EXPECT_EQ(completed, 2);
    EXPECT_TRUE(world.Logged("[exception] broken completion"));
    EXPECT_EQ(first->Response().Text(), "kept");  // stays valid for who holds it
    // Aborting a transfer that has already ended stops its callback but leaves its answer.
    EXPECT_EQ(second->Response().Text(), "kept");
    EXPECT_EQ(third->ReceivedBytes(), 4u);
}

TEST(HttpEnd, TransfersOutliveTheEngine) {
    test::HttpServer server;
    server.On("/held", {.withholdAfter = 0});
    std::shared_ptr<HttpTransfer> transfer;
    {
        test::TestEngine world;
        // The engine's end finishes the open transfer without calling its completion, which would
        // fail the test.
        transfer = world.engine.http->Get(server.Url("/held"), 5, [](HttpTransfer&) { FAIL(); });
        world.Step();
    }
    EXPECT_TRUE(transfer->IsDone());
    // Must not reach for the engine, which no longer exists.
    transfer->Abort();
}

}  // namespace
