// A block of pixels in the renderer's format: blue, green, red, alpha from the lowest byte up, the
// colours multiplied by alpha, rows from the top down without gaps.
//
// The block can be handed from thread to thread. Leaves that show it keep it alive, so from then on
// it stays with the thread of their window.
#pragma once

#include <cstddef>
#include <memory>
#include <span>

#include "albumist/screen/vwd.h"

class VWDX_Pixels {
public:
    VWDX_Pixels() = default;
    // All transparent. Throws std::bad_alloc; without width or height the block is empty.
    VWDX_Pixels(int width, int height);
    // A copy of rows without gaps, of which there must be enough.
    VWDX_Pixels(int width, int height, const void* rows);
    VWDX_Pixels Copy() const;

    bool empty() const { return !image_; }
    int width() const { return image_ ? image_->width : 0; }
    int height() const { return image_ ? image_->height : 0; }
    int stride() const { return image_ ? image_->stride : 0; }
    size_t byte_count() const {
        return static_cast<size_t>(stride()) * static_cast<size_t>(height());
    }
    uint32_t* data() const { return image_ ? image_->pixels : nullptr; }
    std::span<uint32_t> row(int y) const { return {image_->row(y), static_cast<size_t>(width())}; }

    // For vwd_create_image_node and vwd_update_image_node; null when the block is empty.
    vwd_image* image() const { return image_.get(); }

private:
    struct Release {
        void operator()(vwd_image* image) const { vwd_release_image(image); }
    };
    std::unique_ptr<vwd_image, Release> image_;
};

// Where the contents of a buffer move, and the edge at which new pixels come in.
enum class VWDX_Direction { up, down, left, right };
enum class VWDX_Edge { top, bottom, left, right };

// Pans a buffer: drops `dropped` rows or columns on the side that the contents move to, and joins
// `added` of the strip's on the other side, taken from the strip's end that faces the buffer.
// False, with the buffer as it was, when the two do not fit together or memory runs out.
bool VWDX_SpliceStrip(VWDX_Pixels& buffer, int dropped, VWDX_Direction direction,
                      const VWDX_Pixels& strip, int added, VWDX_Edge edge);
