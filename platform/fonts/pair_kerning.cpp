#include "platform/fonts/pair_kerning.h"

#include <algorithm>
#include <bit>
#include <set>

#include "platform/fonts/free_type.h"

#include FT_TRUETYPE_TABLES_H
#include FT_TRUETYPE_TAGS_H

namespace platform {
namespace {

constexpr size_t largest_table = 16 << 20;
constexpr size_t most_subtables = 4096; // Of all lookups together; sound fonts have a few dozen.

// Reads numbers with the high byte first. What lies outside the table reads as 0, which every
// search below takes for "nothing here".
struct Table {
    const std::string& bytes;

    uint32_t Word(size_t at) const {
        if (at + 2 > bytes.size())
            return 0;
        return static_cast<uint8_t>(bytes[at]) << 8 | static_cast<uint8_t>(bytes[at + 1]);
    }
    uint32_t Long(size_t at) const { return Word(at) << 16 | Word(at + 2); }
};

// The place of the first record in an ordered list whose `last` value is at least `glyph`.
size_t Search(const Table& table, size_t records, size_t count, size_t size, size_t last,
              uint32_t glyph) {
    size_t low = 0;
    while (low < count) {
        size_t middle = (low + count) / 2;
        if (table.Word(records + middle * size + last) < glyph)
            low = middle + 1;
        else
            count = middle;
    }
    return low;
}

// The number of a glyph in a coverage table, or -1.
int CoverageIndex(const Table& table, size_t coverage, uint32_t glyph) {
    size_t count = table.Word(coverage + 2);
    size_t records = coverage + 4;
    if (table.Word(coverage) == 1) {
        size_t i = Search(table, records, count, 2, 0, glyph);
        return i < count && table.Word(records + i * 2) == glyph ? static_cast<int>(i) : -1;
    }
    size_t i = Search(table, records, count, 6, 2, glyph);
    size_t range = records + i * 6;
    if (i == count || table.Word(range) > glyph)
        return -1;
    return static_cast<int>(table.Word(range + 4) + glyph - table.Word(range));
}

// The class of a glyph; 0 for all that the table does not name.
uint32_t ClassOf(const Table& table, size_t classes, uint32_t glyph) {
    if (table.Word(classes) == 1) {
        uint32_t first = table.Word(classes + 2);
        bool named = glyph >= first && glyph - first < table.Word(classes + 4);
        return named ? table.Word(classes + 6 + (glyph - first) * 2) : 0;
    }
    size_t count = table.Word(classes + 2);
    size_t i = Search(table, classes + 4, count, 6, 2, glyph);
    size_t range = classes + 4 + i * 6;
    return i < count && table.Word(range) <= glyph ? table.Word(range + 4) : 0;
}

// A value record has one word for each bit of its format; the advance is bit 2.
constexpr uint32_t advance_bit = 4;

size_t ValueSize(uint32_t format) {
    return static_cast<size_t>(std::popcount(format & 0xFF)) * 2;
}

int Advance(const Table& table, size_t value, uint32_t format) {
    if (!(format & advance_bit))
        return 0;
    return static_cast<int16_t>(table.Word(value + ValueSize(format & (advance_bit - 1))));
}

// The features that the default language of Latin text uses, or of whatever script comes first.
std::set<uint32_t> FeaturesInUse(const Table& table) {
    size_t scripts = table.Word(4);
    size_t script = 0;
    for (size_t i = 0; i < table.Word(scripts); ++i) {
        size_t record = scripts + 2 + i * 6;
        uint32_t tag = table.Long(record);
        if (script == 0 || tag == FT_MAKE_TAG('l', 'a', 't', 'n'))
            script = scripts + table.Word(record + 4);
    }
    size_t language = table.Word(script) ? table.Word(script) : table.Word(script + 8);
    std::set<uint32_t> features;
    for (size_t i = 0; script && language && i < table.Word(script + language + 4); ++i)
        features.insert(table.Word(script + language + 6 + i * 2));
    return features;
}

} // namespace

std::unique_ptr<PairKerning> PairKerning::Read(FT_Face face) {
    FT_ULong size = 0;
    if (FT_Load_Sfnt_Table(face, TTAG_GPOS, 0, nullptr, &size) != 0 || size > largest_table)
        return nullptr;
    std::unique_ptr<PairKerning> kerning(new PairKerning);
    kerning->table_.resize(size);
    auto* bytes = reinterpret_cast<FT_Byte*>(kerning->table_.data());
    if (FT_Load_Sfnt_Table(face, TTAG_GPOS, 0, bytes, &size) != 0)
        return nullptr;
    kerning->ReadLookups();
    return kerning->lookups_.empty() ? nullptr : std::move(kerning);
}

void PairKerning::ReadLookups() {
    const Table table{table_};
    size_t features = table.Word(6);
    std::set<uint32_t> lookups; // A font applies them in the order of its list.
    for (uint32_t index : FeaturesInUse(table)) {
        size_t record = features + 2 + index * 6;
        if (index < table.Word(features) && table.Long(record) == TTAG_kern) {
            size_t feature = features + table.Word(record + 4);
            for (size_t i = 0; i < table.Word(feature + 2); ++i)
                lookups.insert(table.Word(feature + 4 + i * 2));
        }
    }
    size_t list = table.Word(8);
    for (uint32_t index : lookups)
        if (index < table.Word(list))
            ReadLookup(list + table.Word(list + 2 + index * 2));
}

void PairKerning::ReadLookup(size_t lookup) {
    constexpr uint32_t pairs = 2;
    constexpr uint32_t extension = 9; // Tells where the real subtable is.
    const Table table{table_};
    Lookup subtables;
    for (size_t i = 0; i < table.Word(lookup + 4) && subtables.size() < most_subtables; ++i) {
        size_t subtable = lookup + table.Word(lookup + 6 + i * 2);
        uint32_t type = table.Word(lookup);
        if (type == extension) {
            type = table.Word(subtable + 2);
            subtable += table.Long(subtable + 4);
        }
        if (type == pairs && subtable < table_.size())
            subtables.push_back(subtable);
    }
    if (!subtables.empty())
        lookups_.push_back(std::move(subtables));
}

bool PairKerning::FindInSubtable(size_t subtable, uint32_t left, uint32_t right,
                                 int& amount) const {
    const Table table{table_};
    int index = CoverageIndex(table, subtable + table.Word(subtable + 2), left);
    if (index < 0)
        return false;
    uint32_t format = table.Word(subtable + 4);
    size_t values = ValueSize(format) + ValueSize(table.Word(subtable + 6));
    if (table.Word(subtable) == 1) { // Single pairs, in one set for each left glyph.
        if (static_cast<uint32_t>(index) >= table.Word(subtable + 8))
            return false;
        size_t set = subtable + table.Word(subtable + 10 + static_cast<size_t>(index) * 2);
        size_t count = table.Word(set);
        size_t size = 2 + values;
        size_t pair = set + 2 + Search(table, set + 2, count, size, 0, right) * size;
        if (pair >= set + 2 + count * size || table.Word(pair) != right)
            return false;
        amount = Advance(table, pair + 2, format);
        return true;
    }
    // Classes of glyphs, in a matrix with a row for each class on the left.
    uint32_t row = ClassOf(table, subtable + table.Word(subtable + 8), left);
    uint32_t column = ClassOf(table, subtable + table.Word(subtable + 10), right);
    uint32_t columns = table.Word(subtable + 14);
    if (row >= table.Word(subtable + 12) || column >= columns)
        return false;
    amount = Advance(table, subtable + 16 + (size_t(row) * columns + column) * values, format);
    return true;
}

int PairKerning::Find(uint32_t left, uint32_t right) const {
    int sum = 0;
    for (const Lookup& lookup : lookups_) {
        int amount = 0;
        for (size_t subtable : lookup)
            if (FindInSubtable(subtable, left, right, amount))
                break;
        sum += amount;
    }
    return sum;
}

} // namespace platform
