// The list of the sizes of letters. It shows points, and speaks in twips, twentieths of a point. A
// size that is not in the list can still be shown.
#pragma once

#include "albumist/toolkit/controls/combo_helper.h"

class AB_SizeComboHelper : public AB_ComboHelper {
public:
    static constexpr int twips_per_point = 20;
    static constexpr int no_size = -1;
    static constexpr int no_number = -2;

    static int ParseTwips(std::string_view text);
    static std::string FormatTwips(int twips); // To the nearest half point; empty for no size.
    static bool IsUsable(int twips);

    void FillSizes();
    int GetTwips() const { return ParseTwips(GetText()); }
    double GetPoints() const; // To the nearest half point; negative for no size or no number.
    void SetTwips(int twips);
};
