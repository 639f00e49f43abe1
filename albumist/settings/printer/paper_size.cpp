#include "albumist/settings/printer/paper_size.h"

#include <cmath>

#include "albumist/settings/printer/record.h"
#include "platform/base/text.h"

namespace {

constexpr size_t longest_paper_name = 63;

// Drivers round the sizes of inch papers differently.
bool IsRoughlyEqual(const ASG_Size& a, const ASG_Size& b) {
    constexpr double tolerance = 0.20001;
    return std::fabs(a.height - b.height) < tolerance && std::fabs(a.width - b.width) < tolerance;
}

enum class Likeness { none, roughly_turned, roughly, roughly_with_code, turned, size, same };

Likeness Compare(const PP_PhysPaperSize& entry, const PP_PhysPaperSize& paper) {
    const bool same_code = entry.code == paper.code;
    if (IsNearlyEqual(entry.Size(), paper.Size()))
        return same_code ? Likeness::same : Likeness::size;
    if (IsNearlyEqual(entry.Size().Turned(), paper.Size()))
        return Likeness::turned;
    if (IsRoughlyEqual(entry.Size(), paper.Size()))
        return same_code ? Likeness::roughly_with_code : Likeness::roughly;
    if (IsRoughlyEqual(entry.Size().Turned(), paper.Size()))
        return Likeness::roughly_turned;
    return Likeness::none;
}

double FloatOrZero(const ici::Value& value) {
    return value.is_null() ? 0 : ICI_2float(value);
}

int IntOrZero(const ici::Value& value) {
    return value.is_null() ? 0 : ICI_2int(value);
}

} // namespace

bool PP_PhysPaperSize::operator==(const PP_PhysPaperSize& other) const {
    return code == other.code && Size() == other.Size() && dimension_type == other.dimension_type &&
           breakoffs == other.breakoffs && reference_id == other.reference_id;
}

std::optional<int> PP_FindBestMatch(const PP_PaperList& papers, const PP_PhysPaperSize& paper) {
    std::optional<int> best;
    Likeness best_likeness = Likeness::none;
    for (int i = 0; i < std::ssize(papers); i++) {
        const Likeness likeness = Compare(papers[i], paper);
        const bool later_wins = likeness == Likeness::size || likeness == Likeness::roughly;
        if (likeness > best_likeness || (likeness == best_likeness && later_wins)) {
            best = i;
            best_likeness = likeness;
        }
    }
    return best;
}

bool PP_DifferInSize(const PP_PhysPaperSize& a, const PP_PhysPaperSize& b) {
    return a.IsSized() && b.IsSized() && Compare(a, b) == Likeness::none;
}

PP_PhysPaperSize PP_ReadPaperSize(const ici::Value& structure) {
    const ASG_Record record = structure;
    PP_PhysPaperSize paper{.code = PP_custom_paper};
    paper.width = FloatOrZero(record["paper_width"]);
    paper.length = FloatOrZero(record["paper_length"]);
    paper.edge.scale = record.Record("e2e_print_scale").Point("s_x", "s_y");
    paper.edge.translation = record.Record("e2e_print_scale").Point("t_x", "t_y");
    paper.edge.compensation = record.Record("e2e_print_compensate_translate").Point("t_x", "t_y");
    return paper;
}

std::optional<PP_PaperList> PP_ReadPaperList(const ici::Value& array) {
    if (!array.is(ici::Kind::Array))
        return std::nullopt;
    PP_PaperList papers;
    for (const ASG_Record record : ASG_Elements(array)) {
        PP_PhysPaperSize paper = PP_ReadPaperSize(record.ToScript());
        const std::string name = record.LocalisedText("name").value_or("");
        paper.name = platform::CutText(name, longest_paper_name);
        paper.dimension_type = IntOrZero(record["paper_dimension_type"]);
        paper.breakoffs = ReadFourSides(record["perforation_breakoffs"]).value_or(PP_Breakoffs());
        paper.reference_id = static_cast<uint16_t>(IntOrZero(record["reference_id"]));
        papers.push_back(std::move(paper));
    }
    return papers;
}
