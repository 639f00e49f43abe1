// The page row: all pages side by side. Only pages can be selected here; a click on one shows it in
// the main view, and dragging it changes the order of the album.
#pragma once

#include "albumist/views/album_view.h"

class AB_PageView : public AB_AlbumView {
public:
    static constexpr std::string_view class_name = "AB_PageView";
    const platform::RuntimeClass& GetRuntimeClass() const override;

    void SelectAll(bool propagate) override;
    void ScrollByKey(uint32_t code) override;
    VQK_Axis GetScrollAxis() const override { return VQK_Axis::horizontal; }
    bool ShowsItemControls() const override { return false; }
    bool IsLookedAtFirst() const override { return false; }
    platform::Colour GetBackgroundColour() const override;

protected:
    bool CanSelect(const AV_SelectableItem& item) const override;
    std::unique_ptr<AV_PageArranger> MakeArranger() const override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    void OnLButtonUp(uint32_t keys, Point point);
};
