// A connection to the print service on which nothing waits for ever.
#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <stop_token>
#include <string>

#include <cups/cups.h>

namespace platform {

template <auto release>
struct ReleasedBy {
    void operator()(auto* thing) const { release(thing); }
};
using IppMessage = std::unique_ptr<ipp_t, ReleasedBy<ippDelete>>;
struct DestinationDeleter {
    void operator()(cups_dest_t* destination) const { cupsFreeDests(1, destination); }
};
using DestinationRecord = std::unique_ptr<cups_dest_t, DestinationDeleter>;

class ServiceConnection {
public:
    // An answer may come in any number of pieces. Waiting for the next one ends after `patience`,
    // and all waiting ends as soon as a stop is asked for.
    explicit ServiceConnection(std::chrono::seconds patience, std::stop_token stop = {});
    ServiceConnection(const ServiceConnection&) = delete;

    explicit operator bool() const { return http_ != nullptr; }
    http_t* http() const { return http_.get(); }

    // The latest answer did not come, or broke off, or a stop was asked for. What it would have
    // said is unknown then, whatever the service's library makes of it.
    bool timed_out() const;
    // The service has ended the connection, perhaps with its own end.
    bool IsClosed() const;
    // Why the latest request failed, for a person.
    std::string Reason() const;

    // For calls of the service's library that do no harm when they are made again, as they are when
    // the connection breaks off before the answer is there.
    template <class Question>
    auto AskTwice(Question ask) {
        const auto deadline = std::chrono::steady_clock::now() + patience_;
        auto answer = ask();
        const bool may_ask_again =
            !stop_.stop_requested() && std::chrono::steady_clock::now() < deadline;
        return timed_out() && may_ask_again ? ask() : std::move(answer);
    }
    // The same for a request. Null without an answer. `cupsLastError` tells what the answer says.
    IppMessage Ask(IppMessage request);
    // With what the person chose for the printer. Without a name it is the person's default
    // printer, else the administrator's.
    DestinationRecord FindDestination(const char* name);

private:
    void EndAllWaits();

    const std::chrono::seconds patience_;
    std::unique_ptr<http_t, ReleasedBy<httpClose>> http_;
    std::stop_token stop_;
    std::optional<std::stop_callback<std::function<void()>>> on_stop_;
};

// One value of an attribute; empty when it is missing or no text.
std::string IppText(ipp_attribute_t* attribute, int index = 0);
// 0 when the answer does not tell.
int IppNumber(ipp_t* answer, const char* name);

} // namespace platform
