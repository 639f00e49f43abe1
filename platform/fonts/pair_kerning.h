// The kerning of newer fonts: how far apart two glyphs stand, as the font's positioning table
// (GPOS) tells for its feature "kern". FreeType itself reads only the older table.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

typedef struct FT_FaceRec_* FT_Face;

namespace platform {

class PairKerning {
public:
    // None when the font has no such feature.
    static std::unique_ptr<PairKerning> Read(FT_Face face);

    // The change of the left glyph's advance, in font units. Can be called from several threads.
    int Find(uint32_t left, uint32_t right) const;

private:
    // Where the subtables of one lookup stand in the table. The first one that knows a pair counts.
    using Lookup = std::vector<size_t>;

    void ReadLookups();
    void ReadLookup(size_t lookup);
    bool FindInSubtable(size_t subtable, uint32_t left, uint32_t right, int& amount) const;

    std::string table_;
    std::vector<Lookup> lookups_;
};

} // namespace platform
