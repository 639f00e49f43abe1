#include "albumist/photoedit/display_image.h"

#include <map>

#include "albumist/gob/render/screen_render.h"
#include "platform/draw/density.h"

using namespace platform;

namespace {

// A section that has begun still answers after its withdrawal, and then finds nobody here.
std::map<uintptr_t, PV_DisplayImage*> ticket_holders;
uintptr_t last_ticket = 0;

void CopyShared(const VWDX_Pixels& from, const Rect& from_rect, VWDX_Pixels& to,
                const Rect& to_rect) {
    const Rect shared = Scale(Intersect(from_rect, to_rect), GetDensity());
    const Point source = shared.corner() - Scale(from_rect.corner(), GetDensity());
    const Point target = shared.corner() - Scale(to_rect.corner(), GetDensity());
    for (int y = 0; y < shared.height(); ++y)
        std::copy_n(from.row(source.y + y).begin() + source.x, shared.width(),
                    to.row(target.y + y).begin() + target.x);
}

} // namespace

bool PV_DisplayImage::SetGob(RC_Ptr<GOD_RendrixGob> gob) {
    if (gob.get() == gob_.get())
        return false;
    Withdraw();
    gob_ = std::move(gob);
    pixels_ = {};
    shown_ = {};
    return true;
}

PV_DisplayImage::Section PV_DisplayImage::Lacking(const Section& visible) const {
    const Rect& all = visible.rect;
    const Rect kept = Intersect(shown_.rect, all);
    if (shown_.zoom != visible.zoom || kept.empty())
        return visible;
    for (const Rect& strip : {Rect{all.left, kept.top, kept.left, kept.bottom},
                              Rect{kept.right, kept.top, all.right, kept.bottom},
                              Rect{kept.left, all.top, kept.right, kept.top},
                              Rect{kept.left, kept.bottom, kept.right, all.bottom}})
        if (!strip.empty())
            return {strip, visible.zoom};
    return {};
}

void PV_DisplayImage::Request(const PV_Viewport& viewport, const Rect& area) {
    visible_ = {Intersect(Move(area, -viewport.origin), MakeRect({}, viewport.PhotoSize())),
                viewport.zoom};
    const Section lacking = Lacking(visible_);
    if (ticket_ && lacking == pending_)
        return;
    Withdraw();
    if (!gob_ || lacking.rect.empty())
        return;
    pending_ = lacking;
    const Rect place = Move(lacking.rect, viewport.origin);
    const UT_Rect section =
        UT_Rect::Around(viewport.InPhoto({double(place.left), double(place.top)}),
                        viewport.InPhoto({double(place.right), double(place.bottom)}));
    const Size size = Scale(place.size(), GetDensity());
    ticket_ = ++last_ticket;
    ticket_holders[ticket_] = this;
    request_ = gob_->RequestSection(OnSection, reinterpret_cast<void*>(ticket_), section,
                                    size.width, size.height);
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
    if (outcome.status == BGD_Outcome::Status::done) {
        image.Take(image.pending_, std::move(outcome.picture));
        image.listener_(std::nullopt);
    }
}

void PV_DisplayImage::Take(const Section& section, VWDX_Pixels pixels) {
    if (section == visible_) {
        pixels_ = std::move(pixels);
        shown_ = section;
        return;
    }
    const Rect whole = Unite(Intersect(shown_.rect, visible_.rect), section.rect);
    VWDX_Pixels joined(whole.width() * GetDensity(), whole.height() * GetDensity());
    CopyShared(pixels_, shown_.rect, joined, whole);
    CopyShared(pixels, section.rect, joined, whole);
    pixels_ = std::move(joined);
    shown_.rect = whole;
}

vwd_matrix PV_DisplayImage::Placement(const PV_Viewport& viewport) const {
    const double scale = pixels_.empty() ? 1 : viewport.zoom / shown_.zoom;
    return {.a = scale / GetDensity(),
            .d = scale / GetDensity(),
            .tx = viewport.origin.x + scale * shown_.rect.left,
            .ty = viewport.origin.y + scale * shown_.rect.top};
}
