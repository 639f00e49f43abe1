// Equal records are one object each, so that others compare them by their addresses.
#pragma once

#include "rxapi11/general/counted.h"
#include "rxapi11/general/geometry.h"

#include <algorithm>
#include <bit>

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
    InternTable() { purge(); }

    Ref<const T> find_or_add(const T& described) {
        T wanted = described;
        Traits::normalize(wanted);
        const size_t hash = Traits::hash(wanted);
        const auto same = [&](const T& record) { return Traits::equal(record, wanted); };
        if (const Place& place = find(hash, same); place.record)
            return place.record;
        if (records == limit)
            purge();
        Place& place = find(hash, same);
        place = {hash, Ref<const T>(make_counted<T>(std::move(wanted)))};
        records++;
        return place.record;
    }

    // Forgets the records that nobody else holds, and makes room for twice as many as stay.
    void purge() {
        const auto in_use = [](const Place& place) {
            return place.record && place.record->references() > 1;
        };
        const auto kept = size_t(std::ranges::count_if(places, in_use));
        const size_t room = std::max(smallest_limit, 3 * kept);
        pool_vector<Place> old(std::bit_ceil(room + room / 3));
        places.swap(old);
        for (Place& place : old)
            if (in_use(place))
                find(place.hash, [](const T&) { return false; }) = std::move(place);
        records = kept;
        limit = room;
    }

private:
    struct Place {
        size_t hash = 0;
        Ref<const T> record;
    };

    // The place of a record, or the empty one where it belongs. Records stand at their hash or
    // behind it, with no gap between.
    template <typename Same>
    Place& find(size_t hash, Same same) {
        for (size_t i = hash;; i++) {
            Place& place = places[i & (places.size() - 1)];
            if (!place.record || (place.hash == hash && same(*place.record)))
                return place;
        }
    }

    static constexpr size_t smallest_limit = 45;
    pool_vector<Place> places; // a power of two, never full
    size_t records = 0;
    size_t limit = 0; // how many records to keep before the unused ones go
};
