// A session manager as the desktops on X11 have one, for programs that this process starts while
// the object lives.
#pragma once

#include <atomic>
#include <memory>
#include <thread>

class SessionManager {
public:
    SessionManager(); // Throws when it cannot begin.
    SessionManager(const SessionManager&) = delete;
    ~SessionManager();

    int clients() const { return clients_; }
    // False when a program keeps the session from ending.
    bool LogOut();

private:
    struct Connections;
    enum class Answer { none, agreed, refused };

    void Serve(Connections& all);

    std::atomic<int> clients_ = 0;
    std::atomic<bool> ends_session_ = false;
    std::atomic<Answer> answer_ = Answer::none;
    std::atomic<bool> stop_ = false;
    const std::unique_ptr<Connections> connections_;
    std::thread thread_;
};
