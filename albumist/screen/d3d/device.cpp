#include "albumist/screen/d3d/device.h"

#include <bit>

using namespace platform;

vwd_d3d_fallback vwd_d3d_device::Start() {
    if (!runtime_.create)
        return runtime_.module ? VWD_D3D_NO_ENTRY : VWD_D3D_NO_LIBRARY;
    direct3d_.reset(runtime_.create(D3D_SDK_VERSION));
    if (!direct3d_)
        return VWD_D3D_NO_OBJECT;
    if (const vwd_d3d_fallback reason = CheckAdapter())
        return reason;
    if (const D3DRESULT result = direct3d_->CreateDevice(Parameters(), device_))
        return result == D3DERR_OUTOFVIDEOMEMORY ? VWD_D3D_NO_VIDEO_MEMORY : VWD_D3D_NO_DEVICE;
    SetUp();
    return VWD_D3D_IN_USE;
}

bool vwd_d3d_device::Restore() {
    ReleaseSurfaces();
    if (device_->TestCooperativeLevel() == D3DERR_DEVICELOST || CheckAdapter() != VWD_D3D_IN_USE ||
        !vwd_d3d_report(context_, device_->Reset(Parameters()), "Reset"))
        return false;
    SetUp();
    return true;
}

void vwd_d3d_device::ReleaseSurfaces() {
    frame_ = depth_stencil_ = back_buffer_ = nullptr;
}

bool vwd_d3d_device::vwd_d3d_check_display_mode() {
    const D3DFORMAT display = direct3d_->GetAdapterDisplayMode();
    format_ = display == D3DFMT_X8R8G8B8 ? D3DFMT_A8R8G8B8 : display;
    return direct3d_->CheckDeviceType(display, format_);
}

vwd_d3d_fallback vwd_d3d_device::CheckAdapter() {
    if (!vwd_d3d_check_display_mode())
        return VWD_D3D_WRONG_DISPLAY_MODE;
    stencil_format_ = D3DFMT_UNKNOWN;
    for (const D3DFORMAT format : {D3DFMT_D15S1, D3DFMT_D24S8, D3DFMT_D24X4S4})
        if (!stencil_format_ && format_ == D3DFMT_A8R8G8B8 &&
            direct3d_->CheckDeviceFormat(D3DUSAGE_DEPTHSTENCIL, format) &&
            direct3d_->CheckDepthStencilMatch(format_, format))
            stencil_format_ = format;
    draws_into_textures_ = direct3d_->CheckDeviceFormat(D3DUSAGE_RENDERTARGET, D3DFMT_A8R8G8B8);
    if (!stencil_format_ && !draws_into_textures_)
        return VWD_D3D_NO_FRAME_TEXTURE;
    if (!direct3d_->CheckDeviceFormat(D3DUSAGE_TEXTURE, D3DFMT_A8R8G8B8))
        return VWD_D3D_NO_TEXTURE_FORMAT;

    caps_ = direct3d_->GetDeviceCaps();
    constexpr uint32_t blends = 1 << D3DBLEND_ZERO | 1 << D3DBLEND_ONE | 1 << D3DBLEND_DESTALPHA |
                                1 << D3DBLEND_INVDESTALPHA;
    constexpr uint32_t shades = D3DPSHADECAPS_COLORGOURAUDRGB | D3DPSHADECAPS_ALPHAGOURAUDBLEND;
    constexpr int least_texture_side = 1024;
    if (caps_.DeviceType != D3DDEVTYPE_HAL)
        return VWD_D3D_NO_HARDWARE;
    if (!(caps_.Caps2 & D3DCAPS2_CANRENDERWINDOWED))
        return VWD_D3D_NOT_IN_A_WINDOW;
    if ((caps_.SrcBlendCaps & caps_.DestBlendCaps & blends) != blends ||
        (caps_.ShadeCaps & shades) != shades)
        return VWD_D3D_NO_BLENDING;
    if (std::max(caps_.MaxTextureWidth, caps_.MaxTextureHeight) < least_texture_side)
        return VWD_D3D_SMALL_TEXTURES;
    return VWD_D3D_IN_USE;
}

D3DPRESENT_PARAMETERS vwd_d3d_device::Parameters() const {
    const vwd_rect& box = context_.output.area.box;
    return {{std::max(box.x1, 1), std::max(box.y1, 1)},
            format_,
            context_.output.window,
            context_.whole_window};
}

void vwd_d3d_device::SetUp() {
    device_->SetRenderState(D3DRS_ALPHABLENDENABLE, true);
    device_->SetRenderState(D3DRS_ZWRITEENABLE, false);
    device_->SetRenderState(D3DRS_CULLMODE, D3DCULL_NONE);
    frame_ = device_->GetBackBuffer();
    const Size size = frame_->GetDesc();
    if (stencil_format_)
        vwd_d3d_check(context_,
                      device_->CreateDepthStencilSurface(size, stencil_format_, depth_stencil_),
                      "CreateDepthStencilSurface");
    else
        back_buffer_ = std::exchange(frame_, CreateTexture(size, true));
    device_->SetRenderTarget(frame_, depth_stencil_);
}

Size vwd_d3d_device::TextureSize(Size wanted) const {
    const auto side = [&](int length) {
        constexpr int least = 32;
        const bool powers = (caps_.TextureCaps & D3DPTEXTURECAPS_POW2) != 0;
        return std::max(powers ? static_cast<int>(std::bit_ceil(static_cast<unsigned>(length)))
                               : length,
                        least);
    };
    const int longer = side(std::max(wanted.width, wanted.height));
    return caps_.TextureCaps & D3DPTEXTURECAPS_SQUAREONLY
               ? Size{longer, longer}
               : Size{side(wanted.width), side(wanted.height)};
}

D3DTexture vwd_d3d_device::CreateTexture(Size wanted, bool render_target) const {
    D3DTexture texture;
    const D3DUSAGE usage = render_target ? D3DUSAGE_RENDERTARGET : D3DUSAGE_TEXTURE;
    vwd_d3d_check(context_, device_->CreateTexture(TextureSize(wanted), usage, texture),
                  "CreateTexture");
    return texture;
}

D3DSurface vwd_d3d_device::CreateRenderTarget(Size size) const {
    D3DSurface surface;
    vwd_d3d_check(context_, device_->CreateRenderTarget(size, surface), "CreateRenderTarget");
    return surface;
}
