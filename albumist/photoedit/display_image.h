// The pixels that the editor shows. The background renderer makes just what is visible, at the
// window's resolution; after a scroll only the strip that came into view, which is joined to the
// rest. At most one request is under way.
//
// Until an answer is there, older pixels stand in: those of the last zoom, scaled, and below them
// the last picture of the whole photo. So the window never flashes empty.
#pragma once

#include <functional>
#include <optional>

#include "albumist/gob/render/record.h"
#include "albumist/photoedit/viewport.h"

// A part of the photo in window pixels at some zoom, counted from the photo's top left corner.
struct PV_Section {
    platform::Rect rect;
    double zoom = 0;
    bool operator==(const PV_Section&) const = default;
};

// A section with its pixels, of which there are density times as many each way.
struct PV_Rendering {
    PV_Section section;
    VWDX_Pixels pixels;

    vwd_matrix Placement(const PV_Viewport& viewport) const; // From its pixels to the window.
};

class PV_DisplayImage {
public:
    // Hears of new pixels, or with a text of a failure.
    using Listener = std::function<void(const std::optional<std::string>& error)>;

    explicit PV_DisplayImage(Listener listener) : listener_(std::move(listener)) {}
    PV_DisplayImage(const PV_DisplayImage&) = delete;
    ~PV_DisplayImage() { Withdraw(); }

    // True when it is another. The old pixels stand in only if the photo has kept its shape.
    bool SetGob(RC_Ptr<GOD_RendrixGob> gob, bool same_shape);
    // Asks for the next piece that is lacking; the listener calls it again until none is. At rest
    // the whole photo comes last, so that a scroll does not lead into the void.
    void Request(const PV_Viewport& viewport, bool at_rest);

    const PV_Rendering& current() const { return current_; }
    const PV_Rendering& overview() const { return overview_; } // May have no pixels.
    std::optional<PV_Section> pending() const;                 // Of what is visible.

private:
    enum class Kind { left, right, top, bottom, whole, overview };
    struct Order {
        Kind kind = Kind::whole;
        PV_Section section;
        bool operator==(const Order&) const = default;
    };

    std::optional<Order> Lacking(const PV_Section& visible) const;
    void Withdraw();
    void Replace(VWDX_Pixels pixels);
    void Splice(const VWDX_Pixels& strip);
    static void OnSection(void* ticket, BGD_Outcome outcome);

    const Listener listener_;
    RC_Ptr<GOD_RendrixGob> gob_;
    PV_Rendering current_;
    PV_Rendering overview_;
    bool is_outdated_ = false; // The current pixels are of an earlier gob,
    bool shows_all_ = false;   // or they hold the whole photo.

    platform::Size photo_size_; // These two as they were at the last request.
    PV_Section visible_;
    Order order_; // The last one. It is under way while there is a ticket.
    uintptr_t ticket_ = 0;
    GOD_SectionId request_ = 0;
};
