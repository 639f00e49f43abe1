#include "albumist/settings/album_mode_computer.h"

#include "albumist/language/settings.h"
#include "albumist/settings/printer/texts.h"

namespace {

constexpr int usual_contact_count = 3;

// How much is said under each photo of a contact sheet.
struct ContactLevel {
    std::string_view word;
    unsigned name;
};
constexpr ContactLevel contact_levels[] = {{"none", IDS_DETAILS_NONE},
                                           {"small", IDS_DETAILS_FEW},
                                           {"medium", IDS_DETAILS_SOME},
                                           {"large", IDS_DETAILS_ALL}};
constexpr int usual_contact_level = 2;

bool IsContactCount(int count) {
    return count >= ASG_Orchestrator::GetMinContactCount() &&
           count <= ASG_Orchestrator::GetMaxContactCount();
}

} // namespace

// ---- What the album had

void ASG_AlbModeComputer::ComputeAlbumFixedSettings() {
    Compute(AlbumFixedSettings, {}, [&] { album_fixed_ = album().GetFixedSettings(); });
}

void ASG_AlbModeComputer::ComputeAlbumBookletSettings() {
    Compute(AlbumBookletSettings, {}, [&] { album_booklet_ = album().GetBookletSettings(); });
}

void ASG_AlbModeComputer::ComputeAlbumContactSettings() {
    Compute(AlbumContactSettings, {}, [&] { album_contact_ = album().GetContactSheetSettings(); });
}

// ---- Contact sheets

int ASG_AlbModeComputer::StoredContactCount(std::string_view album_key,
                                            std::string_view preference) const {
    const std::optional<int> count =
        IsNewAlbum() ? Preferences().Int(preference) : ASG_Record(album_contact_).Int(album_key);
    return count && IsContactCount(*count) ? *count : usual_contact_count;
}

void ASG_AlbModeComputer::ComputeContactRows() {
    Compute(ContactRows, {AlbumContactSettings}, contact_rows_,
            [&] { return StoredContactCount("num_rows", "contact_rows"); });
}

void ASG_AlbModeComputer::ComputeContactColumns() {
    Compute(ContactColumns, {AlbumContactSettings}, contact_columns_,
            [&] { return StoredContactCount("num_cols", "contact_cols"); });
}

void ASG_AlbModeComputer::SetContactRows(int rows) {
    if (IsContactCount(rows))
        Store(ContactRows, contact_rows_, rows);
}

void ASG_AlbModeComputer::SetContactColumns(int columns) {
    if (IsContactCount(columns))
        Store(ContactColumns, contact_columns_, columns);
}

void ASG_AlbModeComputer::ComputeContactInfoList() {
    Compute(ContactInfoList, {}, [&] {
        contact_info_names_.clear();
        for (const ContactLevel& level : contact_levels)
            contact_info_names_.push_back(ASG_Text(level.name));
    });
}

void ASG_AlbModeComputer::ComputeContactInfoIndex() {
    Compute(ContactInfoIndex, {ContactInfoList, AlbumContactSettings}, contact_info_index_, [&] {
        if (graph().WasComputed(ContactInfo))
            return contact_info_;
        const ASG_Record sheet = album_contact_;
        if (!IsNewAlbum() && sheet && sheet["exif"].is_null())
            return 0;
        const std::optional<std::string> word =
            IsNewAlbum() ? Preferences().Text("contact_info_level") : sheet.Text("exif");
        return IndexOf(contact_levels, word.value_or(""), &ContactLevel::word)
            .value_or(usual_contact_level);
    });
}

void ASG_AlbModeComputer::ComputeContactInfo() {
    Compute(ContactInfo, {ContactInfoList, ContactInfoIndex}, contact_info_,
            [&] { return contact_info_index_; });
}

void ASG_AlbModeComputer::SetContactInfoIndex(int index) {
    Choose(ContactInfoIndex, contact_info_index_, index, contact_info_names_, ContactInfo);
}

void ASG_AlbModeComputer::ComputeContactSettings() {
    Compute(ContactSettings, {AlbumMode, ContactRows, ContactColumns, ContactInfo}, [&] {
        contact_settings_.reset();
        if (mode_.type != ASG_AlbumType::contact_sheet)
            return;
        ASG_Record sheet = ASG_Record::Make();
        sheet.Set("num_rows", contact_rows_);
        sheet.Set("num_cols", contact_columns_);
        if (contact_info_ != 0)
            sheet.Set("exif", contact_levels[contact_info_].word);
        contact_settings_ = ICI_Hold(sheet.ToScript());
    });
}

// ---- Covers and page numbers

// The preferences name only what is off.
bool ASG_AlbModeComputer::StoredItem(ASG_ItemState (ASG_Album::*state)(),
                                     std::string_view preference) const {
    const ASG_ItemState stored = IsOpeningAlbum() ? (album().*state)() : ASG_ItemState::none;
    if (stored != ASG_ItemState::none)
        return stored == ASG_ItemState::on;
    return Preferences()[preference].is_null();
}

void ASG_AlbModeComputer::ComputeFrontCover() {
    Compute(FrontCover, {}, front_cover_.on,
            [&] { return StoredItem(&ASG_Album::GetFrontCoverState, "front_cover"); });
}

void ASG_AlbModeComputer::ComputeBackCover() {
    Compute(BackCover, {}, back_cover_.on,
            [&] { return StoredItem(&ASG_Album::GetBackCoverState, "back_cover"); });
}

void ASG_AlbModeComputer::ComputePageNumbering() {
    Compute(PageNumbering, {}, page_numbering_.on,
            [&] { return StoredItem(&ASG_Album::GetPageNumberingState, "Page_Numbering"); });
}

void ASG_AlbModeComputer::ComputeItemState(Setting state, Setting flag, Item& item) {
    Compute(state, {AlbumMode, flag}, item.state, [&] {
        if (!IsBooklet())
            return ASG_ItemState::none;
        return item.on ? ASG_ItemState::on : ASG_ItemState::off;
    });
}

void ASG_AlbModeComputer::ComputePageNumberingState() {
    ComputeItemState(PageNumberingState, PageNumbering, page_numbering_);
}

// ---- Storing

bool ASG_AlbModeComputer::CommitSettings() {
    Ensure({FixedSettings, BookletSettings, ContactSettings, FrontCoverState, BackCoverState,
            PageNumberingState});
    if (!album().SetFixedSettings(fixed_settings_) ||
        !album().SetBookletSettings(booklet_settings_) ||
        !album().SetContactSheetSettings(contact_settings_))
        return false;
    album().SetCovers(front_cover_.state, back_cover_.state);
    album().SetPageNumbering(page_numbering_.state);

    ASG_Record preferences = PreferencesForWriting();
    StoreTypePreferences(preferences);
    preferences.Set("booklet_pages_per_side", pages_per_side_value_);
    preferences.Set("booklet_binding", binding_);
    preferences.Set("booklet_binding_dist", 0.0);
    preferences.SetIf("front_cover", !front_cover_.on);
    preferences.SetIf("back_cover", !back_cover_.on);
    preferences.SetIf("Page_Numbering", !page_numbering_.on);
    preferences.Set("contact_rows", contact_rows_);
    preferences.Set("contact_cols", contact_columns_);
    preferences.Set("contact_info_level", contact_levels[contact_info_].word);
    return true;
}
