#include "albumist/gob/composite_gob.h"

#include <algorithm>

#include "albumist/foundation/exception.h"

O_CompositeGob::O_CompositeGob(const O_CompositeGob& other) : O_Gob(other) {
    children_.reserve(other.children_.size());
    for (const RC_Ptr<O_Gob>& child : other.children_)
        children_.push_back(child->CloneFor(this));
}

O_CompositeGob::~O_CompositeGob() {
    ClearChildren();
    for (const RC_Ptr<O_Gob>& gob : watched_)
        LetGo(*gob);
}

// A photo is put into its new frame while the old one still waits for the collector, so a child may
// have another parent by now.
void O_CompositeGob::LetGo(O_Gob& child) {
    if (child.parent() == this)
        child.SetParent(nullptr);
}

size_t O_CompositeGob::MemorySize() const {
    size_t bytes = O_Gob::MemorySize();
    for (const RC_Ptr<O_Gob>& child : children_)
        bytes += child->MemorySize();
    return bytes;
}

void O_CompositeGob::AppendChild(RC_Ptr<O_Gob> child) {
    children_.push_back(std::move(child));
    children_.back()->SetParent(this);
}

void O_CompositeGob::ClearChildren() {
    for (const RC_Ptr<O_Gob>& child : children_)
        LetGo(*child);
    children_.clear();
}

const O_Gob& O_CompositeGob::FirstChild(const char* refusal) const {
    if (children_.empty())
        ThrowGobError("%s", refusal);
    return *children_.front();
}

void O_CompositeGob::Watch(O_Gob& gob) {
    watched_.emplace_back(&gob);
    gob.SetParent(this);
}

void O_CompositeGob::ReplaceChild(O_Gob* old_child, O_Gob* new_child) {
    if (old_child == new_child)
        return;
    const auto place = std::ranges::find(children_, old_child, &RC_Ptr<O_Gob>::get);
    if (!new_child || place == children_.end())
        ThrowGobError("new_child is NULL or couldn't find old child\n");
    for (const O_Gob* above = this; above; above = above->parent())
        if (above == new_child)
            ThrowGobError("A gob cannot be put into itself.");
    LetGo(*old_child);
    *place = new_child;
    new_child->SetParent(this);
    Invalidate();
}

void O_CompositeGob::RemoveChild(RC_Ptr<O_Gob> child) {
    LetGo(*child);
    if (std::erase(children_, child) > 0)
        Invalidate();
}

void O_CompositeGob::ChildChanged(const UT_Matrix& matrix) {
    if (children_.size() > 1)
        return Invalidate();
    // The move of an only child is a move of the whole, whose pictures are still good.
    MoveGodTag(matrix);
    if (parent())
        parent()->ChildChanged(matrix);
}

template <class Artwork>
Artwork* O_CompositeGob::FindInChildren(Artwork* (O_Gob::*find)()) {
    for (const RC_Ptr<O_Gob>& child : children_)
        if (Artwork* found = (*child.*find)())
            return found;
    return nullptr;
}

O_PageBorderGob* O_CompositeGob::FindPageBorder() {
    return FindInChildren(&O_Gob::FindPageBorder);
}

O_PhotoFrameGob* O_CompositeGob::FindPhotoFrame() {
    return FindInChildren(&O_Gob::FindPhotoFrame);
}

O_TextFrameGob* O_CompositeGob::FindTextFrame() {
    return FindInChildren(&O_Gob::FindTextFrame);
}

O_ClipartGob* O_CompositeGob::FindClipart() {
    return FindInChildren(&O_Gob::FindClipart);
}

void O_CompositeGob::ReportSpecialNodes(O_ArtGob& artwork, bool declare) {
    O_Gob::ReportSpecialNodes(artwork, declare);
    for (const RC_Ptr<O_Gob>& child : children_)
        child->ReportSpecialNodes(artwork, declare);
}

void O_CompositeGob::Transform(const UT_Matrix& matrix) {
    for (const RC_Ptr<O_Gob>& child : children_)
        child->TransformAndNotify(matrix, /*quiet=*/true);
}

void O_CompositeGob::ApplyColourDiffToParts(const O_ColourDiff& difference, bool apply) {
    for (const RC_Ptr<O_Gob>& child : children_)
        child->ApplyColourDiff(difference, apply, /*quiet=*/true);
}

void O_CompositeGob::PrepareReshape(const UT_Rect& rect, O_ReshapeRules rules) {
    for (const RC_Ptr<O_Gob>& child : children_)
        child->PrepareReshapeWithSettings(rect, rules);
}

void O_CompositeGob::Reshape(double t) {
    for (const RC_Ptr<O_Gob>& child : children_)
        child->ReshapeWithSettings(t);
}
