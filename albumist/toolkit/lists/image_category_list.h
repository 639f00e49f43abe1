// The chooser of artwork: a list of categories that open into grids of pictures. It scrolls by
// pixels.
//
// Items come without their pictures. When a category opens, the parent is asked for those that are
// missing, so only what a person looks at is ever read.
//
//     auto list = std::make_unique<VQK_ImageCategoryList>();
//     list->Init(root, GetUIFontDesc());
//     list->Create(place, dialog, IDC_FRAMES);
//     list->AddItem(list->AddCategory("Classic"), "Gold", path, false);
#pragma once

#include "albumist/toolkit/lists/image_categories.h"
#include "albumist/toolkit/lists/list_pane.h"
#include "albumist/toolkit/look/font.h"
#include "albumist/toolkit/look/picture_slot.h"
#include "albumist/toolkit/look/text_leaf.h"
#include "albumist/toolkit/scene/child_window.h"

// What the parent is told by WM_COMMAND. The list waits until it has answered.
enum VQK_CategoryNotice {
    VQK_ITEM_CLICKED = 1,       // Also one that was selected already: see GetSelectedItem.
    VQK_ITEM_RIGHT_CLICKED = 2, // See GetContextItem; it may call SetContextMessage.
    VQK_IMAGES_MISSING = 3,     // It calls SetItemImage for each of GetMissingImages.
};

struct VQK_CategoryListLook {
    const VQK_FrameIds* frame = &skins::list_frame;
    const VQK_ScrollBarIds* bar = &VQK_list_bar;
    const VQK_FrameIds* header = &skins::category_header_frame; // Checked while it is expanded.
    const VQK_StateIds* arrow = &skins::category_arrow_pictures;
    const VQK_FrameIds* item_frame = &skins::category_item_frame;
    const VQK_StateIds* badge = &skins::category_badge_pictures;
    platform::Colour text = skins::ink;
    platform::Colour hot_text = skins::ink;
    platform::Colour disabled_text = skins::off;
    int margin = 3;
    int item_inset = 4; // From a cell's edge to its picture.
};

class VQK_ImageCategoryList : public VQK_ChildWindow<platform::CWnd>, public VQK_Scrolled {
public:
    // Before Create.
    void Init(VQK_Root& root, const VQK_FontDesc& font, const VQK_CategoryListLook& look = {});
    bool Create(const platform::Rect& place, platform::WindowHandle parent, uintptr_t id);

    VQK_ImageCategory* AddCategory(std::string name); // Collapsed.
    VQK_CategoryEntry AddItem(VQK_ImageCategory* category, std::string name, std::string data,
                              bool with_badge);
    void SetItemImage(VQK_CategoryEntry entry, RC_Ptr<VWDC_Image> picture);
    void RemoveItem(VQK_CategoryEntry entry);
    void RemoveCategory(VQK_ImageCategory* category) { RemoveItem({category}); }
    void RemoveAll();

    const VQK_ImageCategories& GetCategories() const { return categories_; }
    static const std::string& GetItemData(VQK_CategoryEntry entry) { return entry.item->data; }
    VQK_CategoryEntry FindItemByData(std::string_view data) const {
        return categories_.FindItemByData(data);
    }

    // Brings it into sight and selects it, or with none nothing; the parent is not told.
    void SelectItem(VQK_CategoryEntry entry);
    void ToggleCategory(VQK_ImageCategory* category);
    VQK_CategoryEntry GetSelectedItem() const { return selection_; }
    VQK_CategoryEntry GetContextItem() const { return context_item_; }
    // Shown in a message box when the parent returns from VQK_ITEM_RIGHT_CLICKED.
    void SetContextMessage(std::string text) { context_message_ = std::move(text); }
    std::vector<VQK_CategoryEntry> GetMissingImages() const { return missing_images_; }

    int GetScrollOffset() const { return offset_; }
    const VQK_ScrollBar& GetScrollBar() { return pane_->bar(); }

protected:
    void PreSubclassWindow() override;
    void Relayout() override;
    void BeforeDraw() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    struct HeaderView {
        HeaderView(const VWDX_Display& display, const VQK_CategoryListLook& look);
        VQK_StateImageSet arrow;
        VQK_TextLeaf name;
        VQK_FrameSkin frame;
        VWDX_Node group;
    };
    struct CellView {
        CellView(const VWDX_Display& display, const VQK_CategoryListLook& look);
        VQK_StateImageSet badge;
        VQK_PictureSlot thumbnail;
        VQK_FrameSkin frame;
        VWDX_Node group;
    };

    // ---- image_category_list.cpp: contents and layout
    void Changed();
    void Forget(const std::function<bool(VQK_CategoryEntry)>& is_gone);
    void ScrollBy(int distance);
    void ScrollIntoView(VQK_CategoryEntry entry);
    int visible_height() const { return pane_->area().height(); }
    int ScrollRange() const;
    int ThumbLength() const;
    VQK_State StateOf(VQK_CategoryEntry entry) const;
    void ShowHeader(VQK_CategoryEntry entry, const platform::Rect& rect);
    void ShowCell(VQK_CategoryEntry entry, const platform::Rect& rect);
    void LayoutScrollBar();
    void LayOut();
    void Update();
    void OnEnable(bool enabled);
    platform::LResult OnGetObject(platform::WParam, platform::LParam object);

    // ---- image_category_input.cpp: the mouse
    platform::Point FromClient(platform::Point point) const;
    VQK_CategoryEntry EntryAt(platform::Point in_client);
    void OnMouseMove(uint32_t keys, platform::Point point);
    void OnMouseLeave();
    void OnLButtonDown(uint32_t keys, platform::Point point);
    void OnLButtonUp(uint32_t keys, platform::Point point);
    void OnCaptureChanged();
    void OnRButtonDown(uint32_t keys, platform::Point point);
    bool OnMouseWheel(uint32_t keys, int turn, platform::Point on_screen);
    void OnTimer(uintptr_t id);
    int GetBarPosition(VQK_Axis) const override { return offset_; }
    void StepBar(VQK_Axis axis, VQK_ScrollPart part) override;
    void DragBar(VQK_Axis axis, int start, int distance) override;

    VQK_CategoryListLook look_;
    platform::FontHandle font_ = nullptr;
    VQK_ImageCategories categories_;
    int offset_ = 0; // The height in the content that shows at the top.

    VQK_CategoryEntry selection_;
    VQK_CategoryEntry hovered_;
    VQK_CategoryEntry pressed_;
    VQK_CategoryEntry context_item_;
    VQK_CategoryEntry expanding_; // While the parent is asked for its pictures.
    std::string context_message_;
    std::vector<VQK_CategoryEntry> missing_images_;

    std::optional<VQK_ListPane> pane_;
    VQK_ViewPool<HeaderView> headers_;
    VQK_ViewPool<CellView> cells_;
};
