// The window in which a person sees and edits the album; the base of main_view.h and page_view.h.
//
// It owns a scene with an item for every page, photo, text and piece of clip art (page_manager.h),
// offers the mouse to the items under it and keeps the selection. Control sets that register with
// it are told after every change of the selection. Its commands are in view_commands.h.
//
// Points are in the client area. To `propagate` is to make the same change in the other views of
// the document.
//
// After each change of the selection, and when a drag begins, this holds (CheckItems):
// 1. What is selected is an item of this view that has not left it, and that knows of it. Nobody
//    else keeps an item beyond the next update: its script object lasts longer.
// 2. The same is true of what the mouse holds, or the drag is interrupted and about to end.
// 3. The page that keeps its place in the window is one of this view's.
#pragma once

#include <functional>

#include "albumist/document/album_shell.h"
#include "albumist/foundation/script_value.h"
#include "albumist/settings/control_set.h"
#include "albumist/toolkit/view.h"
#include "albumist/views/selectable_item.h"

class ANIM_Manager;
class AV_PageArranger;
class AV_PageManager;
class AV_Photo;
class AV_ViewCommands;

class AB_AlbumView : public VQK_ScrollView, public STG_Orchestrator, public AlbumItemKeeper {
public:
    using Point = platform::Point;
    static constexpr std::string_view class_name = "AB_AlbumView";
    const platform::RuntimeClass& GetRuntimeClass() const override;

    AB_AlbumView();
    ~AB_AlbumView() override;
    AB_AlbumDoc& document() const;

    // ---- The selection, the item that was selected last first

    AV_Items GetSelectedItems() const { return {selection_.begin(), selection_.end()}; }
    // Those of one class: AV_Page, AV_Photo, AV_TextBlock, AV_Clipart.
    template <class Item>
    std::vector<RC_Ptr<Item>> GetSelected() const;
    template <class Item>
    std::vector<ici::Root> GetSelectedScriptObjects() const;

    void SelectItems(const AV_Items& items, bool propagate, bool notify = true);
    void SelectItem(AV_SelectableItem* item, bool propagate);
    void AddToSelection(AV_SelectableItem* item, bool propagate);
    virtual void SelectAll(bool propagate);
    bool Deselect(AV_SelectableItem* item, bool propagate); // True when it was selected.
    void ClearSelection(bool propagate);
    bool DeselectPageNumbers(bool propagate);
    void SelectAllPageNumbers();

    // ---- Finding items; null when there is none

    AV_SelectableItem* FindPageItem(const ici::Value& script_object) const;
    AV_Page* FindPageAt(Point point) const;
    AV_Photo* FindPhotoAt(Point point) const;
    // The frontmost first. A page may go on beyond the edge of the window, and is found there too.
    AV_HitItems ItemsAt(Point point) const;
    bool IsInClient(Point point) const;

    // ---- The context menu that is open

    template <class Item>
    Item* Clicked() const; // What it is about, when it is one of this class.
    std::optional<UT_Point> GetClickedPlace() const { return clicked_place_; } // On its page.
    // For what is chosen later. It holds until something else is selected.
    void KeepClickedPlace() { kept_place_ = clicked_place_; }
    std::optional<UT_Point> GetKeptPlace() const { return kept_place_; }

    // ---- Pages

    // For the size that the window has now. The same part of the album stays in sight.
    void ArrangePages(bool request_pictures);
    void Rearrange() { ArrangePages(true); }
    bool ScrollToPage(int number);            // From 1. False when it is all in sight already.
    void ShowNewPage(const ici::Value& page); // In all views, and selected.

    void OnInitialUpdate() override;
    void OnUpdate(platform::CView* sender, platform::LParam hint,
                  platform::CObject* hint_object) override;
    void ReleaseItems() override;
    void ShowOneOf(std::span<const ici::Value> objects) override;
    bool OnScroll(uint32_t code, int position, bool do_scroll = true) override;
    virtual void ScrollByKey(uint32_t code); // SB_PAGEDOWN and so on.
    void OnActivateView(bool activate, platform::CView* now_active,
                        platform::CView* before) override;
    bool PreTranslateMessage(platform::Message& message) override;
    bool OnCmdMsg(const platform::CommandMessage& command) override;
    AV_ViewCommands& commands() { return *commands_; }

    // ---- For the items

    // The main view scrolls vertically; the page row does not, and has no handles.
    virtual VQK_Axis GetScrollAxis() const { return VQK_Axis::vertical; }
    virtual bool ShowsItemControls() const { return true; }
    // A hundred small pages must not keep the large ones waiting.
    virtual bool IsLookedAtFirst() const { return true; }
    virtual platform::Colour GetBackgroundColour() const;
    AV_PageManager* page_manager() const { return page_manager_.get(); } // From the first update.
    ANIM_Manager& animations() const { return *animations_; }
    Point ToScene(Point point) const { return point + scrolled_; }
    Point FromScene(Point point) const { return point - scrolled_; }
    std::vector<AB_AlbumView*> OtherViews() const;

    void BeginDrag(std::unique_ptr<AV_Drag> drag); // Until the button is released.
    void CancelDrag();
    void MarkPageForDrop(const AV_Page* page); // It would take what comes from elsewhere.
    bool IsDragging() const { return drag_ != nullptr; }
    void InterruptDrag(); // The album has moved what the mouse holds.
    AV_ControlManager* active_control_manager() const;
    void HideOtherControlManagers(const AV_ControlManager* kept);
    void ForgetHoveredItem(AV_ClickableItem& item);
    void ForgetItem(AV_SelectableItem& item); // It leaves the album.
    void PictureArrived(AV_SelectableItem& item);
    void TrackContextMenu(unsigned menu_id, Point point);

protected:
    virtual bool CanSelect(const AV_SelectableItem&) const { return true; }
    virtual std::unique_ptr<AV_PageArranger> MakeArranger() const;
    void ReplaceArranger(); // By what MakeArranger now gives; arranges nothing.
    void SelectEverything(bool notify);

