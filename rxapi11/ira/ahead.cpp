#include "rxapi11/ira/ahead.h"

#include "rxapi11/general/client.h"
#include "rxapi11/ira/buffer.h"

#include <algorithm>
#include <cmath>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <system_error>
#include <thread>

namespace {

class Order;

// The threads that decode for one other thread. They end with its core.
struct Crew {
    ~Crew() {
        {
            std::lock_guard lock(guard);
            ends = true;
        }
        work.notify_all();
    }
    bool hire();
    void serve();

    std::mutex guard;
    std::condition_variable work; // for the crew
    std::condition_variable news; // for the thread of the page
    std::deque<Order*> waiting;
    bool ends = false;
    int64_t bytes = 0;                 // that all orders take; only the thread of the page asks
    std::vector<std::jthread> members; // end before all that they use
};

// A picture that the crew decodes, and for the thread of the page its decoder.
class Order final : public img_ahead_decoder {
public:
    Order(Core& core, Ref<const img_picture> picture, const img_need& need, pixel_box rows,
          int64_t bytes);
    ~Order() override;

    bool is_ready() override {
        return await([this] { return columns > 0; });
    }
    bool read(int32_t row, uint32_t* pixels) override;

    // By the crew.
    void carry_out(Core& own_core);

    enum class Progress { waiting, under_way, over };
    Progress progress = Progress::waiting; // under the crew's guard, as all that is decoded

private:
    template <typename Condition>
    bool await(Condition holds);
    bool read_here(int32_t row, uint32_t* pixels);
    uint32_t* place_of(int32_t row) { return room.row(0) + int64_t(row - first_row) * columns; }

    Core& core;
    Crew& crew;
    const Ref<const img_picture> picture;
    const img_need need;
    const int64_t bytes;
    img_buffer room;
    const int32_t first_row; // that will be read
    const int32_t end_row;
    int32_t decoded_end; // of the rows that are there

    std::atomic<bool> is_wanted = true;

    std::unique_ptr<img_decoder> here; // once the crew has failed
    int32_t next_row_here = 0;
};

// What a member of the crew is asked while it decodes.
struct Wanted {
    const std::atomic<bool>* flag = nullptr;

    static bool goes_on(Core& core) { return *core.state<Wanted>().flag; }
};

bool Crew::hire() {
    // The thread of the page has work of its own.
    static const size_t most = std::clamp(std::thread::hardware_concurrency(), 1u, 8u) - 1;
    try {
        if (members.size() < most)
            members.emplace_back([this] { serve(); });
    } catch (const std::system_error&) {
        // Those that are there have to do, if any.
    }
    return !members.empty();
}

void Crew::serve() {
    Core& core = current_core();
    std::unique_lock lock(guard);
    for (;;) {
        work.wait(lock, [this] { return ends || !waiting.empty(); });
        if (ends)
            return;
        Order& order = *waiting.front();
        waiting.pop_front();
        order.progress = Order::Progress::under_way;
        lock.unlock();
        try {
            order.carry_out(core);
        } catch (const std::exception&) {
            // The thread of the page tries it again, and tells.
        }
        lock.lock();
        order.progress = Order::Progress::over;
        news.notify_all();
    }
}

Order::Order(Core& core, Ref<const img_picture> from, const img_need& need, pixel_box rows,
             int64_t bytes)
    : core(core), crew(core.state<Crew>()), picture(std::move(from)), need(need), bytes(bytes),
      room(rows.width, rows.height), first_row(rows.y), end_row(rows.y + rows.height),
      decoded_end(rows.y) {
    std::lock_guard lock(crew.guard);
    crew.waiting.push_back(this);
    crew.bytes += bytes; // Nobody would take them back if that had failed.
    crew.work.notify_one();
}

Order::~Order() {
    std::unique_lock lock(crew.guard);
    is_wanted = false;
    if (std::erase(crew.waiting, this) == 0)
        crew.news.wait(lock, [this] { return progress == Progress::over; });
    crew.bytes -= bytes;
}

void Order::carry_out(Core& own_core) {
    constexpr int32_t rows_at_once = 64;
    own_core.forget_aborts();
    own_core.state<Wanted>().flag = &is_wanted;
    own_core.client_goes_on = Wanted::goes_on;
    const ErrorsAside errors(own_core);
    const auto decoder = picture->decode(own_core, need);
    if (!decoder || decoder->columns > room.width() || decoder->height < end_row)
        return;
    {
        std::lock_guard lock(crew.guard);
        width = decoder->width;
        height = decoder->height;
        first_column = decoder->first_column;
        columns = decoder->columns;
        reduction = decoder->reduction;
    }
    crew.news.notify_all();
    for (int32_t row = first_row; row < end_row && is_wanted;) {
        const int32_t end = std::min(row + rows_at_once, end_row);
        for (; row < end; row++)
            if (!decoder->read(row, place_of(row)))
                return;
        std::lock_guard lock(crew.guard);
        decoded_end = end;
        crew.news.notify_all();
    }
}

// False when it will not come, or the client does not want to wait.
template <typename Condition>
bool Order::await(Condition holds) {
    std::unique_lock lock(crew.guard);
    while (!holds()) {
        if (progress == Progress::over)
            return false;
        crew.news.wait_for(lock, std::chrono::milliseconds(10));
        lock.unlock(); // The client may take its time.
        if (core.aborted())
            return false;
        lock.lock();
    }
    return true;
}

bool Order::read(int32_t row, uint32_t* pixels) {
    if (here || row < first_row || row >= end_row || !await([&] { return row < decoded_end; }))
        return read_here(row, pixels);
    std::copy_n(place_of(row), columns, pixels);
    return true;
}

bool Order::read_here(int32_t row, uint32_t* pixels) {
    if (core.aborted())
        return error_aborted(core);
    if (!here) {
        here = picture->decode(core, need);
        next_row_here = std::min(row, first_row);
    }
    if (!here)
        return false;
    if (here->height != height || here->first_column != first_column || here->columns != columns)
        return img_damaged(core, picture->file.name, "it has changed");
    for (; next_row_here <= row; next_row_here++)
        if (!here->read(next_row_here, pixels))
            return false;
    return true;
}

} // namespace

std::unique_ptr<img_ahead_decoder> img_decode_ahead(Core& core, Ref<const img_picture> picture,
                                                    const img_need& need) {
    // Both are asked on the thread of the page only.
    if (picture->file.is_of_job() || core.state<ClientSettings>().file_access)
        return nullptr;
    const img_forecast forecast = picture->forecast(need);
    if (forecast.reduction == 0)
        return nullptr;
    const auto decoded = [&](int32_t side) {
        return int32_t(std::ceil(side / forecast.reduction));
    };
    const int32_t first = int32_t(need.area.y / forecast.reduction);
    const int32_t end =
        std::min(decoded(need.area.y + need.area.height) + 1, decoded(picture->info.height));
    const pixel_box rows = {0, first, decoded(picture->info.width), end - first};
    // Smaller ones are decoded sooner than another thread wakes up.
    constexpr int64_t least_pixels = 1 << 16;
    const int64_t pixels = int64_t(rows.width) * rows.height;
    const int64_t bytes = pixels * 4 + forecast.working_bytes;
    Crew& crew = core.state<Crew>();
    if (pixels < least_pixels || bytes > img_ahead_budget - crew.bytes || !crew.hire())
        return nullptr;
    try {
        return std::make_unique<Order>(core, std::move(picture), need, rows, bytes);
    } catch (const std::bad_alloc&) {
        return nullptr; // A few rows at a time may still fit.
    }
}
