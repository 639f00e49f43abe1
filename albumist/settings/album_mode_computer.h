// What kind of album this is, and what belongs to each kind: the booklet's sides and binding,
// covers and page numbers, the contact sheet's grid, the fixed layout.
//
// A choice outlives its list. When the list changes, what was in effect is looked for in the new
// one; only at the first time is the album asked, or for a new album the preferences.
//
// `album_type.cpp` has the types and layouts, `booklet.cpp` the booklets, and
// `album_mode_computer.cpp` the rest with the storing.
#pragma once

#include "albumist/settings/album.h"
#include "albumist/settings/computer.h"
#include "albumist/settings/printer/printer_rules.h"

class ASG_AlbModeComputer : public ASG_Computer {
public:
    using ASG_Computer::ASG_Computer;

    bool SetAlbumTypeIndex(int index); // These two answer whether the type is another now.
    bool SetAlbumType(ASG_AlbumType type);
    void SetLayout(int index);
    void SetOverprintIndex(int index);
    void SetPagesPerSideIndex(int index);
    void SetBindingIndex(int index);
    void SetContactRows(int rows);
    void SetContactColumns(int columns);
    void SetContactInfoIndex(int index);
    void SetFrontCover(bool on) { Store(FrontCover, front_cover_.on, on); }
    void SetBackCover(bool on) { Store(BackCover, back_cover_.on, on); }
    void SetPageNumbering(bool on) { Store(PageNumbering, page_numbering_.on, on); }
    bool CommitSettings();

    // As the album itself records it. One photo a page is rows and columns there.
    ASG_AlbumType AlbumTypeOfAlbum() const;
    std::string DescribeAdjustments(ASG_AlbumType before) const;

private:
    friend class ASG_Orchestrator;

    struct Wish {
        ASG_AlbumType type = ASG_AlbumType::free_layout;
        bool perforated_paper = false;
        std::optional<int> layout = {};
    };

    // A cover, or the page numbers.
    struct Item {
        bool on = true;
        ASG_ItemState state = ASG_ItemState::none;
    };

    // ---- Types and layouts
    void ComputeAlbumTypeList();
    void ComputeAlbumTypeIndex();
    void ComputeAlbumMode();
    void ComputeLayoutIndex();
    void ComputeFixedLayout();
    void ComputePerforations();
    void ComputeOverprintList();
    void ComputeOverprintIndex();
    void ComputePerfOverprint();
    void ComputeFixedSettings();

    static Wish WishOfAlbum(const ASG_Record& fixed, const ASG_Record& contact_sheet);
    Wish WishOfPreferences() const;
    Wish WantedMode() const;
    std::optional<int> WantedLayout() const;
    int FindMode(const Wish& wish) const;
    void StoreTypePreferences(ASG_Record& preferences) const;

    // ---- Booklets
    void ComputePagesPerSideList();
    void ComputePagesPerSideIndex();
    void ComputePagesPerSideValue();
    void ComputePagesPerSide();
    void ComputeBindingList();
    void ComputeBindingIndex();
    void ComputeBinding();
    void ComputeBindingDistLimit();
    void ComputeAlbumBindingDist() { Hold(AlbumBindingDist, {AlbumBookletSettings}); }
    void ComputeBindingDist();
    void ComputeRenderMap();
    void ComputeBookletSettings();

    ASG_Binding WantedBinding() const;
    bool IsBooklet() const { return mode_.type == ASG_AlbumType::free_layout; }

    // ---- Contact sheets, covers, and what the album had
    void ComputeContactRows();
    void ComputeContactColumns();
    void ComputeContactInfoList();
    void ComputeContactInfoIndex();
    void ComputeContactInfo();
    void ComputeContactSettings();
    void ComputeFrontCover();
    void ComputeBackCover();
    void ComputePageNumbering();
    void ComputeFrontCoverState() { ComputeItemState(FrontCoverState, FrontCover, front_cover_); }
    void ComputeBackCoverState() { ComputeItemState(BackCoverState, BackCover, back_cover_); }
    void ComputePageNumberingState();
    void ComputeAlbumFixedSettings();
    void ComputeAlbumBookletSettings();
    void ComputeAlbumContactSettings();

    int StoredContactCount(std::string_view album_key, std::string_view preference) const;
    bool StoredItem(ASG_ItemState (ASG_Album::*state)(), std::string_view preference) const;
    void ComputeItemState(Setting state, Setting flag, Item& item);

    std::vector<ASG_AlbumMode> modes_;
    std::vector<ASG_AlbumTypeName> mode_names_;
    int mode_index_ = 0;
    ASG_AlbumMode mode_;
    ASG_Names layout_names_;
    int layout_index_ = 0;
    RC_Ptr<const ASG_FixedLayout> layout_;
    ASG_Names overprint_names_;
    int overprint_index_ = 0;
    double overprint_ = 0;
    ici::Root perforations_;
    ici::Root fixed_settings_;

    std::vector<int> pages_per_side_list_;
    int pages_per_side_index_ = 0;
    int pages_per_side_value_ = 1; // Of booklets, also while the album is none.
    int pages_per_side_ = 1;
    std::vector<ASG_Binding> bindings_;
    int binding_index_ = 0;
    ASG_Binding binding_ = ASG_Binding::none;
    double distance_limit_ = 0;
    double distance_ = 0;
    RC_Ptr<PRT_RenderMap> render_map_;
    ici::Root booklet_settings_;

    int contact_rows_ = 0;
    int contact_columns_ = 0;
    ASG_Names contact_info_names_;
    int contact_info_index_ = 0;
    int contact_info_ = 0;
    ici::Root contact_settings_;

    Item front_cover_;
    Item back_cover_;
    Item page_numbering_;

    ici::Root album_fixed_;
    ici::Root album_booklet_;
    ici::Root album_contact_;
};
