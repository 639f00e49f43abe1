#include "albumist/settings/photo_computer.h"

#include "albumist/language/settings.h"
#include "albumist/settings/album.h"
#include "albumist/settings/printer/texts.h"

namespace {

// Where a sheet enters and leaves the printer, photos print badly.
constexpr double leading_edge_margin = 13.5;
constexpr double trailing_edge_margin = 26.5;

// Another printer cuts what lies closer to the edge, or makes the whole sheet smaller.
constexpr double spared_edge = 5;

// Photos are listed in whole millimetres; paper may be cut in inches or told in points.
constexpr double most_rounding = 0.25;

constexpr ASG_Grid rows_columns_choices[] = {{1, 2}, {2, 1}, {1, 3}, {3, 1}, {1, 4},
                                             {2, 2}, {4, 1}, {2, 3}, {3, 2}, {2, 4},
                                             {4, 2}, {3, 3}, {3, 4}, {4, 3}, {4, 4}};

bool FitsEitherWay(const ASG_Size& photo, const ASG_Size& area) {
    const ASG_Size a = ASG_Oriented(photo, PP_Orientation::portrait);
    const ASG_Size b = ASG_Oriented(area, PP_Orientation::portrait);
    return UT_ApproxLessOrEqual(a.height, b.height) && UT_ApproxLessOrEqual(a.width, b.width);
}

ASG_Size LimitedPhotoSize(ASG_Size photo, const ASG_Size& area) {
    constexpr ASG_Size smallest = ASG_Orchestrator::GetMinimumPhotoSize();
    photo = {std::max(photo.height, smallest.height), std::max(photo.width, smallest.width)};
    if (FitsEitherWay(photo, area))
        return photo;
    const bool stands = photo.height > photo.width;
    const ASG_Size room =
        ASG_Oriented(area, stands ? PP_Orientation::portrait : PP_Orientation::landscape);
    return {std::clamp(room.height, smallest.height, photo.height),
            std::clamp(room.width, smallest.width, photo.width)};
}

// One photo fills its paper, though an edge may lie a little beside the other by rounding.
std::optional<ASG_Margins> MarginsOfPhotoPaper(const ASG_Size& paper, const ASG_Size& photo) {
    for (const ASG_Size& size : {photo, photo.Turned()}) {
        const double above = (paper.height - size.height) / 2;
        const double beside = (paper.width - size.width) / 2;
        if (std::max(std::abs(above), std::abs(beside)) < most_rounding)
            return ASG_Margins{above, above, beside, beside};
    }
    return std::nullopt;
}

int PhotosAlong(double available, double photo) {
    if (IsNearlyEqual(available, photo))
        return 1;
    return std::max(static_cast<int>(available * (1 / photo)), 0);
}

// The cells side by side in the middle of what the margins leave, row by row from the top.
std::vector<UT_Point> CellCentres(const ASG_Size& page, const ASG_Margins& margins, ASG_Grid grid,
                                  const ASG_Size& cell) {
    const ASG_Size area = ASG_Inside(page, margins);
    const double x =
        margins[ASG_left] + area.width / 2 - cell.width * grid.columns / 2 + cell.width / 2;
    const double y =
        margins[ASG_bottom] + (area.height + grid.rows * cell.height) / 2 - cell.height / 2;
    std::vector<UT_Point> centres;
    for (int row = 0; row < grid.rows; row++) {
        for (int column = 0; column < grid.columns; column++)
            centres.push_back({x + column * cell.width, y - row * cell.height});
    }
    return centres;
}

} // namespace

ASG_PhotoGrid ASG_FitPhotos(const ASG_Size& area, const ASG_Size& photo) {
    const auto fit = [&](const ASG_Size& cell) {
        return ASG_Grid{PhotosAlong(area.height, cell.height), PhotosAlong(area.width, cell.width)};
    };
    const ASG_Grid upright = fit(photo);
    const ASG_Grid turned = fit(photo.Turned());
    if (upright.Cells() == 0 && turned.Cells() == 0) {
        const bool crosswise = (area.width - area.height) * (photo.height - photo.width) > 0;
        return {{1, 1}, crosswise};
    }
    if (turned.Cells() < upright.Cells())
        return {upright, false};
    return {turned, true};
}

