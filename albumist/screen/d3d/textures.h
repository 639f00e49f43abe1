// Images as textures. Each distinct image has one entry, whose texture holds the part that was
// needed and a margin. All of them stay within a budget: the oldest make room, and what still does
// not fit gets a texture for one draw only.
#pragma once

#include <list>
#include <map>

#include "albumist/screen/d3d/device.h"

struct vwd_d3d_texture_entry {
    vwd_image_ref image;
    platform::D3DTexture texture; // It comes and goes.
    vwd_rect covered;             // Of the image, from the texture's first texel on.
    size_t bytes = 0;
    bool of_this_frame = false;
};
using vwd_d3d_texture_ref = std::shared_ptr<vwd_d3d_texture_entry>;

struct vwd_d3d_texture_part {
    platform::D3DTexture texture;
    vwd_rect texels;
};

class vwd_d3d_texture_set {
public:
    vwd_d3d_texture_set(vwd_context& context, const vwd_d3d_device& device);

    // Entries end before the set does.
    vwd_d3d_texture_ref EntryFor(vwd_image& image);
    void Outdate(const vwd_image& image); // Its pixels have changed.
    vwd_d3d_texture_part TextureFor(const vwd_d3d_texture_ref& entry, const vwd_rect& needed);

    void EndFrame();
    void ReleaseFrameTextures();

    size_t bytes_in_use() const { return bytes_in_use_; }
    size_t budget() const { return budget_; }

private:
    void Make(vwd_d3d_texture_entry& entry, const vwd_rect& wanted);
    bool MakeRoom(const vwd_d3d_texture_entry& entry, size_t bytes);
    void Release(vwd_d3d_texture_entry& entry);
    platform::D3DTexture Upload(vwd_image& image, const vwd_rect& part);

    vwd_context& context_;
    const vwd_d3d_device& device_;
    const size_t budget_;
    size_t bytes_in_use_ = 0;
    std::map<vwd_pyramid_key, std::weak_ptr<vwd_d3d_texture_entry>> entries_;
    std::list<vwd_d3d_texture_entry*> of_this_frame_, older_; // The oldest first.
};
