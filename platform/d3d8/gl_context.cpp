#include "platform/d3d8/gl_context.h"

namespace platform::d3d8 {
namespace {

// Nothing is shown through it, so one that needs no screen comes first.
EGLDisplay OpenDisplay() {
    if (!epoxy_has_egl())
        return EGL_NO_DISPLAY;
    const EGLDisplay display =
        epoxy_has_egl_extension(EGL_NO_DISPLAY, "EGL_MESA_platform_surfaceless")
            ? eglGetPlatformDisplayEXT(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr)
            : eglGetDisplay(EGL_DEFAULT_DISPLAY);
    return display != EGL_NO_DISPLAY && eglInitialize(display, nullptr, nullptr) ? display
                                                                                 : EGL_NO_DISPLAY;
}

} // namespace

std::shared_ptr<GlContext> GlContext::Create() {
    static const EGLDisplay display = OpenDisplay();
    if (display == EGL_NO_DISPLAY || !eglBindAPI(EGL_OPENGL_API) ||
        !epoxy_has_egl_extension(display, "EGL_KHR_surfaceless_context"))
        return nullptr;
    constexpr EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_CONTEXT_MINOR_VERSION, 3,
                                  EGL_NONE};
    const EGLContext context =
        eglCreateContext(display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, version);
    return context == EGL_NO_CONTEXT ? nullptr : std::make_shared<GlContext>(display, context);
}

GlContext::~GlContext() {
    eglDestroyContext(display_, context_);
}

void GlContext::lock() {
    mutex_.lock();
    if (depth_++ == 0) {
        eglBindAPI(EGL_OPENGL_API);
        eglMakeCurrent(display_, EGL_NO_SURFACE, EGL_NO_SURFACE, context_);
    }
}

void GlContext::unlock() {
    if (--depth_ == 0)
        eglMakeCurrent(display_, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    mutex_.unlock();
}

} // namespace platform::d3d8
