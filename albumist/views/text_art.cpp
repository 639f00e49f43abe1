#include "albumist/views/text_art.h"

#include "albumist/document/album_doc.h"
#include "albumist/document/album_items.h"
#include "albumist/gob/gob.h"
#include "albumist/language/views.h"
#include "albumist/views/album_view.h"
#include "albumist/views/help_contexts.h"
#include "albumist/views/page.h"
#include "albumist/views/view_commands.h"
#include "platform/base/scoped_value.h"

RC_Ptr<AV_TextArt> AV_TextArt::Make(AB_AlbumView& view, const ici::Value& art) {
    const ici::Value type = ICI_Fetch(art, "type"_key);
    if (ici::same(type, "clipart"_key))
        return RC_Make<AV_Clipart>(view, art);
    if (!ici::same(type, "text"_key))
        return nullptr;
    const ici::Value kind = ICI_Fetch(art, "text_kind"_key);
    if (ici::same(kind, "page_number"_key))
        return RC_Make<AV_PageNumberText>(view, art);
    if (ici::same(kind, "exif"_key))
        return RC_Make<AV_ExifCaption>(view, art);
    return RC_Make<AV_TextBlock>(view, art);
}

AV_TextArt::AV_TextArt(AB_AlbumView& view, const ici::Value& art)
    : AV_TransformableItem(view, art) {
    BuildNodes(picture_group_);
}

void AV_TextArt::SetOwnerPhoto(AV_Photo* owner) {
    if (std::exchange(owner_, owner) == owner)
        return;
    SetHandlesEnabled(!owner || !owner->IsSelected());
    ShowTransform();
}

void AV_TextArt::Retire() {
    AV_TransformableItem::Retire();
    owner_ = nullptr;
}

RC_Ptr<O_Gob> AV_TextArt::GetGob() const {
    return document().items().TextArtGetGob(GetScriptObject());
}

UT_Matrix AV_TextArt::ReloadUnitSquareMatrix() const {
    return UT_Matrix::FromScript(document().items().TextArtGetUnitSquareMatrix(GetScriptObject()));
}

AV_SelectableItem* AV_TextArt::GetOwnerItem() const {
    return owner_;
}

// A text grows with every letter that is typed, and must not flash grey for each.
bool AV_TextArt::KeepsOldPicture(const UT_Matrix& old_unit_square) const {
    const UT_Point middle = old_unit_square.Inverse().Transform(GetCentre());
    return middle.x >= 0 && middle.x <= 1 && middle.y >= 0 && middle.y <= 1;
}

UT_Point AV_TextArt::GetAnchor() const {
    const ici::Root hotspot = document().items().TextArtGetHotspot(GetScriptObject());
    return {ICI_FetchFloat(hotspot, 0), ICI_FetchFloat(hotspot, 1)};
}

AV_Highlight AV_TextArt::QueryHighlight(AV_DragKind dragged) const {
    return dragged == AV_DragKind::none ? AV_Highlight::this_item : AV_Highlight::look_below;
}

AV_SelectableItem* AV_TextArt::FindDropTarget(Point point) const {
    if (AV_Photo* photo = view().FindPhotoAt(point))
        return photo;
    return view().FindPageAt(point);
}

void AV_TextArt::CommitTransform(const UT_Matrix& matrix, AV_DragMode how,
                                 AV_SelectableItem* target) {
    document().items().TextArtUserTransform(
        GetScriptObject(), matrix, how == AV_DragMode::moving, how == AV_DragMode::scaling,
        how == AV_DragMode::rotating, target ? target->GetScriptObject() : ici::Value());
}

// ---- The kinds

uint32_t AV_Clipart::GetHelpContext() const {
    return AV_help_clip_art;
}

unsigned AV_Clipart::GetContextMenu() const {
    return IDM_CLIP_ART;
}

bool AV_TextBlock::OnLButtonDblClk(uint32_t, Point) {
    view().commands().EditText();
    return true;
}

uint32_t AV_TextBlock::GetHelpContext() const {
    return AV_help_text;
}

unsigned AV_TextBlock::GetContextMenu() const {
    return IDM_TEXT;
}

AV_ExifCaption::AV_ExifCaption(AB_AlbumView& view, const ici::Value& text)
    : AV_TextBlock(view, text) {
    SetHandleMode(AV_HandleMode::none);
}

bool AV_ExifCaption::OnLButtonDown(uint32_t keys, Point point) {
    return !GetOwnerPhoto() || GetOwnerPhoto()->OnLButtonDown(keys, point);
}

bool AV_ExifCaption::OnLButtonDblClk(uint32_t keys, Point point) {
    return !GetOwnerPhoto() || GetOwnerPhoto()->OnLButtonDblClk(keys, point);
}

uint32_t AV_ExifCaption::GetHelpContext() const {
    return GetOwnerPhoto() ? AV_help_photo_details : AV_help_fixed_text;
}

AV_PageNumberText::AV_PageNumberText(AB_AlbumView& view, const ici::Value& text)
    : AV_TextBlock(view, text) {
    SetHandleMode(AV_HandleMode::none);
}

void AV_PageNumberText::Select() {
    static bool selecting_all = false;
    const bool was_selected = IsSelected();
    AV_TextBlock::Select();
    if (was_selected || selecting_all)
        return;
    const platform::ScopedValue once(selecting_all, true);
    view().SelectAllPageNumbers();
}
