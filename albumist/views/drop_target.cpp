#include "albumist/views/drop_target.h"

#include "albumist/document/album_doc.h"
#include "albumist/document/photo_transfer.h"
#include "albumist/views/album_view.h"
#include "albumist/views/page.h"
#include "platform/classes/frame_window.h"

using namespace platform;

uint32_t AV_DropTarget::DragEnter(const DataObject& data, uint32_t keys, Point point,
                                  uint32_t allowed) {
    acceptable_ = AB_AlbumDoc::LogDragAndDrop(data);
    photos_ = acceptable_ ? ReadPhotos(data).size() : 0;
    return DragOver(keys, point, allowed);
}

uint32_t AV_DropTarget::DragOver(uint32_t, Point point, uint32_t allowed) {
    AV_Page* page = acceptable_ ? view_.FindPageAt(point) : nullptr;
    const bool goes_there =
        page && !AB_AlbumDoc::PageForPhotos(page->GetScriptObject(), photos_)->is_null();
    view_.MarkPageForDrop(goes_there ? page : nullptr);
    return EffectOf(allowed);
}

uint32_t AV_DropTarget::EffectOf(uint32_t allowed) const {
    if (!acceptable_)
        return DROPEFFECT_NONE;
    return allowed & DROPEFFECT_COPY ? DROPEFFECT_COPY : allowed & DROPEFFECT_LINK;
}

void AV_DropTarget::DragLeave() {
    view_.MarkPageForDrop(nullptr);
}

uint32_t AV_DropTarget::Drop(const DataObject& data, uint32_t, Point point, uint32_t allowed) {
    DragLeave();
    try {
        AddPhotos(data, point);
        return EffectOf(allowed);
    } catch (const CException& failure) {
        failure.ReportError(MB_ICONEXCLAMATION);
        return DROPEFFECT_NONE;
    }
}

void AV_DropTarget::AddPhotos(const DataObject& data, Point point) {
    const RC_Ptr<AV_Page> page = view_.FindPageAt(point);
    const UT_Point position = page ? page->PixelToPage(point) : UT_Point{no_position, no_position};
    SetActiveWindow(*CFrameWnd::Around(view_.window()));
    SetFocus(view_.window()); // Undo means the drop now, not what was typed before.
    view_.document().ApplicationActivated();
    view_.document().DropPhotos(data, page ? page->GetScriptObject() : ici::Value(), position.x,
                                position.y);
}
