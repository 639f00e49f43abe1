// Takes the photos that are dragged into an album view from elsewhere. Their files always stay
// where they are.
#pragma once

#include "platform/windows/data_object.h"

class AB_AlbumView;

class AV_DropTarget : public platform::DropTarget {
public:
    explicit AV_DropTarget(AB_AlbumView& view) : view_(view) {}

    uint32_t DragEnter(const platform::DataObject& data, uint32_t keys, platform::Point point,
                       uint32_t allowed) override;
    uint32_t DragOver(uint32_t keys, platform::Point point, uint32_t allowed) override;
    void DragLeave() override;
    uint32_t Drop(const platform::DataObject& data, uint32_t keys, platform::Point point,
                  uint32_t allowed) override;

private:
    uint32_t EffectOf(uint32_t allowed) const;
    void AddPhotos(const platform::DataObject& data, platform::Point point);

    AB_AlbumView& view_;
    bool acceptable_ = false;
    size_t photos_ = 0;
};
