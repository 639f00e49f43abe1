// What areas and regions have in common. They differ only in their numbers, so each operation is
// written once, for a set of either kind. area.h says how their lists look.
//
// Sets are combined by walking down the bands of both at once. A row is the list of x values where
// it goes from outside to inside and back; the result gets a band wherever its row changes.
#pragma once

#include <algorithm>
#include <type_traits>

#include "albumist/screen/area_work.h"
#include "albumist/screen/vwd_int.h"

namespace vwd_band_set {

template <typename Set>
struct Numbers;

template <>
struct Numbers<vwd_area> {
    using Word = int32_t;
    using Box = vwd_rect;
    static constexpr Word band_marker = vwd_area_band_marker;
    static constexpr Word end_marker = vwd_area_end_marker;
    static constexpr Box everything = {INT_MIN, INT_MIN, vwd_area_limit, vwd_area_limit};

    // No coordinate can be taken for a marker.
    static Word ToWord(int64_t x) {
        return static_cast<Word>(std::clamp<int64_t>(x, int64_t{INT_MIN} + 1, vwd_area_limit - 1));
    }
    static Word Move(Word x, int by) { return ToWord(int64_t{x} + by); }
    static vwd_sweep_buffers<Word>& Buffers(vwd_context& context) {
        return context.area_work->areas;
    }
};

template <>
struct Numbers<vwd_region> {
    using Word = float;
    using Box = vwd_real_rect;
    static constexpr Word band_marker = vwd_region_band_marker;
    static constexpr Word end_marker = vwd_region_end_marker;
    static constexpr Box everything = {-FLT_MAX, -FLT_MAX, FLT_MAX, FLT_MAX};

