// The page "Art", with the small art folder of the scripts' tests.
#include <filesystem>

#include "albumist/artwork/orchestrator/art_orchestrator.h"
#include "albumist/document/album_items.h"
#include "albumist/foundation/preferences.h"
#include "albumist/foundation/script_call.h"
#include "albumist/shell/panel/panel_test.h"
#include "albumist/toolkit/lists/image_category_list.h"
#include "platform/base/path.h"
#include "platform/testing/source_path.h"

using namespace platform;
using namespace testing;

namespace {

class ArtPage : public PanelTest {
protected:
    void SetUp() override {
        Start();
        UseTestArt();
        document().SetModifiedFlag(false);
        Command(ID_FILE_NEW); // With a theme that is there.
        AddPhotos(8);
        Click(IDC_ART_TAB);
    }

    void UseTestArt() {
        for (const char* folder : {"borders", "frames", "textframes/float", "clipart", "themes"})
            std::filesystem::create_directories(folders.system_home() + "/art/" + folder);
        Scripting().define(Scripting().globals(), "home", Scripting().make_string(folders.home()));
        std::error_code error;
        Scripting().run_text(
            "static here(name) { return home + name; }"
            "static make_folder(path) {}"
            "static check(done, what) { if (!done) fail(what); }" +
            ReadFile(ProgramPath(SourcePath("albumist/ici/tests/kits.ici")), error).value() +
            "use_test_art();");
        Command(ID_RELOAD_ARTWORK);
    }

    static VQK_ImageCategoryList& List(unsigned id) {
        return dynamic_cast<VQK_ImageCategoryList&>(*CWnd::FromHandle(Control(id)));
    }
    static std::string WornBy(const ici::Value& item) {
        return AO_ArtOrchestrator::Current()->MakeArtwork(item)->kit_path;
    }

    // The first item of the last group, which is opened and brought into sight.
    VQK_CategoryEntry ClickArtwork(unsigned id,
                                   host_event::Button button = host_event::Button::left) {
        VQK_ImageCategoryList& list = List(id);
        VQK_ImageCategory* group = list.GetCategories().categories().back().get();
        const VQK_CategoryEntry entry = {group, group->items.front().get()};
        list.SelectItem(entry);
        list.SelectItem({});
        const Point corner = list.GetCategories().RectOf(entry).corner();
        host.Click(ClientToScreen(list, corner + Point{20, 20 - list.GetScrollOffset()}), button);
        Settle();
        return entry;
    }