bool ASG_FillsPaper(const ASG_PhotoSizeEntry& photo, const ASG_Size& paper) {
    return photo.identifier != ASG_PhotoSizeEntry::custom && MarginsOfPhotoPaper(paper, photo.size);
}

ASG_PhotoComputer::ASG_PhotoComputer(ASG_Orchestrator& orchestrator) : ASG_Computer(orchestrator) {
    custom_size_ =
        Preferences().Size("custom_phsize_height", "custom_phsize_width").value_or(custom_size_);
}

// ---- Prints of one size

// Then it goes as far as the printer does: to the edge, or up to its margins.
bool ASG_PhotoComputer::FillsPage(const ASG_PhotoSizeEntry& photo) const {
    return ASG_FillsPaper(photo, settings().GetPrinterPageSize());
}

ASG_Margins ASG_PhotoComputer::FeedMargins() const {
    const ASG_Size paper = settings().GetPaperDimensions();
    const bool top_first = settings().GetOrientation() == PP_Orientation::portrait
                               ? paper.height > paper.width
                               : paper.width > paper.height;
    const ASG_Side leading = top_first ? ASG_top : ASG_left;
    const ASG_Side trailing = OppositeSide(leading);
    ASG_Margins margins = settings().GetNormalMargins();
    margins[leading] = std::max(margins[leading], leading_edge_margin);
    margins[trailing] = std::max(margins[trailing], trailing_edge_margin);
    return margins;
}

void ASG_PhotoComputer::ComputePageArea() {
    Compute(PageAreaMargins, {Orientation, PhysPaperSize, PrinterMargins, PhotoSizeDescriptions},
            page_area_, [&] {
                if (settings().GetNormalMargins() == ASG_Margins())
                    for (const ASG_PhotoSizeEntry& entry : settings().GetPhotoSizes())
                        if (const auto margins =
                                MarginsOfPhotoPaper(settings().GetPrinterPageSize(), entry.size))
                            return *margins;
                return FeedMargins();
            });
}

void ASG_PhotoComputer::ComputePrintableArea() {
    Compute(PrintableArea, {PrinterPageSize, PageAreaMargins}, [&] {
        const ASG_Size before = printable_;
        ASG_Margins margins = page_area_;
        // On photo paper the prints of an album that is opened may be as wide as the paper.
        if (IsOpeningAlbum() && std::ranges::max(margins) < most_rounding)
            for (double& margin : margins)
                margin = std::min(margin, 0.0);
        printable_ = ASG_Inside(settings().GetPrinterPageSize(), margins);
        return !IsNearlyEqualEitherWay(printable_, before); // Photos may be turned.
    });
}

void ASG_PhotoComputer::ComputeSizeList() {
    Compute(PhotoSizeList, {PhotoSizeDescriptions, PrintableArea, PhysPaperSize}, sizes_, [&] {
        std::vector<ASG_PhotoSizeEntry> sizes = settings().GetPhotoSizes();
        std::erase_if(sizes, [&](const auto& entry) {
            return !FitsEitherWay(entry.size, printable_) && !FillsPage(entry);
        });
        size_names_ = NamesOf(sizes);
        size_names_.push_back(ASG_Text(IDS_CUSTOM_PHOTO_SIZE));
        return sizes;
    });
}

std::optional<int> ASG_PhotoComputer::FillingSize() const {
    return IndexOf(sizes_, true, [&](const auto& entry) { return FillsPage(entry); });
}

std::optional<int> ASG_PhotoComputer::WantedSize() const {
    if (graph().WasComputed(PhotoSize))
        return is_size_usual_ ? std::nullopt : std::optional(photo_.identifier);
    if (IsNewAlbum())
        return Preferences().Int("phsize_idr");
    const ASG_Record fixed = settings().GetAlbumFixedSettings();
    if (!fixed)
        return std::nullopt;
    const ASG_Record description = fixed.Record("special_desc");
    if (description.Int("num_rows") == 1 && description.Int("num_cols") == 1 && FillingSize())
        return std::nullopt; // One photo a page goes on as a print that fills its paper.
    if (description.Text("type") != "photo_size")
        return ASG_PhotoSizeEntry::custom;
    return description.Int("identifier").value_or(ASG_PhotoSizeEntry::custom);
}

