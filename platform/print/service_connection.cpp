#include "platform/print/service_connection.h"

#include <cstdlib>

namespace platform {

ServiceConnection::ServiceConnection(std::chrono::seconds patience, std::stop_token stop)
    : patience_(patience), stop_(std::move(stop)) {
    // The library remembers the server for each thread, and would ask for passwords on a terminal.
    if (const char* server = getenv("CUPS_SERVER"))
        cupsSetServer(server);
    cupsSetPasswordCB2([](const char*, http_t*, const char*, const char*,
                          void*) -> const char* { return nullptr; },
                       nullptr);

    constexpr int connect_milliseconds = 3000;
    constexpr double seconds_between_looks = 0.05;
    http_.reset(httpConnect2(cupsServer(), ippPort(), nullptr, AF_UNSPEC, cupsEncryption(), 1,
                             connect_milliseconds, nullptr));
    if (!http_)
        return;
    const auto keep_waiting = [](http_t*, void* self) -> int {
        return static_cast<ServiceConnection*>(self)->KeepWaiting();
    };
    httpSetTimeout(http_.get(), seconds_between_looks, keep_waiting, this);
}

bool ServiceConnection::KeepWaiting() {
    timed_out_ = stop_.stop_requested() || std::chrono::steady_clock::now() > deadline_;
    return !timed_out_;
}

http_t* ServiceConnection::ForCall() {
    deadline_ = std::chrono::steady_clock::now() + patience_;
    return http_.get();
}

IppMessage ServiceConnection::Ask(IppMessage request) {
    if (!http_)
        return nullptr;
    ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_NAME, "requesting-user-name", nullptr,
                 cupsUser());
    return IppMessage(cupsDoRequest(ForCall(), request.release(), "/"));
}

std::string IppText(ipp_attribute_t* attribute, int index) {
    const char* text = ippGetString(attribute, index, nullptr);
    return text ? text : "";
}

} // namespace platform
