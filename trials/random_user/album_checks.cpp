#include "trials/random_user/album_checks.h"

#include <charconv>
#include <cmath>
#include <fstream>
#include <gtest/gtest.h>

#include "albumist/document/album_doc.h"
#include "albumist/document/album_items.h"
#include "albumist/document/album_photos.h"
#include "albumist/foundation/script_call.h"
#include "albumist/screen/bridge/matrices.h"
#include "albumist/shell/application/driven_app.h"
#include "albumist/shell/frame/main_frame.h"
#include "albumist/views/album_view.h"
#include "albumist/views/animation_manager.h"
#include "albumist/views/nodes.h"
#include "albumist/views/page_manager.h"
#include "platform/base/path.h"
#include "platform/testing/private_display.h"

namespace {

// Not as the program saves: when that takes long, it shows a dialog, whose "Cancel" is clicked too,
// and then asks the disk for nothing while an answer is owed.
void Write(const std::string& path, std::string_view text) {
    std::ofstream file(platform::DisplayPath(path), std::ios::binary);
    EXPECT_TRUE(file << text << std::flush) << path;
}

std::string Written(const ici::Value& album, const std::string& path) {
    Write(path, script::call<std::string>("SAVE_object_as_declaration", "album", album));
    return path;
}

std::vector<std::string> LinesThatCount(const std::string& path) {
    constexpr std::string_view no_part_of_the_album[] = {
        "fname=", "earlier_fnames=", "application_version=", // Where and by whom it was saved.
        "is_selected=", "use_assisted="};                    // How the person works on it.
    std::ifstream file(platform::DisplayPath(path));
    std::vector<std::string> lines;
    for (std::string line; std::getline(file >> std::ws, line);)
        if (std::ranges::none_of(no_part_of_the_album,
                                 [&](auto key) { return line.starts_with(key); }))
            lines.push_back(line);
    return lines;
}

// A file has six decimals, so what is worked out from it anew differs in the last few.
bool IsClose(double one, double other) {
    constexpr double tolerance = 0.002;          // Millimetres, mostly.
    return !(std::abs(one - other) > tolerance); // Words such as "nan" count as numbers, too.
}

bool AreAlike(std::string_view one, std::string_view other) {
    while (!one.empty() && !other.empty()) {
        double first = 0, second = 0;
        const auto one_end =
            std::from_chars(one.begin(), one.end(), first, std::chars_format::fixed);
        const auto other_end =
            std::from_chars(other.begin(), other.end(), second, std::chars_format::fixed);
        const bool are_numbers = one_end.ec == std::errc() && other_end.ec == std::errc();
        if (are_numbers ? !IsClose(first, second) : one.front() != other.front())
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

// The group that holds an item's picture is the only one with both transforms. What is attached to
// a photo are items of their own.
void CheckNodes(const AV_SelectableItem& item, vwd_context* context, vwd_node* node) {
    const int slots = vwd_get_slot_count(context, node);
    if (slots > 0 && vwd_get_transform_levels(context, node) == AV_level_count) {
        const auto is = [&](int level, const UT_Matrix& matrix) {
            return VWDX_MatricesEqual(vwd_get_transform(context, node, level),
                                      AV_ToRenderer(matrix));
        };
        EXPECT_TRUE(is(AV_drag_level, {})) << "shifted";
        EXPECT_TRUE(is(AV_view_level, item.view_matrix())) << "elsewhere in the window";
    }
    for (int slot = 0; slot < slots; ++slot)
        if (vwd_node* child = vwd_get_child(context, node, slot);
            child && !vwd_get_user_data(context, child))
            CheckNodes(item, context, child);
}

UT_Matrix PlaceInAlbum(AB_AlbumDoc& document, const AV_SelectableItem& item) {
    const ici::Value& object = item.GetScriptObject();
    if (dynamic_cast<const AV_TextArt*>(&item))
        return UT_Matrix::FromScript(document.items().TextArtGetUnitSquareMatrix(object));
    if (dynamic_cast<const AV_Photo*>(&item)) {
        const ici::Root info = document.photos().PhotoGetInfo(object);
        return UT_Matrix::FromScript(ICI_Fetch(info, "frame_usqmx"_key));
    }
    return item.own_unit_square();
}

void CheckPlace(AB_AlbumView& view, const AV_Page& page, AV_SelectableItem& item) {
    if (view.animations().IsAnimating(item)) // It waits for its picture.
        return;
    SCOPED_TRACE("page " + std::to_string(view.page_manager()->GetPageNumber(&page)) + " in " +
                 std::string(view.GetRuntimeClass().name) + ", " +
                 item.GetToolTipText().value_or("no photo"));
    EXPECT_EQ(item.GetPage(), &page);
    EXPECT_FALSE(item.IsRaised());
    EXPECT_EQ(item.opacity(), 255);
    EXPECT_TRUE(std::ranges::equal(item.own_unit_square().GetElements(),
                                   PlaceInAlbum(view.document(), item).GetElements(), IsClose));
    EXPECT_TRUE(AV_SameMatrix(item.view_matrix(), page.view_matrix()));
    EXPECT_TRUE(AV_SameMatrix(item.GetShownTransform(), {}));
    if (&item != &page) // Whose frame has places of its own.
        CheckNodes(item, view.GetDisplay(), item.top_node());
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
    // Before photos and details that were on their way then arrive anew.
    EXPECT_TRUE(AreTheSame(then, Written(document.album(), folder + "found")))
        << "undoing " << steps;
    program.Settle();
    for (int step = 0; step < steps; step++)
        document.Redo();
    program.Settle();
    ASSERT_EQ(PlaceInHistory(document), index) << "redoing " << steps;
    EXPECT_TRUE(AreTheSame(now, Written(document.album(), folder + "found")))
        << "redoing " << steps;
}

void CheckPlaces(DrivenApp& program, const std::function<void()>& look_on) {
    const AB_AlbumDoc& document = DocumentAtRest(program);
    look_on();
    for (platform::CView* each : document.views()) {
        auto* view = dynamic_cast<AB_AlbumView*>(each);
        if (!view || !view->page_manager() || view->IsDragging() ||
            platform::GetClientRect(*view).empty())
            continue;
        const ANIM_Lock lock(*view);
        view->animations().StepAll();
        for (const RC_Ptr<AV_Page>& page : view->page_manager()->pages())
            if (!page->IsOutdated())
                page->ForEachItem([&](AV_SelectableItem& item) { CheckPlace(*view, *page, item); });
    }
}

void CheckSaveAndOpen(DrivenApp& program, const std::string& folder) {
    const auto save = [&](const std::string& path) {
        const ici::Root album = ICI_Hold(DocumentAtRest(program).album());
        Write(path, script::call<std::string>("ALB_get_file_text", album, path));
    };
    const std::string first = folder + "first.album", second = folder + "second.album";
    save(first);
    // Opening may be cancelled as well. When it fails otherwise, the program says so.
    ASSERT_TRUE(program.Open(first) || program.Open(first));
    save(second);
    EXPECT_TRUE(AreTheSame(first, second)) << "opening";
}
