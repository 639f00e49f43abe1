#include "platform/print/testing/halting_print_service.h"

#include <fcntl.h>
#include <optional>
#include <poll.h>
#include <stdexcept>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include "platform/print/printer_watch.h"
#include "platform/print/testing/private_print_service.h"

namespace platform {
namespace {

// What is asked for, if a question begins in these bytes: behind its version, at the start of a
// piece or of a line.
std::optional<ipp_op_t> FindQuestion(const std::string& bytes) {
    constexpr std::string_view version("\x02\x00", 2);
    size_t at = bytes.starts_with(version) ? 0 : bytes.find("\r\n" + std::string(version));
    if (at == bytes.npos)
        return std::nullopt;
    at += at == 0 ? 2 : 4;
    if (at + 2 > bytes.size())
        return std::nullopt;
    return static_cast<ipp_op_t>(static_cast<uint8_t>(bytes[at]) << 8 |
                                 static_cast<uint8_t>(bytes[at + 1]));
}

std::string ReceiveSome(int socket) {
    char block[65536];
    const ssize_t count = recv(socket, block, sizeof block, 0);
    return {block, count > 0 ? static_cast<size_t>(count) : 0};
}

bool SendAll(int socket, std::string_view bytes) {
    while (!bytes.empty()) {
        const ssize_t count = send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (count <= 0)
            return false;
        bytes.remove_prefix(static_cast<size_t>(count));
    }
    return true;
}

File ConnectTo(const std::string& path) {
    File socket_file(socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0), true);
    sockaddr_un address = {AF_UNIX, {}};
    path.copy(address.sun_path, sizeof address.sun_path - 1);
    const bool there =
        connect(socket_file.handle(), reinterpret_cast<sockaddr*>(&address), sizeof address) == 0;
    return there ? std::move(socket_file) : File();
}

} // namespace

HaltingPrintService::HaltingPrintService(std::chrono::milliseconds pause)
    : pause_(pause), service_(getenv("CUPS_SERVER")),
      door_(SilentPrintService(folder_.system() + "/halting")) {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0)
        throw std::runtime_error("no pipe for a halting print service");
    end_[0] = File(ends[0], true);
    end_[1] = File(ends[1], true);
    PrinterWatch::Forget();
    setenv("CUPS_SERVER", (folder_.system() + "/halting").c_str(), 1);
    accepting_ = std::jthread([this] { Accept(); });
}

HaltingPrintService::~HaltingPrintService() {
    PrinterWatch::Forget();
    setenv("CUPS_SERVER", service_.c_str(), 1);
    end_[1] = {};
    accepting_.join();
    relays_.clear();
}

void HaltingPrintService::Lose(ipp_op_t question, std::function<void()> then) {
    const std::lock_guard lock(mutex_);
    lost_[question] = std::move(then);
}

void HaltingPrintService::BreakOff(ipp_op_t question) {
    const std::lock_guard lock(mutex_);
    broken_off_.insert(question);
}

// Until one of the two has something to say. False at the end of all.
bool HaltingPrintService::Wait(int first, int second) const {
    pollfd waiting[] = {{end_[0].handle(), POLLIN, 0}, {first, POLLIN, 0}, {second, POLLIN, 0}};
    poll(waiting, std::size(waiting), -1);
    return waiting[0].revents == 0;
}

void HaltingPrintService::Accept() {
    while (Wait(door_.handle(), -1))
        relays_.emplace_back(
            [this, client = File(accept4(door_.handle(), nullptr, nullptr, SOCK_CLOEXEC),
                                 true)]() mutable { Relay(std::move(client)); });
}

void HaltingPrintService::Relay(File client) {
    const File service = ConnectTo(service_);
    ipp_op_t question = {};
    const auto says_something = [](int socket) {
        pollfd one = {socket, POLLIN, 0};
        return poll(&one, 1, 0) == 1;
    };
    while (service && Wait(client.handle(), service.handle())) {
        if (says_something(client.handle())) {
            const std::string bytes = ReceiveSome(client.handle());
            question = FindQuestion(bytes).value_or(question);
            if (bytes.empty() || !SendAll(service.handle(), bytes))
                return;
        }
        if (says_something(service.handle())) {
            const std::string bytes = ReceiveSome(service.handle());
            if (bytes.empty() || !HandOn(bytes, client.handle(), question))
                return;
        }
    }
}

// False when the connection is to break off.
bool HaltingPrintService::HandOn(const std::string& answer, int client, ipp_op_t question) {
    if (answer.find("100 Continue") != answer.npos) {
        const std::lock_guard lock(mutex_);
        if (broken_off_.erase(question) > 0)
            return false;
    }
    const size_t half = answer.size() / 2;
    if (!SendAll(client, answer.substr(0, half)))
        return false;
    // Before the answer itself comes leave to go on with the question.
    if (answer.find("200 OK") != answer.npos) {
        std::unique_lock lock(mutex_);
        if (const auto lost = lost_.extract(question)) {
            lock.unlock();
            if (lost.mapped())
                lost.mapped()();
            return false;
        }
    }
    std::this_thread::sleep_for(pause_);
    return SendAll(client, answer.substr(half));
}

} // namespace platform
