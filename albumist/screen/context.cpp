#include <cstdio>
#include <cstdlib>

#include "albumist/screen/area_work.h"
#include "albumist/screen/font_cache.h"
#include "albumist/screen/glyph_set.h"
#include "albumist/screen/rects.h"
#include "albumist/screen/vwd_int.h"
#include "platform/base/text.h"

namespace {

constexpr int version[4] = {2, 4, 6, 0};
constexpr int build_date[3] = {1, 7, 2003};

constexpr const char* memory_text = "Memory allocation failure.";

void SetErrorText(char* buffer, const char* text) {
    if (buffer)
        platform::CopyText(buffer, vwd_error_text_size, text ? text : "");
}

// Makes a context whose output `open` sets up, or answers null with the reason.
template <typename Open>
vwd_context* Create(const vwd_installer& back_end, char* error_text, Open open) {
    return vwd_create_started_context(error_text, [&](vwd_context& context) {
        if (!back_end.install(context, context.backend))
            return false;
        try {
            if (open(context))
                return true;
        } catch (...) {
            back_end.teardown(context);
            throw;
        }
        back_end.teardown(context);
        return false;
    });
}

} // namespace

vwd_context::vwd_context()
    : area_work(std::make_unique<vwd_area_work>()), pixel_functions(vwd_memory_pixel_functions()),
      fonts(std::make_unique<vwd_font_cache>()), glyphs(std::make_unique<vwd_glyph_cache>()) {}

vwd_context::~vwd_context() = default;

vwd_context* vwd_create_started_context(char* error_text,
                                        const std::function<bool(vwd_context&)>& start) {
    SetErrorText(error_text, nullptr);
    std::unique_ptr<vwd_context> context;
    try {
        context = std::make_unique<vwd_context>();
    } catch (const std::bad_alloc&) {
        SetErrorText(error_text, memory_text);
        return nullptr;
    }
    if (vwd_call(context.get(), [&] { return start(*context); }))
        return context.release();
    const char* text = nullptr;
    vwd_get_error(context.get(), &text);
    SetErrorText(error_text, text ? text : memory_text);
    return nullptr;
}

vwd_context* vwd_create_window_context(const vwd_installer& back_end, vwd_window window,
                                       int rect_count, const vwd_rect* rects, int flags,
                                       char* error_text) {
    return Create(back_end, error_text, [&](vwd_context& context) {
        return vwd_output_open(context, window, vwd_rects(rect_count, rects), flags);
    });
}

vwd_context* vwd_create_caller_context(const vwd_installer& back_end, int rect_count,
                                       const vwd_rect* rects, const vwd_pixel_functions& functions,
                                       void* user_value, char* error_text) {
    return Create(back_end, error_text, [&](vwd_context& context) {
        context.pixel_functions[VWD_FORMAT_CALLBACK] = functions;
        vwd_output_set_callback_area(context, vwd_rects(rect_count, rects), user_value);
        return true;
    });
}

void vwd_destroy_context(vwd_context* context) {
    if (!context)
        return;
    context->lock.lock();
    context->backend.close(*context);
    context->lock.unlock();
    delete context;
}

void vwd_lock_context(vwd_context* context) {
    context->lock.lock();
}

void vwd_unlock_context(vwd_context* context) {
    context->lock.unlock();
}

int vwd_sync(vwd_context* context) {
    const std::lock_guard guard(context->lock);
    return 1;
}

void vwd_set_callback(vwd_context* context, vwd_notification function, void* user_value) {
    const std::lock_guard guard(context->lock);
    context->notification = function;
    context->notification_value = user_value;
}

void vwd_get_version(int numbers[4], const char** banner, const char** date) {
    static const auto texts = [] {
        std::pair<std::array<char, 64>, std::array<char, 16>> made;
        std::snprintf(made.first.data(), made.first.size(), "Viewdeck v%d.%d.%d.%d", version[0],
                      version[1], version[2], version[3]);
        std::snprintf(made.second.data(), made.second.size(), "%02d/%02d/%04d", build_date[0],
                      build_date[1], build_date[2]);
        return made;
    }();
    if (numbers)
        std::copy(std::begin(version), std::end(version), numbers);
    if (banner)
        *banner = texts.first.data();
    if (date)
        *date = texts.second.data();
}

int vwd_get_backend(vwd_context* context) {
    const std::lock_guard guard(context->lock);
    return context->backend_kind;
}

void vwd_get_max_image_size(vwd_context* context, int* width, int* height) {
    const std::lock_guard guard(context->lock);
    context->backend.get_max_image_size(*context, *width, *height);
}

// ---- Frames

vwd_window vwd_get_window(vwd_context* context) {
    const std::lock_guard guard(context->lock);
    return vwd_output_get_window(*context);
}

