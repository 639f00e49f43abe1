#include "albumist/screen/backend.h"
#include "albumist/screen/d3d/d3d.h"
#include "albumist/screen/rects.h"
#include "albumist/screen/soft/soft.h"

vwd_context* vwd_create_context(vwd_window window, int rect_count, const vwd_rect* rects, int flags,
                                int backend, int* fallback_reason, char* error_text) {
    vwd_d3d_fallback reason = VWD_D3D_IN_USE;
    vwd_context* direct = nullptr;
    if (backend == VWD_BACKEND_DIRECT3D)
        direct = vwd_d3d_create_context(vwd_d3d_load_runtime(), window,
                                        vwd_rects(rect_count, rects), flags, reason, error_text);
    if (fallback_reason)
        *fallback_reason = reason;
    if (backend == VWD_BACKEND_DIRECT3D && reason == VWD_D3D_IN_USE)
        return direct;
    return vwd_create_window_context({vwd_soft_install, vwd_soft_teardown}, window, rect_count,
                                     rects, flags, error_text);
}

vwd_context* vwd_create_callback_context(int rect_count, const vwd_rect* rects, vwd_span_copy copy,
                                         vwd_span_fill fill, vwd_span_commands commands,
                                         void* user_value, char* error_text) {
    return vwd_create_caller_context({vwd_soft_install, vwd_soft_teardown}, rect_count, rects,
                                     {copy, fill, commands}, user_value, error_text);
}
