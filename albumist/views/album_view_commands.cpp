// The view's commands. They act on the selection, or on the item whose context menu is open.
#include <numbers>

#include "albumist/document/album_doc.h"
#include "albumist/language/commands.h"
#include "albumist/language/views.h"
#include "albumist/views/album_view.h"
#include "albumist/views/make_copies_dialog.h"
#include "albumist/views/page.h"
#include "albumist/views/view_shell.h"
#include "platform/classes/command_ids.h"
#include "platform/classes/frame_window.h"
#include "platform/windows/data_object.h"

using namespace platform;

template <class Item>
Item* AB_AlbumView::Clicked() const {
    Item* item = dynamic_cast<Item*>(clicked_.get());
    return item && item->GetPage() ? item : nullptr;
}

template <class Item>
Item* AB_AlbumView::ClickedOrSelected() const {
    if (Item* item = Clicked<Item>())
        return item;
    const std::vector<RC_Ptr<Item>> selected = GetSelected<Item>();
    return selected.empty() ? nullptr : selected.front().get();
}

template <class Item, class Change>
void AB_AlbumView::ChangeSelected(Change change) {
    CancelDrag();
    const std::vector<ici::Root> objects = GetSelectedScriptObjects<Item>();
    for (const ici::Root& object : objects)
        change(object);
    if (!objects.empty())
        document().Checkpoint();
}

template <class Item>
void AB_AlbumView::OnUpdateSelected(CCmdUI& state) {
    state.Enable(!GetSelected<Item>().empty());
}

WindowHandle AB_AlbumView::Frame() const {
    return *CFrameWnd::Around(window());
}

// ---- Photos

void AB_AlbumView::OnTurnPhotos(uint32_t id) {
    constexpr double quarter = std::numbers::pi / 2;
    const double angle = id == ID_TURN_LEFT    ? quarter
                         : id == ID_TURN_RIGHT ? -quarter
                                               : 2 * quarter;
    ChangeSelected<AV_Photo>(
        [&](const ici::Value& photo) { document().PhotoFixRotation(photo, angle); });
}

void AB_AlbumView::OnUpdateQuarterTurn(CCmdUI& state) {
    state.Enable(!document().album().is_null() && !document().IsModeFixed());
}

void AB_AlbumView::OnFlipPhotos(uint32_t id) {
    ChangeSelected<AV_Photo>([&](const ici::Value& photo) {
        if (id == ID_FLIP_LEFT_RIGHT)
            document().PhotoFlipLeftRight(photo, true);
        else
            document().PhotoFlipTopBottom(photo, true);
    });
}

void AB_AlbumView::EditPhoto() {
    if (const RC_Ptr<AV_Photo> photo = ClickedOrSelected<AV_Photo>())
        GetAlbumViewShell().CreatePhotoEditor(Frame(), document(), photo->GetScriptObject());
}

void AB_AlbumView::OnUpdateEditPhoto(CCmdUI& state) {
    state.Enable(GetSelected<AV_Photo>().size() == 1);
}

void AB_AlbumView::OnEditPhotoExternally() {
    if (const AV_Photo* photo = Clicked<AV_Photo>())
        document().EditPhotoExternally(photo->GetScriptObject());
}

void AB_AlbumView::OnMakeCopies() {
    if (!Clicked<AV_Photo>())
        return;
    int count = 0;
    AV_MakeCopiesDialog(0, count).DoModal();
    if (count != 0)
        document().CopyPhoto(GetSelectedScriptObjects<AV_Photo>(), count);
}

// ---- Texts and clip art

void AB_AlbumView::OnFlipClipart(uint32_t id) {
    ChangeSelected<AV_Clipart>([&](const ici::Value& art) {
        if (id == ID_FLIP_CLIP_ART_LEFT_RIGHT)
            document().ClipartFlipLeftRight(art);
        else
            document().ClipartFlipTopBottom(art);
    });
}

template <class Item>
void AB_AlbumView::OnStraighten() {
    ChangeSelected<Item>([&](const ici::Value& art) { document().TextArtUnrotate(art); });
}