    void PreCreateWindow(platform::WindowCreation& creation) override;
    void UpdateBars() override;
    void TellTexts(platform::Accessible& object) override;
    const platform::MessageMap& GetMessageMap() const override;
    void OnLButtonUp(uint32_t keys, Point point);

private:
    // The scene (album_view.cpp).
    int OnCreate(platform::CreateStruct& creation);
    void OnDestroy();
    void OnSize();
    void BuildScene();
    void DetachScene();
    void PlacePages();
    const AV_Page* PageAtEdge() const; // The first of which a person sees more than a rest.
    const AV_Page* PageToKeep() const;
    void FollowAlbum();
    void FollowAlbumUnseen(); // While the window has no size.
    void ShowNewLooks(const ici::Value& photos);
    void CatchUp(); // With an update that came while the album was being read.
    void ShowPages(bool request_pictures);
    int ScrollBar() const;
    Point MiddleOf(const AV_SelectableItem& item) const;
    int DistanceOf(const AV_SelectableItem& item) const;
    bool IsInSight(const AV_SelectableItem& item) const;
    int Along(platform::Size size) const;
    int Along(Point point) const { return Along(platform::Size{point.x, point.y}); }
    bool HasRoom() const;
    bool ScrollAlong(int distance);
    void ShowWholePage(const AV_Page* page = nullptr); // Or the one that is most in sight.

    // The selection (album_view_selection.cpp).
    void CheckItems() const;
    void ChangeSelection(const std::function<void()>& change);
    void PutInFront(AV_SelectableItem& item);
    bool TakeOut(AV_SelectableItem& item);
    void DeselectAllBut(const std::function<bool(const AV_SelectableItem&)>& stays);
    void AdoptSelection(const AV_Items& added);
    std::vector<AB_AlbumView*> ViewsToTell(bool propagate) const;

    // Mouse and keys (album_view_input.cpp).
    AV_HitItems HitTest(Point point) const; // None where another window is in front.
    bool OfferClick(const AV_HitItems& items, const std::function<bool(AV_ClickableItem&)>& takes);
    void OnLButtonDown(uint32_t keys, Point point);
    void OnLButtonDblClk(uint32_t keys, Point point);
    void OnMouseMove(uint32_t keys, Point point);
    void OnMouseLeave();
    bool OnMouseWheel(uint32_t keys, int turn, Point on_screen);
    void OnContextMenu(platform::WindowHandle, Point on_screen);
    void OnKeyDown(uint32_t key, uint32_t count, uint32_t bits);
    void HandleTimer(uintptr_t id);
    platform::LResult OnGetObject(platform::WParam, platform::LParam object);
    void OnCancelMode();
    void OnCaptureChanged();
    void FollowMouse(Point point);
    void Hover(AV_HitItems items, Point point);
    bool IsMouseBusy() const { return IsDragging() || double_clicked_; }
    std::unique_ptr<AV_Drag> LetGo();
    void EndDrag(Point point);
    Point CursorPoint() const;
    void CreateToolTip();
    void OnToolTipText(platform::NotifyHeader& notice);
    bool OnHelpInfo();
    uint32_t OnHelpHitTest(Point point);

    std::shared_ptr<ANIM_Manager> animations_;
    std::unique_ptr<AV_PageArranger> arranger_;
    std::unique_ptr<AV_PageManager> page_manager_;
    std::unique_ptr<AV_ItemOutline> outline_; // Around what the mouse is on, or would drop onto.
    platform::Size room_; // The window's size, or the last one that it had before it lost it.
    Point scrolled_;      // The position that the scene is placed for.
    const AV_Page* kept_page_ = nullptr; // The one at the window's edge when all got their places.
    int kept_at_ = 0;                    // The position then.
    bool updating_ = false;
    bool update_missed_ = false; // One came meanwhile, or while the window had no size.

    std::vector<AV_SelectableItem*> selection_;
    bool changing_selection_ = false;
    bool selection_changed_ = false; // And the control sets are yet to be told.

    std::unique_ptr<AV_Drag> drag_;
    bool double_clicked_ = false; // Nothing lights up until the button is released.
    AV_HitItems hovered_;
    RC_Ptr<AV_ClickableItem> clicked_; // While it is offered a click, or shows its menu.
    std::optional<UT_Point> clicked_place_;
    std::optional<UT_Point> kept_place_;
    std::unique_ptr<AV_ViewCommands> commands_;
    platform::WindowHandle tool_tip_ = 0;
};

template <class Item>
Item* AB_AlbumView::Clicked() const {
    Item* item = dynamic_cast<Item*>(clicked_.get());
    return item && item->GetPage() ? item : nullptr;
}

template <class Item>
std::vector<RC_Ptr<Item>> AB_AlbumView::GetSelected() const {
    std::vector<RC_Ptr<Item>> items;
    for (AV_SelectableItem* item : selection_)
        if (Item* wanted = dynamic_cast<Item*>(item))
            items.push_back(wanted);
    return items;
}

template <class Item>
std::vector<ici::Root> AB_AlbumView::GetSelectedScriptObjects() const {
    std::vector<ici::Root> objects;
    for (const RC_Ptr<Item>& item : GetSelected<Item>())
        objects.push_back(ICI_Hold(item->GetScriptObject()));
    return objects;
}
