// An OpenGL context without a window. It belongs to one thread at a time: to the one that holds it.
#pragma once

#include <epoxy/egl.h>
#include <epoxy/gl.h>
#include <memory>
#include <mutex>

namespace platform::d3d8 {

class GlContext {
public:
    static std::shared_ptr<GlContext> Create(); // Null where there is no OpenGL 3.3.
    GlContext(EGLDisplay display, EGLContext context) : display_(display), context_(context) {}
    GlContext(const GlContext&) = delete;
    ~GlContext();

    // For std::lock_guard. They nest.
    void lock();
    void unlock();

    size_t texture_bytes = 0;
    size_t target_bytes = 0;     // Those of them that can be drawn into.
    int unmanaged_resources = 0; // What a reset does not bring back.

private:
    const EGLDisplay display_;
    const EGLContext context_;
    std::recursive_mutex mutex_;
    int depth_ = 0;
};

} // namespace platform::d3d8
