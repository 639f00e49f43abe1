// The commands of the photo editor's view. Menu, key and tool bar all arrive here.
#include <numbers>

#include "albumist/document/album_doc.h"
#include "albumist/document/album_photos.h"
#include "albumist/document/album_shell.h"
#include "albumist/foundation/text.h"
#include "albumist/language/commands.h"
#include "albumist/language/photo_editor.h"
#include "albumist/photoedit/photo_frame.h"
#include "albumist/photoedit/photo_view.h"
#include "platform/dialogs/resource_module.h"
#include "platform/dialogs/track_menu.h"

using namespace platform;

namespace {

constexpr uint32_t photo_commands[] = {
    ID_TURN_LEFT,    ID_TURN_RIGHT,  ID_TURN_UPSIDE_DOWN,  ID_FLIP_LEFT_RIGHT, ID_FLIP_TOP_BOTTOM,
    ID_CROP,         ID_REMOVE_CROP, ID_RESET_ADJUSTMENTS, ID_ADJUST_PAGE,     ID_ADJUST_ALBUM,
    ID_AUTO_CORRECT, ID_PHOTO_UNDO,  ID_PHOTO_REDO,        ID_EDIT_UNDO,       ID_EDIT_REDO,
    ID_ZOOM_IN,      ID_ZOOM_OUT,    ID_EDIT_PHOTO_OUTSIDE};

} // namespace

const MessageMap& AB_PhotoView::GetMessageMap() const {
    using View = AB_PhotoView;
    static const std::vector<MessageEntry> entries = [] {
        std::vector<MessageEntry> all = {
            OnMessage<WM_SIZE, &View::OnSize>(),
            OnMessage<WM_DESTROY, &View::OnDestroy>(),
            OnMessage<WM_LBUTTONDOWN, &View::OnLButtonDown>(),
            OnMessage<WM_LBUTTONDBLCLK, &View::OnLButtonDown>(),
            OnMessage<WM_MOUSEMOVE, &View::OnMouseMove>(),
            OnMessage<WM_MOUSELEAVE, &View::OnMouseLeave>(),
            OnMessage<WM_LBUTTONUP, &View::OnLButtonUp>(),
            OnMessage<WM_CAPTURECHANGED, &View::OnCaptureChanged>(),
            OnMessage<WM_TIMER, &View::OnTimer>(),
            OnMessage<WM_SETCURSOR, &View::OnSetCursor>(),
            OnMessage<WM_CONTEXTMENU, &View::OnContextMenu>(),
        };
        for (const uint32_t command : photo_commands) {
            all.push_back(OnCommand<&View::OnPhotoCommand>(command));
            all.push_back(OnUpdateCommand<&View::OnUpdatePhotoCommand>(command));
        }
        return all;
    }();
    static const MessageMap map = {entries, &VQK_View::GetMessageMap()};
    return map;
}

std::string AB_PhotoView::CommandPrompt(uint32_t command) const {
    if (command != ID_CROP || !cropper_)
        return "";
    const bool starts = tool_ != Tool::crop && !cropper_->IsCropShown();
    const unsigned usual = starts ? IDS_CROP_STARTS : IDS_CROP_REMOVES;
    return LoadText(CanDo(ID_CROP) ? usual : IDS_CROP_IS_AUTOMATIC);
}

std::string AB_PhotoView::ToolStatusText() const {
    if (!told_.empty())
        return told_;
    if (!auto_clipped_ && tool_ == Tool::none)
        return "";
    return LoadText(auto_clipped_            ? IDS_CROP_KEEPS_SHAPE
                    : tool_ == Tool::zoom_in ? IDS_CLICK_TO_ZOOM
                                             : IDS_DRAG_OVER_PART);
}

void AB_PhotoView::Tell(std::string what_was_done) {
    if (std::exchange(told_, std::move(what_was_done)) != told_)
        frame().SetStatusText(ToolStatusText());
}

bool AB_PhotoView::PutToolDown() {
    const bool is_dragging = cropper_ && cropper_->IsDragging();
    if (is_dragging)
        ReleaseCapture(); // Which gives the drag up.
    const bool had_tool = tool_ != Tool::none;
    SetTool(Tool::none);
    return is_dragging || had_tool;
}

void AB_PhotoView::SetTool(Tool tool) {
    if (std::exchange(tool_, tool) == tool)
        return;
    frame().SetStatusText(ToolStatusText());
    const WindowHandle under = GetAncestor(WindowFromPoint(GetCursorPos()), Ancestor::root);
    if ((under == frame().window() || under == frame().tool_bar().window()) && !ShowToolCursor())
        SetCursor(CursorShape::arrow);
}

bool AB_PhotoView::CanDo(uint32_t command) const {
    if (!cropper_ || closing_ || cropper_->IsDragging())
        return false;
    switch (command) {
    case ID_TURN_LEFT:
    case ID_TURN_RIGHT:
        return !document().IsModeFixed();
    case ID_CROP:
        return !auto_clipped_ || !cropper_->IsCropShown();
    case ID_PHOTO_UNDO:
    case ID_EDIT_UNDO:
        return document().IsUndoAvailableAfterIndex(undo_index_);
    case ID_PHOTO_REDO:
    case ID_EDIT_REDO:
        return document().IsRedoAvailable();
    case ID_ZOOM_IN:
        return viewport_.CanZoomIn();
    case ID_ZOOM_OUT:
        return viewport_.CanZoomOut();
    default:
        return true;
    }
}

