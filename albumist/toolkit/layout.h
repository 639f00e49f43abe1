// Dialogs lay their controls out by what is in them, so that the texts of every language fit. A
// tree of rows, columns, grids and stacks is built, measured from the leaves up, arranged for a
// size, and placed:
//
//     CL_Container root(CL_Kind::column, dialog);
//     root.AddControl(GetDlgItem(dialog, IDC_QUESTION), {8, 8, 8, 4});
//     CL_Container& buttons = root.AddContainer(CL_Kind::row, 0, {8, 4, 8, 8});
//     buttons.AddControl(0, {}, 1); // Takes the spare width.
//     buttons.AddControl(GetDlgItem(dialog, IDOK));
//     CL_FitAndCentreDialog(root, dialog);
//
// All sizes of elements include their margins. Rectangles count in the parent of the windows.
#pragma once

#include <memory>
#include <vector>

#include "platform/windows/types.h"

struct CL_Margins {
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;

    platform::Size Around(platform::Size size) const;
    platform::Size Inside(platform::Size size) const;
    platform::Rect Inside(const platform::Rect& rect) const;
};

class CL_Element {
public:
    // The weight is its share of what room is left in its container.
    CL_Element(const CL_Margins& margins, int weight) : margins_(margins), weight_(weight) {}
    virtual ~CL_Element() = default;

    virtual platform::Size Measure() = 0; // The least it needs.
    virtual platform::Size Arrange(platform::Size available) = 0;
    virtual void Place(const platform::Rect& rect) = 0;

    platform::Size GetMeasuredSize() const { return measured_; }
    platform::Size GetArrangedSize() const { return arranged_; }
    int GetWeight() const { return weight_; }

protected:
    CL_Margins margins_;
    int weight_;
    platform::Size measured_ = {-1, -1};
    platform::Size arranged_ = {-1, -1};
};

// One control, or without a window a gap.
class CL_Control : public CL_Element {
public:
    explicit CL_Control(platform::WindowHandle window, const CL_Margins& margins = {},
                        int weight = 0)
        : CL_Element(margins, weight), window_(window) {}

    platform::Size Measure() override;
    platform::Size Arrange(platform::Size available) override;
    void Place(const platform::Rect& rect) override;

protected:
    platform::WindowHandle window_;
};

enum class CL_Kind {
    row,
    column,
    grid, // Of rows, or of columns, whose cells line up.
    stack // All in the same rectangle.
};

// The window, if there is one, frames the children: a group box, a dialog or a dialog bar.
class CL_Container : public CL_Element {
public:
    explicit CL_Container(CL_Kind kind, platform::WindowHandle window = 0,
                          const CL_Margins& margins = {}, int weight = 0)
        : CL_Element(margins, weight), kind_(kind), window_(window) {}

    // A grid takes only containers like its first, with as many children, and no grid; a stack
    // takes no stack. What is refused stays the caller's.
    template <class Element>
    bool AddElement(std::unique_ptr<Element>&& element) {
        if (!Accepts(*element, true))
            return false;
        children_.push_back(std::move(element));
        return true;
    }
    // Both throw where AddElement refuses. The container is filled afterwards.
    CL_Control& AddControl(platform::WindowHandle window, const CL_Margins& margins = {},
                           int weight = 0);
    CL_Container& AddContainer(CL_Kind kind, platform::WindowHandle window = 0,
                               const CL_Margins& margins = {}, int weight = 0);

    platform::Size Measure() override;
    platform::Size Arrange(platform::Size available) override;
    void Place(const platform::Rect& rect) override;

    // Of a grid of rows the widths of its columns, and the other way round. They never shrink.
    const std::vector<int>& CellSizes() const { return cell_sizes_; }

private:
    bool Accepts(const CL_Element& element, bool filled) const;
    template <class Element>
    Element& Adopt(std::unique_ptr<Element> element);
    CL_Container& Line(size_t index) const; // Of a grid.

    template <class SizeOf>
    platform::Size SumChildren(SizeOf size_of);
    template <class SizeOf>
    platform::Size SumGrid(platform::Size CL_Container::*result, SizeOf size_of);
    CL_Margins GroupBoxFrame() const;
    platform::Rect PlaceWindow(const platform::Rect& rect);
    void PlaceLine(const platform::Rect& inner);
    void PlaceGrid(const platform::Rect& inner);

    CL_Kind kind_;
    platform::WindowHandle window_;
    std::vector<std::unique_ptr<CL_Element>> children_;
    std::vector<int> cell_sizes_;
};

// Gives the dialog that frames `root` its least size, in the middle of its owner and on the screen.
void CL_FitAndCentreDialog(CL_Container& root, platform::WindowHandle dialog);

// Of a text in a window's font.
platform::Size CL_TextExtent(platform::WindowHandle window, std::string_view text);
