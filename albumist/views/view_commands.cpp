#include "albumist/views/view_commands.h"

#include <numbers>

#include "albumist/document/album_doc.h"
#include "albumist/document/album_items.h"
#include "albumist/document/album_pages.h"
#include "albumist/document/album_photos.h"
#include "albumist/document/album_printing.h"
#include "albumist/language/commands.h"
#include "albumist/language/views.h"
#include "albumist/views/album_view.h"
#include "albumist/views/frame_messages.h"
#include "albumist/views/make_copies_dialog.h"
#include "albumist/views/page.h"
#include "albumist/views/page_manager.h"
#include "platform/classes/command_ids.h"
#include "platform/classes/frame_window.h"
#include "platform/dialogs/resource_module.h"

using namespace platform;

AB_AlbumDoc& AV_ViewCommands::document() const {
    return view_.document();
}

WindowHandle AV_ViewCommands::Frame() const {
    return *CFrameWnd::Around(view_.window());
}

template <class Item>
Item* AV_ViewCommands::ClickedOrSelected() const {
    if (Item* item = view_.Clicked<Item>())
        return item;
    const std::vector<RC_Ptr<Item>> selected = view_.GetSelected<Item>();
    return selected.empty() ? nullptr : selected.front().get();
}

template <class Item, class Change>
void AV_ViewCommands::ChangeSelected(Change change) {
    view_.CancelDrag();
    const std::vector<ici::Root> objects = view_.GetSelectedScriptObjects<Item>();
    for (const ici::Root& object : objects)
        change(object);
    if (!objects.empty())
        document().Checkpoint();
}

template <class Item>
void AV_ViewCommands::OnUpdateSelected(CCmdUI& state) {
    state.Enable(!view_.GetSelected<Item>().empty());
}

// ---- Photos

void AV_ViewCommands::OnTurnPhotos(uint32_t id) {
    constexpr double quarter = std::numbers::pi / 2;
    const double angle = id == ID_TURN_LEFT    ? quarter
                         : id == ID_TURN_RIGHT ? -quarter
                                               : 2 * quarter;
    ChangeSelected<AV_Photo>(
        [&](const ici::Value& photo) { document().photos().PhotoFixRotation(photo, angle); });
}

void AV_ViewCommands::OnUpdateQuarterTurn(CCmdUI& state) {
    state.Enable(!view_.GetSelected<AV_Photo>().empty() && !document().IsModeFixed());
}

void AV_ViewCommands::OnFlipPhotos(uint32_t id) {
    ChangeSelected<AV_Photo>([&](const ici::Value& photo) {
        if (id == ID_FLIP_LEFT_RIGHT)
            document().photos().PhotoFlipLeftRight(photo, true);
        else
            document().photos().PhotoFlipTopBottom(photo, true);
    });
}

void AV_ViewCommands::EditPhoto() {
    if (const RC_Ptr<AV_Photo> photo = ClickedOrSelected<AV_Photo>())
        GetAlbumShell().CreatePhotoEditor(Frame(), document(), photo->GetScriptObject());
}

void AV_ViewCommands::OnUpdateEditPhoto(CCmdUI& state) {
    state.Enable(view_.GetSelected<AV_Photo>().size() == 1);
}

void AV_ViewCommands::OnEditPhotoExternally() {
    if (const AV_Photo* photo = view_.Clicked<AV_Photo>())
        document().photos().EditPhotoExternally(photo->GetScriptObject());
}

void AV_ViewCommands::OnMakeCopies() {
    if (!view_.Clicked<AV_Photo>())
        return;
    int count = 0;
    AV_MakeCopiesDialog(0, count).DoModal();
    if (count != 0)
        document().CopyPhoto(view_.GetSelectedScriptObjects<AV_Photo>(), count);
}

// ---- Texts and clip art

void AV_ViewCommands::OnFlipClipart(uint32_t id) {
    ChangeSelected<AV_Clipart>([&](const ici::Value& art) {
        if (id == ID_FLIP_CLIP_ART_LEFT_RIGHT)
            document().items().ClipartFlipLeftRight(art);
        else
            document().items().ClipartFlipTopBottom(art);
    });
}

template <class Item>
void AV_ViewCommands::OnStraighten() {
    ChangeSelected<Item>([&](const ici::Value& art) { document().items().TextArtUnrotate(art); });
}