void AB_PhotoView::OnUpdatePhotoCommand(CCmdUI& state) {
    if (!cropper_ || closing_ || cropper_->IsDragging())
        return; // The tools do not flicker during a drag.
    state.Enable(CanDo(state.id));
    if (state.id == ID_CROP)
        state.SetCheck(CanDo(ID_CROP) && (tool_ == Tool::crop || cropper_->IsCropShown()));
    else if (state.id == ID_ZOOM_IN)
        state.SetCheck(tool_ == Tool::zoom_in);
    else if (state.id == ID_AUTO_CORRECT)
        state.SetCheck(document().photos().PhotoGetAutoCorrect(photo_));
}

void AB_PhotoView::OnPhotoCommand(uint32_t command) {
    if (!CanDo(command))
        return;
    FinishAdjusting(); // The key that moves a slider may still be down.
    Tell({});
    constexpr double quarter = std::numbers::pi / 2;
    AB_AlbumDoc& album = document();
    const Tool before = tool_;
    if (command != ID_AUTO_CORRECT)
        SetTool(Tool::none);
    switch (command) {
    case ID_TURN_LEFT:
        album.photos().PhotoFixRotation(photo_, quarter);
        break;
    case ID_TURN_RIGHT:
        album.photos().PhotoFixRotation(photo_, -quarter);
        break;
    case ID_TURN_UPSIDE_DOWN:
        album.photos().PhotoFixRotation(photo_, 2 * quarter);
        break;
    case ID_FLIP_LEFT_RIGHT:
        album.photos().PhotoFlipLeftRight(photo_, false);
        break;
    case ID_FLIP_TOP_BOTTOM:
        album.photos().PhotoFlipTopBottom(photo_, false);
        break;
    case ID_RESET_ADJUSTMENTS:
        album.photos().PhotoSetColour(photo_, 0, false);
        album.photos().PhotoSetBrightness(photo_, 0, false);
        album.photos().PhotoSetContrast(photo_, 0, false);
        album.photos().PhotoSetAutoCorrect(photo_, false, false);
        break;
    case ID_CROP:
        if (before == Tool::crop)
            return;
        return cropper_->IsCropShown() ? album.photos().PhotoRemoveCropBounds(photo_)
                                       : SetTool(Tool::crop);
    case ID_REMOVE_CROP:
        return album.photos().PhotoRemoveCropBounds(photo_);
    case ID_ADJUST_PAGE:
    case ID_ADJUST_ALBUM:
        return SpreadAdjustments(command == ID_ADJUST_ALBUM);
    case ID_AUTO_CORRECT:
        return SwitchCorrection();
    case ID_PHOTO_UNDO:
    case ID_EDIT_UNDO:
        return album.Undo();
    case ID_PHOTO_REDO:
    case ID_EDIT_REDO:
        return album.Redo();
    case ID_EDIT_PHOTO_OUTSIDE:
        return album.photos().EditPhotoExternally(photo_);
    case ID_ZOOM_IN:
        return SetTool(before == Tool::zoom_in ? Tool::none : Tool::zoom_in);
    case ID_ZOOM_OUT:
        return ZoomTo(viewport_.zoom / PV_Viewport::step, viewport_.PointAtCentre());
    }
    album.Checkpoint();
}

void AB_PhotoView::SwitchCorrection() {
    document().photos().PhotoSetAutoCorrect(photo_,
                                            !document().photos().PhotoGetAutoCorrect(photo_), true);
    const std::string path = document().photos().PhotoGetImagePath(photo_);
    // It may have been switched off again by the update, which has told why.
    if (document().photos().PhotoGetAutoCorrect(photo_) &&
        !GetAlbumShell().DoesCorrectionChange(path))
        Tell(LoadText(IDS_NOTHING_TO_ENHANCE));
}

void AB_PhotoView::SpreadAdjustments(bool whole_album) {
    AB_AlbumDoc& album = document();
    const bool corrected = album.photos().PhotoGetAutoCorrect(photo_);
    const PhotoAdjustments adjustments = {
        album.photos().PhotoGetColour(photo_), album.photos().PhotoGetBrightness(photo_),
        album.photos().PhotoGetContrast(photo_), corrected, corrected};
    const int others = whole_album ? album.photos().PhotoSetAdjustmentsInAlbum(photo_, adjustments)
                                   : album.photos().PhotoSetAdjustmentsOnPage(photo_, adjustments);
    const unsigned text = others == 0   ? IDS_NONE_TO_ENHANCE_ALIKE
                          : others == 1 ? IDS_ONE_ENHANCED_ALIKE
                                        : IDS_ENHANCED_ALIKE;
    Tell(UT_SubstituteParams(LoadText(text), std::to_string(others)));
}

void AB_PhotoView::OnContextMenu(WindowHandle, Point on_screen) {
    if (cropper_->IsDragging())
        return;
    const Rect client = GetClientRect(window());
    if (on_screen == Point{} || on_screen == Point{-1, -1}) // From the keyboard.
        on_screen = ClientToScreen(window(), Point{client.right / 2, client.bottom / 2});
    const MenuHandle menu = LoadMenu(IDM_PHOTO_EDITOR_CONTEXT);
    const uint32_t command = TrackPopupMenu(GetSubMenu(menu, 0), on_screen, frame());
    DestroyMenu(menu);
    if (command)
        OnPhotoCommand(command);
}
