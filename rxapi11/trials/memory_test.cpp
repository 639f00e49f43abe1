// Memory that runs out: a page is rendered again and again, and each time another request for
// memory is refused, until a page gets through without. Each refusal has to end in the library's
// out-of-memory error or in the right picture, with nothing left behind and the next page fine.
#include "rxapi11/sqm/pool.h"
#include "rxapi11/trials/page.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <new>

namespace {

struct Requests {
    int64_t until_refusal = -1; // below 0 none is refused
    bool for_good = false;      // what comes after a refusal is refused too
    int64_t live_blocks = 0;

    bool refuse() {
        if (until_refusal > 0 || (until_refusal == 0 && !for_good))
            return until_refusal-- == 0;
        return until_refusal == 0;
    }
};
constinit thread_local Requests requests;

void* count(void* block) {
    requests.live_blocks += block != nullptr;
    return block;
}

void* take(size_t size, size_t alignment = 0) {
    if (requests.refuse())
        return nullptr;
    size = std::max<size_t>(size, 1);
    return count(alignment
                     ? std::aligned_alloc(alignment, (size + alignment - 1) / alignment * alignment)
                     : std::malloc(size));
}

void* take_or_throw(size_t size, size_t alignment = 0) {
    if (void* block = take(size, alignment))
        return block;
    throw std::bad_alloc();
}

void give(void* block) {
    requests.live_blocks -= block != nullptr;
    std::free(block);
}

} // namespace

void* operator new(size_t size) {
    return take_or_throw(size);
}
void* operator new[](size_t size) {
    return take_or_throw(size);
}
void* operator new(size_t size, std::align_val_t alignment) {
    return take_or_throw(size, size_t(alignment));
}
void* operator new(size_t size, const std::nothrow_t&) noexcept {
    return take(size);
}
void* operator new[](size_t size, const std::nothrow_t&) noexcept {
    return take(size);
}
void operator delete(void* block) noexcept {
    give(block);
}
void operator delete[](void* block) noexcept {
    give(block);
}
void operator delete(void* block, size_t) noexcept {
    give(block);
}
void operator delete[](void* block, size_t) noexcept {
    give(block);
}
void operator delete(void* block, std::align_val_t) noexcept {
    give(block);
}
void operator delete(void* block, size_t, std::align_val_t) noexcept {
    give(block);
}

// The linker sends every call of the pool's functions here.
void* pool_alloc(sqm_pool&, size_t) __asm__("__real__Z9sqm_allocR8sqm_poolm");
void* pool_calloc(sqm_pool&, size_t, size_t) __asm__("__real__Z10sqm_callocR8sqm_poolmm");
void* pool_realloc(sqm_pool&, void*, size_t,
                   size_t) __asm__("__real__Z11sqm_reallocR8sqm_poolPvmm");
void pool_free(sqm_pool&, void*) __asm__("__real__Z8sqm_freeR8sqm_poolPv");

void* refusing_alloc(sqm_pool&, size_t) __asm__("__wrap__Z9sqm_allocR8sqm_poolm");
void* refusing_calloc(sqm_pool&, size_t, size_t) __asm__("__wrap__Z10sqm_callocR8sqm_poolmm");
void* refusing_realloc(sqm_pool&, void*, size_t,
                       size_t) __asm__("__wrap__Z11sqm_reallocR8sqm_poolPvmm");
void counting_free(sqm_pool&, void*) __asm__("__wrap__Z8sqm_freeR8sqm_poolPv");

void* refusing_alloc(sqm_pool& pool, size_t size) {
    return requests.refuse() ? nullptr : count(pool_alloc(pool, size));
}
void* refusing_calloc(sqm_pool& pool, size_t number, size_t size) {
    return requests.refuse() ? nullptr : count(pool_calloc(pool, number, size));
}
void* refusing_realloc(sqm_pool& pool, void* block, size_t size, size_t keep) {
    if (size && requests.refuse())
        return nullptr;
    // The pool may take and free blocks on the way. Whether those calls come here too depends on
    // how it was compiled.
    const int64_t before = requests.live_blocks;
    void* const moved = pool_realloc(pool, block, size, keep);
    requests.live_blocks = before + (!block && moved) - (block && !size);
    return moved;
}
void counting_free(sqm_pool& pool, void* block) {
    requests.live_blocks -= block != nullptr;
    pool_free(pool, block);
}

