// The window of an open menu, drawn as a scene: its items over the highlight over the frame.
#pragma once

#include "albumist/toolkit/look/state_image_set.h"
#include "albumist/toolkit/look/text_leaf.h"
#include "albumist/toolkit/menu_skin.h"
#include "albumist/toolkit/scene/root.h"

class VQK_MenuWnd : public platform::CWnd, public VQK_Root {
public:
    VQK_MenuWnd(const std::vector<platform::MenuEntry>& entries, const VQK_MenuSkin& skin);

    // The data of an item is its position.
    void MeasureItem(platform::MeasureItem& measured);
    void DrawItem(const platform::DrawItem& drawn);

    // What a menu shows of an item: of a recent file its number and a path that is not too long.
    static std::string ShortenRecentFiles(const platform::MenuEntry& entry);

protected:
    void PreSubclassWindow() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    struct Item {
        std::string text;
        bool is_separator = false;
        bool has_submenu = false;
        VQK_TextLeaf label = {};
        VQK_TextLeaf key = {};
        std::optional<VQK_StateImageSet> mark = {}; // The check mark, or the separator's line.
        std::optional<VQK_StateImageSet> arrow = {};
    };

    void BuildItem(Item& item);
    void DrawCommand(Item& item, const platform::Rect& rect, uint32_t state);
    platform::FontHandle Font(bool is_default) const;
    void PlaceFrame();
    void OnPaint();
    platform::LResult OnGetObject(platform::WParam, platform::LParam object);
    platform::LResult OnPrint(platform::WParam context, platform::LParam);
    bool OnEraseBkgnd() { return true; }

    VQK_MenuSkin skin_;
    std::vector<Item> items_;
    VWDX_Node items_group_;
    std::optional<VQK_FrameSkin> highlight_;
    std::optional<VQK_FrameSkin> frame_skin_;
};