template <class Item>
void AB_AlbumView::OnUpdateStraighten(CCmdUI& state) {
    constexpr double least_turn = 0.00001;
    if (const Item* item = Clicked<Item>())
        state.Enable(std::fabs(document().TextArtGetRotation(item->GetScriptObject())) >=
                     least_turn);
}

void AB_AlbumView::EditText() {
    if (!selection_.empty())
        platform::SendMessage(Frame(), AV_edit_text_message);
}

template <class Item>
void AB_AlbumView::OnAddText() {
    const Item* parent = Clicked<Item>();
    if (!parent)
        return;
    const UT_Point position = click_point_ ? parent->GetPage()->PixelToPage(*click_point_)
                                           : UT_Point{no_position, no_position};
    platform::SendMessage(Frame(), AV_edit_text_message, AV_PackTextPosition(position),
                          AsLParam(&parent->GetScriptObject()));
}

template <class Item>
void AB_AlbumView::OnAddClipart() {
    if (!Clicked<Item>())
        return;
    saved_click_point_ = click_point_;
    OpenPanelPage<IDC_CLIP_ART_TAB>();
}

template <uint32_t tab>
void AB_AlbumView::OpenPanelPage() {
    if (AV_SelectableItem* item = Clicked<AV_SelectableItem>(); item && !item->IsSelected())
        SelectItem(item, true);
    PostMessage(Frame(), WM_COMMAND, tab);
}

// ---- Pages

void AB_AlbumView::OnLayout(uint32_t id) {
    if (const AV_SelectableItem* item = Clicked<AV_SelectableItem>())
        document().SetPageLayout(item->GetPage()->GetScriptObject(),
                                 static_cast<int>(id - ID_LAYOUT_BASE));
}

void AB_AlbumView::OnInsertPage() {
    if (const AV_Page* page = ClickedOrSelected<AV_Page>()) {
        document().InsertPage(page->GetScriptObject());
        document().Checkpoint();
        ClearSelection(true);
    }
}

void AB_AlbumView::OnUpdateInsertPage(CCmdUI& state) {
    const AV_Page* page = ClickedOrSelected<AV_Page>();
    state.Enable(page && !page->IsFrontCover());
}

void AB_AlbumView::OnPhotosPerPage() {
    if (const RC_Ptr<AV_Page> page = ClickedOrSelected<AV_Page>())
        document().CascadeFixedNumber(page->GetScriptObject());
}

void AB_AlbumView::OnUpdatePhotosPerPage(CCmdUI& state) {
    state.Enable(ClickedOrSelected<AV_Page>() != nullptr);
}

// ---- Deleting, the clipboard and drops

// Page numbers are not deleted one by one: the album's numbering is switched off.
void AB_AlbumView::OnDelete() {
    CancelDrag();
    const AV_Items items = GetSelectedItems();
    bool removed = false, page_numbers = false;
    for (auto each = items.rbegin(); each != items.rend(); ++each) {
        const AV_SelectableItem* item = each->get();
        if (dynamic_cast<const AV_PageNumberText*>(item)) {
            page_numbers = true;
            continue;
        }
        if (dynamic_cast<const AV_Photo*>(item))
            document().PhotoRemove(item->GetScriptObject());
        else if (dynamic_cast<const AV_Page*>(item))
            document().PageRemove(item->GetScriptObject());
        else
            document().TextArtRemove(item->GetScriptObject());
        removed = true;
    }
    if (removed) {
        ClearSelection(true);
        document().SetPendingChange();
    }
    if (page_numbers)
        platform::SendMessage(Frame(), WM_COMMAND, ID_PAGE_NUMBERS);
    if (!items.empty() && document().HasPendingChange())
        document().Checkpoint();
}

bool AB_AlbumView::CopyPhotos() {
    const std::vector<ici::Root> photos = GetSelectedScriptObjects<AV_Photo>();
    return !photos.empty() && SetClipboard(document().BeginPhotoDrag(photos));
}

// Photos that did not reach the clipboard stay in the album.
void AB_AlbumView::OnCut() {
    if (CopyPhotos())
        ChangeSelected<AV_Photo>([this](const ici::Value& photo) {
            document().PhotoRemove(photo);
            Deselect(FindPageItem(photo), true);
        });
}