template <class Item>
void AV_ViewCommands::OnUpdateStraighten(CCmdUI& state) {
    constexpr double least_turn = 0.00001;
    if (const Item* item = view_.Clicked<Item>())
        state.Enable(std::fabs(document().items().TextArtGetRotation(item->GetScriptObject())) >=
                     least_turn);
}

void AV_ViewCommands::EditText() {
    if (!view_.GetSelectedItems().empty())
        platform::SendMessage(Frame(), AV_edit_text_message);
}

// A layout selects the pages that it adds, and what is new is not for these. But with the menu of
// such a page a person means that page, unless a key has opened the menu out of sight.
void AV_ViewCommands::ChooseClickedPage() {
    AV_Page* page = view_.Clicked<AV_Page>();
    if (page && page->HasComeSelected() && view_.page_manager()->IsInView(*page))
        view_.SelectItem(page, true);
}

template <class Item>
void AV_ViewCommands::OnAddText() {
    ChooseClickedPage();
    const Item* parent = view_.Clicked<Item>();
    if (!parent)
        return;
    const UT_Point position = view_.GetClickedPlace().value_or(UT_Point{no_position, no_position});
    platform::SendMessage(Frame(), AV_edit_text_message, AV_PackTextPosition(position),
                          AsLParam(&parent->GetScriptObject()));
}

template <class Item>
void AV_ViewCommands::OnAddClipart() {
    ChooseClickedPage();
    if (!view_.Clicked<Item>())
        return;
    OpenPanelPage<IDC_CLIP_ART_TAB>();
    view_.KeepClickedPlace();
}

template <uint32_t tab>
void AV_ViewCommands::OpenPanelPage() {
    if (AV_SelectableItem* item = view_.Clicked<AV_SelectableItem>(); item && !item->IsSelected())
        view_.SelectItem(item, true);
    PostMessage(Frame(), WM_COMMAND, tab);
}

// ---- Pages

void AV_ViewCommands::OnLayout(uint32_t id) {
    if (const AV_SelectableItem* item = view_.Clicked<AV_SelectableItem>())
        document().pages().SetPageLayout(item->GetPage()->GetScriptObject(),
                                         static_cast<int>(id - ID_LAYOUT_BASE));
}

void AV_ViewCommands::OnInsertPage() {
    if (const AV_Page* page = ClickedOrSelected<AV_Page>()) {
        const ici::Root added = document().pages().InsertPage(page->GetScriptObject());
        document().Checkpoint();
        view_.ShowNewPage(added);
    }
}

void AV_ViewCommands::OnUpdateInsertPage(CCmdUI& state) {
    const AV_Page* page = ClickedOrSelected<AV_Page>();
    state.Enable(page && !page->IsFrontCover());
}

void AV_ViewCommands::OnPhotosPerPage() {
    if (const RC_Ptr<AV_Page> page = ClickedOrSelected<AV_Page>())
        document().pages().CascadeFixedNumber(page->GetScriptObject());
}

void AV_ViewCommands::OnUpdatePhotosPerPage(CCmdUI& state) {
    state.Enable(ClickedOrSelected<AV_Page>() != nullptr);
}

// ---- Deleting and the clipboard

// Page numbers are not deleted one by one: the album's numbering is switched off.
void AV_ViewCommands::DeleteSelection() {
    view_.CancelDrag();
    const AV_Items items = view_.GetSelectedItems();
    bool removed = false, page_numbers = false, photos_went_along = false;
    for (auto each = items.rbegin(); each != items.rend(); ++each) {
        const AV_SelectableItem* item = each->get();
        if (dynamic_cast<const AV_PageNumberText*>(item)) {
            page_numbers = true;
            continue;
        }
        if (dynamic_cast<const AV_Photo*>(item)) {
            document().photos().PhotoRemove(item->GetScriptObject());
        } else if (dynamic_cast<const AV_Page*>(item)) {
            photos_went_along |= document().pages().PagePhotos(item->GetScriptObject())->size() > 0;
            document().pages().PageRemove(item->GetScriptObject());
        } else {
            document().items().TextArtRemove(item->GetScriptObject());
        }
        removed = true;
    }
    if (removed) {
        view_.ClearSelection(true);
        document().SetPendingChange();
    }
    if (page_numbers)
        platform::SendMessage(Frame(), WM_COMMAND, ID_PAGE_NUMBERS);
    if (!items.empty() && document().HasPendingChange())
        document().Checkpoint();
    if (photos_went_along)
        document().SetStepNotice(LoadText(IDS_PHOTOS_WENT_ALONG));
}

