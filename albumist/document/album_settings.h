// The settings that the album keeps: its own structures, and the switches that the pages follow.
// `ASG_Orchestrator` computes them.
#pragma once

#include "albumist/settings/album.h"

class AB_AlbumDoc;

class AB_AlbumSettings : public ASG_Album {
public:
    using Item = const ici::Value&;

    explicit AB_AlbumSettings(AB_AlbumDoc& document) : document_(document) {}

    // Their scripts never throw: the answer is NULL or false then.
    ici::Root GetPrinterSettings() override;
    ici::Root GetMarginSettings() override;
    ici::Root GetFixedSettings() override;
    ici::Root GetBookletSettings() override;
    ici::Root GetContactSheetSettings() override;
    bool SetPrinterSettings(Item settings) override;
    bool SetMarginSettings(Item settings) override;
    bool SetFixedSettings(Item settings) override;
    bool SetBookletSettings(Item settings) override;
    bool SetContactSheetSettings(Item settings) override;

    ASG_ItemState GetFrontCoverState() override;
    ASG_ItemState GetBackCoverState() override;
    ASG_ItemState GetPageNumberingState() override;
    void SetCovers(ASG_ItemState front, ASG_ItemState back) override;
    void SetPageNumbering(ASG_ItemState state) override;
    void UpdateToNewSettings() override;
    void NotePrinterMedia() override;

private:
    AB_AlbumDoc& document_;
    // What was chosen last. The album takes it together with its pages, in UpdateToNewSettings.
    ASG_ItemState front_cover_ = ASG_ItemState::none;
    ASG_ItemState back_cover_ = ASG_ItemState::none;
    ASG_ItemState page_numbering_ = ASG_ItemState::none;
};
