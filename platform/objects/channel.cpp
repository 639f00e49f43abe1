#include "platform/objects/channel.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <new>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <thread>
#include <unistd.h>
#include <vector>

#include "platform/objects/wire.h"

namespace platform {
namespace {

constexpr size_t most_unsent = 2 * longest_message;

class Watcher {
public:
    // It is never destroyed: its thread may run until the process has ended.
    static Watcher& Get() {
        static Watcher& watcher = *new Watcher;
        return watcher;
    }

    void Add(std::shared_ptr<WatchedSocket> socket) {
        {
            const std::lock_guard lock(mutex_);
            sockets_.push_back(std::move(socket));
        }
        Wake();
    }

    void Wake() {
        const uint64_t one = 1;
        [[maybe_unused]] const ssize_t written = write(wake_, &one, sizeof one);
    }

private:
    Watcher() {
        std::thread([this] { Run(); }).detach();
    }

    [[noreturn]] void Run() {
        std::vector<std::shared_ptr<WatchedSocket>> sockets;
        std::vector<pollfd> polls;
        for (;;) {
            sockets.clear(); // Whoever goes with its socket may come back here.
            {
                const std::lock_guard lock(mutex_);
                sockets = sockets_;
            }
            polls.assign(1, {wake_, POLLIN, 0});
            for (const auto& socket : sockets)
                polls.push_back(
                    {socket->handle(),
                     static_cast<short>(socket->WantsToWrite() ? POLLIN | POLLOUT : POLLIN), 0});
            if (poll(polls.data(), polls.size(), -1) <= 0)
                continue;
            if (polls[0].revents) {
                uint64_t count;
                [[maybe_unused]] const ssize_t taken = read(wake_, &count, sizeof count);
            }
            for (size_t i = 0; i < sockets.size(); i++)
                Serve(sockets[i], polls[i + 1].revents);
        }
    }

    void Serve(const std::shared_ptr<WatchedSocket>& socket, short events) {
        if (!(events & POLLOUT) || socket->CanWrite()) {
            if (!(events & (POLLIN | POLLHUP | POLLERR)) || CanRead(*socket))
                return;
        }
        {
            const std::lock_guard lock(mutex_);
            std::erase(sockets_, socket);
        }
        socket->Ended();
    }

    // A peer whose messages do not fit into memory loses its line, not the process.
    static bool CanRead(WatchedSocket& socket) {
        try {
            return socket.CanRead();
        } catch (const std::bad_alloc&) {
            return false;
        }
    }

    const int wake_ = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    std::mutex mutex_;
    std::vector<std::shared_ptr<WatchedSocket>> sockets_;
};

// The address of a socket's file; its length is 0 when the path is too long for one.
std::pair<sockaddr_un, socklen_t> AddressOf(const std::string& path) {
    sockaddr_un address = {};
    address.sun_family = AF_UNIX;
    if (path.size() >= sizeof address.sun_path)
        return {address, 0};
    std::memcpy(address.sun_path, path.data(), path.size());
    return {address, sizeof address};
}

} // namespace

WatchedSocket::~WatchedSocket() {
    close(handle_);
}

void Watch(std::shared_ptr<WatchedSocket> socket) {
    Watcher::Get().Add(std::move(socket));
}

// ---- Messages

bool Channel::Flush() {
    while (sent_ < output_.size()) {
        const ssize_t sent = send(handle(), output_.data() + sent_, output_.size() - sent_,
                                  MSG_DONTWAIT | MSG_NOSIGNAL);
        if (sent < 0 && errno == EINTR)
            continue;
        if (sent < 0)
            return errno == EAGAIN;
        sent_ += static_cast<size_t>(sent);
    }
    output_.clear();
    sent_ = 0;
    return true;
}

bool Channel::Send(std::string_view message) {
    const std::lock_guard lock(mutex_);
    if (ended_)
        return false;
    const bool idle = output_.empty();
    output_ += message;
    if (!idle && output_.size() - sent_ <= most_unsent)
        return true;
    if (!idle || !Flush()) {
        // The watching thread notices and cleans up.
        ended_ = true;
        shutdown(handle(), SHUT_RDWR);
        return false;
    }
    if (!output_.empty())
        Watcher::Get().Wake();
    return true;
}

void Channel::Ended() {
    const std::lock_guard lock(mutex_);
    ended_ = true;
}

bool Channel::WantsToWrite() {
    const std::lock_guard lock(mutex_);
    return !output_.empty() && !ended_;
}

bool Channel::CanWrite() {
    const std::lock_guard lock(mutex_);
    return Flush();
}

bool Channel::CanRead() {
    char buffer[65536];
    const ssize_t taken = recv(handle(), buffer, sizeof buffer, MSG_DONTWAIT);
    if (taken <= 0)
        return taken < 0 && (errno == EAGAIN || errno == EINTR);
    input_.append(buffer, static_cast<size_t>(taken));
    size_t at = 0;
    while (input_.size() - at >= 4) {
        size_t length = 0;
        for (size_t i = 0; i < 4; i++)
            length |= static_cast<size_t>(static_cast<uint8_t>(input_[at + i])) << (8 * i);
        if (length > longest_message)
            return false;
        if (input_.size() - at - 4 < length)
            break;
        if (!Received(std::string_view(input_).substr(at + 4, length)))
            return false;
        at += 4 + length;
    }
    input_.erase(0, at);
    return true;
}

// ---- Sockets

bool IsOwnUser(int socket) {
    ucred peer = {};
    socklen_t size = sizeof peer;
    return getsockopt(socket, SOL_SOCKET, SO_PEERCRED, &peer, &size) == 0 && peer.uid == geteuid();
}

int ConnectSocket(const std::string& path) {
    const auto [address, length] = AddressOf(path);
    const int handle = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (length > 0 && handle >= 0 &&
        connect(handle, reinterpret_cast<const sockaddr*>(&address), length) == 0 &&
        IsOwnUser(handle))
        return handle;
    if (handle >= 0)
        close(handle);
    return -1;
}

int ListenSocket(const std::string& path) {
    const auto [address, length] = AddressOf(path);
    const int handle = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    // Nobody can connect before `listen`, so the file's mode is right in time.
    if (length > 0 && handle >= 0 &&
        bind(handle, reinterpret_cast<const sockaddr*>(&address), length) == 0 &&
        chmod(path.c_str(), 0600) == 0 && listen(handle, 128) == 0)
        return handle;
    if (handle >= 0)
        close(handle);
    return -1;
}

} // namespace platform
