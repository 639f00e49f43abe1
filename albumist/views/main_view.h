// The large view of the album: its pages in columns, or one at a time.
#pragma once

#include "albumist/views/album_view.h"

class AB_MainView : public AB_AlbumView {
public:
    static constexpr std::string_view class_name = "AB_MainView";
    const platform::RuntimeClass& GetRuntimeClass() const override;

    // 0 shows one page at a time. With `store` the number becomes the person's preference.
    void SetNumColumns(int columns, bool store);
    int GetNumColumns() const { return columns_; }

    void OnUpdate(platform::CView* sender, platform::LParam hint,
                  platform::CObject* hint_object) override;
    platform::Colour GetBackgroundColour() const override;

protected:
    std::unique_ptr<AV_PageArranger> MakeArranger() const override;

private:
    static constexpr int usual_columns = 2;
    static constexpr int most_columns = 4;

    // These two are false when nothing has changed. Else the pages are yet to be arranged.
    bool ApplyColumnsPreference();
    bool TakeColumns(int columns);
    static void StoreColumnsPreference(int columns);
    void ShowSelection();

    int columns_ = usual_columns;
};