void ASG_PhotoComputer::ComputeSizeIndex() {
    Compute(PhotoSizeIndex, {PhotoSizeList}, size_index_, [&] {
        const std::optional<int> wanted = WantedSize();
        is_size_usual_ = false;
        if (wanted == ASG_PhotoSizeEntry::custom)
            return CustomIndex();
        const std::optional<int> index = IndexOf(sizes_, wanted, &ASG_PhotoSizeEntry::identifier);
        is_size_usual_ = !index;
        return index.value_or(FillingSize().value_or(0));
    });
}

// What was stored is the size of a cell, which is the photo's as the grid turns it.
void ASG_PhotoComputer::LoadCustomSize() {
    const std::optional<ASG_Size> cell =
        IsNewAlbum()
            ? Preferences().Size("phsize_height", "phsize_width")
            : ASG_Record(settings().GetAlbumFixedSettings()).Size("photo_height", "photo_width");
    if (!cell)
        return;
    const ASG_Size size = LimitedPhotoSize(*cell, printable_);
    custom_size_ = ASG_FitPhotos(AreaToFill(size), size).turned ? size.Turned() : size;
}

// Whether the sheets of an album that is opened are filled as new ones would be inside these
// margins: each photo `in_place`, or at least as many.
bool ASG_PhotoComputer::AlbumFills(const ASG_Margins& margins, const ASG_Size& photo,
                                   bool in_place) const {
    if (!IsOpeningAlbum())
        return false;
    const ASG_Size page = settings().GetPrinterPageSize();
    const ASG_Size area = ASG_Inside(page, margins);
    const ASG_PhotoGrid fit = ASG_FitPhotos(area, photo);
    const ASG_Size cell = fit.turned ? photo.Turned() : photo;
    const ASG_Record fixed = settings().GetAlbumFixedSettings();
    const std::optional<ASG_Size> cell_in_album = fixed.Size("photo_height", "photo_width");
    return FitsEitherWay(photo, area) && cell_in_album && IsNearlyEqual(*cell_in_album, cell) &&
           (in_place ? AlbumHas(CellCentres(page, margins, fit.grid, cell))
                     : std::ssize(ReadPointList(fixed["photo_centres"])) == fit.grid.Cells());
}

// Whether the photos of an album that is opened lie there, as those of earlier ones on photo paper.
bool ASG_PhotoComputer::AlbumHas(const std::vector<UT_Point>& centres) const {
    if (IsNewAlbum() || settings().load_mode() == ASG_LoadMode::Interactive)
        return false;
    const ASG_Record fixed = settings().GetAlbumFixedSettings();
    return fixed && std::ranges::equal(ReadPointList(fixed["photo_centres"]), centres,
                                       [](const UT_Point& a, const UT_Point& b) {
                                           return IsNearlyEqual(a.x, b.x) &&
                                                  IsNearlyEqual(a.y, b.y);
                                       });
}

// All that can be printed on, but for the edges of a printer that needs no margin there. An album
// that is opened keeps its sheets: earlier ones go up to the edge, or have margins on photo paper.
ASG_Size ASG_PhotoComputer::AreaToFill(const ASG_Size& photo) const {
    const auto spare_edges = [](ASG_Margins margins) {
        for (const ASG_Side side : {ASG_top, ASG_left})
            if (double& one = margins[side], &other = margins[OppositeSide(side)];
                one <= 0 && other <= 0)
                one = other = spared_edge;
        return margins;
    };
    const ASG_Size page = settings().GetPrinterPageSize();
    const ASG_Margins margins = spare_edges(page_area_);
    for (const bool in_place : {true, false})
        for (const ASG_Size& one : {photo, photo.Turned()}) // A cell has been turned already.
            for (const ASG_Margins& each : {margins, spare_edges(FeedMargins()), FeedMargins()})
                if (AlbumFills(each, one, in_place))
                    return ASG_Inside(page, each);
    const ASG_Size area = ASG_Inside(page, margins);
    return FitsEitherWay(photo, area) ? area : printable_;
}

