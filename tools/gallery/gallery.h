// A dialog with one of every skinned control. Those that have states stand in a column at the left,
// with room beside them for a picture of each state.
#pragma once

#include "albumist/toolkit/button.h"
#include "albumist/toolkit/dialog.h"
#include "albumist/toolkit/rich_edit.h"
#include "albumist/toolkit/status_bar.h"

class VQK_ImageCategoryList;

class Gallery : public VQK_Dialog {
public:
    static constexpr int column_width = 118;

    struct Exhibit {
        std::string name;
        platform::WindowHandle control = 0;
        platform::Rect place; // In the client area, with what belongs to the control.
        bool can_check = false;
        bool can_disable = true;
    };

    void Open();
    const std::vector<Exhibit>& exhibits() const { return exhibits_; }

protected:
    void LayoutControls() override;
    bool HandleCommand(platform::WParam wparam, platform::LParam lparam) override;

private:
    // Answers the id of the new plain control.
    uintptr_t AddPlain(std::string_view class_name, const platform::Rect& place,
                       std::string_view text = {}, uint32_t style = 0);
    void AddLabel(platform::Point corner, std::string_view text);
    platform::Rect NextRow(std::string_view name, platform::Size size);
    void AddButton(std::string_view name, platform::Size size, std::string_view text,
                   uint32_t style, const VQK_ButtonLook& look, bool bold = false);

    void AddButtons();
    void AddFields();
    void AddRowLists(platform::Point corner);
    void AddCategoryList(platform::Point corner);
    void AddOthers(platform::Point corner);

    std::vector<Exhibit> exhibits_;
    uintptr_t last_id_ = 100;
    int row_top_ = 36;
    VQK_ImageCategoryList* category_list_ = nullptr;
    VQK_RichEditCtrl rich_edit_;
    VQK_StatusBar status_bar_;
};
