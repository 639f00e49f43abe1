// Where photos lie in the album types that decide it: as many prints of one size as fit, the cells
// of rows and columns, or the places of a fixed layout. Centres are measured from the page's lower
// left corner.
#pragma once

#include "albumist/settings/computer.h"
#include "albumist/settings/printer/data_files.h"

struct ASG_Grid {
    int rows = 1;
    int columns = 1;

    int Cells() const { return rows * columns; }
    bool operator==(const ASG_Grid&) const = default;
};

struct ASG_PhotoGrid {
    ASG_Grid grid;
    bool turned = false; // The photos' height runs across the page.

    bool operator==(const ASG_PhotoGrid&) const = default;
};

// The way in which most photos fit; one at least.
ASG_PhotoGrid ASG_FitPhotos(const ASG_Size& area, const ASG_Size& photo);

// One of the listed sizes that is as large as the paper. A person's own keeps to the margins.
bool ASG_FillsPaper(const ASG_PhotoSizeEntry& photo, const ASG_Size& paper);

class ASG_PhotoComputer : public ASG_Computer {
public:
    explicit ASG_PhotoComputer(ASG_Orchestrator& orchestrator);

    void SelectPhotoSize(int index);
    void SelectRowsColumns(int index);
    void SetCustomHeight(double height) { SetCustom(&ASG_Size::height, height); }
    void SetCustomWidth(double width) { SetCustom(&ASG_Size::width, width); }
    void SetAutoclip(bool on);
    void CommitSettings();

    ASG_Size PhotoSizeOfAlbum() const; // 0 by 0 when it has none.
    std::string AdjustmentText(const ASG_Size& before) const;

private:
    friend class ASG_Orchestrator;

    void ComputePageArea();
    void ComputePrintableArea();
    void ComputeSizeList();
    void ComputeSizeIndex();
    void ComputeCustomPhotoSize() { Hold(CustomPhotoSize); }
    void ComputeSizeInEffect();
    void ComputeMaximumSize();
    void ComputePhotoGrid();
    void ComputeChoiceNames();
    void ComputeChoiceIndex();
    void ComputeRowsColumns();
    void ComputeCellSize();
    void ComputePositions();
    void ComputeAutoclip();
    void ComputeAutoclipInEffect();
    void ComputePhotoStructure();

    std::optional<int> FillingSize() const; // Its place in the list.
    std::optional<int> WantedSize() const;
    int FirstRowsColumns() const;
    void LoadCustomSize();
    bool FillsPage(const ASG_PhotoSizeEntry& photo) const;
    ASG_Margins FeedMargins() const;
    bool AlbumFills(const ASG_Margins& margins, const ASG_Size& photo, bool in_place) const;
    bool AlbumHas(const std::vector<UT_Point>& centres) const;
    ASG_Size AreaToFill(const ASG_Size& photo) const;
    void SetCustom(double ASG_Size::*dimension, double value);
    void SwitchToCustom(const ASG_Size& size);
    int CustomIndex() const { return static_cast<int>(sizes_.size()); }

    ASG_Margins page_area_{};
    ASG_Size printable_;
    std::vector<ASG_PhotoSizeEntry> sizes_; // Those that fit; the custom size comes behind them.
    ASG_Size custom_size_{100, 100};
    ASG_Names size_names_;
    int size_index_ = 0;
    bool is_size_usual_ = false; // Nobody has chosen it, so another paper has its own.
    ASG_PhotoSizeEntry photo_;
    ASG_Size maximum_size_;
    ASG_PhotoGrid photo_grid_;

    ASG_Names choice_names_;
    int choice_index_ = 0;
    ASG_Grid rows_columns_;

    ASG_Size cell_size_;
    std::vector<UT_Point> centres_;
    bool autoclip_ = true;
    bool autoclip_in_effect_ = true;
    ici::Root structure_;
};