void ASG_PhotoComputer::ComputeSizeInEffect() {
    const int before = photo_.identifier;
    Compute(PhotoSize, {PhotoSizeList, PhotoSizeIndex, PrintableArea, CustomPhotoSize}, photo_,
            [&] {
                const bool is_custom = size_index_ == CustomIndex();
                if (is_custom && !graph().WasComputed(PhotoSize))
                    LoadCustomSize();
                const ASG_Size chosen = is_custom ? custom_size_ : sizes_[size_index_].size;
                const ASG_Size size = is_custom ? LimitedPhotoSize(chosen, printable_) : chosen;
                if (size != chosen)
                    SwitchToCustom(size);
                if (size_index_ == CustomIndex())
                    return ASG_PhotoSizeEntry{.name = size_names_.back(), .size = size};
                return sizes_[size_index_];
            });
    if (photo_.identifier != before) // No rule says so, but this one may fill its paper.
        graph().MarkChangedIfPending(BorderlessOn);
}

// One dimension may be as long as the page only while the other fits across it.
void ASG_PhotoComputer::ComputeMaximumSize() {
    Compute(MaxPhotoSize, {PrintableArea, PhotoSize}, maximum_size_, [&] {
        const ASG_Size area = ASG_Oriented(printable_, PP_Orientation::portrait);
        const auto largest = [&](double own, double other) {
            return other > own && UT_ApproxLessOrEqual(area.width, other) ? area.width
                                                                          : area.height;
        };
        const ASG_Size& size = photo_.size;
        return ASG_Size{std::max(largest(size.height, size.width), size.height),
                        std::max(largest(size.width, size.height), size.width)};
    });
}

void ASG_PhotoComputer::ComputePhotoGrid() {
    Compute(PhotoGrid, {PrinterPageSize, PageAreaMargins, PhotoSize}, photo_grid_, [&] {
        const ASG_Size area =
            FillsPage(photo_) ? settings().GetPrinterPageSize() : AreaToFill(photo_.size);
        return ASG_FitPhotos(area, photo_.size);
    });
}

void ASG_PhotoComputer::SelectPhotoSize(int index) {
    Ensure({PhotoSize}); // So that a stored custom size is loaded before, not now.
    is_size_usual_ = false;
    Choose(PhotoSizeIndex, size_index_, index, size_names_, PhotoSize);
}

void ASG_PhotoComputer::SwitchToCustom(const ASG_Size& size) {
    size_index_ = CustomIndex();
    is_size_usual_ = false;
    custom_size_ = size;
    graph().SetValid(PhotoSizeIndex);
    graph().SetValid(CustomPhotoSize);
}

void ASG_PhotoComputer::SetCustom(double ASG_Size::*dimension, double value) {
    Ensure({PrintableArea, PhotoSize});
    ASG_Size size = LimitedPhotoSize(photo_.size, printable_); // It may fill the paper now.
    size.*dimension = value;
    const bool allowed = value >= ASG_Orchestrator::GetMinimumPhotoSize().*dimension &&
                         FitsEitherWay(size, printable_);
    if (!allowed || IsNearlyEqual(size, photo_.size))
        return;
    SwitchToCustom(size);
    Ensure({PhotoSize});
}

// ---- Rows and columns

void ASG_PhotoComputer::ComputeChoiceNames() {
    Compute(RowsColumnsList, {}, [&] {
        choice_names_.clear();
        for (const ASG_Grid& grid : rows_columns_choices) {
            const unsigned form = grid.rows == 1 ? IDS_PHOTOS_IN_ONE_ROW : IDS_PHOTOS_IN_ROWS;
            choice_names_.push_back(ASG_Text(form, {grid.Cells(), grid.rows}));
        }
    });
}

