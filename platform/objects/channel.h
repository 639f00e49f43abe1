// Sockets between the processes of one user, and the one thread that watches them all. That thread
// never runs anything that can wait, and sending never waits either: a peer that stops reading
// harms nobody but itself.
#pragma once

#include <memory>
#include <mutex>
#include <string>
#include <string_view>

namespace platform {

class WatchedSocket {
public:
    explicit WatchedSocket(int handle) : handle_(handle) {}
    virtual ~WatchedSocket();
    WatchedSocket(const WatchedSocket&) = delete;
    WatchedSocket& operator=(const WatchedSocket&) = delete;

    int handle() const { return handle_; }

    // All called by the watching thread; false ends the watch.
    virtual bool CanRead() = 0;
    virtual bool CanWrite() { return true; }
    virtual bool WantsToWrite() { return false; }
    virtual void Ended() {}

private:
    int handle_;
};

void Watch(std::shared_ptr<WatchedSocket> socket);

// A socket that carries whole messages, each with its length in front.
class Channel : public WatchedSocket {
public:
    using WatchedSocket::WatchedSocket;

    // False when the connection has ended. What the peer does not take at once is kept for later.
    bool Send(std::string_view message);

protected:
    // A message without its length. False when it makes no sense; that ends the connection.
    virtual bool Received(std::string_view message) = 0;
    void Ended() override;

private:
    bool CanRead() override;
    bool CanWrite() override;
    bool WantsToWrite() override;
    bool Flush();

    std::string input_;
    std::mutex mutex_; // For the rest.
    std::string output_;
    size_t sent_ = 0; // Of the output.
    bool ended_ = false;
};

// Only a process of the same user may be at the other end.
bool IsOwnUser(int socket);
// -1 when nobody listens there.
int ConnectSocket(const std::string& path);
// Makes a socket with mode 0600; -1 on failure.
int ListenSocket(const std::string& path);

} // namespace platform
