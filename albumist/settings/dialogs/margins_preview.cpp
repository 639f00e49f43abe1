#include "albumist/settings/dialogs/margins_preview.h"

#include <algorithm>
#include <cmath>

#include "albumist/screen/bridge/shapes.h"
#include "albumist/settings/orchestrator.h"

using namespace platform;

namespace {

constexpr int gap_between_pages = 6;

// As large as it fits, in the middle.
ASG_PreviewPage PlacePreviewPage(const Rect& area, const ASG_Size& page,
                                 const ASG_Margins& margins) {
    const double scale = std::min(area.width() / page.width, area.height() / page.height);
    const double left = (area.left + area.right - scale * page.width) / 2;
    const double top = (area.top + area.bottom - scale * page.height) / 2;
    const auto within = [&](const ASG_Margins& strips) {
        const auto pixel = [&](double origin, double length) {
            return static_cast<int>(std::lround(origin + scale * length));
        };
        const auto strip = [&](ASG_Side side) { return std::max(strips[side], 0.0); };
        return Rect{pixel(left, strip(ASG_left)), pixel(top, strip(ASG_top)),
                    pixel(left, page.width - strip(ASG_right)),
                    pixel(top, page.height - strip(ASG_bottom))};
    };
    return {within({}), within(margins)};
}

// Through the middles of a rectangle's outermost pixels.
VWDX_Quad OutlineOf(const Rect& rect) {
    const double left = rect.left + 0.5;
    const double top = rect.top + 0.5;
    const double right = rect.right - 0.5;
    const double bottom = rect.bottom - 0.5;
    return {{{left, top}, {right, top}, {right, bottom}, {left, bottom}}};
}

Rect Narrowed(const Rect& rect, int by) {
    return {rect.left + by, rect.top + by, rect.right - by, rect.bottom - by};
}

} // namespace

std::vector<ASG_PreviewPage> ASG_PlacePreviewPages(const Rect& area, const ASG_Size& page,
                                                   const ASG_Margins& margins, ASG_SwapMode swap) {
    Rect first = area;
    Rect facing = area;
    ASG_Margins swapped = margins;
    if (swap == ASG_SwapMode::left_and_right) {
        const int width = (area.width() - gap_between_pages) / 2;
        first.left = area.right - width;
        facing.right = area.left + width;
        std::swap(swapped[ASG_left], swapped[ASG_right]);
    } else if (swap == ASG_SwapMode::top_and_bottom) {
        const int height = (area.height() - gap_between_pages) / 2;
        first.top = area.bottom - height;
        facing.bottom = area.top + height;
        std::swap(swapped[ASG_top], swapped[ASG_bottom]);
    }
    if (first.width() <= 0 || first.height() <= 0 || page.width <= 0 || page.height <= 0)
        return {};
    if (swap == ASG_SwapMode::none)
        return {PlacePreviewPage(first, page, margins)};
    return {PlacePreviewPage(first, page, margins), PlacePreviewPage(facing, page, swapped)};
}

void ASG_MarginsPreview::Init(VQK_Root& root, const Look& look) {
    VQK_NodeStatic::Init(root);
    InitPreview(look);
}

void ASG_MarginsPreview::InitPreview(const Look& look) {
    const VWDX_Display& display = GetDisplay();
    border_ = look.border;
    for (PageNodes& nodes : pages_) {
        nodes.page = VWDX_Node::Rectangle(display, look.page);
        nodes.inside = VWDX_Node::Rectangle(display, look.inside);
        nodes.outline = {display, VWDX_CreateQuadOutlineNode(display, {}, 1, look.outline)};
        nodes.group =
            VWDX_Node::Group(display, VWD_GROUP_OVER, {nodes.outline, nodes.inside, nodes.page});
    }
    pages_group_ = VWDX_Node::Group(display, VWD_GROUP_OVER, {pages_[0].group, pages_[1].group});
    backdrop_ = VWDX_Node::Rectangle(display);
    SetContent(VWDX_Node::Group(display, VWD_GROUP_IN, {pages_group_, backdrop_}), {},
               VQK_Align::start, VQK_Align::start);
}

void ASG_MarginsPreview::UpdatePreview(ASG_Orchestrator& settings) {
    page_ = settings.GetPageSize();
    margins_ = settings.GetMargins();
    swap_ = settings.GetSwapMode();
    PlacePages();
    Redraw();
}

void ASG_MarginsPreview::Relayout() {
    VQK_NodeStatic::Relayout();
    PlacePages();
}

void ASG_MarginsPreview::PlacePages() {
    const Rect whole = MakeRect({}, RectInParent().size());
    backdrop_.Cover(Narrowed(whole, border_));
    const std::vector<ASG_PreviewPage> places =
        ASG_PlacePreviewPages(Narrowed(whole, border_ + 1), page_, margins_, swap_);
    for (size_t i = 0; i < pages_.size(); i++) {
        pages_[i].group.Show(i < places.size());
        if (i >= places.size())
            continue;
        pages_[i].page.Cover(places[i].page);
        pages_[i].inside.Cover(places[i].inside);
        VWDX_SetQuadOutline(GetDisplay(), pages_[i].outline, OutlineOf(places[i].page));
    }
}