// What the album has, or what was chosen last; else two photos one after the other along the paper,
// which crops them least.
int ASG_PhotoComputer::FirstRowsColumns() const {
    ASG_Record in_album;
    if (!IsNewAlbum())
        in_album = ASG_Record(settings().GetAlbumFixedSettings()).Record("special_desc");
    if (in_album.Text("type") != "rows_and_columns")
        in_album = {};
    for (const ASG_Record& stored : {in_album, Preferences()}) {
        const ASG_Grid grid{stored.Int("num_rows").value_or(0), stored.Int("num_cols").value_or(0)};
        if (const auto index = IndexOf(rows_columns_choices, grid))
            return *index;
    }
    const ASG_Size page = settings().GetPrinterPageSize();
    const ASG_Grid along = page.height > page.width ? ASG_Grid{2, 1} : ASG_Grid{1, 2};
    return IndexOf(rows_columns_choices, along).value();
}

// It does not follow from the paper: turning that changes no choice.
void ASG_PhotoComputer::ComputeChoiceIndex() {
    Compute(RowsColumnsIndex, {RowsColumnsList}, choice_index_, [&] {
        return graph().WasComputed(RowsColumnsIndex) ? choice_index_ : FirstRowsColumns();
    });
}

void ASG_PhotoComputer::ComputeRowsColumns() {
    if (settings().GetAlbumType() == ASG_AlbumType::one_photo) {
        Compute(RowsColumns, {AlbumMode}, rows_columns_, [] { return ASG_Grid{1, 1}; });
    } else {
        Compute(RowsColumns, {AlbumMode, RowsColumnsList, RowsColumnsIndex}, rows_columns_,
                [&] { return rows_columns_choices[choice_index_]; });
    }
}

void ASG_PhotoComputer::SelectRowsColumns(int index) {
    Choose(RowsColumnsIndex, choice_index_, index, choice_names_, RowsColumns);
}

// ---- The cells

void ASG_PhotoComputer::ComputeCellSize() {
    const ASG_AlbumType type = settings().GetAlbumType();
    if (type == ASG_AlbumType::photo_size) {
        Compute(PhotoCellSize, {PhotoGrid, PhotoSize, PrinterPageSize, PrinterMargins}, cell_size_,
                [&] {
                    if (FillsPage(photo_) && settings().GetNormalMargins() != ASG_Margins())
                        return ASG_Inside(settings().GetPrinterPageSize(),
                                          settings().GetPrinterMargins());
                    return photo_grid_.turned ? photo_.size.Turned() : photo_.size;
                });
    } else if (ASG_IsGridAlbumType(type)) {
        Compute(PhotoCellSize, {PrinterPageSize, Margins, RowsColumns}, cell_size_, [&] {
            const ASG_Size area =
                ASG_Inside(settings().GetPrinterPageSize(), settings().GetMargins());
            return ASG_Size{area.height / rows_columns_.rows, area.width / rows_columns_.columns};
        });
    } else if (type == ASG_AlbumType::fixed_layout) {
        Compute(PhotoCellSize, {FixedLayout, PerfOverprint}, cell_size_, [&] {
            const ASG_FixedLayout& layout = LayoutInEffect();
            const double overprint =
                layout.overprint_adjustable ? settings().GetPerfOverprint() : layout.overprint;
            return ASG_Size{layout.photo_size.height + 2 * overprint,
                            layout.photo_size.width + 2 * overprint};
        });
    } else {
        Compute(PhotoCellSize, {}, [] { return false; });
    }
}

void ASG_PhotoComputer::ComputePositions() {
    const ASG_AlbumType type = settings().GetAlbumType();
    const auto centres = [&](const ASG_Margins& margins, ASG_Grid grid) {
        return CellCentres(settings().GetPrinterPageSize(), margins, grid, cell_size_);
    };
    if (type == ASG_AlbumType::photo_size) {
        Compute(PhotoCentres,
                {PhotoCellSize, PrinterPageSize, PrinterMargins, PageAreaMargins, PhotoGrid},
                centres_, [&] {
                    if (FillsPage(photo_))
                        return centres(settings().GetPrinterMargins(), photo_grid_.grid);
                    const std::vector<UT_Point> fed = centres(FeedMargins(), photo_grid_.grid);
                    return AlbumHas(fed) ? fed : centres(page_area_, photo_grid_.grid);
                });
    } else if (ASG_IsGridAlbumType(type)) {
        Compute(PhotoCentres, {PhotoCellSize, PrinterPageSize, RowsColumns, Margins}, centres_,
                [&] { return centres(settings().GetMargins(), rows_columns_); });
    } else if (type == ASG_AlbumType::fixed_layout) {
        Compute(PhotoCentres, {FixedLayout}, centres_,
                [&] { return LayoutInEffect().photo_centres; });
    } else {
        Compute(PhotoCentres, {}, [] { return false; });
    }
}

