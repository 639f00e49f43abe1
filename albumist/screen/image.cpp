#include "albumist/screen/image.h"

#include <cstdlib>
#include <new>

#include "albumist/screen/image_packing.h"
#include "albumist/screen/rects.h"
#include "albumist/screen/vwd_int.h"

namespace {

constexpr int pixel_size = sizeof(uint32_t);

vwd_rect Whole(const vwd_image& image) {
    return {0, 0, image.width, image.height};
}

// The system hands out large cleared memory without touching it.
void Allocate(vwd_image& image) {
    const auto rows = static_cast<size_t>(std::max(image.height, 1));
    const auto stride = static_cast<size_t>(std::max(image.stride, pixel_size));
    image.own_pixels.reset(static_cast<uint32_t*>(std::calloc(rows, stride)));
    if (!image.own_pixels)
        throw std::bad_alloc();
    image.pixels = image.own_pixels.get();
}

void DropPixels(vwd_image& image) {
    image.own_pixels.reset();
    image.pixels = nullptr;
}

void Unpack(vwd_image& image, const vwd_rect& box) {
    for (int y = box.y0; y < box.y1; ++y)
        vwd_unpack_row(image, y, box.x1, image.row(y));
}

void LockPackable(vwd_image& image, bool whole, vwd_rect box) {
    const vwd_rect all = Whole(image);
    box = whole ? all
                : vwd_rect{std::max(box.x0, 0), std::max(box.y0, 0), std::min(box.x1, all.x1),
                           std::min(box.y1, all.y1)};
    if (image.lock_count == 0) {
        Allocate(image);
        image.locked = {};
    }
    ++image.lock_count;
    const bool known = vwd_covers(image.locked, box);
    image.locked = vwd_around(image.locked, box);
    if (!image.packed.empty() && (whole || !known))
        Unpack(image, image.locked);
    if (whole) // Somebody may draw, so the packed copy is out of date from here on.
        std::vector<uint8_t>().swap(image.packed);
}

} // namespace

void vwd_image::free_pixels::operator()(uint32_t* p) const {
    std::free(p);
}

vwd_image_ref vwd_img_create(int pack_format, int width, int height) {
    vwd_image_ref image(new vwd_image);
    vwd_img_reshape(*image, pack_format, width, height);
    return image;
}

vwd_image_ref vwd_img_wrap_pixels(void* pixels, int width, int height, int stride) {
    vwd_image_ref image(new vwd_image);
    image->pixels = static_cast<uint32_t*>(pixels);
    image->width = width;
    image->height = height;
    image->stride = stride;
    image->external = true;
    return image;
}

void vwd_img_reshape(vwd_image& image, int pack_format, int width, int height) {
    if (width < 0 || height < 0 || width > INT_MAX / pixel_size)
        throw std::bad_alloc();
    DropPixels(image);
    std::vector<uint8_t>().swap(image.packed);
    image.external = false;
    image.lock_count = 0;
    image.width = width;
    image.height = height;
    image.stride = width * pixel_size;
    image.pack_format = vwd_can_pack(width, height) ? pack_format : VWD_PACK_NONE;
}

void vwd_img_lock(vwd_image& image, bool whole, const vwd_rect& box) {
    if (image.pack_format != VWD_PACK_NONE) {
        LockPackable(image, whole, box);
        return;
    }
    if (!image.pixels && !image.external)
        Allocate(image);
    ++image.lock_count;
}

size_t vwd_img_memory_share(const vwd_image& image) {
    const size_t pixels =
        image.own_pixels ? static_cast<size_t>(image.stride) * static_cast<size_t>(image.height)
                         : 0;
    return (sizeof(vwd_image) + pixels + image.packed.size()) /
           static_cast<size_t>(image.references);
}

void vwd_img_release(vwd_image* image) {
    if (--image->references == 0)
        delete image;
}

vwd_image* vwd_create_image(int pack_format, int width, int height) {
    try {
        return vwd_img_create(pack_format, width, height).release();
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}

vwd_image* vwd_add_image_ref(vwd_image* image) {
    ++image->references;
    return image;
}

void vwd_release_image(vwd_image* image) {
    if (image)
        vwd_img_release(image);
}

bool vwd_lock_image(vwd_image* image, bool whole, int x0, int y0, int x1, int y1) {
    try {
        vwd_img_lock(*image, whole, {x0, y0, x1, y1});
        return true;
    } catch (const std::bad_alloc&) {
        return false;
    }
}

void vwd_unlock_image(vwd_image* image) {
    if (image->lock_count == 0 || --image->lock_count > 0 || image->pack_format == VWD_PACK_NONE)
        return;
    try {
        if (image->packed.empty() && !vwd_pack_image(*image))
            image->pack_format = VWD_PACK_NONE;
    } catch (const std::bad_alloc&) {
        image->pack_format = VWD_PACK_NONE;
    }
    if (image->pack_format != VWD_PACK_NONE)
        DropPixels(*image);
}

uint32_t vwd_get_image_pixel(const vwd_image* image, int x, int y, uint32_t* pixel) {
    uint32_t value = 0;
    if (x >= 0 && y >= 0 && x < image->width && y < image->height) {
        if (!image->packed.empty())
            value = vwd_get_packed_pixel(*image, x, y);
        else if (image->pixels)
            value = image->row(y)[x];
    }
    if (pixel)
        *pixel = value;
    return value;
}