void vwd_set_paint_dc(vwd_context* context, platform::DeviceContext* device) {
    const std::lock_guard guard(context->lock);
    vwd_output_set_paint_dc(*context, device);
}

bool vwd_expose(vwd_context* context, int rect_count, const vwd_rect* rects, int* needs_render) {
    int needed = 0;
    const bool done = vwd_call(context, [&] {
        return context->backend.expose(*context, vwd_rects(rect_count, rects), needed);
    });
    if (needs_render)
        *needs_render = needed;
    return done;
}

bool vwd_resize(vwd_context* context, int rect_count, const vwd_rect* rects) {
    return vwd_call(
        context, [&] { return context->backend.resize(*context, vwd_rects(rect_count, rects)); });
}

bool vwd_render(vwd_context* context, vwd_node* root, bool present, int* redraw) {
    int refused = 0;
    const bool done = vwd_call(context, [&] {
        return present ? context->backend.render_scene(*context, *root, refused)
                       : context->backend.update_scene(*context, *root);
    });
    if (redraw)
        *redraw = refused;
    return done;
}

bool vwd_read_pixels(vwd_context* context, vwd_node* root, int rect_count, const vwd_rect* rects,
                     void* pixels, int stride, int format, int* status) {
    int result = 0;
    const bool done = vwd_call(context, [&] {
        if (format < 0 || format >= vwd_pixel_format_count ||
            !vwd_get_pixel_functions(*context, format).copy)
            return false;
        const vwd_area area = vwd_area_from_rects(*context, vwd_rects(rect_count, rects));
        return context->backend.read_pixels(*context, *root, pixels, area, stride, format, result);
    });
    if (status)
        *status = result;
    return done;
}

void vwd_free(vwd_context*, void* memory) {
    std::free(memory);
}

void vwd_release_memory(vwd_context* context, void* memory) {
    vwd_free(context, memory);
}

// ---- How new leaves are drawn

namespace {

bool SetDefaultFlag(vwd_context* context, int flag, int value) {
    const std::lock_guard guard(context->lock);
    context->default_render_flags = (context->default_render_flags & ~flag) | (value & flag);
    return true;
}

} // namespace

bool vwd_set_default_antialias(vwd_context* context, int value) {
    return SetDefaultFlag(context, VWD_RENDER_ANTIALIAS, value);
}

bool vwd_set_default_image_smoothing(vwd_context* context, int value) {
    return SetDefaultFlag(context, VWD_RENDER_SMOOTH, value);
}

bool vwd_set_default_image_hint(vwd_context* context, int value) {
    return SetDefaultFlag(context, VWD_RENDER_HINT, value);
}

bool vwd_set_default_precise_placement(vwd_context* context, int value) {
    return SetDefaultFlag(context, VWD_RENDER_PRECISE, value);
}

bool vwd_set_default_image_filter(vwd_context* context, int value) {
    return SetDefaultFlag(context, VWD_RENDER_FILTER, value);
}

// ---- Regions

namespace {

vwd_region* KeepRegion(vwd_region region) {
    return std::make_unique<vwd_region>(std::move(region)).release();
}

} // namespace

vwd_region* vwd_create_region(vwd_context* context, int rect_count, const vwd_real_rect* rects) {
    return vwd_call(context, [&] {
        return KeepRegion(
            vwd_region_from_rects(*context, {rects, static_cast<size_t>(std::max(rect_count, 0))}));
    });
}

void vwd_destroy_region(vwd_context* context, vwd_region* region) {
    const std::lock_guard guard(context->lock);
    delete region;
}

vwd_region* vwd_unite_regions(vwd_context* context, const vwd_region* a, const vwd_region* b) {
    return vwd_call(context, [&] { return KeepRegion(vwd_region_unite(*context, *a, *b)); });
}

vwd_region* vwd_intersect_regions(vwd_context* context, const vwd_region* a, const vwd_region* b) {
    return vwd_call(context, [&] { return KeepRegion(vwd_region_intersect(*context, *a, *b)); });
}

vwd_region* vwd_subtract_regions(vwd_context* context, const vwd_region* a, const vwd_region* b) {
    return vwd_call(context, [&] { return KeepRegion(vwd_region_subtract(*context, *a, *b)); });
}

bool vwd_get_region_rects(vwd_context* context, const vwd_region* region, int* count,
                          vwd_real_rect** rects) {
    return vwd_call(context, [&] {
        std::vector<vwd_real_rect> list;
        if (!vwd_region_get_rects(*region, list))
            return false;
        *rects = vwd_copy_list<vwd_real_rect>(list);
        *count = static_cast<int>(list.size());
        return true;
    });
}
