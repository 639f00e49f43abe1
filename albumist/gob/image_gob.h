// The two gobs that have no path but a rectangle: a picture file, and a ready-made piece of page
// text. Neither can be recoloured.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "albumist/gob/gob.h"

// What both share: a rectangle of their own, and the matrix that places it.
class O_PlacedGob : public O_Gob {
public:
    UT_Rect GetBoundsUnder(const UT_Matrix& matrix) const override;

protected:
    // `kind` is how its errors call it.
    O_PlacedGob(const char* kind, const UT_Rect& rect, const UT_Matrix& placement)
        : kind_(kind), rect_(rect), placement_(placement) {}

    const UT_Matrix& placement() const { return placement_; }

    void Transform(const UT_Matrix& matrix) override { placement_ *= matrix; }
    void ApplyColourDiffToParts(const O_ColourDiff&, bool) override {}
    void PrepareReshape(const UT_Rect& rect, O_ReshapeRules rules) override;
    void Reshape(double t) override;
    O_ReshapeMapFuncBounds GetReshapeBounds() const override;

private:
    UT_Matrix UnitSquare() const { return UT_Matrix::UnitSquareTo(rect_).Multiply(placement_); }

    const char* kind_;
    UT_Rect rect_;
    UT_Matrix placement_;
    std::optional<O_ReshapeableBox> box_; // From preparing until reshaping.
};

class O_ImageGob : public O_PlacedGob {
public:
    // The width and the height are those at which the composition library draws the file; `place`
    // is where the picture goes, as the matrix of a unit square. An empty path draws nothing.
    static RC_Ptr<O_ImageGob> Create(std::string path, double width, double height,
                                     const UT_Matrix& place);
    static RC_Ptr<O_ImageGob> FromScript(const ici::Value& structure, O_KitReader& reader);
    O_ImageGob(std::string path, double width, double height, const UT_Matrix& placement);

    const std::string& path() const { return path_; }

    RC_Ptr<O_Gob> Clone() const override { return RC_Make<O_ImageGob>(*this); }
    void EmitScript(O_GCCallCache& out, O_Slot slot) const override;

private:
    std::string path_;
};

class O_ScriptSegmentGob : public O_PlacedGob {
public:
    // The text draws into `rect` and leaves its drawing in `result_name`.
    static RC_Ptr<O_ScriptSegmentGob> Create(std::string text, std::string result_name,
                                             const UT_Rect& rect);
    O_ScriptSegmentGob(std::string text, std::string result_name, const UT_Rect& rect);

    RC_Ptr<O_Gob> Clone() const override { return RC_Make<O_ScriptSegmentGob>(*this); }
    size_t MemorySize() const override { return O_Gob::MemorySize() + text_->size(); }
    void EmitScript(O_GCCallCache& out, O_Slot slot) const override;

private:
    std::shared_ptr<const std::string> text_;
    std::string result_name_;
};
