#include "albumist/LustraEffects/Lfx/picture.h"

#include "albumist/LustraEffects/Lfx/library.h"
#include "albumist/LustraEffects/Lfx/xml.h"
#include "platform/base/file.h"
#include "platform/draw/device_context.h"

namespace {

constexpr int largest_thumbnail = 4096;
constexpr int rendered_image_margin = 5;
constexpr std::string_view hex_digits = "0123456789ABCDEF";

struct ThumbnailImage {
    std::string file = "unknown";
    int x = 0;
    int y = 0;
    int opacity = 1;
    std::string format = "hex";

    LFX_Element Element() {
        return {
            "image",
            {{"file", &file}, {"x", &x}, {"y", &y}, {"opacity", &opacity}, {"format", &format}}};
    }
};

int HexValue(char digit) {
    return (digit <= '9' ? digit - '0' : digit - 'A' + 10) & 15;
}

} // namespace

LFX_Pixels::LFX_Pixels(int columns, int rows)
    : width(columns), height(rows), bytes(static_cast<size_t>(row_bytes()) * rows) {}

void LFX_Pixels::Draw(platform::DeviceContext& context, const platform::Rect& rect) const {
    context.StretchDIBits(rect, {0, 0, width, height}, {width, -height, 24}, bytes.data());
}

std::string LFX_FindImageFile(const std::string& path, std::string_view folder) {
    const auto is_file = [](const std::string& candidate) {
        const auto info = platform::GetFileInfo(candidate);
        return info && !info->is_folder;
    };
    if (is_file(path))
        return path;
    if (folder.empty())
        return {};
    const size_t separator = path.find('\\');
    const std::string below =
        std::string(folder) + (separator == path.npos ? "\\" + path : path.substr(separator));
    return is_file(below) ? below : "";
}

bool LFX_ImageData::Load(const std::string& path, int x, int y, std::string_view folder) {
    stored_name_ = path;
    file_name_ = LFX_FindImageFile(path, folder);
    if (file_name_.empty()) {
        const std::string& graphics = LFX_Library::Instance()->folders().graphics;
        file_name_ = LFX_FindImageFile(graphics + "\\image-not-found.fpx", folder);
    }
    x_ = x;
    y_ = y;
    loaded_ = true;
    return !file_name_.empty();
}

bool LFX_ImageData::ReadThumbnail(LFX_XmlReader& reader) {
    pixels_.reset();
    ThumbnailImage image;
    bool described = false;
    for (const int depth = reader.tag_depth(); reader.NextIn(depth);) {
        if (reader.Read(image.Element())) {
            SetFileName(image.file);
            described = true;
        } else if (described && reader.Is("data")) {
            DecodeHex(reader, image.x, image.y);
        }
    }
    if (!pixels_)
        LFX_Errors().Set(LFX_error_loading, "thumbnail");
    return pixels_.has_value();
}

bool LFX_ImageData::DecodeHex(LFX_XmlReader& reader, int width, int height) {
    if (width < 1 || width > largest_thumbnail || height < 1 || height > largest_thumbnail)
        return false;
    // The picture grows with its data, so that a short file cannot ask for much memory.
    LFX_Pixels pixels(width, 0);
    pixels.height = height;
    while (std::ssize(pixels.bytes) < height * pixels.row_bytes()) {
        char high = ' ';
        char low = ' ';
        while (high == ' ')
            if (!reader.source().ReadChar(high))
                return false;
        if (!reader.source().ReadChar(low))
            return false;
        pixels.bytes.push_back(static_cast<uint8_t>(HexValue(high) * 16 + HexValue(low)));
    }
    pixels_ = std::move(pixels);
    x_ = width;
    y_ = height;
    loaded_ = true;
    return true;
}

void LFX_ImageData::WriteThumbnail(LFX_XmlWriter& writer) const {
    if (!pixels_)
        return;
    std::string digits;
    for (const uint8_t byte : pixels_->bytes)
        digits.append({hex_digits[byte / 16], hex_digits[byte % 16]});
    ThumbnailImage image = {file_name_, pixels_->width, pixels_->height};
    writer.Open({"thumbnail"});
    writer.Open(image.Element());
    writer.Open({"data"});
    writer.Line(digits);
    writer.Close(3);
}

void LFX_ImageData::PrepareOutlinePreview(int size) {
    x_ = y_ = size;
    loaded_ = false;
}

void LFX_PreviewHolder::Draw(platform::DeviceContext& context, const platform::Rect& rect) const {
    if (picture_ && picture_->pixels())
        picture_->pixels()->Draw(context, rect);
}

void LFX_PreviewHolder::SetThumbnailPixels(LFX_Pixels pixels) {
    if (picture_)
        picture_->SetPixels(std::move(pixels));
}

void LFX_Graphic::Load(const std::string& path, int x, int y, std::string_view folder) {
    SetPicture(LFX_ImageData());
    GetPicture()->Load(path, x, y, folder);
}

void LFX_RenderedImage::Draw(platform::DeviceContext& context, const platform::Rect& rect) const {
    pixels_.Draw(context, platform::Inflate(rect, -rendered_image_margin, -rendered_image_margin));
}
