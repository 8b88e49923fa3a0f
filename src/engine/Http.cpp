/*
 * Runs HTTP exchanges and local reads on one network thread and hands the results to the main
 * thread. Send makes a Transfer, which posts an order to Network; there Begin reads a file at once
 * or makes a Job that joins libcurl's multi handle. Both threads share an Exchange: the network
 * thread fills its response and sets `ended`, and only then does Deliver, called once a frame,
 * move the response out and run the completion. Deadlines and silence are judged on the main
 * thread by the engine's clock, and giving up posts another order.
 */
#include "engine/Http.h"

#include <curl/curl.h>
#include <signal.h>

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <limits>
#include <map>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <string_view>
#include <thread>

#include "base/Files.h"
#include "base/Format.h"
#include "engine/Engine.h"

namespace engine {

namespace {

// 2147483 seconds, about 24 days, so that the limits in Transfer::Check come long before libcurl's
// own.
constexpr long Never = std::numeric_limits<int>::max() / 1000;  // the longest libcurl takes; 0 is its default
constexpr double SilentAfter = 5;  // seconds without a byte; with less, what runs out of time is only slow
// What one frame counts for at most: while the app was frozen, nobody listened.
constexpr double LongestSilentFrame = 1;
constexpr const char* TooLong = "the answer is too long";
constexpr size_t MaxReserve = 64u << 20;  // for a length that the server only claims

// What both threads know of a transfer. `response` is the network thread's until `ended` is set.
struct Exchange {
    explicit Exchange(HttpRequest r) : request(std::move(r)) {}

    const HttpRequest request;
    HttpResponse response{.body = std::make_shared<Bytes>()};
    std::atomic<uint64_t> received = 0;
    std::atomic<bool> ended = false;
};
using ExchangePtr = std::shared_ptr<Exchange>;

void Fail(HttpResponse& response, HttpResult result, std::string error) {
    response.result = result;
    response.error = std::move(error);
}

// The path is taken as it stands: callers put the prefix before a plain path.
std::optional<std::string> LocalPath(std::string_view url) {
    if (url.starts_with("jar:")) url.remove_prefix(4);
    if (!url.starts_with("file://")) return std::nullopt;
    return std::string(url.substr(7));
}

void ReadLocal(const std::filesystem::path& path, Exchange& exchange) {
    HttpResponse& response = exchange.response;
    std::error_code problem;  // a folder or a device has no size
    uintmax_t size = std::filesystem::file_size(path, problem);
    if (!path.is_absolute() || problem)
        return Fail(response, HttpResult::ConnectionError, "cannot open " + path.string());
    if (size > uintmax_t(exchange.request.maxSize))
        return Fail(response, HttpResult::DataProcessingError, TooLong);
    auto content = base::ReadBytes(path);
    if (!content) return Fail(response, HttpResult::ConnectionError, "cannot read " + path.string());
    *response.body = std::move(*content);
    exchange.received = size;
    response.result = HttpResult::Success;
}

// Blanks and bytes that no address may hold; device names and the like come in unescaped.
std::string EscapeAddress(std::string_view url) {
    // `%` passes as it is, so an address that is already escaped isn't escaped twice.
    return base::PercentEncode(url, [](char c) { return c > ' ' && c < 0x7f; });
}

template <auto F>
struct Free {
    void operator()(auto* p) const { F(p); }
};

// One exchange inside libcurl; ends with it, closing the connection of an unfinished one.
class Job {
public:
    Job(CURLM* m, ExchangePtr e, std::atomic<uint64_t>& all)
        : exchange(std::move(e)), allReceived(all), multi(m), easy(curl_easy_init()) {
        if (!easy) throw std::runtime_error("libcurl gives no handle");
        const HttpRequest& request = exchange->request;
        // libcurl copies this string, so the temporary may go. The error buffer, the post's body
        // and the header list it only points to, so they must outlive `easy`.
        Set(CURLOPT_URL, EscapeAddress(request.url).c_str());
        Set(CURLOPT_PRIVATE, this);
        Set(CURLOPT_ERRORBUFFER, error);
        Set(CURLOPT_PROTOCOLS_STR, "http,https");
        Set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        Set(CURLOPT_FOLLOWLOCATION, 1L);
        Set(CURLOPT_MAXREDIRS, 20L);
        Set(CURLOPT_NOSIGNAL, 1L);
        Set(CURLOPT_QUICK_EXIT, 1L);  // else an aborted look-up of a host name holds up all others
        Set(CURLOPT_CONNECTTIMEOUT, Never);
        Set(CURLOPT_WRITEFUNCTION, &Job::Take);
        Set(CURLOPT_WRITEDATA, this);
        if (request.isPost) SetPost(request);
        // Comes last: if a Set above throws, the destructor doesn't run, and `multi` must not be
        // left with a handle that `easy` then frees.
        curl_multi_add_handle(multi, easy.get());
    }
    ~Job() { curl_multi_remove_handle(multi, easy.get()); }
    Job(const Job&) = delete;
    Job& operator=(const Job&) = delete;

