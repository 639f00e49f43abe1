// A device that draws triangles whose corners are given in pixels. The middle of a pixel lies at
// whole coordinates. Textures are read at the nearest texel. All pixels are 0xAARRGGBB.
//
// Any thread may call, but a scene ends on the thread that began it. Resources are shared pointers.
#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <vector>

#include "platform/windows/window.h"

namespace platform {

enum D3DRESULT : uint32_t {
    D3D_OK = 0,
    D3DERR_OUTOFVIDEOMEMORY = 0x8876017C,
    D3DERR_DEVICELOST = 0x88760868,
    D3DERR_DEVICENOTRESET = 0x88760869,
    D3DERR_NOTAVAILABLE = 0x8876086A,
    D3DERR_INVALIDCALL = 0x8876086C,
};

// ---- What an adapter can do

enum D3DFORMAT {
    D3DFMT_UNKNOWN = 0,
    D3DFMT_A8R8G8B8 = 21,
    D3DFMT_X8R8G8B8 = 22,
    D3DFMT_R5G6B5 = 23,
    D3DFMT_D15S1 = 73,
    D3DFMT_D24S8 = 75,
    D3DFMT_D24X4S4 = 79,
};
enum D3DDEVTYPE { D3DDEVTYPE_HAL = 1, D3DDEVTYPE_REF = 2 };
enum D3DUSAGE { D3DUSAGE_TEXTURE = 0, D3DUSAGE_RENDERTARGET = 1, D3DUSAGE_DEPTHSTENCIL = 2 };
enum D3DBLEND {
    D3DBLEND_ZERO,
    D3DBLEND_ONE,
    D3DBLEND_SRCALPHA,
    D3DBLEND_INVSRCALPHA,
    D3DBLEND_DESTALPHA,
    D3DBLEND_INVDESTALPHA,
    D3DBLEND_COUNT,
};
constexpr uint32_t D3DCAPS2_CANRENDERWINDOWED = 1;
constexpr uint32_t D3DPSHADECAPS_COLORGOURAUDRGB = 1, D3DPSHADECAPS_ALPHAGOURAUDBLEND = 2;
constexpr uint32_t D3DPTEXTURECAPS_POW2 = 1, D3DPTEXTURECAPS_SQUAREONLY = 2;

struct D3DCAPS8 {
    D3DDEVTYPE DeviceType = D3DDEVTYPE_HAL;
    uint32_t Caps2 = D3DCAPS2_CANRENDERWINDOWED;
    uint32_t SrcBlendCaps = ~0u; // A bit for each D3DBLEND.
    uint32_t DestBlendCaps = ~0u;
    uint32_t ShadeCaps = D3DPSHADECAPS_COLORGOURAUDRGB | D3DPSHADECAPS_ALPHAGOURAUDBLEND;
    uint32_t TextureCaps = 0;
    int MaxTextureWidth = 1024;
    int MaxTextureHeight = 1024;
    size_t MaxVertexIndex = 0xFFFF;
    size_t MaxPrimitiveCount = 0xFFFFF;
};

// A device keeps to this as it is at each moment, so a test can make a poorer adapter of it.
struct D3DADAPTER {
    D3DFORMAT display_format = D3DFMT_X8R8G8B8;
    bool presents = true;
    std::vector<std::pair<D3DUSAGE, D3DFORMAT>> formats = {{D3DUSAGE_TEXTURE, D3DFMT_A8R8G8B8},
                                                           {D3DUSAGE_RENDERTARGET, D3DFMT_A8R8G8B8},
                                                           {D3DUSAGE_DEPTHSTENCIL, D3DFMT_D24S8}};
    D3DCAPS8 caps;
    size_t texture_memory = size_t{512} << 20; // OpenGL does not say how much there is.
    bool taken_away = false;                   // The device is lost, and stays so until a reset.
};

// ---- Resources

struct D3DLOCKED_RECT {
    uint32_t* bits = nullptr;
    size_t pitch = 0; // In bytes.
};

class IDirect3DSurface8 {
public:
    virtual ~IDirect3DSurface8() = default;
    virtual Size GetDesc() const = 0;
    // The upper left part of this size: to be read, or else to be written as a whole.
    virtual D3DRESULT LockRect(D3DLOCKED_RECT& locked, Size size, bool read_only) = 0;
    virtual void UnlockRect() = 0;
};
// A texture has one level, and is that level's surface.
using IDirect3DTexture8 = IDirect3DSurface8;
using D3DSurface = std::shared_ptr<IDirect3DSurface8>;
using D3DTexture = std::shared_ptr<IDirect3DTexture8>;

// Of vertices, or of 16-bit indices.
class IDirect3DBuffer8 {
public:
    virtual ~IDirect3DBuffer8() = default;
    virtual void* Lock() = 0;
    virtual void Unlock() = 0;
};
using D3DBuffer = std::shared_ptr<IDirect3DBuffer8>;

// ---- Drawing

enum D3DPRIMITIVETYPE { D3DPT_TRIANGLELIST = 4, D3DPT_TRIANGLEFAN = 6 };

// The members of a vertex in their order: four floats, one word each, two floats.
constexpr uint32_t D3DFVF_XYZRHW = 0x4, D3DFVF_DIFFUSE = 0x40, D3DFVF_SPECULAR = 0x80,
                   D3DFVF_TEX1 = 0x100;

enum D3DRENDERSTATETYPE {
    D3DRS_ALPHABLENDENABLE,
    D3DRS_SRCBLEND,
    D3DRS_DESTBLEND,
    D3DRS_STENCILENABLE,
    D3DRS_STENCILFUNC,
    D3DRS_STENCILREF,
    D3DRS_STENCILPASS,
    D3DRS_ZWRITEENABLE, // This device has no depth and culls nothing.
    D3DRS_CULLMODE,
    D3DRS_COUNT,
};
constexpr uint32_t D3DCMP_ALWAYS = 0, D3DCMP_LESSEQUAL = 1;
constexpr uint32_t D3DSTENCILOP_KEEP = 0, D3DSTENCILOP_INCR = 1;
constexpr uint32_t D3DCULL_NONE = 0;
// What becomes of colour and alpha: the vertices' own, or those times the texture's.
enum D3DTEXTUREOP { D3DTOP_SELECTARG1, D3DTOP_MODULATE };
enum D3DCLEAR { D3DCLEAR_TARGET, D3DCLEAR_STENCIL };

// The back buffer keeps its pixels when it is presented.
struct D3DPRESENT_PARAMETERS {
    Size back_buffer;
    D3DFORMAT format = D3DFMT_UNKNOWN;
    WindowHandle window = 0;
    bool whole_window = false; // Places count from the corner of its frame.
};

class IDirect3DDevice8 {
public:
    virtual ~IDirect3DDevice8() = default;

