#include "albumist/gob/tile_gob.h"

#include "albumist/gob/description.h"
#include "albumist/gob/draw_effect.h"

RC_Ptr<O_TileGob> O_TileGob::FromScript(const ici::Value& artwork, O_KitReader& reader) {
    RC_Ptr<O_TileGob> tile = RC_Make<O_TileGob>();
    tile->AppendChild(reader.ReadGob(artwork, tile.get()));
    return tile;
}

RC_Ptr<O_TileGob> O_TileGob::CloneForOwner(O_Paint* fill) const {
    RC_Ptr<O_TileGob> copy = RC_Make<O_TileGob>(*this);
    copy->SetOwner(fill);
    return copy;
}

void O_TileGob::TellOwner() {
    if (owner_)
        owner_->TellOwner();
}

void O_TileGob::TransformForOwner(const UT_Matrix& matrix) {
    Transform(matrix);
    MoveGodTag(matrix);
    TellOwner();
}

void O_TileGob::Invalidate() {
    DropGodTag();
    TellOwner();
}

void O_TileGob::ChildChanged(const UT_Matrix& matrix) {
    MoveGodTag(matrix);
    TellOwner();
}

UT_Rect O_TileGob::GetBoundsUnder(const UT_Matrix& matrix) const {
    return FirstChild("Bounds: Tile gob has no children").GetBoundsUnder(matrix);
}

O_ReshapeMapFuncBounds O_TileGob::GetReshapeBounds() const {
    return FirstChild("Reshape bounds: Tile gob has no children").GetReshapeMapBounds();
}

void O_TileGob::EmitScript(O_GCCallCache& out, O_Slot slot) const {
    FirstChild("Tile gob has no children").EmitScript(out, slot);
}