    const ExchangePtr exchange;

    void Finish(CURLcode code) {
        HttpResponse& response = exchange->response;
        long status = 0;
        curl_easy_getinfo(easy.get(), CURLINFO_RESPONSE_CODE, &status);
        response.status = int(status);
        // A failure of the transfer itself counts before the status: a 404 answer cut short is a
        // ConnectionError that still carries status 404, while a whole one is a ProtocolError with
        // its body.
        if (code != CURLE_OK)
            Fail(response,
                 code == CURLE_WRITE_ERROR ? HttpResult::DataProcessingError : HttpResult::ConnectionError,
                 code == CURLE_WRITE_ERROR ? TooLong
                 : *error                  ? error
                                           : curl_easy_strerror(code));
        else if (status >= 400)
            Fail(response, HttpResult::ProtocolError, "HTTP status " + std::to_string(status));
        else
            response.result = HttpResult::Success;
    }

private:
    template <class T>
    void Set(CURLoption option, T value) {
        if (CURLcode code = curl_easy_setopt(easy.get(), option, value))
            throw std::runtime_error(curl_easy_strerror(code));
    }

    void AddHeader(const std::string& line) {
        headers.reset(curl_slist_append(headers.release(), line.c_str()));
    }

    void SetPost(const HttpRequest& request) {
        // Not to wait for the server's leave to send the body.
        AddHeader("Expect:");
        if (request.files.empty()) {
            AddHeader("Content-Type: " + request.contentType);
            // With the size given, a zero byte doesn't end the body. The bytes stay in the
            // request, which `exchange` keeps alive as long as the job.
            Set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body.size()));
            Set(CURLOPT_POSTFIELDS, request.body.data());
        } else {
            form.reset(curl_mime_init(easy.get()));
            for (const HttpFile& file : request.files) {
                curl_mimepart* part = curl_mime_addpart(form.get());
                curl_mime_name(part, file.field.c_str());
                curl_mime_filename(part, file.fileName.c_str());
                curl_mime_type(part, file.mimeType.empty() ? nullptr : file.mimeType.c_str());
                curl_mime_data(part, file.content.data(), file.content.size());
            }
            Set(CURLOPT_MIMEPOST, form.get());
        }
        Set(CURLOPT_HTTPHEADER, headers.get());
    }

    static size_t Take(const char* data, size_t, size_t size, Job* job) {
        Bytes& body = *job->exchange->response.body;
        // A count other than `size` makes libcurl stop with CURLE_WRITE_ERROR, which Finish
        // reports as too long. With maxSize 100 and 90 bytes held, a chunk of 20 ends the transfer
        // and one of 10 still fits.
        if (body.size() + size > size_t(job->exchange->request.maxSize)) return 0;
        curl_off_t claimed = 0;
        if (body.empty() &&
            !curl_easy_getinfo(job->easy.get(), CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &claimed) && claimed > 0)
            body.reserve(std::min(size_t(claimed), MaxReserve));
        body.insert(body.end(), data, data + size);
        job->exchange->received = body.size();
        job->allReceived += size;
        return size;
    }

    std::atomic<uint64_t>& allReceived;
    CURLM* multi;
    char error[CURL_ERROR_SIZE] = "";
    std::unique_ptr<curl_mime, Free<curl_mime_free>> form;
    std::unique_ptr<curl_slist, Free<curl_slist_free_all>> headers;
    std::unique_ptr<CURL, Free<curl_easy_cleanup>> easy;  // goes first: it uses the others
};

