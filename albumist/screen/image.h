// What the renderer does with images beyond the public functions, and their pyramids: an image
// halved again and again, so that showing it small needs few pixels. Leaves that show the same
// pixels share one pyramid.
#pragma once

#include <compare>
#include <map>
#include <memory>
#include <vector>

#include "albumist/screen/vwd.h"

void vwd_img_release(vwd_image* image);

// One reference on an image.
struct vwd_image_releaser {
    void operator()(vwd_image* image) const { vwd_img_release(image); }
};
using vwd_image_ref = std::unique_ptr<vwd_image, vwd_image_releaser>;
inline vwd_image_ref vwd_img_share(vwd_image* image) {
    return vwd_image_ref(vwd_add_image_ref(image));
}

// These throw std::bad_alloc when memory runs out.
vwd_image_ref vwd_img_create(int pack_format, int width, int height);
vwd_image_ref vwd_img_wrap_pixels(void* pixels, int width, int height, int stride);
// Gives an image another size. Its old pixels are gone.
void vwd_img_reshape(vwd_image& image, int pack_format, int width, int height);
void vwd_img_lock(vwd_image& image, bool whole, const vwd_rect& box);

// Locks an image for reading, or the whole of it for writing. Without an image there is nothing to
// do.
class vwd_image_lock {
public:
    vwd_image_lock(vwd_image* image, bool whole) : image_(image) {
        if (image)
            vwd_img_lock(*image, whole, {0, 0, image->width, image->height});
    }
    ~vwd_image_lock() {
        if (image_)
            vwd_unlock_image(image_);
    }
    vwd_image_lock(const vwd_image_lock&) = delete;
    vwd_image_lock& operator=(const vwd_image_lock&) = delete;

private:
    vwd_image* image_;
};

size_t vwd_img_memory_share(const vwd_image& image);

// ---- Pyramids

enum vwd_odd_flag { VWD_ODD_WIDTH = 1, VWD_ODD_HEIGHT = 2 };

struct vwd_mip_level {
    vwd_image_ref image;
    double scale = 1; // Pixels of level 0 across one pixel of this one.
    int odd_flags =
        0; // Whether a level above had an odd size, so that the last texels are partial.
};

// What pyramids are shared by: the same pixels in memory, read the same way. Images that are kept
// packed count as themselves.
struct vwd_pyramid_key {
    const void* pixels = nullptr;
    int width = 0;
    int height = 0;
    int stride = 0;
    auto operator<=>(const vwd_pyramid_key&) const = default;
};

struct vwd_mip_pyramid {
    vwd_pyramid_key key;
    std::vector<vwd_mip_level> levels; // Level 0 is the image itself.
    int uses = 1;
};
using vwd_pyramid_cache = std::map<vwd_pyramid_key, std::unique_ptr<vwd_mip_pyramid>>;

void vwd_pyramid_release(vwd_context& context, vwd_mip_pyramid* pyramid);
struct vwd_pyramid_releaser {
    vwd_context* context = nullptr;
    void operator()(vwd_mip_pyramid* pyramid) const { vwd_pyramid_release(*context, pyramid); }
};
using vwd_pyramid_ref = std::unique_ptr<vwd_mip_pyramid, vwd_pyramid_releaser>;
void vwd_pyramid_get_memory_usage(const vwd_mip_pyramid& pyramid, vwd_memory_usage& usage,
                                  bool with_record);

// What an image leaf is drawn from: its image or the image's pyramid, never both.
struct vwd_image_source {
    vwd_image_ref image;
    vwd_pyramid_ref pyramid;
};

// For an image leaf: a source that the back end keeps.
vwd_image_source vwd_img_prepare(vwd_context& context, vwd_image& image, bool wants_pyramid);

void vwd_image_source_size(const vwd_image_source& source, int& width, int& height);
bool vwd_image_source_is_empty(const vwd_image_source& source);

// Which levels to draw from. `scale` is the size on the screen of one image pixel. Where lower and
// upper differ, the two are mixed.
struct vwd_mip_choice {
    int lower = 0;
    int upper = 0;
    int index = 0; // The one to use without mixing.
    bool operator==(const vwd_mip_choice&) const = default;
};
vwd_mip_choice vwd_mip_select_level(const vwd_mip_pyramid& pyramid, double scale);
int vwd_mip_level_for_scale(double scale);
