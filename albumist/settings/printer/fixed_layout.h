// A page whose places for photos are given: by the perforations of a paper, or by a special
// printer. Layouts come in groups, and each group is offered as an album type of its own.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "albumist/foundation/reference.h"
#include "albumist/settings/printer/paper_size.h"

constexpr int PP_no_cartridge = 10;
constexpr int PP_no_media = 30;
constexpr int PP_any_media = -1; // Of a layout: the person's choice holds.

struct ASG_FixedLayout : RC_Base {
    // False for a description that is of no use. Values of the wrong kind throw.
    bool Read(const ici::Value& structure);
    bool IsKnownAs(int id) const { return id == identifier || id == reference_id; }

    int identifier = 0;
    std::optional<int> reference_id;
    std::string name;
    int media = PP_no_media;
    int paper_code = PP_custom_paper; // As described; `paper` has the printer's code.
    PP_PhysPaperSize paper;
    PP_Orientation orientation = PP_Orientation::portrait;
    ASG_Size photo_size;
    double overprint = 0; // How far a photo reaches over its perforation.
    bool overprint_adjustable = false;
    bool autoclip = false;
    bool force_borderless = false;
    std::vector<UT_Point> photo_centres;
    std::vector<UT_Line> perforations;
    ici::Root description; // What it was read from; albums keep it.
};

using ASG_FixedLayouts = std::vector<RC_Ptr<const ASG_FixedLayout>>;

struct ASG_LayoutGroup {
    std::string name;
    ASG_FixedLayouts layouts;
    std::string description;
    std::string user_message;
    bool is_perforated_paper = false;

    std::optional<int> FindLayout(int id) const;
    // The same texts, and the same layouts on the same papers.
    bool operator==(const ASG_LayoutGroup& other) const;
};

// An entry of the list of album types. Only fixed layouts have a group.
struct ASG_AlbumMode {
    ASG_AlbumType type = ASG_AlbumType::free_layout;
    ASG_LayoutGroup group = {};

    bool operator==(const ASG_AlbumMode&) const = default;
};

// Nothing when the value is no array. Layouts that are of no use are left out.
std::optional<ASG_FixedLayouts> ASG_ReadFixedLayouts(const ici::Value& array);

// Older albums say through their layout's identifier whether they print to the edge.
enum class ASG_LayoutClass { ordinary, with_border, borderless };
ASG_LayoutClass ASG_FixedLayoutClass(int identifier);