// The thread that talks to the servers and reads the local files.
class Network {
public:
    Network() {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        multi = curl_multi_init();
        thread = std::thread([this] { Run(); });
    }
    ~Network() {
        // The flag is set before the wake-up, or Run could find it unset and sleep again for up to
        // a minute. The join comes before the clean-up, because Run's last act, clearing `jobs`,
        // still removes handles from `multi`.
        stopping = true;
        curl_multi_wakeup(multi);
        thread.join();
        curl_multi_cleanup(multi);
        curl_global_cleanup();
    }

    void Start(ExchangePtr exchange) {
        // Counted before the order is posted: otherwise the thread could end the exchange first
        // and take the count below zero.
        ++working;
        Post({std::move(exchange), true});
    }
    void Cancel(ExchangePtr exchange) { Post({std::move(exchange), false}); }
    size_t Working() const { return working; }
    uint64_t ReceivedBytes() const { return received; }

private:
    struct Order {
        ExchangePtr exchange;
        bool isStart;
    };

    void Post(Order order) {
        {
            std::lock_guard guard(lock);
            orders.push_back(std::move(order));
        }
        // A wake-up that comes while the thread isn't polling is kept for its next poll, so an
        // order posted just after TakeOrders doesn't have to wait.
        curl_multi_wakeup(multi);
    }

    void Run() {
        sigset_t blocked;  // the main thread's, and the one that a closed connection raises
        sigemptyset(&blocked);
        for (int signal : {SIGINT, SIGTERM, SIGPIPE}) sigaddset(&blocked, signal);
        pthread_sigmask(SIG_BLOCK, &blocked, nullptr);
        while (!stopping) {
            TakeOrders();
            int count = 0;
            curl_multi_perform(multi, &count);
            while (CURLMsg* message = curl_multi_info_read(multi, &count)) {
                if (message->msg != CURLMSG_DONE) continue;
                Job* job = nullptr;
                curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &job);
                // The message is gone once its handle leaves `multi`, so the result is read before
                // the job is erased. The copied pointer keeps the exchange alive past its job.
                job->Finish(message->data.result);
                ExchangePtr exchange = job->exchange;
                jobs.erase(exchange.get());
                End(*exchange);
            }
            curl_multi_poll(multi, nullptr, 0, 60'000, nullptr);
        }
        jobs.clear();
    }

    void TakeOrders() {
        std::vector<Order> taken;
        {
            std::lock_guard guard(lock);
            // Swapped out so that the lock isn't held while Begin reads files; whoever posts would
            // have to wait for it.
            taken.swap(orders);
        }
        // Orders keep their sequence, so a start comes before its cancel. An exchange that has
        // ended has no job any more, so a late cancel doesn't count it down twice. A cancelled job
        // never reaches End: `ended` stays false and `inspect` isn't called.
        for (Order& order : taken) {
            if (order.isStart)
                Begin(std::move(order.exchange));
            else if (jobs.erase(order.exchange.get()))
                --working;
        }
    }

    void Begin(ExchangePtr exchange) {
        if (auto path = LocalPath(exchange->request.url)) {
            ReadLocal(*path, *exchange);
            return End(*exchange);
        }
        try {
            jobs.emplace(exchange.get(), std::make_unique<Job>(multi, exchange, received));
        } catch (const std::exception& e) {
            Fail(exchange->response, HttpResult::ConnectionError, e.what());
            End(*exchange);
        }
    }

    void End(Exchange& exchange) {
        if (exchange.request.inspect && exchange.response.Ok())
            exchange.request.inspect(*exchange.response.body);
        // Hands the response to the main thread, which may move it out at once, so the result and
        // `inspect` have to be through by now.
        exchange.ended = true;
        --working;
    }

    CURLM* multi;
    std::map<Exchange*, std::unique_ptr<Job>> jobs;  // the thread's own
    std::mutex lock;
    std::vector<Order> orders;  // under the lock
    std::atomic<size_t> working = 0;
    std::atomic<uint64_t> received = 0;
    std::atomic<bool> stopping = false;
    std::thread thread;
};

