// The engine's pictures: thumbnails, the last render of a layer, and graphics, which are only the
// names of image files that page text will draw.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/draw/geometry.h"

namespace platform {
class DeviceContext;
}
class LFX_XmlReader;
class LFX_XmlWriter;

constexpr double LFX_screen_resolution = 72 / 25.4; // Pixels a millimetre.
constexpr int LFX_preview_size = 64;

// Rows from the top down, each a whole number of 32-bit words; a pixel is blue, green, red.
struct LFX_Pixels {
    LFX_Pixels(int columns, int rows);
    int row_bytes() const { return (width * 3 + 3) / 4 * 4; }
    void Draw(platform::DeviceContext& context, const platform::Rect& rect) const;

    int width;
    int height;
    double x_resolution = LFX_screen_resolution;
    double y_resolution = LFX_screen_resolution;
    std::vector<uint8_t> bytes;
};

class LFX_Drawable {
public:
    virtual ~LFX_Drawable() = default;
    virtual void Draw(platform::DeviceContext& context, const platform::Rect& rect) const = 0;
};

// The path itself when there is such a file, else the same below the folder, without what stands
// before its first backslash: for `a\b.png` the `b.png` in the folder itself. Empty when there is
// neither.
std::string LFX_FindImageFile(const std::string& path, std::string_view folder);

class LFX_ImageData {
public:
    // Finds the file, or else the picture that stands for missing ones, and reads none of it. That
    // is "Graphic\image-not-found.fpx", below the library's root or the folder. The two numbers are
    // only kept.
    bool Load(const std::string& path, int x, int y, std::string_view folder);
    void SetFileName(std::string name) { file_name_ = stored_name_ = std::move(name); }
    const std::string& file_name() const { return file_name_; } // Empty when nothing was found.
    // What an effect file says: the name asked for, which may count from the folder.
    const std::string& stored_name() const { return stored_name_; }
    int x() const { return x_; }
    int y() const { return y_; }
    bool loaded() const { return loaded_; }

    // Reads the "thumbnail" element that the reader has just started.
    bool ReadThumbnail(LFX_XmlReader& reader);
    void WriteThumbnail(LFX_XmlWriter& writer) const;
    // Takes the bytes of a picture as pairs of hexadecimal digits, past the parser.
    bool DecodeHex(LFX_XmlReader& reader, int width, int height);
    // An outline's preview has a size and no pixels.
    void PrepareOutlinePreview(int size);

    void SetPixels(LFX_Pixels pixels) { pixels_ = std::move(pixels); }
    const std::optional<LFX_Pixels>& pixels() const { return pixels_; }
    int Width() const { return pixels_ ? pixels_->width : -1; }
    int Height() const { return pixels_ ? pixels_->height : -1; }

private:
    std::string file_name_;
    std::string stored_name_;
    std::optional<LFX_Pixels> pixels_;
    int x_ = 0;
    int y_ = 0;
    bool loaded_ = true;
};

class LFX_PreviewHolder : public LFX_Drawable {
public:
    void Draw(platform::DeviceContext& context, const platform::Rect& rect) const override;
    LFX_ImageData* GetPicture() { return picture_ ? &*picture_ : nullptr; }
    const LFX_ImageData* GetPicture() const { return picture_ ? &*picture_ : nullptr; }
    void SetPicture(std::optional<LFX_ImageData> picture) { picture_ = std::move(picture); }
    void SetThumbnailPixels(LFX_Pixels pixels); // Dropped when there is no picture.

private:
    std::optional<LFX_ImageData> picture_;
};

class LFX_Graphic : public LFX_PreviewHolder {
public:
    // Has a picture afterwards, whether the file was found or not.
    void Load(const std::string& path, int x = 0, int y = 0, std::string_view folder = {});
};

class LFX_RenderedImage : public LFX_Drawable {
public:
    explicit LFX_RenderedImage(LFX_Pixels pixels) : pixels_(std::move(pixels)) {}
    const LFX_Pixels& pixels() const { return pixels_; }
    // Leaves a margin of five pixels.
    void Draw(platform::DeviceContext& context, const platform::Rect& rect) const override;

private:
    LFX_Pixels pixels_;
};