void ASG_PhotoComputer::ComputeAutoclip() {
    Compute(AutoclipChoice, {AlbumFixedSettings}, [&] {
        const ASG_Record fixed = settings().GetAlbumFixedSettings();
        const ASG_Record description = fixed.Record("special_desc");
        const bool was_chosen = !description || description.Text("type") == "rows_and_columns" ||
                                description.Text("type") == "photo_size";
        autoclip_ = !IsNewAlbum() && fixed && was_chosen ? fixed.IsSet("autoclip")
                                                         : !Preferences().IsSet("no_autoclip");
    });
}

void ASG_PhotoComputer::ComputeAutoclipInEffect() {
    Compute(AutoclipInEffect, {AlbumMode, FixedLayout, AutoclipChoice}, autoclip_in_effect_,
            [&] { return IsFixedLayout() ? LayoutInEffect().autoclip : autoclip_; });
}

void ASG_PhotoComputer::SetAutoclip(bool on) {
    if (ASG_IsFixedAlbumType(settings().GetAlbumType()) && !IsFixedLayout())
        Store(AutoclipChoice, autoclip_, on);
}

// ---- Storing

void ASG_PhotoComputer::ComputePhotoStructure() {
    const ASG_AlbumType type = settings().GetAlbumType();
    if (type == ASG_AlbumType::photo_size) {
        Compute(PhotoSettings, {PhotoSize}, [&] { structure_ = photo_.description; });
    } else if (ASG_IsGridAlbumType(type)) {
        Compute(PhotoSettings, {RowsColumns}, [&] {
            ASG_Record grid = ASG_Record::Make();
            grid.Set("type", "rows_and_columns");
            grid.Set("num_rows", rows_columns_.rows);
            grid.Set("num_cols", rows_columns_.columns);
            structure_ = ICI_Hold(grid.ToScript());
        });
    } else {
        Compute(PhotoSettings, {}, [&] { structure_.reset(); });
    }
}

void ASG_PhotoComputer::CommitSettings() {
    const ASG_AlbumType type = settings().GetAlbumType();
    if (!ASG_IsFixedAlbumType(type))
        return;
    Ensure({PhotoCellSize, AutoclipInEffect});
    ASG_Record preferences = PreferencesForWriting();
    if (type == ASG_AlbumType::photo_size && !is_size_usual_)
        preferences.Set("phsize_idr", photo_.identifier);
    preferences.Set("phsize_height", cell_size_.height);
    preferences.Set("phsize_width", cell_size_.width);
    preferences.Set("custom_phsize_height", custom_size_.height);
    preferences.Set("custom_phsize_width", custom_size_.width);
    preferences.Set("no_autoclip", !autoclip_in_effect_);
    if (type == ASG_AlbumType::rows_and_columns) { // One photo a page is no choice among these.
        preferences.Set("num_rows", rows_columns_.rows);
        preferences.Set("num_cols", rows_columns_.columns);
    }
}

ASG_Size ASG_PhotoComputer::PhotoSizeOfAlbum() const {
    const ici::Root fixed = album().GetFixedSettings();
    return ASG_Record(fixed).Size("photo_height", "photo_width").value_or(ASG_Size());
}

std::string ASG_PhotoComputer::AdjustmentText(const ASG_Size& before) const {
    const ASG_Size now = PhotoSizeOfAlbum();
    const bool both_known = before.height * before.width * now.height * now.width != 0;
    const bool adjusted = settings().GetAlbumType() == ASG_AlbumType::photo_size && both_known &&
                          !IsNearlyEqualEitherWay(before, now);
    return adjusted ? ASG_Text(IDS_PHOTO_SIZE_ADJUSTED) : "";
}
