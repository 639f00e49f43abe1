#include "albumist/screen/d3d/textures.h"

#include "albumist/screen/rects.h"

namespace {

constexpr double share_of_texture_memory = 0.35;
constexpr int texture_margin = 20;

// Images over the same pixels of a caller are one.
vwd_pyramid_key KeyOf(const vwd_image& image) {
    if (image.external)
        return {image.pixels, image.width, image.height, image.stride};
    return {&image, image.width, image.height, 0};
}

// A stretch of this length with the same middle, moved to lie between 0 and `limit`.
std::pair<int, int> CentreOn(int low, int high, int length, int limit) {
    length = std::min(length, limit);
    const int start = std::clamp(low - (length - (high - low)) / 2, 0, limit - length);
    return {start, start + length};
}

} // namespace

vwd_d3d_texture_set::vwd_d3d_texture_set(vwd_context& context, const vwd_d3d_device& device)
    : context_(context), device_(device),
      budget_(static_cast<size_t>(static_cast<double>(device->GetAvailableTextureMem()) *
                                  share_of_texture_memory)) {}

vwd_d3d_texture_ref vwd_d3d_texture_set::EntryFor(vwd_image& image) {
    const vwd_pyramid_key key = KeyOf(image);
    if (vwd_d3d_texture_ref known = entries_[key].lock())
        return known;
    const vwd_d3d_texture_ref entry(new vwd_d3d_texture_entry,
                                    [this, key](vwd_d3d_texture_entry* ended) {
                                        Release(*ended);
                                        entries_.erase(key);
                                        delete ended;
                                    });
    entry->image = vwd_img_share(&image);
    entries_[key] = entry;
    return entry;
}

void vwd_d3d_texture_set::Outdate(const vwd_image& image) {
    if (const auto known = entries_.find(KeyOf(image)); known != entries_.end())
        if (const vwd_d3d_texture_ref entry = known->second.lock())
            Release(*entry);
}

vwd_d3d_texture_part vwd_d3d_texture_set::TextureFor(const vwd_d3d_texture_ref& entry,
                                                     const vwd_rect& needed) {
    const auto holds = [&] { return entry->texture && vwd_covers(entry->covered, needed); };
    if (entry->texture && !holds())
        Make(*entry, vwd_around(entry->covered, needed));
    if (!holds() && entry.use_count() == 1 && !entry->of_this_frame)
        Release(*entry);
    if (!entry->texture)
        Make(*entry, needed);
    if (holds())
        return {entry->texture, vwd_moved(needed, -entry->covered.x0, -entry->covered.y0)};
    return {Upload(*entry->image, needed), vwd_moved(needed, -needed.x0, -needed.y0)};
}

// Leaves the entry as it is when there is no room.
void vwd_d3d_texture_set::Make(vwd_d3d_texture_entry& entry, const vwd_rect& wanted) {
    vwd_image& image = *entry.image;
    const vwd_rect wide =
        vwd_common(vwd_widened(wanted, texture_margin), {0, 0, image.width, image.height});
    const platform::Size size = device_.TextureSize(vwd_d3d_size_of(wide));
    const auto bytes = static_cast<size_t>(int64_t{4} * size.width * size.height);
    if (size.width > device_.caps().MaxTextureWidth ||
        size.height > device_.caps().MaxTextureHeight || !MakeRoom(entry, bytes))
        return;
    Release(entry);
    const auto [x0, x1] = CentreOn(wide.x0, wide.x1, size.width, image.width);
    const auto [y0, y1] = CentreOn(wide.y0, wide.y1, size.height, image.height);
    entry.covered = {x0, y0, x1, y1};
    platform::D3DTexture texture = Upload(image, entry.covered);
    of_this_frame_.push_back(&entry);
    entry.texture = std::move(texture);
    entry.of_this_frame = true;
    entry.bytes = bytes;
    bytes_in_use_ += bytes;
}

// Nothing goes unless that helps. The entry's own texture is about to go anyway.
bool vwd_d3d_texture_set::MakeRoom(const vwd_d3d_texture_entry& entry, size_t bytes) {
    size_t room = budget_ - bytes_in_use_ + entry.bytes;
    std::vector<vwd_d3d_texture_entry*> going;
    for (auto old = older_.begin(); room < bytes && old != older_.end(); ++old)
        if (*old != &entry) {
            room += (*old)->bytes;
            going.push_back(*old);
        }
    if (room < bytes)
        return false;
    for (vwd_d3d_texture_entry* old : going)
        Release(*old);
    return true;
}

void vwd_d3d_texture_set::Release(vwd_d3d_texture_entry& entry) {
    if (!std::exchange(entry.texture, nullptr))
        return;
    (std::exchange(entry.of_this_frame, false) ? of_this_frame_ : older_).remove(&entry);
    bytes_in_use_ -= std::exchange(entry.bytes, 0);
}

// The last column and row come twice where there is room, for a sample that falls just beyond.
platform::D3DTexture vwd_d3d_texture_set::Upload(vwd_image& image, const vwd_rect& part) {
    const platform::Size size = vwd_d3d_size_of(part);
    platform::D3DTexture texture = device_.CreateTexture(size, false);
    const platform::Size written = {std::min(size.width + 1, texture->GetDesc().width),
                                    std::min(size.height + 1, texture->GetDesc().height)};
    platform::D3DLOCKED_RECT locked;
    vwd_d3d_check(context_, texture->LockRect(locked, written, false), "CreateTexture");
    vwd_img_lock(image, false, part);
    for (int y = 0; y < written.height; ++y) {
        uint32_t* row = locked.bits + static_cast<size_t>(y) * locked.pitch / sizeof(uint32_t);
        std::copy_n(image.row(std::min(part.y0 + y, part.y1 - 1)) + part.x0, size.width, row);
        row[written.width - 1] = row[size.width - 1];
    }
    vwd_unlock_image(&image);
    texture->UnlockRect();
    return texture;
}

// Of those made together, the largest go first.
void vwd_d3d_texture_set::EndFrame() {
    of_this_frame_.sort([](const auto* a, const auto* b) { return a->bytes > b->bytes; });
    for (vwd_d3d_texture_entry* entry : of_this_frame_)
        entry->of_this_frame = false;
    older_.splice(older_.end(), of_this_frame_);
}

void vwd_d3d_texture_set::ReleaseFrameTextures() {
    while (!of_this_frame_.empty())
        Release(*of_this_frame_.front());
}
