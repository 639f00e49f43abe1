#include "albumist/gob/adjustment_gob.h"

#include "albumist/gob/blur_adjustments.h"
#include "albumist/gob/colour_adjustments.h"
#include "albumist/gob/description.h"

namespace {

RC_Ptr<O_AdjustmentGob> ReadAdjustmentOfItsKind(const ici::Value& structure, O_KitReader& reader) {
    using description::IsWord;
    const ici::Value type = ICI_Fetch(structure, "type"_key);
    if (IsWord(type, "curves") || IsWord(type, "contbrite") || IsWord(type, "chromakey"))
        return O_ColourAdjustmentGob::FromScript(structure, reader);
    if (IsWord(type, "sharpen"))
        return O_SharpenAdjustmentGob::FromScript(structure);
    if (IsWord(type, "blur"))
        return O_BlurAdjustmentGob::FromScript(structure);
    ThrowGobError("Unknown adjustment type\n");
}

} // namespace

RC_Ptr<O_AdjustmentGob> O_AdjustmentGob::FromScript(const ici::Value& structure,
                                                    O_KitReader& reader) {
    const ici::Value gobs = ICI_Fetch(structure, "gobs"_key);
    if (!gobs.is(ici::Kind::Array) || gobs.size() != 1)
        ThrowGobError("Adjustment has bad child list.");
    RC_Ptr<O_AdjustmentGob> adjustment = ReadAdjustmentOfItsKind(structure, reader);
    adjustment->SetChild(reader.ReadGob(gobs.at(0), adjustment.get()));
    return adjustment;
}

void O_AdjustmentGob::SetChild(RC_Ptr<O_Gob> child) {
    if (!child)
        ThrowGobError("Child of an adjustment gob cannot be null.\n");
    ClearChildren();
    AppendChild(std::move(child));
    Invalidate();
}

UT_Rect O_AdjustmentGob::GetBoundsUnder(const UT_Matrix& matrix) const {
    return FirstChild("Bounds: adjustment has no child.").GetBoundsUnder(matrix);
}

O_ReshapeMapFuncBounds O_AdjustmentGob::GetReshapeBounds() const {
    return FirstChild("Reshape bounds: adjustment has no child.").GetReshapeMapBounds();
}

void O_AdjustmentGob::EmitScript(O_GCCallCache& out, O_Slot slot) const {
    FirstChild("Adjustment gob has no heirs\n").EmitScript(out, slot);
    if (!DoesNothing())
        EmitFilterFunction(out, slot);
}
