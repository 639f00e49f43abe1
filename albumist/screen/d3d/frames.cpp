#include "albumist/screen/d3d/frames.h"

#include "albumist/screen/d3d/render_list.h"
#include "albumist/screen/rects.h"

using namespace platform;

namespace {

// From here to its end the stack has a base. However it ends, the device is ready for the next one.
class OpenFrame {
public:
    OpenFrame(vwd_d3d_context& d3d, vwd_d3d_render_target base) : d3d_(d3d) {
        d3d.targets.push_back(std::move(base));
        d3d.device->BeginScene();
        vwd_d3d_use_top_target(d3d);
    }
    OpenFrame(const OpenFrame&) = delete;

    void vwd_d3d_end_scene() { vwd_d3d_check(d3d_.core, d3d_.device->EndScene(), "EndScene"); }

    ~OpenFrame() {
        d3d_.device->EndScene();
        d3d_.device->SetRenderTarget(d3d_.device.frame(), d3d_.device.depth_stencil());
        d3d_.targets.clear();
        d3d_.textures.EndFrame();
    }

private:
    vwd_d3d_context& d3d_;
};

void LoseDevice(vwd_d3d_context& d3d) {
    d3d.textures.ReleaseFrameTextures();
    d3d.mesh_vertices = d3d.mesh_indices = {};
    d3d.device.ReleaseSurfaces();
    d3d.lost = true;
    d3d.has_frame = false;
}

bool HasDevice(vwd_d3d_context& d3d) {
    d3d.lost = d3d.lost && !d3d.device.Restore();
    return !d3d.lost;
}

// For passes, and for textures of one draw.
size_t vwd_d3d_available_texture_memory(const vwd_d3d_context& d3d) {
    const size_t with_cache = d3d.device->GetAvailableTextureMem() + d3d.textures.bytes_in_use();
    return with_cache - std::min(with_cache, d3d.textures.budget());
}

// Leaves are drawn in whole rectangles; the stencil keeps them from what is not being redrawn.
void LimitDrawingTo(vwd_d3d_context& d3d, const vwd_area& area) {
    const vwd_d3d_device& device = d3d.device;
    device->SetRenderState(D3DRS_STENCILFUNC, D3DCMP_ALWAYS);
    device->SetRenderState(D3DRS_STENCILREF, 1);
    device->SetRenderState(D3DRS_STENCILPASS, D3DSTENCILOP_INCR);
    if (d3d.targets.back().depth_stencil) {
        const vwd_d3d_clip_viewport viewport(d3d, area.box);
        device->Clear(D3DCLEAR_STENCIL);
    }
    vwd_d3d_set_composition_mode(d3d, vwd_d3d_copy);
    vwd_d3d_draw_primitive(d3d, vwd_d3d_area_rects(area, 0)); // This also clears the area.
    device->SetRenderState(D3DRS_STENCILFUNC, D3DCMP_LESSEQUAL);
    device->SetRenderState(D3DRS_STENCILPASS, D3DSTENCILOP_KEEP);
}

// What would take more textures than there is room for is drawn in quarters.
void RenderArea(vwd_d3d_context& d3d, vwd_d3d_list list, const vwd_area& area) {
    constexpr int smallest_split = 128;
    if (area.empty())
        return;
    vwd_d3d_restrict_list(d3d.core, list, area, false);
    vwd_d3d_list ordered = vwd_d3d_copy_list(list);
    if (ordered)
        vwd_d3d_reorder_list(d3d, ordered);
    const vwd_rect& box = area.box;
    if (!ordered || ordered->cost <= vwd_d3d_available_texture_memory(d3d) ||
        std::max(box.x1 - box.x0, box.y1 - box.y0) <= smallest_split) {
        LimitDrawingTo(d3d, area);
        return ordered ? vwd_d3d_draw_list(d3d, *ordered) : void();
    }
    const int x = (box.x0 + box.x1) / 2, y = (box.y0 + box.y1) / 2;
    for (const vwd_rect& quarter : {vwd_rect{box.x0, box.y0, x, y},
                                    {x, box.y0, box.x1, y},
                                    {box.x0, y, x, box.y1},
                                    {x, y, box.x1, box.y1}})
        RenderArea(d3d, vwd_d3d_copy_list(list),
                   vwd_area_intersect(d3d.core, area, vwd_area_of(quarter)));
}

void CopyFrameToBackBuffer(vwd_d3d_context& d3d, const vwd_area& area) {
    d3d.targets.back().surface = d3d.device.back_buffer();
    vwd_d3d_use_top_target(d3d);
    vwd_d3d_set_composition_mode(d3d, vwd_d3d_copy);
    vwd_d3d_draw_primitive(d3d, vwd_d3d_area_rects(area, vwd_d3d_white, d3d.device.frame()));
}

// False when the device is lost.
bool vwd_d3d_present_rects(vwd_d3d_context& d3d, const vwd_area& area) {
    const vwd_output& output = d3d.core.output;
    for (const vwd_rect& rect : vwd_output_rects_to_show(d3d.core, area))
        if (d3d.device->Present(
                vwd_d3d_device_rect(rect),
                vwd_d3d_device_rect(vwd_moved(rect, output.origin_x, output.origin_y))) != D3D_OK)
            return false;
    return d3d.device->TestCooperativeLevel() == D3D_OK;
}

void DrawWindowFrame(vwd_d3d_context& d3d, vwd_node& root, bool only_changes) {
    vwd_context& context = d3d.core;
    const vwd_area& whole = context.output.area;
    const double density = context.output.density;
    OpenFrame frame(d3d, {d3d.device.frame(), d3d.device.depth_stencil(), 0, 0, {}});
    vwd_d3d_list list = vwd_d3d_build_list(d3d, root, {.a = density, .d = density}, whole.box);
    vwd_d3d_restrict_list(context, list, whole, true);
    const vwd_area area =
        only_changes ? vwd_area_intersect(context, vwd_d3d_collect_damage(context, root), whole)
                     : whole;
    RenderArea(d3d, std::move(list), area);
    if (d3d.device.back_buffer())
        CopyFrameToBackBuffer(d3d, area);
    frame.vwd_d3d_end_scene();
    d3d.has_frame = true;
    if (!vwd_d3d_present_rects(d3d, vwd_area_of(area.box)))
        LoseDevice(d3d);
}

void ReadFrame(vwd_d3d_context& d3d, vwd_node& root, const vwd_area& area, int format,
               void* target) {
    const vwd_rect& box = area.box;
    const Size size = vwd_d3d_size_of(box);
    const D3DSurface surface = d3d.device.CreateRenderTarget(size);
    OpenFrame frame(d3d, {surface, nullptr, -box.x0, -box.y0, {}});
    RenderArea(d3d, vwd_d3d_build_list(d3d, root, {}, box), area);
    frame.vwd_d3d_end_scene();
    if (d3d.device->TestCooperativeLevel() != D3D_OK)
        return LoseDevice(d3d);
    D3DLOCKED_RECT locked;
    vwd_d3d_check(d3d.core, surface->LockRect(locked, size, true), "LockRect");
    const vwd_image_ref image =
        vwd_img_wrap_pixels(locked.bits, size.width, size.height, static_cast<int>(locked.pitch));
    vwd_put_surface(vwd_get_pixel_functions(d3d.core, format),
                    *vwd_surface_wrap_image(box.x0, box.y0, *image, false), area, box.x0, box.y0,
                    target);
    surface->UnlockRect();
}

} // namespace

