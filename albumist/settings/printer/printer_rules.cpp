#include "albumist/settings/printer/printer_rules.h"

#include <algorithm>

#include "albumist/settings/printer/record.h"

namespace {

template <class T>
struct RuleWord {
    std::string_view word;
    T meaning;
};

constexpr RuleWord<int> quality_words[] = {
    {"draft", PP_draft_quality}, {"normal", PP_normal_quality}, {"high", PP_best_quality}};

constexpr RuleWord<ASG_Binding> binding_option_words[] = {
    {"none", ASG_Binding::none},
    {"left", ASG_Binding::left},
    {"top", ASG_Binding::top},
    {"left_intlv", ASG_Binding::left_interleaved},
    {"top_intlv", ASG_Binding::top_interleaved},
};

// In lists of album types. One word stands for two.
constexpr RuleWord<ASG_AlbumType> listed_type_words[] = {
    {"artwork_layout", ASG_AlbumType::free_layout},
    {"booklet", ASG_AlbumType::free_layout},
    {"contact_sheet", ASG_AlbumType::contact_sheet},
    {"fixed_size", ASG_AlbumType::photo_size},
    {"rows_and_columns", ASG_AlbumType::rows_and_columns},
    {"rows_and_columns", ASG_AlbumType::one_photo},
    {"fixed_options", ASG_AlbumType::rows_and_columns},
    {"fixed_one", ASG_AlbumType::one_photo},
    {"fixed_layout", ASG_AlbumType::fixed_layout},
};

// In binding options, where every other word means the free layout.
constexpr RuleWord<ASG_AlbumType> bound_type_words[] = {
    {"contact_sheet", ASG_AlbumType::contact_sheet},
    {"fixed_size", ASG_AlbumType::photo_size},
    {"rows_and_columns", ASG_AlbumType::rows_and_columns},
    {"fixed_layout", ASG_AlbumType::fixed_layout},
};

// Unknown words are left out.
template <class T, size_t count>
std::vector<T> Meanings(const std::vector<ici::Value>& words, const RuleWord<T> (&known)[count]) {
    std::vector<T> meanings;
    for (const ici::Value& word : words) {
        for (const RuleWord<T>& entry : known) {
            if (word.is(ici::Kind::String) && word.text() == entry.word)
                meanings.push_back(entry.meaning);
        }
    }
    return meanings;
}

std::pair<int, int> LogicalPaperKey(const ASG_Size& sheet) {
    const auto tenths = [](double length) {
        return static_cast<int>(std::clamp(length * 10 + 0.5, 0.0, double{INT16_MAX}));
    };
    return {tenths(sheet.height), tenths(sheet.width)};
}

std::map<std::pair<int, int>, UT_Rect> ReadLogicalPapers(const ici::Value& array) {
    std::map<std::pair<int, int>, UT_Rect> papers;
    for (const ASG_Record paper : ASG_Elements(array)) {
        const std::optional<ASG_Size> sheet = paper.Size("paper_length", "paper_width");
        const std::optional<UT_Point> low = paper.Point("xmin", "ymin");
        const std::optional<UT_Point> high = paper.Point("xmax", "ymax");
        if (sheet && low && high)
            papers[LogicalPaperKey(*sheet)] = UT_Rect::Around(*low, *high);
    }
    return papers;
}

std::vector<ASG_LayoutGroup> ReadLayoutGroups(const ici::Value& array) {
    std::vector<ASG_LayoutGroup> groups;
    for (const ASG_Record group : ASG_Elements(array)) {
        const std::optional<std::string> name = group.LocalisedText("name");
        if (!name)
            continue;
        if (std::optional<ASG_FixedLayouts> layouts = ASG_ReadFixedLayouts(group["layouts"])) {
            groups.push_back({*name, std::move(*layouts),
                              group.LocalisedText("description").value_or(""),
                              group.LocalisedText("user_message").value_or("")});
        }
    }
    return groups;
}

ASG_BindingOptions ReadBindingOptions(const ASG_Record& entry) {
    ASG_BindingOptions options;
    for (ASG_AlbumType type : Meanings({entry["albtype_name"]}, bound_type_words))
        options.type = type;

    const ASG_Record option = entry.Record("option");
    options.bindings = Meanings(option.Elements("binding"), binding_option_words);
    if (!option["binding"].is(ici::Kind::Array))
        options.bindings = {ASG_Binding::none};

    for (const ici::Value& pages : option.Elements("pages_per_side")) {
        if (pages.is(ici::Kind::Int))
            options.pages_per_side.push_back(pages.integer() == 2 ? 2 : 1);
    }
    if (options.pages_per_side.empty())
        options.pages_per_side = {1};
    return options;
}

RC_Ptr<const AB_SpecialPrinterInfo> ReadPrinterInfo(const ici::Value& structure) {
    const RC_Ptr<AB_SpecialPrinterInfo> info = RC_Make<AB_SpecialPrinterInfo>();
    try {
        return info->Read(structure) ? info : nullptr;
    } catch (const AB_Exception&) {
        return nullptr;
    }
}

} // namespace

bool AB_SpecialPrinterInfo::Read(const ici::Value& structure) {
    const ASG_Record record = structure;
    std::optional<PP_PaperList> paper_info = PP_ReadPaperList(record["paper_info"]);
    if (!record["logical_paper"].is(ici::Kind::Array) || !paper_info)
        return false;
    logical_papers = ReadLogicalPapers(record["logical_paper"]);
    papers = std::move(*paper_info);
    layout_groups = ReadLayoutGroups(record["layout_groups"]);
    qualities = Meanings(record.Elements("print_qualities"), quality_words);
    ignored_album_types = Meanings(record.Elements("ignored_albtypes"), listed_type_words);
    album_type_order = Meanings(record.Elements("albtype_order"), listed_type_words);
    for (const ASG_Record entry : record.Elements("albtype_user_binding_options")) {
        if (entry)
            binding_options.push_back(ReadBindingOptions(entry));
    }

    if (record.Text("orientation") == "portrait")
        orientation = PP_Orientation::portrait;
    else if (record.Text("orientation") == "landscape")
        orientation = PP_Orientation::landscape;

    const ASG_Record messages = record.Localised("force_borderless");
    const std::optional<std::string> on_set = messages.Text("msg_on_set_printer");
    const std::optional<std::string> on_change = messages.Text("msg_on_change_properties");
    if (on_set && on_change)
        force_borderless = {*on_set, *on_change};
    user_message = record.LocalisedText("user_message").value_or("");
    return true;
}

const UT_Rect* AB_SpecialPrinterInfo::FindLogicalPaper(const ASG_Size& sheet) const {
    const auto found = logical_papers.find(LogicalPaperKey(sheet));
    return found == logical_papers.end() ? nullptr : &found->second;
}

AB_PrinterRules AB_ReadPrinterRules(const ici::Value& special_printers) {
    AB_PrinterRules rules;
    for (const ASG_Record entry : ASG_Elements(special_printers)) {
        if (entry["driver_names"].is_null() || entry["info_struct"].is_null())
            ThrowScriptError(ici::Error("a special printer needs driver_names and info_struct"));
        const RC_Ptr<const AB_SpecialPrinterInfo> info = ReadPrinterInfo(entry["info_struct"]);
        for (const ici::Value& driver : entry.Elements("driver_names")) {
            if (info && driver.is(ici::Kind::String))
                rules[std::string(driver.text())] = info;
        }
    }
    return rules;
}
