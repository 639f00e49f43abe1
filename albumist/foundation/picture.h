// Pictures in memory, as skins and dialogs use them. Photos of the album go through the composition
// library instead.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "albumist/foundation/reference.h"
#include "platform/draw/device_context.h"

// 32-bit pixels: blue, green, red, alpha, rows from the top down without gaps. They belong to the
// image, or lie in memory that outlives it, such as a resource.
class IM_Pixels : public RC_Base {
public:
    IM_Pixels() = default;
    IM_Pixels(std::vector<uint8_t> own_pixels, int width, int height)
        : own_(std::move(own_pixels)), pixels_(own_), width_(width), height_(height) {}
    IM_Pixels(std::span<const uint8_t> pixels, int width, int height)
        : pixels_(pixels), width_(width), height_(height) {}

    std::span<const uint8_t> pixels() const { return pixels_; }
    int width() const { return width_; }
    int height() const { return height_; }

private:
    std::vector<uint8_t> own_;
    std::span<const uint8_t> pixels_;
    int width_ = 0;
    int height_ = 0;
};

// 24-bit pixels in the layout of bitmap files.
class IM_DIBitmap : public RC_Base {
public:
    IM_DIBitmap(std::vector<uint8_t> pixels, const platform::BitmapInfo& info)
        : pixels_(std::move(pixels)), info_(info) {}

    const platform::BitmapInfo& info() const { return info_; }
    std::span<const uint8_t> pixels() const { return pixels_; }
    // At its own size.
    void DrawCentred(platform::DeviceContext& context, const platform::Rect& rect) const;

private:
    std::vector<uint8_t> pixels_;
    platform::BitmapInfo info_;
};

// A JPEG picture in a file, or in bytes that outlive it. Only its size is read until somebody asks.
class IM_JpegImage : public RC_Base {
public:
    explicit IM_JpegImage(std::string path);
    explicit IM_JpegImage(std::span<const uint8_t> bytes);

    int width() const { return width_; } // 0 when it is no JPEG picture.
    int height() const { return height_; }

    // None when it cannot be read. With `transparent`, pixels with a channel above 159 are.
    RC_Ptr<IM_Pixels> Decode(bool transparent) const;
    RC_Ptr<IM_DIBitmap> DecodeBitmap() const;
    // Keeps the bitmap with the image.
    bool LoadBitmap();
    const IM_DIBitmap* bitmap() const { return bitmap_.get(); }

private:
    template <class Use>
    void Read(Use use) const;
    void ReadSize();

    std::string path_;
    std::span<const uint8_t> bytes_;
    int width_ = 0;
    int height_ = 0;
    RC_Ptr<IM_DIBitmap> bitmap_;
};
