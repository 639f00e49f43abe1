#include "platform/controls/rich_text.h"

#include <algorithm>
#include <cstddef>

namespace platform {

void ParagraphFormat::InsertTab(const TabStop& tab) {
    const auto place = std::ranges::lower_bound(tabs, tab.place, {}, &TabStop::place);
    if (place != tabs.end() && place->place == tab.place)
        *place = tab;
    else if (tab.place > 0 && tabs.size() < most_tabs)
        tabs.insert(place, tab);
}

RichText::RichText(std::string all, std::vector<Run> runs, std::vector<ParagraphFormat> paragraphs)
    : all_(std::move(all)), runs_(std::move(runs)), paragraphs_(std::move(paragraphs)) {
    MergeRuns();
}

const TextFormat& RichText::FormatAt(size_t place) const {
    size_t end = 0;
    for (const Run& run : runs_) {
        end += run.length;
        if (place < end)
            return run.format;
    }
    return runs_.back().format;
}

size_t RichText::ParagraphAt(size_t place) const {
    const auto end = all_.begin() + static_cast<std::ptrdiff_t>(std::min(place, size()));
    return static_cast<size_t>(std::count(all_.begin(), end, '\n'));
}

size_t RichText::SplitAt(size_t place) {
    size_t start = 0;
    for (size_t i = 0; i < runs_.size(); i++) {
        if (place == start)
            return i;
        if (place < start + runs_[i].length) {
            Run rest = runs_[i];
            rest.length -= place - start;
            runs_[i].length = place - start;
            runs_.insert(runs_.begin() + static_cast<std::ptrdiff_t>(i) + 1, std::move(rest));
            return i + 1;
        }
        start += runs_[i].length;
    }
    return runs_.size();
}

void RichText::MergeRuns() {
    size_t kept = 0;
    for (size_t i = 1; i < runs_.size(); i++) {
        if (runs_[i].format == runs_[kept].format)
            runs_[kept].length += runs_[i].length;
        else if (++kept != i)
            runs_[kept] = std::move(runs_[i]);
    }
    runs_.resize(kept + 1);
}

// Paragraphs that grow together keep the format of the first.
void RichText::Erase(size_t from, size_t to) {
    to = std::min(to, size());
    if (from >= to)
        return;
    const auto first = static_cast<std::ptrdiff_t>(ParagraphAt(from));
    const auto last = static_cast<std::ptrdiff_t>(ParagraphAt(to));
    paragraphs_.erase(paragraphs_.begin() + first + 1, paragraphs_.begin() + last + 1);
    const auto run = static_cast<std::ptrdiff_t>(SplitAt(from));
    const auto end = static_cast<std::ptrdiff_t>(SplitAt(to));
    runs_.erase(runs_.begin() + run, runs_.begin() + end);
    all_.erase(from, to - from);
    MergeRuns();
}

void RichText::Insert(size_t at, std::string_view text, const TextFormat& format) {
    if (text.empty())
        return;
    const size_t paragraph = ParagraphAt(at);
    const auto marks = static_cast<size_t>(std::count(text.begin(), text.end(), '\n'));
    const ParagraphFormat same = paragraphs_[paragraph];
    paragraphs_.insert(paragraphs_.begin() + static_cast<std::ptrdiff_t>(paragraph) + 1, marks,
                       same);
    const auto run = static_cast<std::ptrdiff_t>(SplitAt(at));
    runs_.insert(runs_.begin() + run, {text.size(), format});
    all_.insert(at, text);
    MergeRuns();
}

// Whole paragraphs bring their format; what they are inserted into keeps its own at its end.
void RichText::Insert(size_t at, const RichText& piece) {
    if (piece.size() == 0)
        return;
    const size_t paragraph = ParagraphAt(at);
    const size_t marks = piece.paragraphs_.size() - 1;
    const auto place = paragraphs_.begin() + static_cast<std::ptrdiff_t>(paragraph);
    const bool at_start = at == 0 || all_[at - 1] == '\n';
    if (marks > 0 || (at_start && all_[at] == '\n')) {
        std::vector<ParagraphFormat> formats(piece.paragraphs_.begin(),
                                             piece.paragraphs_.begin() +
                                                 static_cast<std::ptrdiff_t>(marks));
        if (!at_start)
            formats.front() = *place;
        if (marks == 0)
            *place = piece.paragraphs_.front();
        paragraphs_.insert(place, formats.begin(), formats.end());
    }
    const auto run = static_cast<std::ptrdiff_t>(SplitAt(at));
    std::vector<Run> runs = piece.runs_;
    if (--runs.back().length == 0) // Without the last mark.
        runs.pop_back();
    runs_.insert(runs_.begin() + run, runs.begin(), runs.end());
    all_.insert(at, piece.text());
    MergeRuns();
}

RichText RichText::Part(size_t from, size_t to) const {
    RichText part = *this;
    part.Erase(std::min(to, size()), size());
    part.paragraphs_.erase(part.paragraphs_.begin(),
                           part.paragraphs_.begin() +
                               static_cast<std::ptrdiff_t>(ParagraphAt(from)));
    const auto run = static_cast<std::ptrdiff_t>(part.SplitAt(from));
    part.runs_.erase(part.runs_.begin(), part.runs_.begin() + run);
    part.all_.erase(0, from);
    return part;
}

bool RichText::Change(size_t from, size_t to, const std::function<void(TextFormat&)>& change) {
    to = to >= size() ? all_.size() : to;
    if (from >= to)
        return false;
    const size_t first = SplitAt(from);
    const size_t last = SplitAt(to);
    bool changed = false;
    for (size_t i = first; i < last; i++) {
        const TextFormat old = runs_[i].format;
        change(runs_[i].format);
        changed |= old != runs_[i].format;
    }
    MergeRuns();
    return changed;
}

bool RichText::ChangeParagraphs(size_t from, size_t to,
                                const std::function<void(ParagraphFormat&)>& change) {
    bool changed = false;
    // A selection that ends right behind a mark does not reach into the next paragraph, but at the
    // end of the text that is the one in which a person is about to write.
    const size_t end = to > from && to < size() && all_[to - 1] == '\n' ? to - 1 : to;
    for (size_t i = ParagraphAt(from); i <= ParagraphAt(end); i++) {
        const ParagraphFormat old = paragraphs_[i];
        change(paragraphs_[i]);
        changed |= old != paragraphs_[i];
    }
    return changed;
}

} // namespace platform
