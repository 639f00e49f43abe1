// What some printers need and their drivers do not say: pages that are smaller than the sheet,
// layouts of their own, album types and qualities that they cannot print. `special_printers.ici`
// gives these rules by the names of drivers.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "albumist/settings/printer/fixed_layout.h"

struct ASG_BindingOptions {
    ASG_AlbumType type = ASG_AlbumType::free_layout;
    std::vector<ASG_Binding> bindings;
    std::vector<int> pages_per_side;
};

struct AB_SpecialPrinterInfo : RC_Base {
    // For a printer that has to be set to print to the edge by hand: what to tell who has not.
    struct ForceBorderless {
        std::string on_set_printer;
        std::string on_change_properties;
    };

    bool Read(const ici::Value& structure); // False when the rules are of no use.

    // The part of a sheet that is the page, from the sheet's lower left corner; null for all of it.
    const UT_Rect* FindLogicalPaper(const ASG_Size& sheet) const;

    std::map<std::pair<int, int>, UT_Rect> logical_papers; // By length and width in tenths.
    PP_PaperList papers;
    std::vector<ASG_LayoutGroup> layout_groups;
    std::vector<int> qualities;
    std::vector<ASG_AlbumType> ignored_album_types;
    std::vector<ASG_AlbumType> album_type_order;
    std::vector<ASG_BindingOptions> binding_options;
    std::optional<PP_Orientation> orientation; // In which the papers' break-offs are given.
    std::optional<ForceBorderless> force_borderless;
    std::string user_message;
};

using AB_PrinterRules = std::map<std::string, RC_Ptr<const AB_SpecialPrinterInfo>>;

// Rules that cannot be read are left out. An entry without drivers or rules throws.
AB_PrinterRules AB_ReadPrinterRules(const ici::Value& special_printers);
