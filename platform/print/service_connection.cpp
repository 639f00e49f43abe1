#include "platform/print/service_connection.h"

#include <cerrno>
#include <cstdlib>
#include <sys/socket.h>

namespace platform {
namespace {

// The library remembers the server for each thread.
void UseChosenServer() {
    cupsSetServer(getenv("CUPS_SERVER"));
}

} // namespace

ServiceConnection::ServiceConnection(std::chrono::seconds patience, std::stop_token stop)
    : patience_(patience), stop_(std::move(stop)) {
    UseChosenServer();
    // The library would ask for passwords on a terminal.
    cupsSetPasswordCB2([](const char*, http_t*, const char*, const char*,
                          void*) -> const char* { return nullptr; },
                       nullptr);

    constexpr int connect_milliseconds = 3000;
    http_.reset(httpConnect2(cupsServer(), ippPort(), nullptr, AF_UNSPEC, cupsEncryption(), 1,
                             connect_milliseconds, nullptr));
    if (!http_)
        return;
    httpSetTimeout(http_.get(), static_cast<double>(patience.count()), nullptr, nullptr);
    if (stop_.stop_possible())
        on_stop_.emplace(stop_, [this] { EndAllWaits(); });
}

// On another thread than the library's call. That may go on with a further request over a new
// connection, so the waits to come are ended first, and then the one that goes on.
void ServiceConnection::EndAllWaits() {
    constexpr double at_once = 0.001;
    httpSetTimeout(http_.get(), at_once, nullptr, nullptr);
    shutdown(httpGetFd(http_.get()), SHUT_RDWR);
}

bool ServiceConnection::timed_out() const {
    return stop_.stop_requested() || (http_ && httpGetStatus(http_.get()) == HTTP_STATUS_ERROR);
}

bool ServiceConnection::IsClosed() const {
    char next = 0;
    const ssize_t waiting = recv(httpGetFd(http_.get()), &next, 1, MSG_PEEK | MSG_DONTWAIT);
    return timed_out() || waiting == 0 || (waiting < 0 && errno != EAGAIN);
}

std::string ServiceConnection::Reason() const {
    if (!http_ || timed_out())
        return "The print service does not answer.";
    // The library may only know what the answer before said.
    return cupsLastError() <= IPP_STATUS_OK_EVENTS_COMPLETE ? "the connection broke off"
                                                            : cupsLastErrorString();
}

IppMessage ServiceConnection::Ask(IppMessage request) {
    if (!http_)
        return nullptr;
    ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_NAME, "requesting-user-name", nullptr,
                 cupsUser());
    return AskTwice([&] {
        IppMessage copy(ippNew()); // The library releases what it sends.
        ippSetOperation(copy.get(), ippGetOperation(request.get()));
        ippSetRequestId(copy.get(), ippGetRequestId(request.get()));
        ippCopyAttributes(copy.get(), request.get(), 0, nullptr, nullptr);
        return IppMessage(cupsDoRequest(http_.get(), copy.release(), "/"));
    });
}

DestinationRecord ServiceConnection::FindDestination(const char* name) {
    if (!http_)
        return nullptr;
    // A printer that the service does not tell of is looked for in the network, but the library
    // first asks the service once more, over a connection of its own that waits for ever.
    cupsSetServer("/nowhere");
    DestinationRecord found =
        AskTwice([&] { return DestinationRecord(cupsGetNamedDest(http_.get(), name, nullptr)); });
    UseChosenServer();
    return found;
}

std::string IppText(ipp_attribute_t* attribute, int index) {
    const char* text = ippGetString(attribute, index, nullptr);
    return text ? text : "";
}

int IppNumber(ipp_t* answer, const char* name) {
    return ippGetInteger(ippFindAttribute(answer, name, IPP_TAG_ZERO), 0);
}

} // namespace platform
