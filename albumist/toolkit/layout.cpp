#include "albumist/toolkit/layout.h"

#include <numeric>

#include "albumist/foundation/exception.h"
#include "albumist/toolkit/dialog_bar.h"
#include "platform/controls/button.h"
#include "platform/dialogs/dialog.h"

using namespace platform;

namespace {

// The direction in which a row or a column goes, so that one piece of code serves both.
struct Direction {
    bool down;

    explicit Direction(CL_Kind kind) : down(kind == CL_Kind::column) {}
    int Along(Size size) const { return down ? size.height : size.width; }
    int Across(Size size) const { return down ? size.width : size.height; }
    Size SizeOf(int along, int across) const {
        return down ? Size{across, along} : Size{along, across};
    }
    int Start(const Rect& rect) const { return down ? rect.top : rect.left; }
    Rect Slice(const Rect& rect, int from, int to) const {
        return down ? Rect{rect.left, from, rect.right, to} : Rect{from, rect.top, to, rect.bottom};
    }
    Direction Turned() const { return Direction(down ? CL_Kind::row : CL_Kind::column); }
};

struct Claim {
    int length = 0;
    int weight = 0;
};

// Cuts a rectangle into slices, one after the other; what the lengths leave goes by the weights.
std::vector<Rect> ShareOut(const Rect& rect, Direction direction,
                           const std::vector<Claim>& claims) {
    int spare = direction.Along(rect.size());
    int weights = 0;
    for (const Claim& claim : claims) {
        spare -= claim.length;
        weights += claim.weight;
    }
    std::vector<Rect> slices;
    int start = direction.Start(rect);
    for (const Claim& claim : claims) {
        const double share = claim.weight > 0 ? 1.0 * claim.weight * spare / weights : 0;
        const int end = static_cast<int>(start + claim.length + share);
        slices.push_back(direction.Slice(rect, start, end));
        start = std::max(start, end);
    }
    return slices;
}

void PlaceWindowAt(WindowHandle window, const Rect& place) {
    SetWindowPos(window, 0, place.left, place.top, place.width(), place.height(),
                 SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOOWNERZORDER);
}

bool IsGroupBox(WindowHandle window) {
    return GetClassName(window) == "Button" && GetWindowStyle(window) & BS_GROUPBOX;
}

// The window rectangle around a client area, with the borders that the window has now.
Rect WithBorders(WindowHandle window, const Rect& client) {
    const Rect outer = GetWindowRect(window);
    const Rect inner = ClientToScreen(window, GetClientRect(window));
    return {client.left + outer.left - inner.left, client.top + outer.top - inner.top,
            client.right + outer.right - inner.right, client.bottom + outer.bottom - inner.bottom};
}

} // namespace

Size CL_Margins::Around(Size size) const {
    return {size.width + left + right, size.height + top + bottom};
}

Size CL_Margins::Inside(Size size) const {
    return {size.width - left - right, size.height - top - bottom};
}

Rect CL_Margins::Inside(const Rect& rect) const {
    return {rect.left + left, rect.top + top, rect.right - right, rect.bottom - bottom};
}

// ---- Building the tree

bool CL_Container::Accepts(const CL_Element& element, bool filled) const {
    const auto* container = dynamic_cast<const CL_Container*>(&element);
    if (kind_ == CL_Kind::stack)
        return !container || container->kind_ != CL_Kind::stack;
    if (kind_ != CL_Kind::grid)
        return true;
    if (!container || container->kind_ == CL_Kind::grid)
        return false;
    return children_.empty() ||
           (container->kind_ == Line(0).kind_ &&
            (!filled || container->children_.size() == Line(0).children_.size()));
}

template <class Element>
Element& CL_Container::Adopt(std::unique_ptr<Element> element) {
    if (!Accepts(*element, false))
        ThrowAppError("This element does not fit into its layout.");
    Element& adopted = *element;
    children_.push_back(std::move(element));
    return adopted;
}

CL_Control& CL_Container::AddControl(WindowHandle window, const CL_Margins& margins, int weight) {
    return Adopt(std::make_unique<CL_Control>(window, margins, weight));
}

CL_Container& CL_Container::AddContainer(CL_Kind kind, WindowHandle window,
                                         const CL_Margins& margins, int weight) {
    return Adopt(std::make_unique<CL_Container>(kind, window, margins, weight));
}

CL_Container& CL_Container::Line(size_t index) const {
    return static_cast<CL_Container&>(*children_[index]);
}

// ---- Sizes

template <class SizeOf>
Size CL_Container::SumChildren(SizeOf size_of) {
    const Direction direction(kind_);
    int along = 0;
    int across = 0;
    for (const auto& child : children_) {
        const Size size = size_of(*child);
        along = kind_ == CL_Kind::stack ? std::max(along, direction.Along(size))
                                        : along + direction.Along(size);
        across = std::max(across, direction.Across(size));
    }
    return direction.SizeOf(along, across);
}

