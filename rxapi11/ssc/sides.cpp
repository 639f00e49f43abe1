#include "rxapi11/ssc/sides.h"

#include <algorithm>

// A side that crosses no line of samples is left out; what follows it in the same direction still
// continues the chain.
void ssc_sides::add(std::span<const rip_point> outline) {
    if (outline.size() < 2)
        return;
    int32_t chain_direction = 0;
    const auto add_side = [&](rip_point from, rip_point to) {
        const int32_t start = sample_line(from.y);
        const int32_t end = sample_line(to.y);
        if (start == end)
            return;
        const auto index = int32_t(sides.size());
        const int32_t direction = start < end ? 1 : -1;
        const bool continues = direction == chain_direction;
        if (direction > 0) {
            sides.push_back({from, to, end, -1});
            if (continues)
                sides[size_t(index) - 1].next = index;
            else
                waiting.push_back({start, index, direction});
        } else {
            // Going up, the chain's start moves along.
            sides.push_back({to, from, start, continues ? index - 1 : -1});
            if (continues)
                waiting.back() = {end, index, direction};
            else
                waiting.push_back({end, index, direction});
        }
        chain_direction = direction;
    };
    for (size_t i = 1; i < outline.size(); i++)
        add_side(outline[i - 1], outline[i]);
    // Outlines end where they begin; one that does not would leave its area open.
    add_side(outline.back(), outline.front());
}

void ssc_sides::sort_new() {
    if (sorted == waiting.size())
        return;
    const auto later = [](const ssc_chain& a, const ssc_chain& b) { return a.first > b.first; };
    const auto middle = waiting.begin() + ptrdiff_t(sorted);
    std::sort(middle, waiting.end(), later);
    if (sorted > 0)
        std::inplace_merge(waiting.begin(), middle, waiting.end(), later);
    sorted = waiting.size();
}

// Sets the side up for the current line, or the first one after it that reaches so far down.
bool ssc_sides::start_side(ssc_active_side& active_side) const {
    int32_t index = active_side.side;
    while (index >= 0 && sides[size_t(index)].end <= line)
        index = sides[size_t(index)].next;
    if (index < 0)
        return false;
    const ssc_side& side = sides[size_t(index)];
    const double x0 = side.top.x;
    const double y0 = side.top.y;
    const double height = side.bottom.y - y0;
    const double spacing = 1.0 / samples;
    active_side.side = index;
    active_side.end = side.end;
    if (height < 1e-10) {
        active_side.x = (x0 + side.bottom.x) / 2;
        active_side.step = 0;
    } else {
        const double slope = (side.bottom.x - x0) / height;
        active_side.step = slope * spacing;
        active_side.x = x0 + slope * ((double(line) + 0.5) * spacing - y0);
    }
    return true;
}

void ssc_sides::activate() {
    const size_t before = active.size();
    while (!waiting.empty() && waiting.back().first <= line) {
        const ssc_chain& chain = waiting.back();
        ssc_active_side side{0, 0, 0, chain.side, chain.direction};
        if (start_side(side))
            active.push_back(side);
        waiting.pop_back();
    }
    sorted = waiting.size();
    if (active.size() > before)
        sort_active(active.size() - before);
}

// From line to line hardly anything changes places, so insertion is the fastest way.
void ssc_sides::sort_active(size_t added) {
    constexpr size_t few = 32;
    const auto further_left = [](const ssc_active_side& a, const ssc_active_side& b) {
        return a.x < b.x;
    };
    if (added > few) {
        std::stable_sort(active.begin(), active.end(), further_left);
        return;
    }
    for (size_t i = 1; i < active.size(); i++) {
        if (!further_left(active[i], active[i - 1]))
            continue;
        const ssc_active_side side = active[i];
        size_t place = i;
        for (; place > 0 && further_left(side, active[place - 1]); place--)
            active[place] = active[place - 1];
        active[place] = side;
    }
}

void ssc_sides::advance() {
    size_t kept = 0;
    for (ssc_active_side& side : active) {
        if (side.end > line)
            side.x += side.step;
        else if (!start_side(side))
            continue;
        active[kept++] = side;
    }
    active.resize(kept);
    sort_active(0);
    if (active.empty() && waiting.empty())
        sides.clear();
}

void ssc_sides::walk(ssc_span_list& crossings) {
    activate();
    crossings.resize(active.size());
    for (size_t i = 0; i < active.size(); i++)
        crossings[i] = {active[i].x, active[i].direction};
    line++;
    advance();
}
