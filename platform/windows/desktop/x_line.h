// What this folder needs of the X protocol beside Qt, on lines to the server of its own.
#pragma once

#include <cstdlib>
#include <memory>
#include <string_view>
#include <xcb/xcb.h>

namespace platform {

struct FreerOfX {
    void operator()(void* memory) const { std::free(memory); }
    void operator()(xcb_connection_t* line) const { xcb_disconnect(line); }
};
template <class T>
using OwnedByX = std::unique_ptr<T, FreerOfX>;

inline xcb_atom_t Atom(xcb_connection_t* line, std::string_view name) {
    const auto length = static_cast<uint16_t>(name.size());
    const OwnedByX<xcb_intern_atom_reply_t> reply(
        xcb_intern_atom_reply(line, xcb_intern_atom(line, false, length, name.data()), nullptr));
    return reply ? reply->atom : xcb_atom_t{XCB_ATOM_NONE};
}

inline xcb_window_t RootWindow(xcb_connection_t* line) {
    return xcb_setup_roots_iterator(xcb_get_setup(line)).data->root;
}

// Only to speak for it.
inline xcb_window_t MakeUnseenWindow(xcb_connection_t* line) {
    const xcb_window_t window = xcb_generate_id(line);
    xcb_create_window(line, 0, window, RootWindow(line), 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                      XCB_COPY_FROM_PARENT, 0, nullptr);
    return window;
}

} // namespace platform