void AB_AlbumView::OnPaste() {
    if (const RC_Ptr<AV_Page> page = Clicked<AV_Page>()) {
        document().OnDropData(page->GetScriptObject());
        document().Checkpoint();
    }
}

void AB_AlbumView::OnUpdatePaste(CCmdUI& state) {
    state.Enable(AB_AlbumDoc::IsDropAcceptable());
}

// The files always stay where they are.
class AB_AlbumView::DropTarget : public platform::DropTarget {
public:
    explicit DropTarget(AB_AlbumView& view) : view_(view) {}

    uint32_t DragEnter(const DataObject& data, uint32_t keys, Point point,
                       uint32_t allowed) override {
        acceptable_ = AB_AlbumDoc::LogDragAndDrop(data);
        return DragOver(keys, point, allowed);
    }
    uint32_t DragOver(uint32_t, Point, uint32_t allowed) override {
        if (!acceptable_)
            return DROPEFFECT_NONE;
        return allowed & DROPEFFECT_COPY ? DROPEFFECT_COPY : allowed & DROPEFFECT_LINK;
    }
    uint32_t Drop(const DataObject& data, uint32_t keys, Point point, uint32_t allowed) override {
        try {
            view_.OnDrop(data, point);
            return DragOver(keys, point, allowed);
        } catch (const CException& failure) {
            failure.ReportError(MB_ICONEXCLAMATION);
            return DROPEFFECT_NONE;
        }
    }

private:
    AB_AlbumView& view_;
    bool acceptable_ = false;
};

void AB_AlbumView::RegisterDropTarget() {
    RegisterDragDrop(window(), std::make_shared<DropTarget>(*this));
}

void AB_AlbumView::OnDrop(const DataObject& data, Point point) {
    const RC_Ptr<AV_Page> page = FindPageAt(point);
    const UT_Point position = page ? page->PixelToPage(point) : UT_Point{no_position, no_position};
    SetActiveWindow(Frame());
    document().ApplicationActivated();
    document().DropPhotos(data, page ? page->GetScriptObject() : ici::Value(), position.x,
                          position.y);
}

// ---- The rest

void AB_AlbumView::OnExport() {
    document().Export();
}

void AB_AlbumView::OnUpdateExport(CCmdUI& state) {
    state.Enable(!document().album().is_null() && document().CanPrint());
}

void AB_AlbumView::OnVersion() {
    int numbers[4];
    const char* banner = nullptr;
    const char* date = nullptr;
    vwd_get_version(numbers, &banner, &date);
    MessageBox(window(), std::string("Viewdeck: ") + banner + "\n", "Versioning Information",
               MB_OK);
}

