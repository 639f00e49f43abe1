#include "rxapi11/compositor/capture.h"

#include "rxapi11/compositor/page.h"

#include <algorithm>
#include <cstring>

using State = swdil_plane_state;

static constexpr uint8_t premultiplied_readers = 1;
static constexpr uint8_t straight_readers = 2;

void swdil_prepare_list(std::span<sur_object* const> objects) {
    std::vector<uint8_t> users;
    for (const sur_object* object : objects) {
        if (object->operation < sur_gradient || object->operation > sur_unsharp_mask)
            continue;
        if (size_t(object->number) >= users.size())
            users.resize(size_t(object->number) + 1);
        users[size_t(object->number)] |=
            object->filter->premultiplied ? premultiplied_readers : straight_readers;
    }
    for (sur_object* object : objects)
        if (object->operation == sur_capture_begin || object->operation == sur_capture_end)
            object->capture_users =
                size_t(object->number) < users.size() ? users[size_t(object->number)] : 0;
}

void swdil_capture_ring::Row::measure() {
    for (size_t plane = 0; plane < 4; ++plane) {
        const uint8_t* first = planes.rows[plane];
        const uint8_t* last = first + planes.width;
        const auto eight_are_empty = [](const uint8_t* bytes) {
            uint64_t all;
            std::memcpy(&all, bytes, sizeof all);
            return all == 0;
        };
        while (last - first >= 8 && eight_are_empty(first))
            first += 8;
        while (last - first >= 8 && eight_are_empty(last - 8))
            last -= 8;
        filled[plane] = {planes.x + int32_t(first - planes.rows[plane]),
                         planes.x + int32_t(last - planes.rows[plane])};
    }
}

static void make_rows(swdil_capture_ring& ring, int32_t count, int32_t x, int32_t width) {
    ring.rows.resize(size_t(count));
    for (swdil_capture_ring::Row& row : ring.rows) {
        row.planes = row.block.fresh(x, width);
        row.planes.write_all();
    }
}

swdil_capture::swdil_capture(const sur_object& begin)
    : x(begin.first_column), width(begin.width()) {
    const int32_t count = std::max(begin.capture_rows, 1);
    make_rows(premultiplied, count, x, width);
    if (!begin.opacity_only && begin.capture_users == (premultiplied_readers | straight_readers))
        make_rows(straight, count, x, width);
}

std::shared_ptr<swdil_capture> swdil_find_capture(const lr_object& object) {
    const auto& captures = swdil_canvas_of(object).captures;
    const size_t number = size_t(object.object->number);
    std::shared_ptr<swdil_capture> capture =
        number < captures.size() ? captures[number].lock() : nullptr;
    assert(capture);
    return capture;
}

static swdil_capture& capture_of(const lr_object& object) {
    return *static_cast<swdil_capture_user&>(*object.data).capture;
}

static bool swdil_capture_begin_span(lr_object& object) {
    swdil_capture& capture = capture_of(object);
    capture.index = int32_t(size_t(capture.index + 1) % capture.premultiplied.rows.size());
    swdil_plane_block& block = capture.premultiplied.rows[size_t(capture.index)].block;
    swdil_canvas_of(object).push(block.fresh(capture.x, capture.width));
    return true;
}

// Ends the row as it is; enough for captures of which only the opacity is read.
static bool swdil_capture_end_shape_span(lr_object& object) {
    swdil_capture& capture = capture_of(object);
    swdil_canvas& canvas = swdil_canvas_of(object);
    swdil_capture_ring::Row& row = capture.premultiplied.rows[size_t(capture.index)];
    row.opaque = canvas.planes.state == State::opaque;
    canvas.planes.write_all();
    canvas.pop();
    row.measure();
    return true;
}

static bool swdil_capture_end_span(lr_object& object) {
    swdil_capture& capture = capture_of(object);
    swdil_planes& painted = swdil_canvas_of(object).planes;
    painted.write_all();
    swdil_planes straight = painted;
    if (!capture.straight.rows.empty()) {
        swdil_capture_ring::Row& row = capture.straight.rows[size_t(capture.index)];
        row.opaque = painted.state == State::opaque;
        for (size_t k = 0; k < 4; ++k)
            std::copy_n(painted.rows[k], painted.width, row.planes.rows[k]);
        straight.rows = row.planes.rows;
    }
    const uint8_t users = object.object->capture_users;
    if (painted.state == State::premultiplied && (users & straight_readers))
        straight.make_straight();
    else if (painted.state == State::straight && (users & premultiplied_readers))
        painted.make_premultiplied();
    if (!capture.straight.rows.empty())
        capture.straight.rows[size_t(capture.index)].measure();
    return swdil_capture_end_shape_span(object);
}

void swdil_capture_prepare(lr_object& object) {
    auto user = std::make_unique<swdil_capture_user>();
    user->capture = std::make_shared<swdil_capture>(*object.object);
    auto& captures = swdil_canvas_of(object).captures;
    const size_t number = size_t(object.object->number);
    if (number >= captures.size())
        captures.resize(number + 1);
    captures[number] = user->capture;
    object.data = std::move(user);
    object.draw = swdil_capture_begin_span;
}

void swdil_capture_end_prepare(lr_object& object) {
    auto user = std::make_unique<swdil_capture_user>();
    user->capture = swdil_find_capture(object);
    object.data = std::move(user);
    object.draw =
        object.object->opacity_only ? swdil_capture_end_shape_span : swdil_capture_end_span;
}
