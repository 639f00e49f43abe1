// The album-mode computer's album types, and the fixed layouts among them.

#include "albumist/language/settings.h"
#include "albumist/settings/album_mode_computer.h"
#include "albumist/settings/printer/texts.h"
#include "platform/base/number.h"

namespace {

struct AlbumTypeWord {
    std::string_view word;
    ASG_AlbumType type;
    bool perforated_paper = false;
};

// In the preferences, and for the fixed types in an album's description too.
constexpr AlbumTypeWord album_type_words[] = {
    {"booklet", ASG_AlbumType::free_layout},
    {"contact_sheet", ASG_AlbumType::contact_sheet},
    {"photo_size", ASG_AlbumType::photo_size},
    {"rows_and_columns", ASG_AlbumType::rows_and_columns},
    {"fixed_one", ASG_AlbumType::one_photo},
    {"fixed_layout", ASG_AlbumType::fixed_layout},
    {"perforated_paper", ASG_AlbumType::fixed_layout, true},
};

const AlbumTypeWord& FindAlbumTypeWord(const std::optional<std::string>& word) {
    const auto found = std::ranges::find(album_type_words, word.value_or(""), &AlbumTypeWord::word);
    return found == std::end(album_type_words) ? album_type_words[0] : *found;
}

std::vector<ASG_AlbumMode> PlainModes(const AB_SpecialPrinterInfo* rules) {
    using enum ASG_AlbumType;
    if (!rules)
        return {{free_layout}, {contact_sheet}, {one_photo}, {photo_size}, {rows_and_columns}};
    std::vector<ASG_AlbumMode> modes = {{free_layout}};
    for (ASG_AlbumType type : {contact_sheet, photo_size, rows_and_columns, one_photo}) {
        if (std::ranges::count(rules->ignored_album_types, type) == 0)
            modes.push_back({type});
    }
    return modes;
}

// The first mode of each type: those that the order names, then the others.
std::vector<ASG_AlbumMode> InOrder(const std::vector<ASG_AlbumMode>& modes,
                                   std::vector<ASG_AlbumType> order) {
    for (const ASG_AlbumMode& mode : modes)
        order.push_back(mode.type);
    std::vector<ASG_AlbumMode> ordered;
    for (ASG_AlbumType type : order) {
        const auto mode = std::ranges::find(modes, type, &ASG_AlbumMode::type);
        if (mode != modes.end() && std::ranges::count(ordered, type, &ASG_AlbumMode::type) == 0)
            ordered.push_back(*mode);
    }
    return ordered;
}

std::string ModeName(const ASG_AlbumMode& mode, bool special_printer) {
    switch (mode.type) {
    case ASG_AlbumType::free_layout:
        return ASG_Text(IDS_TYPE_FREE_LAYOUT);
    case ASG_AlbumType::contact_sheet:
        return ASG_Text(IDS_TYPE_CONTACT_SHEET);
    case ASG_AlbumType::photo_size:
        return ASG_Text(IDS_TYPE_PHOTO_SIZE);
    case ASG_AlbumType::rows_and_columns:
        return ASG_Text(IDS_TYPE_ROWS_AND_COLUMNS);
    case ASG_AlbumType::one_photo:
        return ASG_Text(special_printer ? IDS_TYPE_ONE_PHOTO_SPECIAL : IDS_TYPE_ONE_PHOTO);
    case ASG_AlbumType::fixed_layout:
        break;
    }
    return mode.group.name;
}

// How far photos may reach over perforations. The last is the usual one.
constexpr double overprint_amounts[] = {0, 0.5, 1, 1.5, 2, 2.5, 3};

} // namespace

// ---- The type

void ASG_AlbModeComputer::ComputeAlbumTypeList() {
    Compute(AlbumTypeList, {LayoutGroups, SpecialPrinter}, modes_, [&] {
        const AB_SpecialPrinterInfo* rules = settings().GetSpecialPrinterInfo();
        std::vector<ASG_AlbumMode> modes = PlainModes(rules);
        for (const ASG_LayoutGroup& group : settings().GetLayoutGroups())
            modes.push_back({ASG_AlbumType::fixed_layout, group});
        if (rules && !rules->album_type_order.empty())
            modes = InOrder(modes, rules->album_type_order);
        mode_names_.clear();
        for (const ASG_AlbumMode& mode : modes)
            mode_names_.push_back({mode.type, ModeName(mode, rules != nullptr)});
        return modes;
    });
}