namespace {

using Pixels = std::vector<uint32_t>;

// Answers whether the page was rendered; a refusal can strike anywhere on the way.
bool render(const std::string& job, Pixels& pixels) {
    RX_MemoryImage image = {
        trials::page_width, trials::page_height, 1, 1, 3, 8, 4 * trials::page_width, 1, "RGB",
        pixels.data()};
    return RX_init(0) && RX_set_render_color_space("device") &&
           RX_device("memory_image", &image, 0, 0, trials::page_width, trials::page_height) &&
           trials::run(job);
}

// What came to each of two devices that jobs choose.
struct Device {
    int opened = 0, rows = 0, closed = 0;
};
Device devices[2];

template <int number>
int register_device(const char* name) {
    constexpr auto step = [] { return 1; };
    return RX_register_raster_output_device(
        name, "screen",
        [](RX_RasterInfo* info, void*, double, double, double, double) {
            info->width = info->height = 4;
            return ++devices[number].opened;
        },
        step, [](const void*) { return ++devices[number].rows; }, step,
        [] { return ++devices[number].closed; });
}

std::string job_for(const char* device) {
    return "#[device " + std::string(device) + "\n#]device\n" +
           trials::job_of("rect(0,0, 30,20); page := p();");
}

} // namespace

TEST(Memory, RunsOutAtAnyRequest) {
    const std::string job = trials::job_of(trials::page_of_everything());
    constexpr size_t size = trials::page_width * trials::page_height;
    Pixels expected(size), pixels(size);
    // What the process makes once and keeps is not counted.
    for (int i = 0; i < 2; i++) {
        ASSERT_TRUE(render(job, expected)) << RX_error();
        EXPECT_LT(sqm_bytes_obtained(sqm_thread_pool()), 10 << 20) << "kept by an idle thread";
        ASSERT_FALSE(trials::run("#[nothing"));
        ASSERT_NE(RX_error(), nullptr);
        RX_exit();
    }
    const int64_t before = requests.live_blocks;

    int failed = 0;
    bool refused = true;
    for (int64_t n = 0; refused; n++) {
        std::ranges::fill(pixels, 0);
        requests.until_refusal = n;
        const bool complete = render(job, pixels);
        refused = requests.until_refusal < 0;
        requests.until_refusal = -1;
        if (complete) {
            ASSERT_EQ(pixels, expected) << "after request " << n;
        } else {
            failed++;
            // Scripts say it in their own words, after their file and line.
            ASSERT_TRUE(RX_errored()) << "after request " << n;
            const std::string error = RX_error();
            ASSERT_TRUE(error == "There is not enough memory" ||
                        error.ends_with("ran out of memory"))
                << "after request " << n << ": " << error;
        }
        RX_clear_error();
        std::ranges::fill(pixels, 0);
        ASSERT_TRUE(render(job, pixels)) << "the page after request " << n << ": " << RX_error();
        ASSERT_EQ(pixels, expected) << "the page after request " << n;
        RX_exit();
        ASSERT_EQ(requests.live_blocks, before) << "after request " << n;
    }
    EXPECT_GT(failed, 1000);
}

// Also while nothing at all is left, and however the first job has ended.
TEST(Memory, IsNoReasonToTakeTheNextJobForTheFirst) {
    ASSERT_TRUE(RX_init(0) && register_device<0>("first") && register_device<1>("second"));
    for (const bool for_good : {false, true}) {
        int failed = 0;
        bool refused = true;
        for (int64_t n = 0; refused; n++) {
            const std::string first = job_for("first"), second = job_for("second");
            std::ranges::fill(devices, Device());
            requests.for_good = for_good;
            requests.until_refusal = n;
            const bool complete = trials::run(first);
            const bool is_told = RX_error() != nullptr;
            refused = requests.until_refusal == (for_good ? 0 : -1);
            requests.until_refusal = -1;
            failed += !complete;
            EXPECT_EQ(complete, !is_told) << "after request " << n;
            RX_clear_error();
            ASSERT_EQ(devices[0].closed, devices[0].opened) << "after request " << n;

            devices[0] = {};
            ASSERT_TRUE(trials::run(second)) << "after request " << n << ": " << RX_error();
            ASSERT_EQ(devices[0].opened + devices[0].rows, 0) << "after request " << n;
            ASSERT_EQ(devices[1].rows, 4) << "after request " << n;
        }
        EXPECT_GT(failed, 50);
    }
    RX_exit();
}
