#include "rxapi11/sqm/pool.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <gtest/gtest.h>
#include <random>
#include <thread>

#ifndef ALBUMIST_POOL_ON_MALLOC

static size_t held = 0;
static bool refuse = false;

struct Pool : testing::Test {
    sqm_pool* pool = sqm_create_pool({[](size_t& size) -> void* {
                                          if (refuse)
                                              return nullptr;
                                          size = (size + 4095) & ~size_t(4095);
                                          held += size;
                                          return std::aligned_alloc(4096, size);
                                      },
                                      [](void* memory, size_t size) {
                                          held -= size;
                                          std::free(memory);
                                      }});
    ~Pool() override {
        sqm_destroy_pool(pool);
        EXPECT_EQ(held, 0u);
        refuse = false;
    }
};

TEST_F(Pool, MergesNeighboursAndFitsBest) {
    void* blocks[5];
    for (void*& block : blocks)
        block = sqm_alloc(*pool, 1000);
    // Each comes from the upper end of what is free, so they lie from the top down.
    EXPECT_EQ(static_cast<char*>(blocks[0]) - static_cast<char*>(blocks[1]), 1008);
    sqm_free(*pool, blocks[1]);
    sqm_free(*pool, blocks[3]);
    EXPECT_EQ(sqm_alloc(*pool, 900), static_cast<char*>(blocks[3]) + 96);
    EXPECT_EQ(sqm_alloc(*pool, 1000), blocks[1]);
    sqm_free(*pool, blocks[1]);
    sqm_free(*pool, blocks[2]);
    EXPECT_EQ(sqm_alloc(*pool, 2000), blocks[2]) << "two neighbours became one";
}

TEST_F(Pool, ResizesInPlace) {
    auto* upper = static_cast<char*>(sqm_alloc(*pool, 3000));
    auto* lower = static_cast<char*>(sqm_alloc(*pool, 3000));
    std::memset(lower, 'x', 3000);
    EXPECT_EQ(sqm_realloc(*pool, lower, 2990, 2990), lower);
    auto* moved = static_cast<char*>(sqm_realloc(*pool, lower, 5000, 3000));
    EXPECT_NE(moved, lower) << "the neighbour is in use";
    EXPECT_EQ(std::count(moved, moved + 3000, 'x'), 3000);
    sqm_free(*pool, moved);

    lower = static_cast<char*>(sqm_alloc(*pool, 3000));
    sqm_free(*pool, upper);
    EXPECT_EQ(sqm_realloc(*pool, lower, 5000, 3000), lower);
    EXPECT_EQ(sqm_realloc(*pool, lower, 1000, 1000), lower);
    EXPECT_EQ(sqm_realloc(*pool, lower, 5000, 1000), lower) << "the tail became free";
    EXPECT_EQ(sqm_realloc(*pool, lower, 0, 0), nullptr);
}

TEST_F(Pool, GivesEmptyChunksBack) {
    size_t at_first = sqm_bytes_obtained(*pool);
    void* large = sqm_alloc(*pool, 1000000);
    EXPECT_EQ(sqm_bytes_obtained(*pool), held);
    EXPECT_GT(held, at_first + 1000000);
    sqm_free(*pool, large);
    EXPECT_EQ(held, at_first);

    std::vector<void*> small;
    for (int i = 0; i < 100000; i++)
        small.push_back(sqm_alloc(*pool, 24));
    EXPECT_GT(held, 3000000u);
    for (void* block : small)
        sqm_free(*pool, block);
    EXPECT_TRUE(sqm_trim(*pool));
    EXPECT_EQ(held, at_first);
}

TEST_F(Pool, ARefusalChangesNothing) {
    refuse = true;
    void* block = sqm_alloc(*pool, 5000);
    EXPECT_EQ(sqm_alloc(*pool, 1000000), nullptr);
    EXPECT_EQ(sqm_realloc(*pool, block, 1000000, 5000), nullptr);
    EXPECT_EQ(sqm_alloc(*pool, SIZE_MAX - 4), nullptr);
    EXPECT_NE(sqm_alloc(*pool, 5000), nullptr);
}

// Blocks keep their bytes and never overlap, whatever comes and goes.
TEST_F(Pool, SurvivesALongMixture) {
    struct Entry {
        unsigned char* bytes;
        size_t size;
        unsigned char mark;
    };
    std::vector<Entry> entries;
    std::mt19937 random(7);
    auto intact = [](const Entry& entry) {
        return size_t(std::count(entry.bytes, entry.bytes + entry.size, entry.mark)) == entry.size;
    };
    for (int step = 0; step < 200000; step++) {
        size_t size = random() % 4 ? random() % 300 : random() % 20000;
        auto mark = static_cast<unsigned char>(step);
        if (entries.size() < 400 && random() % 2) {
            auto* bytes = static_cast<unsigned char*>(sqm_alloc(*pool, size));
            ASSERT_EQ(reinterpret_cast<uintptr_t>(bytes) % 16, 0u);
            std::memset(bytes, mark, size);
            entries.push_back({bytes, size, mark});
        } else if (!entries.empty()) {
            Entry& entry = entries[random() % entries.size()];
            ASSERT_TRUE(intact(entry));
            if (size && random() % 2) {
                entry.bytes =
                    static_cast<unsigned char*>(sqm_realloc(*pool, entry.bytes, size, entry.size));
                entry.size = std::min(size, entry.size);
                ASSERT_TRUE(intact(entry));
                std::memset(entry.bytes, mark, size);
                entry = {entry.bytes, size, mark};
            } else {
                sqm_free(*pool, entry.bytes);
                entry = entries.back();
                entries.pop_back();
            }
        }
    }
    for (Entry& entry : entries)
        sqm_free(*pool, entry.bytes);
    EXPECT_TRUE(sqm_trim(*pool));
}

#endif

TEST(ThreadPool, EachThreadHasItsOwn) {
    pool_vector<int> here(1000, 1);
    sqm_pool* other = nullptr;
    std::thread([&] {
        pool_vector<int> there(1000, 2);
        other = &sqm_thread_pool();
    }).join();
#ifndef ALBUMIST_POOL_ON_MALLOC
    EXPECT_NE(other, &sqm_thread_pool());
#endif
    EXPECT_THROW(pool_vector<int>().reserve(size_t(1) << 60), std::exception);
    auto* zeros = static_cast<char*>(sqm_calloc(sqm_thread_pool(), 100, 10));
    EXPECT_EQ(std::count(zeros, zeros + 1000, 0), 1000);
    sqm_free(sqm_thread_pool(), zeros);
    EXPECT_EQ(sqm_calloc(sqm_thread_pool(), SIZE_MAX / 2, 4), nullptr);
}