ASG_AlbModeComputer::Wish ASG_AlbModeComputer::WishOfAlbum(const ASG_Record& fixed,
                                                           const ASG_Record& contact_sheet) {
    if (!fixed)
        return {contact_sheet ? ASG_AlbumType::contact_sheet : ASG_AlbumType::free_layout};
    const ASG_Record description = fixed.Record("special_desc");
    if (!description) // A size of the person's own.
        return {ASG_AlbumType::photo_size};
    const AlbumTypeWord word = FindAlbumTypeWord(description.Text("type"));
    if (!ASG_IsFixedAlbumType(word.type) || word.type == ASG_AlbumType::one_photo)
        return {};
    if (word.type == ASG_AlbumType::rows_and_columns && description.Int("num_rows") == 1 &&
        description.Int("num_cols") == 1)
        return {ASG_AlbumType::one_photo};
    return {word.type, word.perforated_paper, description.Int("identifier")};
}

ASG_AlbModeComputer::Wish ASG_AlbModeComputer::WishOfPreferences() const {
    const AlbumTypeWord word = FindAlbumTypeWord(Preferences().Text("album_type"));
    return {word.type, word.perforated_paper, Preferences().Int("layout_idr")};
}

ASG_AlbModeComputer::Wish ASG_AlbModeComputer::WantedMode() const {
    if (!graph().WasComputed(AlbumMode))
        return IsNewAlbum() ? WishOfPreferences() : WishOfAlbum(album_fixed_, album_contact_);
    Wish wish{mode_.type, mode_.group.is_perforated_paper};
    if (!mode_.group.layouts.empty()) {
        const std::optional<int> layout = WantedLayout();
        const bool in_group = layout && mode_.group.FindLayout(*layout);
        wish.layout = in_group ? *layout : mode_.group.layouts[0]->identifier;
    }
    return wish;
}

// The entry that fulfils a wish, or comes nearest to it.
int ASG_AlbModeComputer::FindMode(const Wish& wish) const {
    ASG_AlbumType type = wish.type;
    if (type == ASG_AlbumType::fixed_layout && !wish.layout) {
        type = ASG_AlbumType::free_layout;
    } else if (type == ASG_AlbumType::fixed_layout) {
        const auto has_layout = [&](const ASG_AlbumMode& mode) {
            return mode.group.is_perforated_paper == wish.perforated_paper &&
                   mode.group.FindLayout(*wish.layout);
        };
        const auto has_cells = [](const ASG_AlbumMode& mode) {
            return ASG_IsFixedAlbumType(mode.type) && mode.type != ASG_AlbumType::fixed_layout;
        };
        if (const std::optional<int> index = IndexOf(modes_, true, has_layout))
            return *index;
        if (const std::optional<int> index = IndexOf(modes_, true, has_cells))
            return *index;
        type = ASG_AlbumType::free_layout;
    }
    const ASG_AlbumType second = ASG_IsGridAlbumType(type) ? ASG_AlbumType::photo_size : type;
    for (ASG_AlbumType candidate : {type, second, ASG_AlbumType::free_layout}) {
        if (const std::optional<int> index = IndexOf(modes_, candidate, &ASG_AlbumMode::type))
            return *index;
    }
    return 0;
}

void ASG_AlbModeComputer::ComputeAlbumTypeIndex() {
    Compute(AlbumTypeIndex,
            {AlbumTypeList, AlbumFixedSettings, AlbumBookletSettings, AlbumContactSettings},
            mode_index_, [&] { return FindMode(WantedMode()); });
}

void ASG_AlbModeComputer::ComputeAlbumMode() {
    Compute(AlbumMode, {AlbumTypeList, AlbumTypeIndex}, mode_, [&] {
        layout_names_.clear();
        for (const auto& layout : modes_[mode_index_].group.layouts)
            layout_names_.push_back(layout->name);
        return modes_[mode_index_];
    });
}

bool ASG_AlbModeComputer::SetAlbumTypeIndex(int index) {
    Ensure({AlbumMode});
    if (index < 0 || index >= std::ssize(modes_) || index == mode_index_)
        return false;
    if (IsFixedLayout())
        settings().RestorePaperSize();
    return Choose(AlbumTypeIndex, mode_index_, index, modes_, AlbumMode);
}

bool ASG_AlbModeComputer::SetAlbumType(ASG_AlbumType type) {
    Ensure({AlbumTypeList});
    const std::optional<int> index = IndexOf(modes_, type, &ASG_AlbumMode::type);
    return index && SetAlbumTypeIndex(*index);
}

ASG_AlbumType ASG_AlbModeComputer::AlbumTypeOfAlbum() const {
    const ici::Root fixed = album().GetFixedSettings();
    const ici::Root contact_sheet = album().GetContactSheetSettings();
    const ASG_AlbumType type = WishOfAlbum(fixed, contact_sheet).type;
    return ASG_IsGridAlbumType(type) ? ASG_AlbumType::rows_and_columns : type;
}

std::string ASG_AlbModeComputer::DescribeAdjustments(ASG_AlbumType before) const {
    return AlbumTypeOfAlbum() == before ? "" : ASG_Text(IDS_ALBUM_TYPE_ADJUSTED);
}

