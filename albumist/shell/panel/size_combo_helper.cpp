#include "albumist/shell/panel/size_combo_helper.h"

#include <algorithm>

#include "albumist/toolkit/controls/combo_box.h"
#include "platform/base/number.h"

namespace {

constexpr int listed_points[] = {8, 9, 10, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 36, 48, 72};
constexpr int most_points = 1638;

int HalfPointsOf(int twips) {
    return (twips + 5) / 10;
}

} // namespace

int AB_SizeComboHelper::ParseTwips(std::string_view text) {
    constexpr std::string_view blanks = " \t";
    constexpr double beyond_all_sizes = 1e6;
    if (text.find_first_not_of(blanks) == text.npos)
        return no_size;
    size_t used = 0;
    const std::optional<double> points = platform::ReadNumber(text, &used);
    if (!points || text.find_first_not_of(blanks, used) != text.npos)
        return no_number;
    return *points > 0 ? static_cast<int>(std::min(*points, beyond_all_sizes) * twips_per_point)
                       : 0;
}

std::string AB_SizeComboHelper::FormatTwips(int twips) {
    if (twips < 0)
        return {};
    const int half_points = HalfPointsOf(twips);
    return platform::NumberF(half_points / 2.0, half_points % 2);
}

bool AB_SizeComboHelper::IsUsable(int twips) {
    return twips >= twips_per_point && twips <= most_points * twips_per_point;
}

void AB_SizeComboHelper::FillSizes() {
    combo().ResetContent();
    for (int points : listed_points)
        combo().AddString(std::to_string(points));
}

double AB_SizeComboHelper::GetPoints() const {
    const int twips = GetTwips();
    return twips < 0 ? twips : HalfPointsOf(twips) / 2.0;
}

void AB_SizeComboHelper::SetTwips(int twips) {
    if (twips != GetTwips())
        SelectText(FormatTwips(twips), true);
}
