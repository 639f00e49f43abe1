// Everything that the renderer's core and its back ends share. Read node.h for the scene,
// surface.h for pictures on their way to the output, and backend.h for what the core asks of a back
// end.
//
// Errors. Inside the lock a function that runs out of memory throws std::bad_alloc. For any other
// error it calls vwd_report_error and then either answers false or throws vwd_failure. The public
// functions catch both: running out of memory becomes error 2000, and the call fails.
#pragma once

#include <array>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <mutex>
#include <new>
#include <stdexcept>
#include <thread>
#include <unordered_set>
#include <utility>

#include "albumist/screen/area.h"
#include "albumist/screen/backend.h"
#include "albumist/screen/glyph_run.h"
#include "albumist/screen/image.h"
#include "albumist/screen/matrix.h"
#include "albumist/screen/node.h"
#include "albumist/screen/output.h"
#include "albumist/screen/pixel_formats.h"
#include "albumist/screen/stroker.h"
#include "albumist/screen/surface.h"
#include "albumist/screen/vwd.h"

// ---- Errors

enum vwd_error_number {
    VWD_ERROR_COORDINATE = 1000,
    VWD_ERROR_MEMORY = 2000,
    VWD_ERROR_SINGULAR_MATRIX = 3001,
    VWD_ERROR_DIRECTDRAW_FORMAT = 6101,
    VWD_ERROR_GDI = 7100,
    VWD_ERROR_DIRECTDRAW = 7200,
    VWD_ERROR_PALETTE = 10000,
};

// Thrown after an error was reported.
struct vwd_failure : std::exception {};

// The first error of a thread stays until the thread clears it.
void vwd_report_error(vwd_context& context, int number, const char* argument0 = nullptr,
                      const char* argument1 = nullptr, const char* argument2 = nullptr,
                      const char* argument3 = nullptr);
void vwd_report_out_of_memory(vwd_context& context);
// For a call to the system layer that failed: `reason` is its text for people.
void vwd_report_win32_error(vwd_context& context, const char* function, const char* reason);
// Takes back the thread's newest error, so that a step can be tried another way.
void vwd_end_error_scope(vwd_context& context);

struct vwd_error_slot {
    std::thread::id thread;
    int number = 0;
    int nesting = 0; // 0: the slot is free.
    char text[vwd_error_text_size] = {};
};

// ---- The context

struct vwd_area_work;   // Of area.cpp.
struct vwd_font_cache;  // Of font_cache.cpp.
struct vwd_glyph_cache; // Of glyph_set.cpp.

struct vwd_context {
    vwd_context();
    ~vwd_context();

    std::recursive_mutex lock;
    std::array<vwd_error_slot, 5> errors;
    std::unique_ptr<vwd_area_work> area_work;
    std::array<vwd_pixel_functions, vwd_pixel_format_count> pixel_functions;
    vwd_pyramid_cache pyramids;
    std::unordered_set<vwd_node*> nodes; // All that live.
    int default_render_flags = 0;
    vwd_stroker stroker;
    std::unique_ptr<vwd_font_cache> fonts;
    std::unique_ptr<vwd_glyph_cache> glyphs;
    int surface_pack_format = VWD_PACK_NONE; // Of the surfaces that the renderer makes.

    int backend_kind = VWD_BACKEND_SOFTWARE;
    bool whole_window = false; // Drawing reaches over the window's frame.
    vwd_backend_table backend = {};
    std::unique_ptr<vwd_backend_data> backend_data;
    vwd_output output;

    vwd_notification notification = nullptr;
    void* notification_value = nullptr;
};

// A list for the caller, who frees it with vwd_free; null when it is empty.
template <typename T>
T* vwd_copy_list(const std::vector<T>& list) {
    if (list.empty())
        return nullptr;
    void* copy = std::malloc(list.size() * sizeof(T));
    if (!copy)
        throw std::bad_alloc();
    return static_cast<T*>(std::memcpy(copy, list.data(), list.size() * sizeof(T)));
}

void vwd_add_memory_usage(vwd_memory_usage& total, const vwd_memory_usage& part);

// The frame of every public function: holds the lock, and turns what is thrown into an error and
// the value that stands for failure.
template <typename Action>
auto vwd_call(vwd_context* context, Action&& action) -> decltype(action()) {
    const std::lock_guard guard(context->lock);
    try {
        return action();
    } catch (const vwd_failure&) {
    } catch (const std::bad_alloc&) {
        vwd_report_out_of_memory(*context);
    } catch (const std::length_error&) { // A container would have grown beyond all memory.
        vwd_report_out_of_memory(*context);
    }
    return decltype(action())();
}
