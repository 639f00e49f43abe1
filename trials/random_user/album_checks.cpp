#include "trials/random_user/album_checks.h"

#include <charconv>
#include <cmath>
#include <fstream>
#include <gtest/gtest.h>

#include "albumist/document/album_doc.h"
#include "albumist/foundation/script_call.h"
#include "albumist/shell/application/driven_app.h"
#include "albumist/shell/frame/main_frame.h"
#include "platform/base/path.h"
#include "platform/testing/private_display.h"

namespace {

std::string Written(const ici::Value& album, const std::string& path) {
    script::call("SAVE_object_to_file", path, "album", album);
    return path;
}

std::vector<std::string> LinesThatCount(const std::string& path) {
    constexpr std::string_view no_part_of_the_album[] = {
        "fname=", "application_version=", // Where and by whom it was saved.
        "is_selected=", "use_assisted="}; // How the person works on it.
    std::ifstream file(platform::SystemPath(path));
    std::vector<std::string> lines;
    for (std::string line; std::getline(file >> std::ws, line);)
        if (std::ranges::none_of(no_part_of_the_album,
                                 [&](auto key) { return line.starts_with(key); }))
            lines.push_back(line);
    return lines;
}

// A file has six decimals, so what is worked out from it anew differs in the last few.
bool AreAlike(std::string_view one, std::string_view other) {
    constexpr double tolerance = 0.002; // Millimetres, mostly.
    while (!one.empty() && !other.empty()) {
        double first = 0, second = 0;
        const auto one_end =
            std::from_chars(one.begin(), one.end(), first, std::chars_format::fixed);
        const auto other_end =
            std::from_chars(other.begin(), other.end(), second, std::chars_format::fixed);
        const bool are_numbers = one_end.ec == std::errc() && other_end.ec == std::errc();
        if (are_numbers ? std::abs(first - second) > tolerance : one.front() != other.front())
            return false;
        one = {are_numbers ? one_end.ptr : one.begin() + 1, one.end()};
        other = {are_numbers ? other_end.ptr : other.begin() + 1, other.end()};
    }
    return one.empty() && other.empty();
}

testing::AssertionResult AreTheSame(const std::string& expected, const std::string& found) {
    if (std::ranges::equal(LinesThatCount(expected), LinesThatCount(found), AreAlike))
        return testing::AssertionSuccess();
    return testing::AssertionFailure()
           << platform::OutputOf("diff -U2 " + platform::SystemPath(expected) + " " +
                                 platform::SystemPath(found) + " 2>&1");
}

int PlaceInHistory(AB_AlbumDoc& document) {
    return ICI_Fetch(document.album(), "_undo_index"_key).integer();
}

AB_AlbumDoc& DocumentAtRest(DrivenApp& program) {
    GetMainFrame()->CommitPendingText();
    program.Settle();
    return *program.GetAlbumDoc();
}

} // namespace

void CheckUndo(DrivenApp& program, int steps, const std::string& folder) {
    AB_AlbumDoc& document = DocumentAtRest(program);
    const int index = PlaceInHistory(document);
    steps = std::min(steps, index);
    const std::string now = Written(document.album(), folder + "now");
    const ici::Root snapshot =
        ICI_Hold(ICI_Fetch(ICI_Fetch(document.album(), "_undos"_key), index - steps));
    const std::string then = Written(snapshot, folder + "then");

    for (int step = 0; step < steps; step++)
        document.Undo();
    program.Settle();
    // Photos that were on their way then have arrived by now.
    if (script::call<int>("ALB_get_num_importing_photos", snapshot) == 0) {
        EXPECT_TRUE(AreTheSame(then, Written(document.album(), folder + "found")))
            << "undoing " << steps;
    }
    for (int step = 0; step < steps; step++)
        document.Redo();
    program.Settle();
    ASSERT_EQ(PlaceInHistory(document), index) << "redoing " << steps;
    EXPECT_TRUE(AreTheSame(now, Written(document.album(), folder + "found")))
        << "redoing " << steps;
}

void CheckSaveAndOpen(DrivenApp& program, const std::string& folder) {
    const std::string first = folder + "first.album", second = folder + "second.album";
    ASSERT_TRUE(DocumentAtRest(program).DoSave(first));
    ASSERT_TRUE(program.Open(first));
    ASSERT_TRUE(DocumentAtRest(program).DoSave(second));
    EXPECT_TRUE(AreTheSame(first, second)) << "opening";
}