const MessageMap& AB_AlbumView::GetCommandMap() const {
    using View = AB_AlbumView;
    constexpr auto if_any = &View::OnUpdateSelected<AV_SelectableItem>;
    constexpr auto if_photo = &View::OnUpdateSelected<AV_Photo>;
    static constexpr MessageEntry entries[] = {
        OnCommand<&View::OnTurnPhotos>(ID_TURN_LEFT, ID_TURN_RIGHT),
        OnUpdateCommand<&View::OnUpdateQuarterTurn>(ID_TURN_LEFT, ID_TURN_RIGHT),
        OnCommand<&View::OnTurnPhotos>(ID_TURN_UPSIDE_DOWN),
        OnCommand<&View::OnFlipPhotos>(ID_FLIP_TOP_BOTTOM, ID_FLIP_LEFT_RIGHT),
        OnCommand<&View::EditPhoto>(ID_EDIT_PHOTO),
        OnUpdateCommand<&View::OnUpdateEditPhoto>(ID_EDIT_PHOTO),
        OnCommand<&View::OnEditPhotoExternally>(ID_EDIT_PHOTO_OUTSIDE),
        OnCommand<&View::OnMakeCopies>(ID_MAKE_COPIES),

        OnCommand<&View::OnFlipClipart>(ID_FLIP_CLIP_ART_LEFT_RIGHT, ID_FLIP_CLIP_ART_TOP_BOTTOM),
        OnCommand<&View::OnStraighten<AV_Clipart>>(ID_STRAIGHTEN_CLIP_ART),
        OnUpdateCommand<&View::OnUpdateStraighten<AV_Clipart>>(ID_STRAIGHTEN_CLIP_ART),
        OnCommand<&View::OnStraighten<AV_TextBlock>>(ID_STRAIGHTEN_TEXT),
        OnUpdateCommand<&View::OnUpdateStraighten<AV_TextBlock>>(ID_STRAIGHTEN_TEXT),
        OnCommand<&View::EditText>(ID_EDIT_THIS_TEXT),
        OnCommand<&View::OnAddText<AV_Page>>(ID_ADD_TEXT_TO_PAGE),
        OnCommand<&View::OnAddText<AV_Photo>>(ID_ADD_TEXT_TO_PHOTO),
        OnCommand<&View::OnAddClipart<AV_Page>>(ID_ADD_CLIP_ART_TO_PAGE),
        OnCommand<&View::OnAddClipart<AV_Photo>>(ID_ADD_CLIP_ART_TO_PHOTO),

        OnCommand<&View::OpenPanelPage<IDC_THEMES_TAB>>(ID_SHOW_THEMES),
        OnCommand<&View::OpenPanelPage<IDC_PAGE_BORDERS_TAB>>(ID_SHOW_PAGE_BORDERS),
        OnCommand<&View::OpenPanelPage<IDC_PAGE_BORDERS_TAB>>(ID_BORDER_THIS_PAGE),
        OnCommand<&View::OpenPanelPage<IDC_PHOTO_FRAMES_TAB>>(ID_SHOW_PHOTO_FRAMES),
        OnCommand<&View::OpenPanelPage<IDC_PHOTO_FRAMES_TAB>>(ID_FRAME_THIS_PHOTO),
        OnCommand<&View::OpenPanelPage<IDC_PHOTO_FRAMES_TAB>>(ID_FRAME_SELECTED_PHOTO),
        OnCommand<&View::OpenPanelPage<IDC_TEXT_FRAMES_TAB>>(ID_SHOW_TEXT_FRAMES),
        OnCommand<&View::OpenPanelPage<IDC_TEXT_FRAMES_TAB>>(ID_FRAME_THIS_TEXT),
        OnCommand<&View::OpenPanelPage<IDC_CLIP_ART_TAB>>(ID_SHOW_CLIP_ART),

        OnCommand<&View::OnLayout>(ID_LAYOUT_FIRST, ID_LAYOUT_LAST),
        OnCommand<&View::OnInsertPage>(ID_INSERT_PAGE),
        OnUpdateCommand<&View::OnUpdateInsertPage>(ID_INSERT_PAGE),
        OnCommand<&View::OnPhotosPerPage>(ID_PHOTOS_PER_PAGE_FROM_HERE),
        OnUpdateCommand<&View::OnUpdatePhotosPerPage>(ID_PHOTOS_PER_PAGE_FROM_HERE),

        OnCommand<&View::OnDelete>(ID_DELETE_SELECTION),
        OnUpdateCommand<if_any>(ID_DELETE_SELECTION),
        OnCommand<&View::OnDelete>(ID_DELETE_PAGE),
        OnUpdateCommand<if_any>(ID_DELETE_PAGE),
        OnCommand<&View::OnDelete>(ID_DELETE_CLIP_ART),
        OnUpdateCommand<if_any>(ID_DELETE_CLIP_ART),
        OnCommand<&View::OnDelete>(ID_DELETE_TEXT),
        OnUpdateCommand<if_any>(ID_DELETE_TEXT),
        OnCommand<&View::OnCopy>(ID_EDIT_COPY),
        OnUpdateCommand<if_photo>(ID_EDIT_COPY),
        OnCommand<&View::OnCut>(ID_EDIT_CUT),
        OnUpdateCommand<if_photo>(ID_EDIT_CUT),
        OnCommand<&View::OnPaste>(ID_PASTE_ON_PAGE),
        OnUpdateCommand<&View::OnUpdatePaste>(ID_PASTE_ON_PAGE),

        OnCommand<&View::OnExport>(ID_EXPORT),
        OnUpdateCommand<&View::OnUpdateExport>(ID_EXPORT),
        OnCommand<&View::OnVersion>(ID_RENDERER_VERSION),
    };
    static const MessageMap map = {entries, &VQK_ScrollView::GetMessageMap()};
    return map;
}
