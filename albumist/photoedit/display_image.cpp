#include "albumist/photoedit/display_image.h"

#include <cmath>
#include <map>

#include "albumist/gob/render/screen_render.h"
#include "albumist/screen/bridge/checked.h"
#include "platform/draw/density.h"

using namespace platform;

namespace {

// A section that has begun still answers after its withdrawal, and then finds nobody here.
std::map<uintptr_t, PV_DisplayImage*> ticket_holders;
uintptr_t last_ticket = 0;

// The whole photo, no larger than the view.
PV_Section SectionOfAll(const PV_Viewport& viewport) {
    const Size photo = viewport.PhotoSize();
    const double scale = std::min(double(viewport.area.width()) / photo.width,
                                  double(viewport.area.height()) / photo.height);
    const auto scaled = [&](int length) { return std::max(1, int(std::lround(length * scale))); };
    return {MakeRect({}, {scaled(photo.width), scaled(photo.height)}), viewport.zoom * scale};
}

} // namespace

vwd_matrix PV_Rendering::Placement(const PV_Viewport& viewport) const {
    const double scale = pixels.empty() ? 1 : viewport.zoom / section.zoom;
    return {.a = scale / GetDensity(),
            .d = scale / GetDensity(),
            .tx = viewport.origin.x + scale * section.rect.left,
            .ty = viewport.origin.y + scale * section.rect.top};
}

bool PV_DisplayImage::SetGob(RC_Ptr<GOD_RendrixGob> gob, bool same_shape) {
    if (gob.get() == gob_.get())
        return false;
    Withdraw();
    gob_ = std::move(gob);
    overview_ = {};
    if (!same_shape)
        current_ = {};
    is_outdated_ = true;
    shows_all_ = false;
    return true;
}

std::optional<PV_Section> PV_DisplayImage::pending() const {
    return ticket_ && order_.kind != Kind::overview ? std::optional(order_.section) : std::nullopt;
}

std::optional<PV_DisplayImage::Order> PV_DisplayImage::Lacking(const PV_Section& visible) const {
    const Rect& all = visible.rect;
    const Rect& shown = current_.section.rect;
    if (all.empty())
        return std::nullopt;
    if (is_outdated_ || current_.section.zoom != visible.zoom || Intersect(shown, all).empty())
        return Order{Kind::whole, visible};

    const Rect strips[] = {{all.left, shown.top, shown.left, shown.bottom},
                           {shown.right, shown.top, all.right, shown.bottom},
                           {shown.left, all.top, shown.right, shown.top},
                           {shown.left, shown.bottom, shown.right, all.bottom}};
    // The sides take turns, so that none is left behind while the person scrolls on.
    const size_t first = size_t(order_.kind) + (ticket_ ? 0 : 1);
    for (size_t turn = 0; turn < std::size(strips); ++turn)
        if (const size_t side = (first + turn) % std::size(strips); !strips[side].empty())
            return Order{Kind(side), {strips[side], visible.zoom}};
    return std::nullopt;
}

void PV_DisplayImage::Request(const PV_Viewport& viewport, bool at_rest) {
    visible_ = {viewport.VisiblePart(), viewport.zoom};
    photo_size_ = viewport.PhotoSize();
    // Most of a whole picture that is on its way will still be of use.
    if (ticket_ && order_.kind == Kind::whole && order_.section.zoom == visible_.zoom &&
        !Intersect(order_.section.rect, visible_.rect).empty())
        return;
    std::optional<Order> lacking = Lacking(visible_);
    if (!lacking && at_rest && !visible_.rect.empty() && !shows_all_ && overview_.pixels.empty())
        lacking = Order{Kind::overview, SectionOfAll(viewport)};
    if (ticket_ && lacking == order_)
        return;
    Withdraw();
    if (!gob_ || !lacking)
        return;

    order_ = *lacking;
    const UT_Rect area =
        order_.kind == Kind::overview ? viewport.bounds : viewport.AreaOfPart(order_.section.rect);
    const Size size = Scale(order_.section.rect.size(), GetDensity());
    ticket_ = ++last_ticket;
    ticket_holders[ticket_] = this;
    request_ = gob_->RequestSection(OnSection, reinterpret_cast<void*>(ticket_), area, size.width,
                                    size.height);
}

void PV_DisplayImage::Withdraw() {
    if (ticket_holders.erase(std::exchange(ticket_, 0)))
        gob_->CancelSection(request_);
}

void PV_DisplayImage::OnSection(void* ticket, BGD_Outcome outcome) {
    const auto holder = ticket_holders.extract(reinterpret_cast<uintptr_t>(ticket));
    if (!holder)
        return;
    PV_DisplayImage& image = *holder.mapped();
    image.ticket_ = 0;
    if (outcome.status == BGD_Outcome::Status::failed)
        return image.listener_(outcome.error_text);
    if (outcome.status != BGD_Outcome::Status::done)
        return;
    if (image.order_.kind == Kind::whole)
        image.Replace(std::move(outcome.picture));
    else if (image.order_.kind == Kind::overview)
        image.overview_ = {image.order_.section, std::move(outcome.picture)};
    else
        image.Splice(outcome.picture);
    image.listener_(std::nullopt);
}

void PV_DisplayImage::Replace(VWDX_Pixels pixels) {
    if (shows_all_)
        overview_ = std::move(current_);
    current_ = {order_.section, std::move(pixels)};
    is_outdated_ = false;
    shows_all_ = order_.section.rect.size() == photo_size_;
}

// As much as has left the view on the far side is dropped.
void PV_DisplayImage::Splice(const VWDX_Pixels& strip) {
    struct Joint {
        VWDX_Direction direction;
        VWDX_Edge edge;
    };
    constexpr Joint joints[] = {{VWDX_Direction::right, VWDX_Edge::left},
                                {VWDX_Direction::left, VWDX_Edge::right},
                                {VWDX_Direction::down, VWDX_Edge::top},
                                {VWDX_Direction::up, VWDX_Edge::bottom}};
    const Joint joint = joints[size_t(order_.kind)];
    const bool sideways = order_.kind == Kind::left || order_.kind == Kind::right;
    Rect& shown = current_.section.rect;
    const Rect& all = visible_.rect;
    const Rect kept =
        Intersect(shown, sideways ? Rect{all.left, shown.top, all.right, shown.bottom}
                                  : Rect{shown.left, all.top, shown.right, all.bottom});
    const int dropped = sideways ? shown.width() - kept.width() : shown.height() - kept.height();
    if (!VWDX_SpliceStrip(current_.pixels, dropped * GetDensity(), joint.direction, strip,
                          sideways ? strip.width() : strip.height(), joint.edge))
        VWDX_ThrowLastError(nullptr);
    shown = Unite(kept, order_.section.rect);
    shows_all_ = shown.size() == photo_size_;
}