    static Word ToWord(double x) {
        constexpr double farthest = 3.4e38;
        const Word word = static_cast<Word>(std::clamp(x, -farthest, farthest));
        return word == end_marker ? 0 : word;
    }
    static Word Move(Word x, double by) { return ToWord(x + by); }
    static vwd_sweep_buffers<Word>& Buffers(vwd_context& context) {
        return context.area_work->regions;
    }
};

template <typename Set>
using WordOf = typename Numbers<Set>::Word;
template <typename Set>
using BoxOf = typename Numbers<Set>::Box;

template <typename Word>
constexpr bool IsMarker(Word word) {
    if constexpr (std::is_same_v<Word, float>)
        return word == vwd_region_band_marker || word == vwd_region_end_marker;
    else
        return word >= vwd_area_band_marker;
}

template <typename Word>
constexpr bool IsBandMarker(Word word) {
    return word == (std::is_same_v<Word, float> ? static_cast<Word>(vwd_region_band_marker)
                                                : static_cast<Word>(vwd_area_band_marker));
}

// ---- Walking

template <typename Set>
void Start(vwd_band_walker<WordOf<Set>>& walker, const Set& set) {
    walker.next = set.bands.empty() ? nullptr : set.bands.data() + 1;
    walker.row.clear();
}

// Appends what is in one of two rows, but not in both. The room is made first: the rows are walked
// so often that asking for each number would show.
template <typename Word>
void AppendDifference(std::span<const Word> a, std::span<const Word> b, std::vector<Word>& out) {
    const size_t size = out.size();
    out.resize(size + a.size() + b.size());
    const auto end = std::set_symmetric_difference(a.begin(), a.end(), b.begin(), b.end(),
                                                   out.begin() + static_cast<ptrdiff_t>(size));
    out.erase(end, out.end());
}

template <typename Word>
void ApplyBand(vwd_band_walker<Word>& walker) {
    const Word* first = walker.next + 1;
    const Word* last = first;
    while (!IsMarker(*last))
        ++last;
    walker.scratch.clear();
    AppendDifference<Word>(walker.row, {first, last}, walker.scratch);
    walker.row.swap(walker.scratch);
    walker.next = IsBandMarker(*last) ? last + 1 : nullptr;
}

// ---- Building a list

// Adds the band at y unless it changes nothing.
template <typename Set>
void AppendBand(std::vector<WordOf<Set>>& words, WordOf<Set> y,
                const std::vector<WordOf<Set>>& previous, const std::vector<WordOf<Set>>& row) {
    const size_t start = words.size();
    words.push_back(Numbers<Set>::band_marker);
    words.push_back(y);
    AppendDifference<WordOf<Set>>(previous, row, words);
    if (words.size() == start + 2)
        words.resize(start);
}

template <typename Set>
Set Finish(std::vector<WordOf<Set>>& words) {
    Set set;
    if (words.empty())
        return set;
    words.push_back(Numbers<Set>::end_marker);
    set.bands = words;
    auto& box = set.box;
    box.y0 = words[1];
    box.x0 = words[2];
    box.x1 = words[2];
    for (size_t i = 0; i + 1 < words.size(); ++i) {
        if (!IsBandMarker(words[i]))
            continue;
        box.y1 = words[i + 1];
        if (i > 0)
            box.x1 = std::max<decltype(box.x1)>(box.x1, words[i - 1]);
        box.x0 = std::min<decltype(box.x0)>(box.x0, words[i + 2]);
    }
    box.x1 = std::max<decltype(box.x1)>(box.x1, words[words.size() - 2]);
    return set;
}

template <typename Word>
struct WordRect {
    Word x0, y0, x1, y1;
    // Also when the sides are closer than the list can tell.
    bool empty() const { return !(x0 < x1 && y0 < y1); }
};

template <typename Set>
WordRect<WordOf<Set>> ToWords(const BoxOf<Set>& rect) {
    using N = Numbers<Set>;
    return {N::ToWord(rect.x0), N::ToWord(rect.y0), N::ToWord(rect.x1), N::ToWord(rect.y1)};
}

template <typename Set>
Set FromRect(const BoxOf<Set>& rect) {
    using N = Numbers<Set>;
    const auto [x0, y0, x1, y1] = ToWords<Set>(rect);
    Set set;
    if (ToWords<Set>(rect).empty())
        return set;
    set.bands = {N::band_marker, y0, x0, x1, N::band_marker, y1, x0, x1, N::end_marker};
    if constexpr (std::is_same_v<Set, vwd_area>)
        set.box = {x0, y0, x1, y1};
    else
        set.box = rect;
    return set;
}

// ---- Combining the listed points of two sets

enum class Operation { intersect, subtract, unite };

template <Operation operation>
constexpr bool IsInside(bool a, bool b) {
    switch (operation) {
    case Operation::intersect:
        return a && b;
    case Operation::subtract:
        return a && !b;
    case Operation::unite:
        return a || b;
    }
}

template <Operation operation, typename Word>
void CombineRows(const std::vector<Word>& a, const std::vector<Word>& b, std::vector<Word>& out) {
    out.resize(a.size() + b.size());
    size_t count = 0;
    size_t i = 0;
    size_t j = 0;
    while (i < a.size() || j < b.size()) {
        const Word x = j == b.size() || (i < a.size() && a[i] < b[j]) ? a[i] : b[j];
        while (i < a.size() && a[i] == x)
            ++i;
        while (j < b.size() && b[j] == x)
            ++j;
        // An odd count of numbers so far means inside, here as in the rows that are combined.
        out[count] = x;
        count += IsInside<operation>(i % 2 != 0, j % 2 != 0) != (count % 2 != 0);
    }
    out.resize(count);
}

template <typename Box>
bool AreApart(const Box& a, const Box& b) {
    return a.x1 < b.x0 || b.x1 < a.x0 || a.y1 < b.y0 || b.y1 < a.y0;
}

// From here on only one set has bands, and they are also those of the result.
template <typename Word>
void AppendRest(const vwd_band_walker<Word>& walker, std::vector<Word>& words) {
    if (!walker.next)
        return;
    const Word* last = walker.next;
    while (!IsMarker(*last) || IsBandMarker(*last))
        ++last;
    words.insert(words.end(), walker.next - 1, last);
}

// Above the other set, a set is either the result as it stands or no part of it.
template <typename Word>
void SkipTo(vwd_band_walker<Word>& walker, Word y, bool kept, std::vector<Word>& words,
            std::vector<Word>& row) {
    const Word* first = walker.next - 1;
    while (*walker.next < y) // It reaches as far down as the other one begins, or further.
        ApplyBand(walker);
    if (!kept)
        return;
    words.assign(first, walker.next - 1);
    row = walker.row;
}

template <Operation operation, typename Set>
Set Sweep(vwd_context& context, const Set& set_a, const Set& set_b) {
    auto& [a, b, result, previous, words] = Numbers<Set>::Buffers(context);
    Start(a, set_a);
    Start(b, set_b);
    previous.clear();
    words.clear();
    if (*a.next < *b.next)
        SkipTo(a, *b.next, operation != Operation::intersect, words, previous);
    else
        SkipTo(b, *a.next, operation == Operation::unite, words, previous);
    while (a.next && b.next) {
        const auto y = std::min(*a.next, *b.next);
        const bool has_a = *a.next == y;
        const bool has_b = *b.next == y;
        if (has_a)
            ApplyBand(a);
        if (has_b)
            ApplyBand(b);
        CombineRows<operation>(a.row, b.row, result);
        AppendBand<Set>(words, y, previous, result);
        previous.swap(result);
    }
    if (operation != Operation::intersect)
        AppendRest(a, words);
    if (operation == Operation::unite)
        AppendRest(b, words);
    return Finish<Set>(words);
}

// One rectangle is by far the most common set, and two of them need no sweep.
template <typename Set>
bool IsRect(const Set& set) {
    constexpr size_t rect_words = 9;
    return set.bands.size() == rect_words;
}

template <typename Set>
Set Listed(const Set& set) {
    Set listed = set;
    listed.complemented = false;
    return listed;
}

template <typename Set>
Set IntersectListed(vwd_context& context, const Set& a, const Set& b) {
    if (a.bands.empty() || b.bands.empty() || AreApart(a.box, b.box))
        return {};
    if (std::is_same_v<Set, vwd_area> && IsRect(a) && IsRect(b))
        return FromRect<Set>({std::max(a.box.x0, b.box.x0), std::max(a.box.y0, b.box.y0),
                              std::min(a.box.x1, b.box.x1), std::min(a.box.y1, b.box.y1)});
    return Sweep<Operation::intersect>(context, a, b);
}

template <typename Set>
Set SubtractListed(vwd_context& context, const Set& a, const Set& b) {
    if (a.bands.empty() || b.bands.empty() || AreApart(a.box, b.box))
        return Listed(a);
    return Sweep<Operation::subtract>(context, a, b);
}

template <typename Set>
Set Stack(const Set& upper, const Set& lower) {
    Set set;
    set.bands.reserve(upper.bands.size() + lower.bands.size() - 1);
    set.bands.assign(upper.bands.begin(), upper.bands.end() - 1);
    set.bands.insert(set.bands.end(), lower.bands.begin(), lower.bands.end());
    set.box = {std::min(upper.box.x0, lower.box.x0), upper.box.y0,
               std::max(upper.box.x1, lower.box.x1), lower.box.y1};
    return set;
}

template <typename Set>
Set UniteListed(vwd_context& context, const Set& a, const Set& b) {
    if (a.bands.empty() || b.bands.empty())
        return Listed(a.bands.empty() ? b : a);
    if (a.box.y1 < b.box.y0)
        return Stack(a, b);
    if (b.box.y1 < a.box.y0)
        return Stack(b, a);
    return Sweep<Operation::unite>(context, a, b);
}

// ---- Combining sets of which some are complements

template <typename Set>
Set Complement(Set set) {
    set.complemented = !set.complemented;
    return set;
}

template <typename Set>
Set Intersect(vwd_context& context, const Set& a, const Set& b) {
    if (a.complemented && b.complemented)
        return Complement(UniteListed(context, a, b));
    if (a.complemented)
        return SubtractListed(context, b, a);
    if (b.complemented)
        return SubtractListed(context, a, b);
    return IntersectListed(context, a, b);
}

template <typename Set>
Set Subtract(vwd_context& context, const Set& a, const Set& b) {
    if (a.complemented && b.complemented)
        return SubtractListed(context, b, a);
    if (a.complemented)
        return Complement(UniteListed(context, a, b));
    if (b.complemented)
        return IntersectListed(context, a, b);
    return SubtractListed(context, a, b);
}

template <typename Set>
Set Unite(vwd_context& context, const Set& a, const Set& b) {
    if (a.complemented && b.complemented)
        return Complement(IntersectListed(context, a, b));
    if (a.complemented)
        return Complement(SubtractListed(context, a, b));
    if (b.complemented)
        return Complement(SubtractListed(context, b, a));
    return UniteListed(context, a, b);
}

// ---- Many rectangles at once

// A place where rectangles begin (above 0) or end.
template <typename Word>
struct Edge {
    Word x;
    int step;
};

// Adds the edges of one row to those above it. Both lists are in order.
template <typename Word>
void AddEdges(std::vector<Edge<Word>>& row, std::vector<Edge<Word>>& changes,
              std::vector<Edge<Word>>& scratch) {
    const auto by_x = [](const Edge<Word>& a, const Edge<Word>& b) { return a.x < b.x; };
    std::sort(changes.begin(), changes.end(), by_x);
    scratch.resize(row.size() + changes.size());
    std::merge(row.begin(), row.end(), changes.begin(), changes.end(), scratch.begin(), by_x);
    row.clear();
    for (const Edge<Word>& edge : scratch) {
        if (!row.empty() && row.back().x == edge.x)
            row.back().step += edge.step;
        else if (row.empty() || row.back().step != 0)
            row.push_back(edge);
        else
            row.back() = edge;
    }
    if (!row.empty() && row.back().step == 0)
        row.pop_back();
    changes.clear();
}

// Where the depth of rectangles leaves 0 and comes back.
template <typename Word>
void FindOutline(const std::vector<Edge<Word>>& row, std::vector<Word>& outline) {
    outline.clear();
    int depth = 0;
    for (const Edge<Word>& edge : row) {
        if (depth == 0 || depth + edge.step == 0)
            outline.push_back(edge.x);
        depth += edge.step;
    }
}

template <typename Set>
Set FromRects(vwd_context& context, std::span<const BoxOf<Set>> rects) {
    using Word = WordOf<Set>;
    if (rects.size() == 1)
        return FromRect<Set>(rects[0]);
    using Rect = WordRect<Word>;
    std::vector<Rect> starting;
    starting.reserve(rects.size());
    for (const auto& rect : rects)
        if (const Rect words = ToWords<Set>(rect); !words.empty())
            starting.push_back(words);
    std::vector<Rect> ending = starting;
    std::sort(starting.begin(), starting.end(),
              [](const Rect& a, const Rect& b) { return a.y0 < b.y0; });
    std::sort(ending.begin(), ending.end(),
              [](const Rect& a, const Rect& b) { return a.y1 < b.y1; });

    auto& buffers = Numbers<Set>::Buffers(context);
    buffers.previous.clear();
    buffers.words.clear();
    std::vector<Edge<Word>> row;
    std::vector<Edge<Word>> changes;
    std::vector<Edge<Word>> scratch;
    auto start = starting.begin();
    for (auto end = ending.begin(); end != ending.end();) {
        const Word y = start == starting.end() ? end->y1 : std::min(start->y0, end->y1);
        for (; start != starting.end() && start->y0 == y; ++start)
            changes.insert(changes.end(), {{start->x0, 1}, {start->x1, -1}});
        for (; end != ending.end() && end->y1 == y; ++end)
            changes.insert(changes.end(), {{end->x0, -1}, {end->x1, 1}});
        AddEdges(row, changes, scratch);
        FindOutline(row, buffers.result);
        AppendBand<Set>(buffers.words, y, buffers.previous, buffers.result);
        buffers.previous.swap(buffers.result);
    }
    return Finish<Set>(buffers.words);
}

// ---- Everything else

template <typename Set>
BoxOf<Set> Bounds(const Set& set) {
    return set.complemented ? Numbers<Set>::everything : set.box;
}

template <typename Set, typename Distance>
void Offset(Set& set, Distance dx, Distance dy) {
    if (set.bands.empty())
        return;
    for (size_t i = 0; !IsMarker(set.bands[i]) || IsBandMarker(set.bands[i]); ++i) {
        if (IsBandMarker(set.bands[i])) {
            ++i;
            set.bands[i] = Numbers<Set>::Move(set.bands[i], dy);
        } else {
            set.bands[i] = Numbers<Set>::Move(set.bands[i], dx);
        }
    }
    if constexpr (std::is_same_v<Set, vwd_area>)
        set.box = {Numbers<Set>::Move(set.box.x0, dx), Numbers<Set>::Move(set.box.y0, dy),
                   Numbers<Set>::Move(set.box.x1, dx), Numbers<Set>::Move(set.box.y1, dy)};
    else
        set.box = {set.box.x0 + dx, set.box.y0 + dy, set.box.x1 + dx, set.box.y1 + dy};
}

template <typename Set>
bool Contains(const Set& set, WordOf<Set> x, WordOf<Set> y) {
    const auto& box = set.box;
    if (set.bands.empty() || x < box.x0 || x >= box.x1 || y < box.y0 || y >= box.y1)
        return set.complemented;
    bool inside = set.complemented;
    const WordOf<Set>* word = set.bands.data();
    while (IsBandMarker(*word) && word[1] <= y)
        for (word += 2; !IsMarker(*word); ++word)
            if (*word <= x)
                inside = !inside;
    return inside;
}

template <typename Set>
bool GetRects(const Set& set, std::vector<BoxOf<Set>>& rects) {
    rects.clear();
    if (set.complemented)
        return false;
    if (IsRect(set)) {
        const auto& words = set.bands;
        rects.push_back({words[2], words[1], words[3], words[5]});
        return true;
    }
    vwd_band_walker<WordOf<Set>> walker;
    Start(walker, set);
    while (walker.next) {
        const auto y = *walker.next;
        ApplyBand(walker);
        for (size_t i = 0; i + 1 < walker.row.size(); i += 2)
            rects.push_back({walker.row[i], y, walker.row[i + 1], *walker.next});
    }
    return true;
}

template <typename Set>
void AddMemoryUsage(const Set& set, vwd_memory_usage& usage, bool with_record) {
    usage.bands += set.bands.size() * sizeof(WordOf<Set>) + (with_record ? sizeof(Set) : 0);
}

} // namespace vwd_band_set