bool AV_ViewCommands::CopyPhotos() {
    const std::vector<ici::Root> photos = view_.GetSelectedScriptObjects<AV_Photo>();
    return !photos.empty() && SetClipboard(document().BeginPhotoDrag(photos));
}

// Photos that did not reach the clipboard stay in the album.
void AV_ViewCommands::OnCut() {
    if (CopyPhotos())
        ChangeSelected<AV_Photo>([this](const ici::Value& photo) {
            document().photos().PhotoRemove(photo);
            view_.Deselect(view_.FindPageItem(photo), true);
        });
}

// On a full page a click selects a photo, and means its page here. Without a page the document
// takes them, and puts them wherever there is room.
bool AV_ViewCommands::OnPaste() {
    const auto* item = ClickedOrSelected<AV_SelectableItem>();
    const RC_Ptr<AV_Page> page = item ? item->GetPage() : nullptr;
    if (!page)
        return false;
    document().OnDropData(page->GetScriptObject());
    document().Checkpoint();
    return true;
}

void AV_ViewCommands::OnUpdatePaste(CCmdUI& state) {
    state.Enable(AB_AlbumDoc::IsDropAcceptable());
}

// ---- The rest

void AV_ViewCommands::OnExport() {
    document().Export();
}

void AV_ViewCommands::OnUpdateExport(CCmdUI& state) {
    state.Enable(!document().album().is_null() && document().printing().CanPrint());
}

void AV_ViewCommands::OnVersion() {
    int numbers[4];
    const char* banner = nullptr;
    const char* date = nullptr;
    vwd_get_version(numbers, &banner, &date);
    MessageBox(view_.window(), std::string("Viewdeck: ") + banner + "\n", "Versioning Information",
               MB_OK);
}