    void ClickTheme(int row) {
        host.AdvanceClock(1000); // Or it were a double click.
        host.Click(CornerOfRow(Control(IDC_THEMES), row) + Point{30, 30});
        Settle();
    }
};

TEST_F(ArtPage, AThemeIsOneStepAndTheListFollowsUndo) {
    const std::vector<std::string>& names = AO_ArtOrchestrator::Current()->GetThemeNames();
    const auto marked = [] { return GetListChoice(Control(IDC_THEMES)); };
    const LResult first = marked();
    ASSERT_EQ(names.at(first), document().GetCurrentThemeName());
    const std::string bytes = SavedBytes();
    const int steps = document().GetUndoIndex();

    const int other = static_cast<int>((first + 1) % names.size());
    ClickTheme(other);
    ClickTheme(other);
    EXPECT_EQ(document().GetCurrentThemeName(), names[other]);
    EXPECT_EQ(document().GetUndoIndex(), steps + 1);
    Command(ID_EDIT_UNDO);
    EXPECT_EQ(marked(), first);
    EXPECT_EQ(SavedBytes(), bytes);

    // With another box the same theme counts again.
    EXPECT_TRUE(IsChecked(Control(IDC_AFFECT_LAYOUT)));
    EXPECT_TRUE(IsChecked(Control(IDC_KEEP_MANUAL_CHANGES)));
    Click(IDC_AFFECT_LAYOUT);
    ClickTheme(static_cast<int>(first));
    End();
    Start();
    EXPECT_FALSE(app().GetPreferences().GetAffectPhotoLayout());
}

TEST_F(ArtPage, AClickDressesTheSelectionInOneStep) {
    const ici::Root text = document().items().CreateTextObject(Page(1));
    script::method(text, "TX_set_txt_only", "Hello", 100.0, 24);
    document().Checkpoint();
    struct Case {
        unsigned tab, list, hint;
        ici::Root item;
    };
    const Case cases[] = {
        {IDC_PAGE_BORDERS_TAB, IDC_PAGE_BORDERS, IDC_PAGE_FIRST, Page(1)},
        {IDC_PHOTO_FRAMES_TAB, IDC_PHOTO_FRAMES, IDC_PHOTO_FIRST, Photos().back()},
        {IDC_TEXT_FRAMES_TAB, IDC_TEXT_FRAMES, IDC_TEXT_FIRST, text},
    };
    for (const auto& [tab, list, hint, item] : cases) {
        SCOPED_TRACE(tab);
        view().ClearSelection(true);
        Click(tab);
        EXPECT_FALSE(CanUse(list));
        EXPECT_TRUE(Control(hint));

        Select({item});
        EXPECT_FALSE(Control(hint));
        const std::string bytes = SavedBytes();
        const std::string before = WornBy(item);
        const VQK_CategoryEntry clicked = ClickArtwork(list);
        EXPECT_EQ(WornBy(item), clicked.item->data);
        EXPECT_TRUE(clicked.item->thumbnail);
        Command(ID_EDIT_UNDO);
        EXPECT_EQ(SavedBytes(), bytes);
        ASSERT_TRUE(List(list).GetSelectedItem());
        EXPECT_THAT(List(list).GetSelectedItem().item->data, StrCaseEq(before));
    }
}

TEST_F(ArtPage, ATextFrameReachesTheTextsOnPhotosAsTheOtherLooksDo) {
    const ici::Root photo = Photos().front();
    const ici::Root texts[] = {document().items().CreateTextObject(Page(1)),
                               document().items().CreateTextObject(photo)};
    for (const ici::Root& text : texts)
        script::method(text, "TX_set_txt_only", "Hello", 100.0, 24);
    document().Checkpoint();
    Click(IDC_TEXT_FRAMES_TAB);
    Command(ID_SELECT_ALL);
    const int steps = document().GetUndoIndex();
    const VQK_CategoryEntry clicked = ClickArtwork(IDC_TEXT_FRAMES);
    EXPECT_EQ(document().GetUndoIndex(), steps + 1);
    for (const ici::Root& text : texts)
        EXPECT_EQ(WornBy(text), clicked.item->data);
    Select({photo});
    EXPECT_FALSE(CanUse(IDC_TEXT_FRAMES));
}

TEST_F(ArtPage, TheFrameThatIsChosenKeepsItsOwnColour) {
    const ScriptObjects photos = {Photos().front()};
    Select(photos);
    Click(IDC_PHOTO_FRAMES_TAB);
    ClickArtwork(IDC_PHOTO_FRAMES);
    AO_ArtOrchestrator& art = *AO_ArtOrchestrator::Current();
    const RC_Ptr<AO_Artwork> frame = art.MakeArtwork(photos[0]);
    frame->colour = 0x4080c0;
    art.ApplyArtwork(*frame, photos);
    const std::string bytes = SavedBytes();
    ClickArtwork(IDC_PHOTO_FRAMES);
    EXPECT_EQ(SavedBytes(), bytes);
}

TEST_F(ArtPage, OneClickTakesAFrameOff) {
    const ScriptObjects photos = {Photos().front(), Photos().back()};
    Select(photos);
    Click(IDC_PHOTO_FRAMES_TAB);
    for (int i = 0; i < 2; i++) { // At first the group is closed.
        const VQK_CategoryEntry frame = ClickArtwork(IDC_PHOTO_FRAMES);
        EXPECT_EQ(WornBy(photos[1]), frame.item->data);
        const VQK_ImageCategoryList& list = List(IDC_PHOTO_FRAMES);
        const Rect header =
            list.GetCategories().RectOf({list.GetCategories().categories().front().get()});
        host.Click(ClientToScreen(list, header.corner() + Point{20, 10 - list.GetScrollOffset()}));
        Settle();
        EXPECT_EQ(WornBy(photos[0]), "");
        EXPECT_EQ(WornBy(photos[1]), "");
    }
}

TEST_F(ArtPage, ClipArtGoesOntoEachSelectedPageAndBecomesTheSelection) {
    Select({Page(1), Page(2)});
    Command(ID_SHOW_CLIP_ART);
    const int steps = document().GetUndoIndex();
    const VQK_CategoryEntry clicked = ClickArtwork(IDC_CLIP_ART);
    EXPECT_EQ(document().GetUndoIndex(), steps + 1);
    const ScriptObjects added = GetSelectedObjects(view(), ArtKind::clipart);
    ASSERT_EQ(added.size(), 2u);
    EXPECT_EQ(view().GetSelectedItems().size(), 2u);
    EXPECT_EQ(WornBy(added[0]), clicked.item->data);

    // At a corner of the page it moves inside.
    const ici::Root item =
        document().items().CreateClipartObject(Page(1), 1, 1, {.path = clicked.item->data});
    const UT_Rect place = UT_Matrix::FromScript(document().items().TextArtGetUnitSquareMatrix(item))
                              .GetUnitSquareBounds();
    EXPECT_GE(std::min(place.xmin, place.ymin), -0.001);

    host.message_box_answers = {IDOK};
    ClickArtwork(IDC_CLIP_ART, host_event::Button::right);
    EXPECT_THAT(Messages(), ElementsAre(AllOf(StartsWith(clicked.item->name), HasSubstr(".kit"))));

    // It can be taken back at once, though the list has the focus.
    host.Key(VK_DELETE);
    Settle();
    EXPECT_TRUE(view().GetSelectedItems().empty());
}

} // namespace
