// Objects that report events: whoever wants to hear of them hands in a sink, an object of its own
// with the event interface, and takes it back with the cookie that it got.
#pragma once

#include <algorithm>

#include "platform/objects/interface.h"

namespace platform {

struct EventSource : virtual Object {
    static constexpr Guid id{"{2D5B7E08-3F0C-4B5E-9C61-7A4D1E92B6F3}"};

    virtual int32_t Advise(const ObjectRef& sink) { return Call<&EventSource::Advise>(sink); }
    virtual void Unadvise(int32_t cookie) { return Call<&EventSource::Unadvise>(cookie); }
    using Members = Methods<&EventSource::Advise, &EventSource::Unadvise>;
};

// The sinks of one object.
class EventSinks {
public:
    int32_t Add(ObjectRef sink) {
        sinks_.push_back({++last_cookie_, std::move(sink)});
        return last_cookie_;
    }
    bool Remove(int32_t cookie) {
        return std::erase_if(sinks_, [&](const Sink& sink) { return sink.cookie == cookie; }) > 0;
    }

    // Calls a method of the event interface on every sink. One that fails does not stop the others,
    // and one whose process has ended is forgotten.
    template <auto event, typename... Arguments>
    void Fire(const Arguments&... arguments) {
        using Interface = typename by_number::FunctionParts<decltype(event)>::Interface;
        const std::vector<Sink> sinks = sinks_; // A sink may take itself out.
        for (const Sink& sink : sinks) {
            try {
                (Dispatch<Interface>(sink.object).get()->*event)(arguments...);
            } catch (const ObjectError& error) {
                if (error.status() == RPC_E_DISCONNECTED || error.status() == RPC_E_SERVER_DIED)
                    Remove(sink.cookie);
            }
        }
    }

private:
    struct Sink {
        int32_t cookie = 0;
        ObjectRef object;
    };
    std::vector<Sink> sinks_;
    int32_t last_cookie_ = 0;
};

} // namespace platform
