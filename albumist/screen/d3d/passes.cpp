#include "albumist/screen/d3d/passes.h"

#include "albumist/screen/rects.h"

using namespace platform;

namespace {

// What B and A are multiplied by, for each mode.
constexpr std::pair<D3DBLEND, D3DBLEND> mode_factors[] = {
    {D3DBLEND_INVDESTALPHA, D3DBLEND_ONE},         // A over B
    {D3DBLEND_ZERO, D3DBLEND_SRCALPHA},            // A in B
    {D3DBLEND_ZERO, D3DBLEND_INVSRCALPHA},         // A out of B
    {D3DBLEND_INVDESTALPHA, D3DBLEND_SRCALPHA},    // A atop B
    {D3DBLEND_ONE, D3DBLEND_SRCALPHA},             // A in B, plus B
    {D3DBLEND_INVDESTALPHA, D3DBLEND_INVSRCALPHA}, // A xor B
    {D3DBLEND_ONE, D3DBLEND_ONE},                  // A plus B
    {D3DBLEND_DESTALPHA, D3DBLEND_SRCALPHA},       // A in B, plus B in A
    {D3DBLEND_ONE, D3DBLEND_INVSRCALPHA},          // B over A
    {D3DBLEND_DESTALPHA, D3DBLEND_ZERO},           // B in A
    {D3DBLEND_INVDESTALPHA, D3DBLEND_ZERO},        // B out of A
    {D3DBLEND_DESTALPHA, D3DBLEND_INVSRCALPHA},    // B atop A
    {D3DBLEND_DESTALPHA, D3DBLEND_ONE},            // B in A, plus A
    {D3DBLEND_ONE, D3DBLEND_ZERO},                 // B
};

void Submit(const vwd_d3d_device& device, const vwd_d3d_batch& batch) {
    const size_t count = batch.vertices.size();
    device->SetTextureStageState(batch.texture ? D3DTOP_MODULATE : D3DTOP_SELECTARG1);
    device->SetTexture(batch.texture);
    device->SetVertexShader(D3DFVF_XYZRHW | D3DFVF_DIFFUSE | D3DFVF_SPECULAR | D3DFVF_TEX1);
    device->DrawPrimitiveUP(batch.type, batch.type == D3DPT_TRIANGLEFAN ? count - 2 : count / 3,
                            batch.vertices.data(), sizeof(vwd_d3d_vertex));
    device->SetTexture(nullptr);
}

} // namespace

bool vwd_d3d_mode_clears(int mode) {
    const D3DBLEND of_target = mode_factors[mode].second;
    return mode != vwd_d3d_copy && (of_target == D3DBLEND_ZERO || of_target == D3DBLEND_SRCALPHA);
}

int vwd_d3d_exchanged_mode(int mode) {
    if (mode >= VWD_GROUP_OVER_SWAPPED)
        return mode - VWD_GROUP_OVER_SWAPPED;
    return mode >= VWD_GROUP_XOR ? mode : mode + VWD_GROUP_OVER_SWAPPED;
}

void vwd_d3d_set_composition_mode(vwd_d3d_context& d3d, int mode) {
    d3d.device->SetRenderState(D3DRS_SRCBLEND, mode_factors[mode].first);
    d3d.device->SetRenderState(D3DRS_DESTBLEND, mode_factors[mode].second);
}

void vwd_d3d_draw_primitive(vwd_d3d_context& d3d, vwd_d3d_batch batch) {
    if (batch.empty())
        return;
    const vwd_d3d_render_target& target = d3d.targets.back();
    batch.Transform({.tx = target.offset_x - 0.5, .ty = target.offset_y - 0.5});
    if (batch.two_pass) {
        vwd_d3d_set_composition_mode(d3d, vwd_d3d_copy);
        Submit(d3d.device, batch);
        batch.texture = nullptr; // It has had its effect.
        for (vwd_d3d_vertex& vertex : batch.vertices)
            vertex.diffuse = vertex.specular;
        vwd_d3d_set_composition_mode(d3d, VWD_GROUP_IN);
    }
    Submit(d3d.device, batch);
}

void vwd_d3d_use_top_target(vwd_d3d_context& d3d) {
    const vwd_d3d_render_target& target = d3d.targets.back();
    d3d.device->SetRenderTarget(target.surface, target.depth_stencil);
    d3d.device->SetRenderState(D3DRS_STENCILENABLE, target.depth_stencil != nullptr);
}

void vwd_d3d_begin_offscreen_pass(vwd_d3d_context& d3d, const vwd_rect& rect) {
    const bool direct = d3d.device.draws_into_textures();
    const D3DTexture texture = d3d.device.CreateTexture(vwd_d3d_size_of(rect), direct);
    d3d.targets.push_back(
        {direct ? texture : d3d.device.CreateRenderTarget(texture->GetDesc()), nullptr, -rect.x0,
         -rect.y0,
         vwd_d3d_quad(rect, vwd_d3d_white, {texture, vwd_moved(rect, -rect.x0, -rect.y0)})});
    vwd_d3d_use_top_target(d3d);
    d3d.device->Clear(D3DCLEAR_TARGET);
}

void vwd_d3d_end_offscreen_pass(vwd_d3d_context& d3d, int mode) {
    vwd_d3d_render_target pass = std::move(d3d.targets.back());
    d3d.targets.pop_back();
    if (pass.surface != pass.composite.texture)
        d3d.device->CopyRects(pass.surface, pass.composite.texture);
    vwd_d3d_use_top_target(d3d);
    vwd_d3d_set_composition_mode(d3d, mode);
    vwd_d3d_draw_primitive(d3d, std::move(pass.composite));
}

vwd_d3d_clip_viewport::vwd_d3d_clip_viewport(vwd_d3d_context& d3d, const vwd_rect& clip)
    : device_(d3d.device), before_(device_->GetViewport()) {
    const vwd_d3d_render_target& target = d3d.targets.back();
    device_->SetViewport(vwd_d3d_device_rect(vwd_moved(clip, target.offset_x, target.offset_y)));
}
