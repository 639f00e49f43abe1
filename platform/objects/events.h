// Objects that report events: whoever wants to hear of them hands in a sink, an object of its own
// with the event interface, and takes it back with the cookie that it got.
#pragma once

#include "platform/objects/interface.h"

namespace platform {

struct EventSource : virtual Object {
    static constexpr Guid id{"{2D5B7E08-3F0C-4B5E-9C61-7A4D1E92B6F3}"};

    virtual int32_t Advise(const ObjectRef& sink) { return Call<&EventSource::Advise>(sink); }
    virtual void Unadvise(int32_t cookie) { return Call<&EventSource::Unadvise>(cookie); }
    using Members = Methods<&EventSource::Advise, &EventSource::Unadvise>;
};

} // namespace platform
