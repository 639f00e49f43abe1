// Surfaces and buffers. A surface's first row is OpenGL's first too, so nothing is ever turned
// over.
#pragma once

#include "platform/d3d8/d3d8.h"
#include "platform/d3d8/gl_context.h"

namespace platform::d3d8 {

class GlSurface final : public IDirect3DSurface8 {
public:
    GlSurface(std::shared_ptr<GlContext> gl, Size size, D3DUSAGE usage);
    ~GlSurface() override;

    static size_t BytesOf(Size size) {
        return size_t{4} * static_cast<size_t>(size.width) * static_cast<size_t>(size.height);
    }
    static GLuint NameOf(const D3DSurface& surface) {
        return surface ? static_cast<GlSurface&>(*surface).name_ : 0;
    }

    Size GetDesc() const override { return size_; }
    D3DRESULT LockRect(D3DLOCKED_RECT& locked, Size size, bool read_only) override;
    void UnlockRect() override;

    void Read(const Rect& part, std::vector<uint32_t>& pixels);

private:
    const std::shared_ptr<GlContext> gl_;
    const Size size_;
    const D3DUSAGE usage_;
    GLuint name_ = 0;
    std::vector<uint32_t> locked_;
    Size to_write_;
};

class GlBuffer final : public IDirect3DBuffer8 {
public:
    GlBuffer(std::shared_ptr<GlContext> gl, size_t bytes);
    ~GlBuffer() override;

    static GLuint NameOf(const D3DBuffer& buffer) {
        return buffer ? static_cast<GlBuffer&>(*buffer).name_ : 0;
    }

    void* Lock() override { return contents_.data(); }
    void Unlock() override;

private:
    const std::shared_ptr<GlContext> gl_;
    GLuint name_ = 0;
    std::vector<std::byte> contents_;
};

} // namespace platform::d3d8
