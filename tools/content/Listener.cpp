#include "content/Listener.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <list>
#include <stdexcept>
#include <thread>

namespace content {

// ---- a connection -------------------------------------------------------------------------------

bool Connection::Send(std::string_view bytes) {
    while (!bytes.empty()) {
        // Without MSG_NOSIGNAL, writing to a client that has gone would raise SIGPIPE, which ends
        // the process by default. The call may take only part of the bytes; the loop sends the
        // rest.
        const ssize_t sent = send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (sent < 0 && errno == EINTR) continue;
        if (sent <= 0) return false;
        bytes.remove_prefix(size_t(sent));
    }
    return true;
}

size_t Connection::Receive(char* to, size_t size) {
    ssize_t got;
    do got = recv(socket, to, size, 0);
    while (got < 0 && errno == EINTR);
    return got > 0 ? size_t(got) : 0;
}

bool Connection::IsOpen() const {
    char byte;
    // Peeks, so that a waiting byte stays for Receive. An orderly end gives 0; an open but idle
    // connection gives EAGAIN.
    const ssize_t got = recv(socket, &byte, 1, MSG_PEEK | MSG_DONTWAIT);
    return got > 0 || (got < 0 && (errno == EAGAIN || errno == EWOULDBLOCK));
}

// Leaves the descriptor open for ~Client to close after the join, so its number can't go to a new
// connection while a thread still uses it.
void Connection::Cut() { shutdown(socket, SHUT_RDWR); }

// ---- all of them --------------------------------------------------------------------------------

struct Listener::Impl {
    struct Client {
        explicit Client(int socket) : connection(socket) {}
        ~Client() {
            thread.join();
            close(connection.socket);
        }
        Connection connection;
        std::thread thread;
        std::atomic<bool> isOver = false;
    };

    explicit Impl(Serve s) : serve(std::move(s)), socket(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
        // The port stays 0, so the system picks a free one, which Port() asks for later.
        sockaddr_in here{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        if (bind(socket, reinterpret_cast<sockaddr*>(&here), sizeof here) || listen(socket, SOMAXCONN))
            throw std::runtime_error("cannot listen on loopback");
        thread = std::thread([this] { Accept(); });
    }
    ~Impl() {
        shutdown(socket, SHUT_RDWR);  // ends the blocking call
        thread.join();
        // Cuts them all before clear() joins them one by one.
        for (Client& client : clients) client.connection.Cut();
        clients.clear();
        close(socket);
    }

    void Accept() {
        for (int accepted; (accepted = accept4(socket, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;) {
            clients.remove_if([](const Client& client) { return client.isOver.load(); });
            // A list keeps its elements in place, so the reference that the thread holds stays
            // valid while others come and go.
            Client& client = clients.emplace_back(accepted);
            client.thread = std::thread([this, &client] {
                serve(client.connection);
                client.connection.Cut();
                client.isOver = true;
            });
        }
    }

    const Serve serve;
    const int socket;
    std::thread thread;
    std::list<Client> clients;  // the accepting thread's while it runs
};

Listener::Listener(Serve serve) : impl(std::make_unique<Impl>(std::move(serve))) {}
Listener::~Listener() = default;

int Listener::Port() const {
    sockaddr_in here{};
    socklen_t size = sizeof here;
    getsockname(impl->socket, reinterpret_cast<sockaddr*>(&here), &size);
    return ntohs(here.sin_port);
}

}  // namespace content
