// A connection to the print service on which nothing waits for ever.
#pragma once

#include <chrono>
#include <memory>
#include <stop_token>
#include <string>

#include <cups/cups.h>

namespace platform {

template <auto release>
struct ReleasedBy {
    void operator()(auto* thing) const { release(thing); }
};
using IppMessage = std::unique_ptr<ipp_t, ReleasedBy<ippDelete>>;

class ServiceConnection {
public:
    // Each wait for the service ends after `patience`, or as soon as a stop is asked for.
    explicit ServiceConnection(std::chrono::seconds patience, std::stop_token stop = {});
    ServiceConnection(const ServiceConnection&) = delete;

    explicit operator bool() const { return http_ != nullptr; }
    bool timed_out() const { return timed_out_; }

    // For one call of the service's library: its time starts now.
    http_t* ForCall();
    // Null without an answer. `cupsLastError` tells what the answer says.
    IppMessage Ask(IppMessage request);
    // The library looks for a printer that it was not told of over a connection of its own, which
    // waits for minutes. So it is asked about one only when the service is known to answer.
    bool HasAnswer() { return Ask(IppMessage(ippNewRequest(IPP_OP_CUPS_GET_DEFAULT))) != nullptr; }

private:
    bool KeepWaiting();

    std::chrono::seconds patience_;
    std::stop_token stop_;
    std::chrono::steady_clock::time_point deadline_;
    bool timed_out_ = false;
    std::unique_ptr<http_t, ReleasedBy<httpClose>> http_;
};

// One value of an attribute; empty when it is missing or no text.
std::string IppText(ipp_attribute_t* attribute, int index = 0);

} // namespace platform