// ---- The fixed layout

std::optional<int> ASG_AlbModeComputer::WantedLayout() const {
    if (graph().WasComputed(FixedLayout) && layout_)
        return layout_->identifier;
    if (IsNewAlbum())
        return Preferences().Int("layout_idr");
    return ASG_Record(album_fixed_).Record("special_desc").Int("identifier");
}

void ASG_AlbModeComputer::ComputeLayoutIndex() {
    Compute(LayoutIndex, {AlbumMode}, layout_index_, [&] {
        const std::optional<int> wanted = WantedLayout();
        return wanted ? mode_.group.FindLayout(*wanted).value_or(0) : 0;
    });
}

void ASG_AlbModeComputer::ComputeFixedLayout() {
    Compute(FixedLayout, {AlbumMode, LayoutIndex}, layout_, [&] {
        const ASG_FixedLayouts& layouts = mode_.group.layouts;
        return layouts.empty() ? nullptr : layouts[layout_index_];
    });
}

void ASG_AlbModeComputer::SetLayout(int index) {
    // No rule says so, but some layouts of a group may print to the edge and others not.
    if (Choose(LayoutIndex, layout_index_, index, layout_names_, FixedLayout))
        graph().MarkChangedIfPending(BorderlessAllowed);
}

void ASG_AlbModeComputer::ComputePerforations() {
    Compute(Perforations, {FixedLayout}, [&] {
        const bool has_some = layout_ && layout_->perforations.size() >= 2;
        perforations_ =
            has_some ? ICI_Hold(ASG_Record(layout_->description)["perforations"]) : ici::Root();
    });
}

void ASG_AlbModeComputer::ComputeOverprintList() {
    Compute(OverprintList, {}, [&] {
        overprint_names_.clear();
        for (double amount : overprint_amounts)
            overprint_names_.push_back(platform::NumberF(amount, 1) + " " +
                                       ASG_Text(IDS_MILLIMETRES));
    });
}

void ASG_AlbModeComputer::ComputeOverprintIndex() {
    Compute(OverprintIndex, {OverprintList, AlbumFixedSettings}, overprint_index_, [&] {
        const ASG_Record stored = IsOpeningAlbum() ? ASG_Record(album_fixed_) : Preferences();
        const std::optional<double> wanted =
            graph().WasComputed(PerfOverprint) ? overprint_ : stored.Float("perf_overprint");
        const auto is_wanted = [&](double amount) {
            return wanted && IsNearlyEqual(amount, *wanted);
        };
        return IndexOf(overprint_amounts, true, is_wanted)
            .value_or(std::size(overprint_amounts) - 1);
    });
}

void ASG_AlbModeComputer::ComputePerfOverprint() {
    Compute(PerfOverprint, {OverprintList, OverprintIndex}, overprint_,
            [&] { return overprint_amounts[overprint_index_]; });
}

void ASG_AlbModeComputer::SetOverprintIndex(int index) {
    Choose(OverprintIndex, overprint_index_, index, overprint_names_, PerfOverprint);
}

// ---- Storing

void ASG_AlbModeComputer::ComputeFixedSettings() {
    if (!ASG_IsFixedAlbumType(settings().GetAlbumType())) {
        Compute(FixedSettings, {}, [&] { fixed_settings_.reset(); });
        return;
    }
    const Settings prerequisites = {FixedLayout,  Perforations,     PerfOverprint, PhotoCellSize,
                                    PhotoCentres, AutoclipInEffect, PhotoSettings};
    Compute(FixedSettings, prerequisites, [&] {
        ASG_Record fixed = ASG_Record::Make();
        fixed.Set("photo_height", settings().GetPhotoCellSize().height);
        fixed.Set("photo_width", settings().GetPhotoCellSize().width);
        fixed.Set("photo_centres", PointListToScript(settings().GetPhotoCentres()));
        fixed.SetIf("autoclip", settings().IsAutoclipOn());
        fixed.Set("perforations", perforations_);
        fixed.Set("perf_overprint", overprint_);
        fixed.Set("special_desc", IsFixedLayout() ? LayoutInEffect().description.get()
                                                  : settings().GetPhotoSettingsStruct());
        // The album gets a copy: the descriptions are shared by all albums.
        fixed_settings_ = ICI_Hold(Scripting().deep_copy(fixed.ToScript()));
    });
}

void ASG_AlbModeComputer::StoreTypePreferences(ASG_Record& preferences) const {
    for (const AlbumTypeWord& word : album_type_words) {
        if (word.type == mode_.type && word.perforated_paper == mode_.group.is_perforated_paper)
            preferences.Set("album_type", word.word);
    }
    if (mode_.type == ASG_AlbumType::fixed_layout) {
        preferences.Set("layout_idr", layout_->identifier);
        preferences.Set("perf_overprint", overprint_);
    }
}