bool vwd_d3d_render_scene(vwd_context& context, vwd_node& root, int& lost) {
    vwd_d3d_context& d3d = vwd_d3d(context);
    vwd_d3d_node& record = vwd_d3d(root);
    const bool only_changes = record.expected_counter == d3d.frame_counter;
    lost = 0;
    if (only_changes && record.stamp != d3d.frame_counter)
        return true;
    record.expected_counter = 0; // Until the frame has succeeded.
    if (HasDevice(d3d))
        try {
            DrawWindowFrame(d3d, root, only_changes);
        } catch (...) {
            d3d.has_frame = false;
            ++d3d.frame_counter;
            throw;
        }
    vwd_d3d_mark_drawn(root);
    ++d3d.frame_counter;
    record.expected_counter = d3d.lost ? 0 : d3d.frame_counter;
    lost = d3d.lost;
    return true;
}

bool vwd_d3d_read_pixels(vwd_context& context, vwd_node& root, void* pixels, const vwd_area& area,
                         int stride, int format, int& lost) {
    vwd_d3d_context& d3d = vwd_d3d(context);
    vwd_pixel_target memory = {static_cast<uint8_t*>(pixels), stride};
    ++d3d.frame_counter;
    if (HasDevice(d3d) && !area.empty())
        ReadFrame(d3d, root, area, format, format == VWD_FORMAT_CALLBACK ? pixels : &memory);
    lost = d3d.lost;
    return true;
}

bool vwd_d3d_expose(vwd_context& context, std::span<const vwd_rect> rects, int& needs_render) {
    vwd_d3d_context& d3d = vwd_d3d(context);
    if (!d3d.targets.empty())
        return false;
    if (d3d.has_frame && !vwd_d3d_present_rects(d3d, vwd_output_exposed_area(context, rects)))
        LoseDevice(d3d);
    needs_render = !d3d.has_frame;
    d3d.frame_counter += !d3d.has_frame;
    return true;
}

// The back buffer gets its new size by a reset.
bool vwd_d3d_resize(vwd_context& context, std::span<const vwd_rect> rects) {
    vwd_output_cover(context, rects);
    LoseDevice(vwd_d3d(context));
    ++vwd_d3d(context).frame_counter;
    return true;
}
