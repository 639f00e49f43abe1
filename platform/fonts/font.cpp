#include "platform/fonts/font.h"

#include <algorithm>
#include <cmath>

#include "platform/base/path.h"
#include "platform/fonts/free_type.h"
#include "platform/fonts/pair_kerning.h"

#include FT_OUTLINE_H
#include FT_TRUETYPE_TABLES_H

namespace platform {
namespace {

OutlinePoint Point(const FT_Vector* vector) {
    return {static_cast<double>(vector->x), static_cast<double>(vector->y)};
}

int MoveTo(const FT_Vector* to, void* outline) {
    static_cast<GlyphOutline*>(outline)->push_back({Point(to), {}});
    return 0;
}

int AddSegment(void* outline, OutlineSegment segment) {
    static_cast<GlyphOutline*>(outline)->back().segments.push_back(segment);
    return 0;
}

int LineTo(const FT_Vector* to, void* outline) {
    return AddSegment(outline, {OutlineSegment::line, {Point(to)}});
}

int QuadraticTo(const FT_Vector* control, const FT_Vector* to, void* outline) {
    return AddSegment(outline, {OutlineSegment::quadratic, {Point(control), Point(to)}});
}

int CubicTo(const FT_Vector* first, const FT_Vector* second, const FT_Vector* to, void* outline) {
    return AddSegment(outline, {OutlineSegment::cubic, {Point(first), Point(second), Point(to)}});
}

} // namespace

FreeType& GetFreeType() {
    static FreeType* free_type = [] {
        // Never taken down: fonts may outlive all other things of the process.
        FreeType* made = new FreeType;
        FT_Init_FreeType(&made->library);
        return made;
    }();
    return *free_type;
}

std::shared_ptr<Font> Font::FromFile(std::string_view path, long index, FontChange change,
                                     std::error_code& error) {
    FreeType& free_type = GetFreeType();
    FT_Face face = nullptr;
    FT_Error failure;
    {
        std::lock_guard guard(free_type.mutex);
        failure = FT_New_Face(free_type.library, SystemPath(path).c_str(), index, &face);
    }
    if (failure == FT_Err_Cannot_Open_Resource) {
        error = std::make_error_code(std::errc::no_such_file_or_directory);
        return nullptr;
    }
    return Accept(face, {}, change, error);
}

std::shared_ptr<Font> Font::FromMemory(std::string contents, long index, FontChange change,
                                       std::error_code& error) {
    FreeType& free_type = GetFreeType();
    FT_Face face = nullptr;
    {
        std::lock_guard guard(free_type.mutex);
        // A short text lives inside its object and would move with it; no font is that short.
        if (contents.size() > sizeof(std::string)) {
            FT_New_Memory_Face(free_type.library, reinterpret_cast<const FT_Byte*>(contents.data()),
                               static_cast<FT_Long>(contents.size()), index, &face);
        }
    }
    return Accept(face, std::move(contents), change, error);
}

std::shared_ptr<Font> Font::Accept(FT_Face face, std::string contents, FontChange change,
                                   std::error_code& error) {
    error = std::make_error_code(std::errc::illegal_byte_sequence);
    if (!face)
        return nullptr;
    std::shared_ptr<Font> font(new Font(face, std::move(contents), change));
    if (!FT_IS_SCALABLE(face) || face->units_per_EM == 0)
        return nullptr;
    error.clear();
    font->ChooseCharacterMap();
    font->ReadMetrics();
    font->pairs_ = PairKerning::Read(face);
    return font;
}

Font::Font(FT_Face face, std::string contents, FontChange change)
    : contents_(std::move(contents)), face_(face), change_(change) {}

Font::~Font() {
    std::lock_guard guard(GetFreeType().mutex);
    FT_Done_Face(face_);
}

void Font::ChooseCharacterMap() {
    if (FT_Select_Charmap(face_, FT_ENCODING_UNICODE) == 0)
        return;
    symbol_ = FT_Select_Charmap(face_, FT_ENCODING_MS_SYMBOL) == 0;
    if (!symbol_ && face_->num_charmaps > 0)
        FT_Set_Charmap(face_, face_->charmaps[0]);
}

void Font::ReadMetrics() {
    FontMetrics& m = metrics_;
    m.units_per_em = face_->units_per_EM;
    m.ascender = face_->ascender;
    m.descender = face_->descender;
    m.windows_ascent = face_->ascender;
    m.windows_descent = -face_->descender;
    m.line_gap = face_->height - (face_->ascender - face_->descender);
    m.box = {static_cast<int>(face_->bbox.xMin), static_cast<int>(face_->bbox.yMin),
             static_cast<int>(face_->bbox.xMax), static_cast<int>(face_->bbox.yMax)};
    m.underline_width = face_->underline_thickness;
    // FreeType gives the middle of the line, the font and its callers its upper edge.
    m.underline_position = face_->underline_position + face_->underline_thickness / 2;
    m.strikeout_width = face_->underline_thickness;
    m.strikeout_position = m.units_per_em / 4;

    if (auto* post = static_cast<TT_Postscript*>(FT_Get_Sfnt_Table(face_, FT_SFNT_POST))) {
        m.italic_angle = static_cast<double>(post->italicAngle) / 65536;
        m.underline_position = post->underlinePosition;
    }
    if (change_.make_italic)
        m.italic_angle = -slant_degrees; // Or a caller would slant it a second time.
    if (auto* header = static_cast<TT_HoriHeader*>(FT_Get_Sfnt_Table(face_, FT_SFNT_HHEA)))
        m.line_gap = header->Line_Gap;
    auto* os2 = static_cast<TT_OS2*>(FT_Get_Sfnt_Table(face_, FT_SFNT_OS2));
    constexpr FT_UShort missing = 0xFFFF;
    if (os2 && os2->version != missing && os2->usWinAscent + os2->usWinDescent > 0) {
        m.windows_ascent = os2->usWinAscent;
        m.windows_descent = os2->usWinDescent;
        m.strikeout_position = os2->yStrikeoutPosition;
        m.strikeout_width = os2->yStrikeoutSize;
    }
    // What the designer's distance between lines is beyond the room that a line takes already.
    int line = m.ascender - m.descender + m.line_gap;
    m.external_leading = std::max(0, line - (m.windows_ascent + m.windows_descent));
}

uint32_t Font::GlyphOf(char32_t character) const {
    std::lock_guard guard(mutex_);
    return FindGlyph(character);
}

uint32_t Font::FindGlyph(char32_t character) const {
    constexpr char32_t symbols = 0xF000;
    uint32_t glyph = 0;
    if (symbol_ && character < 0x100)
        glyph = FT_Get_Char_Index(face_, symbols + character);
    return glyph ? glyph : FT_Get_Char_Index(face_, character);
}

int64_t Font::NextCharacter(int64_t character) const {
    std::lock_guard guard(mutex_);
    FT_UInt found = 0;
    FT_ULong code = character < 0
                        ? FT_Get_First_Char(face_, &found)
                        : FT_Get_Next_Char(face_, static_cast<FT_ULong>(character), &found);
    return found ? static_cast<int64_t>(code) : -1;
}

bool Font::LoadUnscaled(uint32_t glyph) const {
    if (FT_Load_Glyph(face_, glyph, FT_LOAD_NO_SCALE | FT_LOAD_NO_BITMAP) != 0 ||
        face_->glyph->format != FT_GLYPH_FORMAT_OUTLINE)
        return false;
    FT_Outline* outline = &face_->glyph->outline;
    if (change_.make_bold) {
        int thicker = metrics_.units_per_em / bold_part_of_em;
        FT_Outline_EmboldenXY(outline, thicker, 0);
        face_->glyph->metrics.horiAdvance += thicker;
    }
    if (change_.make_italic) {
        FT_Matrix lean = {0x10000, slant, 0, 0x10000};
        FT_Outline_Transform(outline, &lean);
    }
    return true;
}

std::optional<GlyphMetrics> Font::Measure(uint32_t glyph) const {
    std::lock_guard guard(mutex_);
    if (!LoadUnscaled(glyph))
        return std::nullopt;
    const FT_Glyph_Metrics& metrics = face_->glyph->metrics;
    FT_BBox box = {};
    if (face_->glyph->outline.n_points > 0)
        FT_Outline_Get_CBox(&face_->glyph->outline, &box);
    return GlyphMetrics{static_cast<int>(metrics.horiAdvance),
                        static_cast<int>(metrics.vertAdvance),
                        static_cast<int>(metrics.vertBearingY),
                        {static_cast<int>(box.xMin), static_cast<int>(box.yMin),
                         static_cast<int>(box.xMax), static_cast<int>(box.yMax)}};
}

int Font::Kerning(uint32_t left, uint32_t right) const {
    if (pairs_)
        return pairs_->Find(left, right);
    std::lock_guard guard(mutex_);
    FT_Vector kerning = {};
    if (FT_HAS_KERNING(face_))
        FT_Get_Kerning(face_, left, right, FT_KERNING_UNSCALED, &kerning);
    return static_cast<int>(kerning.x);
}

std::optional<GlyphOutline> Font::Outline(uint32_t glyph) const {
    std::lock_guard guard(mutex_);
    if (!LoadUnscaled(glyph))
        return std::nullopt;
    constexpr FT_Outline_Funcs steps = {MoveTo, LineTo, QuadraticTo, CubicTo, 0, 0};
    GlyphOutline outline;
    if (FT_Outline_Decompose(&face_->glyph->outline, &steps, &outline) != 0)
        return std::nullopt;
    return outline;
}

} // namespace platform