// Each line of the grid keeps its own size in `result`.
template <class SizeOf>
Size CL_Container::SumGrid(Size CL_Container::*result, SizeOf size_of) {
    if (children_.empty())
        return {};
    const Direction direction(Line(0).kind_);
    int across = 0;
    for (size_t index = 0; index < children_.size(); ++index) {
        CL_Container& line = Line(index);
        cell_sizes_.resize(std::max(cell_sizes_.size(), line.children_.size()), -1);
        auto cell_size = cell_sizes_.begin();
        line.*result = line.SumChildren([&](CL_Element& cell) {
            const Size size =
                size_of(cell, direction.SizeOf(*cell_size, direction.Across(line.measured_)));
            *cell_size = std::max(*cell_size, direction.Along(size));
            ++cell_size;
            return size;
        });
        across += direction.Across(line.*result);
    }
    return direction.SizeOf(std::accumulate(cell_sizes_.begin(), cell_sizes_.end(), 0), across);
}

CL_Margins CL_Container::GroupBoxFrame() const {
    if (!IsGroupBox(window_))
        return {};
    const Size letter = CL_TextExtent(window_, "X");
    return {letter.width, letter.height, letter.width, letter.width};
}

Size CL_Container::Measure() {
    const Size content = kind_ == CL_Kind::grid
                             ? SumGrid(&CL_Container::measured_,
                                       [](CL_Element& cell, Size) { return cell.Measure(); })
                             : SumChildren([](CL_Element& child) { return child.Measure(); });
    return measured_ = margins_.Around(GroupBoxFrame().Around(content));
}

Size CL_Container::Arrange(Size available) {
    const CL_Margins frame = GroupBoxFrame();
    const Size inner =
        !window_ || IsGroupBox(window_) ? frame.Inside(margins_.Inside(available)) : available;
    const Direction direction(kind_);
    const auto arrange_child = [&](CL_Element& child) {
        return child.Arrange(kind_ == CL_Kind::stack
                                 ? inner
                                 : direction.SizeOf(direction.Along(child.GetMeasuredSize()),
                                                    direction.Across(inner)));
    };
    const auto arrange_cell = [](CL_Element& cell, Size room) { return cell.Arrange(room); };
    const Size content = kind_ == CL_Kind::grid ? SumGrid(&CL_Container::arranged_, arrange_cell)
                                                : SumChildren(arrange_child);
    return arranged_ = margins_.Around(frame.Around(content));
}

// ---- Places

// Answers where the children go.
Rect CL_Container::PlaceWindow(const Rect& rect) {
    if (!window_)
        return margins_.Inside(rect);
    if (auto* bar = dynamic_cast<VQK_DialogBar*>(CWnd::FromHandle(window_))) {
        bar->SetDefaultSize(rect.size());
    } else if (GetClassName(window_) == dialog_class) {
        PlaceWindowAt(window_, margins_.Inside(WithBorders(window_, rect)));
        return MakeRect({}, rect.size());
    } else if (IsGroupBox(window_)) {
        PlaceWindowAt(window_, margins_.Inside(rect));
        return margins_.Inside(GroupBoxFrame().Inside(rect));
    }
    return rect;
}

void CL_Container::Place(const Rect& rect) {
    const VQK_RedrawLock lock(dynamic_cast<VQK_Control*>(CWnd::FromHandle(window_)));
    const Rect inner = PlaceWindow(rect);
    if (kind_ == CL_Kind::grid)
        PlaceGrid(inner);
    else if (kind_ != CL_Kind::stack)
        PlaceLine(inner);
    else
        for (const auto& child : children_)
            child->Place(inner);
}

void CL_Container::PlaceLine(const Rect& inner) {
    const Direction direction(kind_);
    std::vector<Claim> claims;
    for (const auto& child : children_)
        claims.push_back({direction.Along(child->GetArrangedSize()), child->GetWeight()});
    const std::vector<Rect> places = ShareOut(inner, direction, claims);
    for (size_t i = 0; i < children_.size(); ++i)
        children_[i]->Place(places[i]);
}

// The weights of the first line's cells count for all lines.
void CL_Container::PlaceGrid(const Rect& inner) {
    if (children_.empty())
        return;
    const Direction direction(Line(0).kind_);
    std::vector<Claim> line_claims;
    for (const auto& line : children_)
        line_claims.push_back({direction.Across(line->GetArrangedSize()), line->GetWeight()});
    std::vector<Claim> cell_claims;
    for (size_t i = 0; i < cell_sizes_.size(); ++i)
        cell_claims.push_back(
            {cell_sizes_[i], i < Line(0).children_.size() ? Line(0).children_[i]->GetWeight() : 0});
    const std::vector<Rect> lines = ShareOut(inner, direction.Turned(), line_claims);
    for (size_t index = 0; index < lines.size(); ++index) {
        const std::vector<Rect> cells = ShareOut(lines[index], direction, cell_claims);
        for (size_t i = 0; i < Line(index).children_.size(); ++i)
            Line(index).children_[i]->Place(cells.at(i));
    }
}

void CL_FitAndCentreDialog(CL_Container& root, WindowHandle dialog) {
    const Size size = root.Arrange(root.Measure());
    const Rect outer = WithBorders(dialog, MakeRect({}, size));
    const WindowHandle owner = GetOwner(dialog);
    const Rect around = owner ? GetWindowRect(owner) : GetWorkArea();
    const Rect area = GetWorkArea(around);
    const auto centred = [](int middle, int length, int first, int last) {
        return std::max(first, std::min(middle - length / 2, last - length));
    };
    const Point corner = {
        centred((around.left + around.right) / 2, outer.width(), area.left, area.right),
        centred((around.top + around.bottom) / 2, outer.height(), area.top, area.bottom)};
    root.Place(MakeRect(corner - outer.corner(), size));
}
