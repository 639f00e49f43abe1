#include "platform/fonts/sized_font.h"

#include <algorithm>
#include <cmath>

#include "platform/fonts/free_type.h"

#include FT_BITMAP_H
#include FT_OUTLINE_H
#include FT_SIZES_H

namespace platform {
namespace {

constexpr int largest_size = 8192;
constexpr int64_t most_raster_pixels = 1 << 26;
constexpr size_t most_extents = 20000;

int ToPixels(FT_Pos position) {
    return static_cast<int>((position + 32) >> 6);
}

int FloorPixels(FT_Pos position) {
    return static_cast<int>(position >> 6);
}

int CeilingPixels(FT_Pos position) {
    return static_cast<int>((position + 63) >> 6);
}

FT_Fixed Fixed(double value) {
    return static_cast<FT_Fixed>(std::lround(std::clamp(value, -1000.0, 1000.0) * 65536));
}

} // namespace

SizedFont::SizedFont(std::shared_ptr<const Font> font, int pixels)
    : font_(std::move(font)), pixels_(std::clamp(pixels, 1, largest_size)) {
    {
        std::lock_guard guard(font_->mutex_);
        if (FT_New_Size(font_->face_, &size_) != 0)
            throw std::bad_alloc();
        FT_Activate_Size(size_);
        FT_Set_Pixel_Sizes(font_->face_, 0, static_cast<FT_UInt>(pixels_));
    }
    ReadMetrics();
}

SizedFont::~SizedFont() {
    std::lock_guard guard(font_->mutex_);
    FT_Done_Size(size_);
}

int SizedFont::Scale(int units) const {
    int em = font_->metrics().units_per_em;
    return static_cast<int>(std::floor(static_cast<double>(units) * pixels_ / em + 0.5));
}

void SizedFont::ReadMetrics() {
    const FontMetrics& units = font_->metrics();
    auto scaled = [&](int value) {
        return static_cast<double>(value) * pixels_ / units.units_per_em;
    };
    metrics_.ascent = Scale(units.windows_ascent);
    metrics_.descent = Scale(units.windows_descent);
    metrics_.internal_leading = std::max(0, metrics_.ascent + metrics_.descent - pixels_);
    metrics_.external_leading = Scale(units.external_leading);
    metrics_.average_width = Width(U'x');
    metrics_.box = {static_cast<int>(std::floor(scaled(units.box.x_min))),
                    static_cast<int>(std::floor(scaled(units.box.y_min))),
                    static_cast<int>(std::ceil(scaled(units.box.x_max))),
                    static_cast<int>(std::ceil(scaled(units.box.y_max)))};
    metrics_.underline_position = Scale(units.underline_position);
    metrics_.underline_width = std::max(1, Scale(units.underline_width));
}

// One-bit letters follow the font's hints in both directions, so that stems fall on whole pixels;
// grey ones only up and down, which keeps their shapes. Must be called under the font's lock.
bool SizedFont::Load(uint32_t glyph, RasterKind kind, bool hinted) const {
    FT_Face face = font_->face_;
    FT_Activate_Size(size_);
    FT_Int32 flags = FT_LOAD_NO_BITMAP;
    flags |= !hinted                       ? FT_LOAD_NO_HINTING
             : kind == RasterKind::one_bit ? FT_LOAD_TARGET_MONO
                                           : FT_LOAD_TARGET_NORMAL;
    if (FT_Load_Glyph(face, glyph, flags) != 0 || face->glyph->format != FT_GLYPH_FORMAT_OUTLINE)
        return false;
    if (font_->change_.make_bold) {
        // At least a whole pixel, or a thin stem would not change at all.
        FT_Pos thicker = std::max<FT_Pos>(64, ToPixels(pixels_ * 64 / bold_part_of_em) * 64);
        FT_Outline_EmboldenXY(&face->glyph->outline, thicker, 0);
        face->glyph->advance.x += thicker;
    }
    if (font_->change_.make_italic) {
        FT_Matrix lean = {0x10000, slant, 0, 0x10000};
        FT_Outline_Transform(&face->glyph->outline, &lean);
    }
    return true;
}

SizedFont::Extent SizedFont::Measure(char32_t character) const {
    std::lock_guard guard(font_->mutex_);
    if (auto known = extents_.find(character); known != extents_.end())
        return known->second;
    Extent extent;
    if (Load(font_->FindGlyph(character), RasterKind::one_bit, true)) {
        const FT_GlyphSlot slot = font_->face_->glyph;
        extent.advance = ToPixels(slot->advance.x);
        if (slot->outline.n_points > 0) {
            FT_BBox box;
            FT_Outline_Get_CBox(&slot->outline, &box);
            extent.left = FloorPixels(box.xMin);
            extent.width = CeilingPixels(box.xMax) - extent.left;
        }
    }
    if (extents_.size() >= most_extents)
        extents_.clear();
    return extents_[character] = extent;
}

int SizedFont::Width(char32_t character) const {
    return Measure(character).advance;
}

AbcWidths SizedFont::Abc(char32_t character) const {
    Extent extent = Measure(character);
    return {extent.left, extent.width, extent.advance - extent.left - extent.width};
}

int SizedFont::Kerning(char32_t left, char32_t right) const {
    return Scale(font_->Kerning(font_->GlyphOf(left), font_->GlyphOf(right)));
}

std::optional<GlyphRaster> SizedFont::Raster(char32_t character, RasterKind kind,
                                             const GlyphTransform& transform) const {
    std::lock_guard guard(font_->mutex_);
    bool upright = transform == GlyphTransform();
    if (!Load(font_->FindGlyph(character), kind, upright))
        return std::nullopt;
    FT_GlyphSlot slot = font_->face_->glyph;
    if (!upright) {
        FT_Matrix matrix = {Fixed(transform.a), Fixed(transform.c), Fixed(transform.b),
                            Fixed(transform.d)};
        FT_Outline_Transform(&slot->outline, &matrix);
    }
    GlyphRaster raster;
    if (slot->outline.n_points == 0)
        return raster;
    FT_BBox box;
    FT_Outline_Get_CBox(&slot->outline, &box);
    int64_t width = CeilingPixels(box.xMax) - FloorPixels(box.xMin);
    int64_t height = CeilingPixels(box.yMax) - FloorPixels(box.yMin);
    FT_Render_Mode mode = kind == RasterKind::one_bit ? FT_RENDER_MODE_MONO : FT_RENDER_MODE_NORMAL;
    if (width * height > most_raster_pixels || FT_Render_Glyph(slot, mode) != 0)
        return std::nullopt;
    const FT_Bitmap& bitmap = slot->bitmap;
    raster.left = slot->bitmap_left;
    raster.top = slot->bitmap_top;
    raster.width = static_cast<int>(bitmap.width);
    raster.height = static_cast<int>(bitmap.rows);
    raster.pitch = std::abs(bitmap.pitch);
    if (bitmap.buffer)
        raster.pixels.assign(bitmap.buffer, bitmap.buffer + size_t(raster.pitch) * bitmap.rows);
    return raster;
}

} // namespace platform
