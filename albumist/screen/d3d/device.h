// The device of one context, with the surfaces that frames are drawn into.
//
// Frames need an alpha channel. Where the back buffer has none, or no stencil fits it, they are
// drawn into a texture, and what is finished is copied from there.
#pragma once

#include "albumist/screen/d3d/d3d.h"
#include "albumist/screen/d3d/errors.h"

class vwd_d3d_device {
public:
    vwd_d3d_device(vwd_context& context, vwd_d3d_runtime runtime)
        : context_(context), runtime_(std::move(runtime)) {}

    vwd_d3d_fallback Start();
    // For the output as it is now. False while the device stays lost.
    bool Restore();
    void ReleaseSurfaces();

    platform::IDirect3DDevice8* operator->() const { return device_.get(); }
    const platform::D3DCAPS8& caps() const { return caps_; }
    bool draws_into_textures() const { return draws_into_textures_; }

    // What the adapter makes of a wanted size.
    platform::Size TextureSize(platform::Size wanted) const;
    platform::D3DTexture CreateTexture(platform::Size wanted, bool render_target) const;
    platform::D3DSurface CreateRenderTarget(platform::Size size) const;

    // What is drawn into for the window. The back buffer is there only when the frame is a texture.
    const platform::D3DSurface& frame() const { return frame_; }
    const platform::D3DSurface& depth_stencil() const { return depth_stencil_; }
    const platform::D3DSurface& back_buffer() const { return back_buffer_; }

private:
    bool vwd_d3d_check_display_mode();
    vwd_d3d_fallback CheckAdapter();
    platform::D3DPRESENT_PARAMETERS Parameters() const;
    void SetUp();

    vwd_context& context_;
    vwd_d3d_runtime runtime_;
    std::unique_ptr<platform::IDirect3D8> direct3d_;
    std::unique_ptr<platform::IDirect3DDevice8> device_;
    platform::D3DSurface frame_, depth_stencil_, back_buffer_;
    platform::D3DCAPS8 caps_;
    platform::D3DFORMAT format_ = platform::D3DFMT_UNKNOWN;
    platform::D3DFORMAT stencil_format_ = platform::D3DFMT_UNKNOWN;
    bool draws_into_textures_ = false;
};

inline platform::Size vwd_d3d_size_of(const vwd_rect& rect) {
    return {rect.x1 - rect.x0, rect.y1 - rect.y0};
}

inline platform::Rect vwd_d3d_device_rect(const vwd_rect& rect) {
    return {rect.x0, rect.y0, rect.x1, rect.y1};
}