const MessageMap& AV_ViewCommands::GetMessageMap() const {
    using Commands = AV_ViewCommands;
    constexpr auto if_any = &Commands::OnUpdateSelected<AV_SelectableItem>;
    constexpr auto if_photo = &Commands::OnUpdateSelected<AV_Photo>;
    static constexpr MessageEntry entries[] = {
        OnCommand<&Commands::OnTurnPhotos>(ID_TURN_LEFT, ID_TURN_RIGHT),
        OnUpdateCommand<&Commands::OnUpdateQuarterTurn>(ID_TURN_LEFT, ID_TURN_RIGHT),
        OnCommand<&Commands::OnTurnPhotos>(ID_TURN_UPSIDE_DOWN),
        OnUpdateCommand<if_photo>(ID_TURN_UPSIDE_DOWN),
        OnCommand<&Commands::OnFlipPhotos>(ID_FLIP_TOP_BOTTOM, ID_FLIP_LEFT_RIGHT),
        OnUpdateCommand<if_photo>(ID_FLIP_TOP_BOTTOM, ID_FLIP_LEFT_RIGHT),
        OnCommand<&Commands::EditPhoto>(ID_EDIT_PHOTO),
        OnUpdateCommand<&Commands::OnUpdateEditPhoto>(ID_EDIT_PHOTO),
        OnCommand<&Commands::OnEditPhotoExternally>(ID_EDIT_PHOTO_OUTSIDE),
        OnCommand<&Commands::OnMakeCopies>(ID_MAKE_COPIES),

        OnCommand<&Commands::OnFlipClipart>(ID_FLIP_CLIP_ART_LEFT_RIGHT,
                                            ID_FLIP_CLIP_ART_TOP_BOTTOM),
        OnCommand<&Commands::OnStraighten<AV_Clipart>>(ID_STRAIGHTEN_CLIP_ART),
        OnUpdateCommand<&Commands::OnUpdateStraighten<AV_Clipart>>(ID_STRAIGHTEN_CLIP_ART),
        OnCommand<&Commands::OnStraighten<AV_TextBlock>>(ID_STRAIGHTEN_TEXT),
        OnUpdateCommand<&Commands::OnUpdateStraighten<AV_TextBlock>>(ID_STRAIGHTEN_TEXT),
        OnCommand<&Commands::EditText>(ID_EDIT_THIS_TEXT),
        OnCommand<&Commands::OnAddText<AV_Page>>(ID_ADD_TEXT_TO_PAGE),
        OnCommand<&Commands::OnAddText<AV_Photo>>(ID_ADD_TEXT_TO_PHOTO),
        OnCommand<&Commands::OnAddClipart<AV_Page>>(ID_ADD_CLIP_ART_TO_PAGE),
        OnCommand<&Commands::OnAddClipart<AV_Photo>>(ID_ADD_CLIP_ART_TO_PHOTO),

        OnCommand<&Commands::OpenPanelPage<IDC_THEMES_TAB>>(ID_SHOW_THEMES),
        OnCommand<&Commands::OpenPanelPage<IDC_PAGE_BORDERS_TAB>>(ID_SHOW_PAGE_BORDERS),
        OnCommand<&Commands::OpenPanelPage<IDC_PAGE_BORDERS_TAB>>(ID_BORDER_THIS_PAGE),
        OnCommand<&Commands::OpenPanelPage<IDC_PHOTO_FRAMES_TAB>>(ID_SHOW_PHOTO_FRAMES),
        OnCommand<&Commands::OpenPanelPage<IDC_PHOTO_FRAMES_TAB>>(ID_FRAME_THIS_PHOTO),
        OnCommand<&Commands::OpenPanelPage<IDC_PHOTO_FRAMES_TAB>>(ID_FRAME_SELECTED_PHOTO),
        OnCommand<&Commands::OpenPanelPage<IDC_TEXT_FRAMES_TAB>>(ID_SHOW_TEXT_FRAMES),
        OnCommand<&Commands::OpenPanelPage<IDC_TEXT_FRAMES_TAB>>(ID_FRAME_THIS_TEXT),
        OnCommand<&Commands::OpenPanelPage<IDC_CLIP_ART_TAB>>(ID_SHOW_CLIP_ART),

        OnCommand<&Commands::OnLayout>(ID_LAYOUT_FIRST, ID_LAYOUT_LAST),
        OnCommand<&Commands::OnInsertPage>(ID_INSERT_PAGE),
        OnUpdateCommand<&Commands::OnUpdateInsertPage>(ID_INSERT_PAGE),
        OnCommand<&Commands::OnPhotosPerPage>(ID_PHOTOS_PER_PAGE_FROM_HERE),
        OnUpdateCommand<&Commands::OnUpdatePhotosPerPage>(ID_PHOTOS_PER_PAGE_FROM_HERE),

        OnCommand<&Commands::DeleteSelection>(ID_DELETE_SELECTION),
        OnUpdateCommand<if_any>(ID_DELETE_SELECTION),
        OnCommand<&Commands::DeleteSelection>(ID_DELETE_PAGE),
        OnUpdateCommand<if_any>(ID_DELETE_PAGE),
        OnCommand<&Commands::DeleteSelection>(ID_DELETE_CLIP_ART),
        OnUpdateCommand<if_any>(ID_DELETE_CLIP_ART),
        OnCommand<&Commands::DeleteSelection>(ID_DELETE_TEXT),
        OnUpdateCommand<if_any>(ID_DELETE_TEXT),
        OnCommand<&Commands::OnCopy>(ID_EDIT_COPY),
        OnUpdateCommand<if_photo>(ID_EDIT_COPY),
        OnCommand<&Commands::OnCut>(ID_EDIT_CUT),
        OnUpdateCommand<if_photo>(ID_EDIT_CUT),
        OnCommand<&Commands::OnPaste>(ID_PASTE_ON_PAGE),
        OnUpdateCommand<&Commands::OnUpdatePaste>(ID_PASTE_ON_PAGE),
        OnCommand<&Commands::OnPaste>(ID_EDIT_PASTE),

        OnCommand<&Commands::OnExport>(ID_EXPORT),
        OnUpdateCommand<&Commands::OnUpdateExport>(ID_EXPORT),
        OnCommand<&Commands::OnVersion>(ID_RENDERER_VERSION),
    };
    static const MessageMap map = {entries, &CCmdTarget::GetMessageMap()};
    return map;
}
