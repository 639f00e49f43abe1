// Equal records are one object each, so that others compare them by their addresses.
#pragma once

#include "rxapi11/general/counted.h"
#include "rxapi11/general/geometry.h"

#include <algorithm>
#include <bit>
#include <unordered_set>

class InternHash {
public:
    InternHash& add(uint32_t value) {
        sum = (sum ^ value) * 0x9E3779B97F4A7C15u;
        sum ^= sum >> 32;
        return *this;
    }
    InternHash& add(float value) {
        return add(std::bit_cast<uint32_t>(value + 0.0f));
    } // -0 equals 0
    InternHash& add(rip_point p) { return add(p.x).add(p.y); }
    size_t value() const { return size_t(sum); }

private:
    uint64_t sum = 0;
};

// `Traits` says how to hash records, when two are equal, and how to bring one into its normal form.
template <typename T, typename Traits>
class InternTable {
public:
    Ref<const T> find_or_add(const T& described) {
        T wanted = described;
        Traits::normalize(wanted);
        if (auto found = records.find(wanted); found != records.end())
            return *found;
        if (records.size() >= limit) {
            purge();
            limit = std::max(smallest_limit, 3 * records.size());
        }
        return *records.insert(Ref<const T>(make_counted<T>(std::move(wanted)))).first;
    }

    void purge() {
        std::erase_if(records,
                      [](const Ref<const T>& record) { return record->references() == 1; });
    }

private:
    struct Hasher {
        using is_transparent = void;
        size_t operator()(const T& record) const { return Traits::hash(record); }
        size_t operator()(const Ref<const T>& record) const { return Traits::hash(*record); }
    };
    struct Equal {
        using is_transparent = void;
        bool operator()(const Ref<const T>& a, const Ref<const T>& b) const { return a == b; }
        bool operator()(const T& a, const Ref<const T>& b) const { return Traits::equal(a, *b); }
        bool operator()(const Ref<const T>& a, const T& b) const { return Traits::equal(*a, b); }
    };

    static constexpr size_t smallest_limit = 45;
    std::unordered_set<Ref<const T>, Hasher, Equal, pool_allocator<Ref<const T>>> records;
    size_t limit = smallest_limit; // how many records to keep before the unused ones go
};
