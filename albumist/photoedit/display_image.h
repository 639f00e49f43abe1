// The pixels that the editor shows. The background renderer makes just what is visible, at the
// window's resolution; after a scroll only the strip that came into view. After a zoom the old
// pixels stand in, scaled, until the new ones are there. At most one request is under way.
#pragma once

#include <functional>
#include <optional>

#include "albumist/gob/render/record.h"
#include "albumist/photoedit/viewport.h"

class PV_DisplayImage {
public:
    // Hears of new pixels, or with a text of a failure.
    using Listener = std::function<void(const std::optional<std::string>& error)>;

    explicit PV_DisplayImage(Listener listener) : listener_(std::move(listener)) {}
    PV_DisplayImage(const PV_DisplayImage&) = delete;
    ~PV_DisplayImage() { Withdraw(); }

    bool SetGob(RC_Ptr<GOD_RendrixGob> gob); // True when it is another; the pixels are gone then.
    void Request(const PV_Viewport& viewport, const platform::Rect& area); // Whatever is lacking.

    const VWDX_Pixels& pixels() const { return pixels_; }
    vwd_matrix Placement(const PV_Viewport& viewport) const;

private:
    // Window pixels at a zoom, counted from the photo's top left corner.
    struct Section {
        platform::Rect rect;
        double zoom = 0;
        bool operator==(const Section&) const = default;
    };
    Section Lacking(const Section& visible) const;
    void Withdraw();
    void Take(const Section& section, VWDX_Pixels pixels);
    static void OnSection(void* ticket, BGD_Outcome outcome);

    const Listener listener_;
    RC_Ptr<GOD_RendrixGob> gob_;
    VWDX_Pixels pixels_;
    Section shown_;
    Section visible_;
    Section pending_;
    GOD_SectionId request_ = 0;
    uintptr_t ticket_ = 0;
};