    virtual D3DRESULT TestCooperativeLevel() = 0;
    // Fails while any target, depth surface or buffer is held. Plain textures last.
    virtual D3DRESULT Reset(const D3DPRESENT_PARAMETERS& parameters) = 0;
    // Both count the pixels of a dense screen, and cover whole plain ones.
    virtual D3DRESULT Present(const Rect& source, const Rect& destination) = 0;
    virtual size_t GetAvailableTextureMem() = 0;

    virtual D3DSurface GetBackBuffer() = 0;
    virtual D3DRESULT CreateTexture(Size size, D3DUSAGE usage, D3DTexture& made) = 0;
    virtual D3DRESULT CreateRenderTarget(Size size, D3DSurface& made) = 0;
    virtual D3DRESULT CreateDepthStencilSurface(Size size, D3DFORMAT format, D3DSurface& made) = 0;
    virtual D3DRESULT CreateVertexBuffer(size_t bytes, D3DBuffer& made) = 0;
    virtual D3DRESULT CreateIndexBuffer(size_t bytes, D3DBuffer& made) = 0;
    virtual void CopyRects(const D3DSurface& from, const D3DSurface& to) = 0; // All of it.

    // The viewport becomes the whole target.
    virtual void SetRenderTarget(const D3DSurface& target, const D3DSurface& depth_stencil) = 0;
    virtual Rect GetViewport() = 0;
    virtual void SetViewport(const Rect& viewport) = 0;
    virtual void SetRenderState(D3DRENDERSTATETYPE state, uint32_t value) = 0;
    virtual void SetTexture(const D3DTexture& texture) = 0;
    virtual void SetTextureStageState(D3DTEXTUREOP operation) = 0;
    virtual void SetVertexShader(uint32_t vertex_format) = 0;
    virtual void SetStreamSource(const D3DBuffer& vertices, size_t stride) = 0;
    virtual void SetIndices(const D3DBuffer& indices) = 0;
    virtual D3DRESULT ValidateDevice() = 0;

    virtual void BeginScene() = 0;
    virtual D3DRESULT EndScene() = 0;
    virtual void Clear(D3DCLEAR what) = 0; // To 0, within the viewport.
    virtual void DrawPrimitiveUP(D3DPRIMITIVETYPE type, size_t triangles, const void* vertices,
                                 size_t stride) = 0;
    virtual void DrawIndexedPrimitive(size_t triangles) = 0;
};

class IDirect3D8 {
public:
    virtual ~IDirect3D8() = default;

    D3DFORMAT GetAdapterDisplayMode() const { return adapter->display_format; }
    bool CheckDeviceType(D3DFORMAT display, D3DFORMAT back_buffer) const {
        return adapter->presents && (back_buffer == display || display == D3DFMT_X8R8G8B8);
    }
    bool CheckDeviceFormat(D3DUSAGE usage, D3DFORMAT format) const {
        return std::ranges::count(adapter->formats, std::pair(usage, format)) != 0;
    }
    bool CheckDepthStencilMatch(D3DFORMAT target, D3DFORMAT depth_stencil) const {
        return target == D3DFMT_A8R8G8B8 && CheckDeviceFormat(D3DUSAGE_DEPTHSTENCIL, depth_stencil);
    }
    D3DCAPS8 GetDeviceCaps() const { return adapter->caps; }
    virtual D3DRESULT CreateDevice(const D3DPRESENT_PARAMETERS& parameters,
                                   std::unique_ptr<IDirect3DDevice8>& made) = 0;

    const std::shared_ptr<D3DADAPTER> adapter = std::make_shared<D3DADAPTER>();
};

constexpr unsigned D3D_SDK_VERSION = 220;

// The module's entry. The caller owns the object; there is none where the system has no OpenGL 3.3.
extern "C" __attribute__((visibility("default"))) IDirect3D8* Direct3DCreate8(unsigned version);

} // namespace platform
