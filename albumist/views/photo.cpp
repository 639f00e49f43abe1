#include "albumist/views/photo.h"

#include "albumist/document/album_doc.h"
#include "albumist/document/album_photos.h"
#include "albumist/gob/gob.h"
#include "albumist/language/views.h"
#include "albumist/views/album_view.h"
#include "albumist/views/animation_manager.h"
#include "albumist/views/help_contexts.h"
#include "albumist/views/nodes.h"
#include "albumist/views/view_commands.h"
#include "platform/base/path.h"

AV_Photo::AV_Photo(AB_AlbumView& view, const ici::Value& photo)
    : AV_TransformableItem(view, photo), attached_group_(VWDX_Node::Group(view.GetDisplay())),
      shown_group_(
          VWDX_Node::Group(view.GetDisplay(), VWD_GROUP_OVER, {attached_group_, picture_group_})) {
    BuildNodes(shown_group_);
}

void AV_Photo::Retire() {
    AV_TransformableItem::Retire();
    attached_.clear();
}

RC_Ptr<O_Gob> AV_Photo::GetGob() const {
    return document().photos().PhotoGetGob(GetScriptObject());
}

UT_Matrix AV_Photo::ReloadUnitSquareMatrix() const {
    const ici::Root info = document().photos().PhotoGetInfo(GetScriptObject());
    return UT_Matrix::FromScript(ICI_Fetch(info, "frame_usqmx"_key));
}

void AV_Photo::ReportWhenDisplayed() {
    if (!IsPictureAwaited() && !std::exchange(reported_, true))
        document().PhotoFullyDisplayed(GetScriptObject());
}

// ---- What is attached

void AV_Photo::SyncAttachedItems(AV_TextArtItems items) {
    attached_ = std::move(items);
    for (const RC_Ptr<AV_TextArt>& item : attached_) {
        item->SetPage(page_);
        item->SetOwnerPhoto(this);
    }
}

void AV_Photo::AttachNodes() {
    std::vector<vwd_node*> nodes;
    for (const RC_Ptr<AV_TextArt>& item : attached_)
        if (!item->IsRaised())
            nodes.push_back(item->top_node());
    SetLayerNodes(attached_group_, nodes);
}

void AV_Photo::UpdateFrame() {
    std::vector<UT_Matrix> attached;
    for (const RC_Ptr<AV_TextArt>& item : attached_)
        attached.push_back(item->own_unit_square());
    const UT_Matrix frame = AV_PhotoFrame(own_unit_square(), attached);
    if (!AV_SameMatrix(std::exchange(frame_, frame), frame))
        InvalidatePlace();
}

void AV_Photo::SetViewMatrix(const UT_Matrix& matrix) {
    UpdateFrame();
    AV_TransformableItem::SetViewMatrix(matrix);
    for (const RC_Ptr<AV_TextArt>& item : attached_)
        item->SetViewMatrix(matrix);
}

void AV_Photo::SetClipRect(const platform::Rect& in_scene) {
    AV_TransformableItem::SetClipRect(in_scene);
    for (const RC_Ptr<AV_TextArt>& item : attached_)
        item->SetClipRect(in_scene);
}

void AV_Photo::ShowTransform() {
    AV_TransformableItem::ShowTransform();
    for (const RC_Ptr<AV_TextArt>& item : attached_)
        item->ShowTransform();
}

// A caption is not squeezed with its photo: it waits in its new place.
UT_Matrix AV_Photo::GetTransformOfChildren() const {
    const AV_SelectableItem* page = GetParent();
    return AV_ScalesUniformly(drag_transform()) || !page ? GetShownTransform()
                                                         : page->GetTransformOfChildren();
}

void AV_Photo::SetHandlesEnabled(bool enabled) {
    AV_TransformableItem::SetHandlesEnabled(enabled);
    for (const RC_Ptr<AV_TextArt>& item : attached_)
        item->SetHandlesEnabled(enabled && !IsSelected());
}

void AV_Photo::Select() {
    AV_TransformableItem::Select();
    for (const RC_Ptr<AV_TextArt>& item : attached_) {
        item->SetHandlesEnabled(false);
        if (item->IsSelected())
            view().Deselect(item.get(), true);
    }
}

void AV_Photo::Deselect() {
    AV_TransformableItem::Deselect();
    for (const RC_Ptr<AV_TextArt>& item : attached_)
        item->SetHandlesEnabled(true);
}

// ---- The mouse

bool AV_Photo::OnLButtonDblClk(uint32_t, Point) {
    view().AddToSelection(this, true);
    view().commands().EditPhoto();
    return true;
}

unsigned AV_Photo::GetContextMenu() const {
    return IDM_PHOTO;
}

uint32_t AV_Photo::GetHelpContext() const {
    return AV_help_photo;
}

std::optional<std::string> AV_Photo::GetToolTipText() const {
    const std::string_view path = ICI_2string(ICI_Fetch(GetScriptObject(), "photo_path"_key));
    return platform::DisplayPath(path.substr(path.rfind('\\') + 1));
}

AV_Highlight AV_Photo::QueryHighlight(AV_DragKind dragged) const {
    return dragged == AV_DragKind::photo ? AV_Highlight::look_below : AV_Highlight::this_item;
}

AV_SelectableItem* AV_Photo::FindDropTarget(Point point) const {
    return view().FindPageAt(point);
}

void AV_Photo::CommitTransform(const UT_Matrix& matrix, AV_DragMode how,
                               AV_SelectableItem* target) {
    view().animations().RecordDropTransform(*this, matrix, target ? *target->GetPage() : *page_);
    document().photos().PhotoUserTransform(
        GetScriptObject(), matrix, how == AV_DragMode::moving, how == AV_DragMode::scaling,
        how == AV_DragMode::rotating, target ? target->GetScriptObject() : ici::Value(),
        view().GetSelected<AV_Photo>().size() > 1);
}
