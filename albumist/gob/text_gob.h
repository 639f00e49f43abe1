// A drawable whose path is a block of text. It keeps its source, has it set when somebody first
// needs to know how it looks (typeset/typeset.h), and places the result with a matrix: moving or
// scaling a text never breaks its lines anew.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "albumist/gob/typeset_results.h"

class O_TextGob : public O_DrawableGob {
public:
    const O_TypesetResults& GetTypesetResults() const;
    UT_Matrix GetTextRegion() const; // The placed extents, as the matrix of a unit square.

    size_t MemorySize() const override;
    UT_Rect GetShapeBounds(const UT_Matrix& matrix) const override;
    std::span<const O_Edge> GetEdges() const override; // The outlines of the letters.
    int CountLines() const override;
    double GetTurn() const override { return placement_.Decompose().rotation; }
    double GetBaselineSpan() const override;
    bool EmitPath(O_GCCallCache& out, O_Slot slot) const override;
    void Invalidate() override;

protected:
    O_TextGob() = default;
    O_TextGob(const O_TextGob& other);

    virtual typeset::Setting Typeset() const = 0;
    const UT_Matrix& placement() const { return placement_; }

    void Transform(const UT_Matrix& matrix) override;
    void PrepareReshape(const UT_Rect& rect, O_ReshapeRules rules) override;
    void Reshape(double t) override;
    O_ReshapeMapFuncBounds GetReshapeBounds() const override;

private:
    void MoveText(const UT_Matrix& matrix);

    UT_Matrix placement_;
    std::optional<O_ReshapeableBox> box_; // From preparing until reshaping.
    mutable RC_Ptr<O_TypesetResults> results_;
    mutable RC_Ptr<O_ShapeGob> outline_; // Made when the edges are first asked for.
};

class O_RTFGob : public O_TextGob {
public:
    // A width of 0 breaks no lines; a tab interval of 0 or less is the usual one.
    static RC_Ptr<O_RTFGob> Create(std::string rtf, double width, double line_spacing = 1,
                                   double tab_interval = -1);
    static RC_Ptr<O_RTFGob> FromScript(const ici::Value& structure, O_KitReader& reader);
    O_RTFGob(std::string rtf, double width, double line_spacing, double tab_interval);

    RC_Ptr<O_Gob> Clone() const override { return RC_Make<O_RTFGob>(*this); }
    UT_Rect GetBounds() const override; // The text of a kit answers with its box.

private:
    typeset::Setting Typeset() const override;

    std::shared_ptr<const std::string> rtf_;
    double width_;
    double line_spacing_;
    double tab_interval_;
    double fixed_height_ = 0;
};

// Plain text in one font, whose lines end at carriage returns only.
class O_SimpleTextGob : public O_TextGob {
public:
    static RC_Ptr<O_SimpleTextGob> Create(std::string text, typeset::PlainFont font);
    O_SimpleTextGob(std::string text, typeset::PlainFont font)
        : text_(std::move(text)), font_(std::move(font)) {}

    RC_Ptr<O_Gob> Clone() const override { return RC_Make<O_SimpleTextGob>(*this); }

private:
    typeset::Setting Typeset() const override;

    std::string text_;
    typeset::PlainFont font_;
};
