#include "platform/d3d8/resources.h"

namespace platform::d3d8 {
namespace {

constexpr GLenum pixel_order = GL_BGRA, pixel_type = GL_UNSIGNED_INT_8_8_8_8_REV;

} // namespace

GlSurface::GlSurface(std::shared_ptr<GlContext> gl, Size size, D3DUSAGE usage)
    : gl_(std::move(gl)), size_(size), usage_(usage) {
    const std::lock_guard current(*gl_);
    glGenTextures(1, &name_);
    glBindTexture(GL_TEXTURE_2D, name_);
    if (usage == D3DUSAGE_DEPTHSTENCIL)
        glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH24_STENCIL8, size.width, size.height, 0,
                     GL_DEPTH_STENCIL, GL_UNSIGNED_INT_24_8, nullptr);
    else
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, size.width, size.height, 0, pixel_order,
                     pixel_type, nullptr);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    gl_->texture_bytes += BytesOf(size);
    if (usage != D3DUSAGE_TEXTURE) {
        gl_->target_bytes += BytesOf(size);
        ++gl_->unmanaged_resources;
    }
}

GlSurface::~GlSurface() {
    const std::lock_guard current(*gl_);
    glDeleteTextures(1, &name_);
    gl_->texture_bytes -= BytesOf(size_);
    if (usage_ != D3DUSAGE_TEXTURE) {
        gl_->target_bytes -= BytesOf(size_);
        --gl_->unmanaged_resources;
    }
}

D3DRESULT GlSurface::LockRect(D3DLOCKED_RECT& locked, Size size, bool read_only) {
    if (size.width < 1 || size.height < 1 || size.width > size_.width || size.height > size_.height)
        return D3DERR_INVALIDCALL;
    to_write_ = read_only ? Size() : size;
    if (read_only)
        Read(MakeRect({}, size), locked_);
    else
        locked_.resize(BytesOf(size) / sizeof(uint32_t));
    locked = {locked_.data(), BytesOf({size.width, 1})};
    return D3D_OK;
}

void GlSurface::UnlockRect() {
    const std::lock_guard current(*gl_);
    glBindTexture(GL_TEXTURE_2D, name_);
    if (to_write_.width > 0)
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, to_write_.width, to_write_.height, pixel_order,
                        pixel_type, locked_.data());
    locked_ = std::vector<uint32_t>();
}

void GlSurface::Read(const Rect& part, std::vector<uint32_t>& pixels) {
    pixels.resize(BytesOf(part.size()) / sizeof(uint32_t));
    const std::lock_guard current(*gl_);
    glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, name_, 0);
    glReadPixels(part.left, part.top, part.width(), part.height(), pixel_order, pixel_type,
                 pixels.data());
    glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, 0, 0);
}

GlBuffer::GlBuffer(std::shared_ptr<GlContext> gl, size_t bytes)
    : gl_(std::move(gl)), contents_(bytes) {
    const std::lock_guard current(*gl_);
    glGenBuffers(1, &name_);
    ++gl_->unmanaged_resources;
}

GlBuffer::~GlBuffer() {
    const std::lock_guard current(*gl_);
    glDeleteBuffers(1, &name_);
    --gl_->unmanaged_resources;
}

void GlBuffer::Unlock() {
    const std::lock_guard current(*gl_);
    glBindBuffer(GL_COPY_WRITE_BUFFER, name_);
    glBufferData(GL_COPY_WRITE_BUFFER, static_cast<GLsizeiptr>(contents_.size()), contents_.data(),
                 GL_STREAM_DRAW);
}

} // namespace platform::d3d8
