// A text as it was set, in the measures of artwork: millimetres, with the top of the text's box at
// y = 0 and the lines going down from there. It never changes, so copies of a text gob share it.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "albumist/gob/shape_gob.h"
#include "albumist/gob/typeset/typeset.h"

struct O_TextRun {
    std::string face_in_use;
    std::string requested_face;
    bool bold;
    bool italic;
    bool is_installed;
    double size;     // Of an em.
    double baseline; // Downwards from the top.
    double ascent;
    double descent;
    double x_start;
    double x_end;
    std::u32string codes;
    std::vector<double> advances; // One for each code.
};

// A line under or through a run.
struct O_TextRule {
    std::array<UT_Point, 4> GetQuad() const;

    double x0;
    double x1;
    double y;
    double thickness;
};

class O_TypesetResults : public RC_Base {
public:
    static RC_Ptr<O_TypesetResults> FromEngineLists(typeset::Setting setting);

    const std::vector<O_TextRun>& runs() const { return runs_; }
    const std::vector<O_TextRule>& rules() const { return rules_; }
    // Of the runs, with some room above them for accents.
    const UT_Rect& GetExtents() const { return extents_; }
    double GetWidestWord() const { return widest_word_; }
    // The outlines of all letters and rules, filled with black.
    RC_Ptr<O_ShapeGob> MakeOutlineShape() const;

private:
    std::vector<O_TextRun> runs_;
    std::vector<O_TextRule> rules_;
    UT_Rect extents_;
    double widest_word_ = 0;
};
