#include "net/IoThread.h"

#include <signal.h>

#include <boost/asio/executor_work_guard.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/post.hpp>
#include <thread>

#include "core/QELScheduler.h"

namespace asio = boost::asio;

namespace {

// The context itself stays to the process's end: connections that nobody dropped still refer to it, and a
// look-up of a host name can't be interrupted.
struct Runner {
    explicit Runner(asio::io_context& c) : io(c), work(asio::make_work_guard(c)) {
        QelEngine::QELScheduler::Instance();  // takes the results, so it must go later
        thread = std::thread([this] {
            sigset_t blocked;  // the main thread's
            sigemptyset(&blocked);
            for (int signal : {SIGINT, SIGTERM, SIGPIPE}) sigaddset(&blocked, signal);
            pthread_sigmask(SIG_BLOCK, &blocked, nullptr);
            io.run();
        });
    }
    ~Runner() {
        asio::post(io, [this] { io.stop(); });  // after what was asked for: a last message, mostly
        thread.join();
    }

    asio::io_context& io;
    asio::executor_work_guard<asio::io_context::executor_type> work;
    std::thread thread;
};

}  // namespace

asio::io_context& IoThread() {
    static asio::io_context& io = *new asio::io_context(1);
    static Runner runner(io);
    return io;
}
