// A gob that is made of other gobs and passes what is done to it on to them.
#pragma once

#include <vector>

#include "albumist/gob/gob.h"

class O_CompositeGob : public O_Gob {
public:
    ~O_CompositeGob() override;

    const std::vector<RC_Ptr<O_Gob>>& children() const { return children_; } // The bottom first.
    void ReplaceChild(O_Gob* old_child, O_Gob* new_child);
    void RemoveChild(RC_Ptr<O_Gob> child);
    // Becomes the parent of a gob without drawing it, as scripts may ask.
    void Watch(O_Gob& gob);
    // A child has moved by the matrix.
    virtual void ChildChanged(const UT_Matrix& matrix);

    size_t MemorySize() const override;
    O_PageBorderGob* FindPageBorder() override;
    O_PhotoFrameGob* FindPhotoFrame() override;
    O_TextFrameGob* FindTextFrame() override;
    O_ClipartGob* FindClipart() override;
    void ReportSpecialNodes(O_ArtGob& artwork, bool declare) override;

protected:
    O_CompositeGob() = default;
    O_CompositeGob(const O_CompositeGob& other);

    void Transform(const UT_Matrix& matrix) override;
    void ApplyColourDiffToParts(const O_ColourDiff& difference, bool apply) override;
    void PrepareReshape(const UT_Rect& rect, O_ReshapeRules rules) override;
    void Reshape(double t) override;

    // These two tell nobody.
    void AppendChild(RC_Ptr<O_Gob> child);
    void ClearChildren();
    // `refusal` is the error when there is none.
    const O_Gob& FirstChild(const char* refusal) const;

private:
    template <class Artwork>
    Artwork* FindInChildren(Artwork* (O_Gob::*find)());
    void LetGo(O_Gob& child);

    std::vector<RC_Ptr<O_Gob>> children_;
    std::vector<RC_Ptr<O_Gob>> watched_;
};
