#include "albumist/settings/printer/fixed_layout.h"

#include <algorithm>

#include "albumist/settings/printer/record.h"

bool ASG_FixedLayout::Read(const ici::Value& structure) {
    const ASG_Record record = structure;
    if (!record)
        return false;
    identifier = ICI_2int(record["identifier"]);
    reference_id = record.Int("reference_id");
    const std::optional<std::string> given_name = record.LocalisedText("name");
    if (!given_name)
        return false;
    name = *given_name;

    media = record.Int("media_const").value_or(PP_no_media);
    paper_code = record.Int("paper_size_const").value_or(PP_custom_paper);
    paper = PP_ReadPaperSize(structure);
    if (paper_code == PP_custom_paper && !paper.IsSized())
        return false;
    const bool lies = record.Text("orientation") == "landscape";
    orientation = lies ? PP_Orientation::landscape : PP_Orientation::portrait;

    photo_size.width = ICI_2float(record["photo_width"]);
    photo_size.height = ICI_2float(record["photo_height"]);
    overprint = record.Float("overprint").value_or(0);
    overprint_adjustable = record.IsSet("overprint_adjustable");
    autoclip = record.Text("type") == "perforated_paper" || record.IsSet("autoclip");
    force_borderless = record.Int("force_borderless").value_or(0) != 0;
    photo_centres = ReadPointList(record["photo_centres"]);
    perforations = ReadPointPairList(record["perforations"]);
    description = ICI_Hold(structure);
    return !photo_centres.empty();
}

std::optional<int> ASG_LayoutGroup::FindLayout(int id) const {
    for (int i = 0; i < std::ssize(layouts); i++) {
        if (layouts[i]->IsKnownAs(id))
            return i;
    }
    return std::nullopt;
}

bool ASG_LayoutGroup::operator==(const ASG_LayoutGroup& other) const {
    const auto same_layout = [](const auto& a, const auto& b) {
        return ici::same(a->description, b->description) && a->paper == b->paper;
    };
    return name == other.name && description == other.description &&
           std::ranges::equal(layouts, other.layouts, same_layout);
}

std::optional<ASG_FixedLayouts> ASG_ReadFixedLayouts(const ici::Value& array) {
    if (!array.is(ici::Kind::Array))
        return std::nullopt;
    ASG_FixedLayouts layouts;
    for (const ici::Value& element : ASG_Elements(array)) {
        const RC_Ptr<ASG_FixedLayout> layout = RC_Make<ASG_FixedLayout>();
        if (layout->Read(element))
            layouts.push_back(layout);
    }
    return layouts;
}

ASG_LayoutClass ASG_FixedLayoutClass(int identifier) {
    constexpr int with_border[] = {0, 124, 125, 126};
    constexpr int borderless[] = {121, 122, 123};
    if (std::ranges::count(with_border, identifier) > 0)
        return ASG_LayoutClass::with_border;
    if (std::ranges::count(borderless, identifier) > 0)
        return ASG_LayoutClass::borderless;
    return ASG_LayoutClass::ordinary;
}