class Transfer final : public HttpTransfer {
public:
    Transfer(Network& n, HttpRequest request, Http::Done d)
        : done(std::move(d)), network(n), exchange(std::make_shared<Exchange>(std::move(request))) {
        lastCheck = Current().time.clock();
        if (int seconds = exchange->request.timeoutSeconds; seconds > 0) deadline = lastCheck + seconds;
        network.Start(exchange);
    }

    const std::string& Url() const override { return exchange->request.url; }
    const HttpResponse& Response() const override { return response; }
    uint64_t ReceivedBytes() const override { return exchange->received; }
    void Abort() override {
        // Taken even from a transfer that has ended, so that a completion run by Deliver can still
        // stop a later one of the same frame.
        auto dropped = std::exchange(done, {});
        if (!IsDone()) GiveUp("aborted");
    }

    // True once it has ended.
    bool Check(double now) {
        const uint64_t nowReceived = exchange->received;
        // A freeze of 30 seconds adds only 1. New bytes set the silence back to 0, also those that
        // came during the freeze.
        silence += std::min(now - std::exchange(lastCheck, now), LongestSilentFrame);
        if (std::exchange(received, nowReceived) != nowReceived) silence = 0;
        const int patience = exchange->request.silenceSeconds;
        // The end is looked at first, so an answer that is there wins over a deadline that has
        // passed since the last check.
        if (exchange->ended) {
            response = std::move(exchange->response);
        } else if (now >= deadline || (patience > 0 && silence >= patience)) {
            GiveUp("the request timed out");
            // With a limit of 60 seconds and steady frames, a last byte at second 52 makes it
            // silent; one at second 58 means it was only slow.
            response.isSilent = silence >= SilentAfter;
        }
        return IsDone();
    }

    Http::Done done;

private:
    void GiveUp(const char* why) {
        network.Cancel(exchange);
        // This is the transfer's own response; the network thread may go on writing to the
        // exchange's until it takes the order.
        response.body = std::make_shared<Bytes>();
        Fail(response, HttpResult::ConnectionError, why);
    }

    Network& network;  // used only while the transfer is under way, which it never is after the network's end
    ExchangePtr exchange;
    HttpResponse response;
    double deadline = std::numeric_limits<double>::infinity();
    uint64_t received = 0;  // until the last check
    double lastCheck = 0, silence = 0;
};

}  // namespace

struct Http::Impl {
    ~Impl() {
        // Aborted while `network` still exists: a transfer that somebody holds for longer is done
        // by then and no longer reaches it.
        for (const auto& transfer : std::exchange(running, {})) transfer->Abort();
    }
    Network network;
    std::vector<std::shared_ptr<Transfer>> running;  // in the order of sending
};

Http::Http() : impl(std::make_unique<Impl>()) {}
Http::~Http() = default;

std::shared_ptr<HttpTransfer> Http::Send(HttpRequest request, Done done) {
    return impl->running.emplace_back(
        std::make_shared<Transfer>(impl->network, std::move(request), std::move(done)));
}

std::shared_ptr<HttpTransfer> Http::Get(std::string url, int timeoutSeconds, Done done) {
    return Send({.url = std::move(url), .timeoutSeconds = timeoutSeconds}, std::move(done));
}

void Http::Deliver() {
    double now = Current().time.clock();
    // Completions run after the sweep, since one may call Send, which adds to `running` and would
    // upset a pass over it. Until then `due` keeps the transfers alive.
    std::vector<std::shared_ptr<Transfer>> due;
    std::erase_if(impl->running, [&](const auto& transfer) {
        if (transfer->IsDone()) return true;  // aborted
        if (!transfer->Check(now)) return false;
        due.push_back(transfer);
        return true;
    });
    for (const auto& transfer : due)
        if (auto done = std::exchange(transfer->done, {})) Guarded([&] { done(*transfer); });
}

Fetch::Fetch(HttpRequest request) : transfer(Current().http->Send(std::move(request))) {}

uint64_t Http::ReceivedBytes() const { return impl->network.ReceivedBytes(); }
size_t Http::Working() const { return impl->network.Working(); }

}  // namespace engine
