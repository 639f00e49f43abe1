// The document with the real scripts, settings and workers. What only scripts do is tested by the
// scripts in albumist/ici/tests.
#include "albumist/document/album_doc.h"

#include <csignal>
#include <filesystem>
#include <fstream>
#include <numeric>
#include <set>
#include <unistd.h>

#include "albumist/document/album_items.h"
#include "albumist/document/album_pages.h"
#include "albumist/document/album_photos.h"
#include "albumist/document/album_printing.h"
#include "albumist/document/album_settings.h"
#include "albumist/document/plain_albums_test.h"
#include "albumist/foundation/files.h"
#include "albumist/foundation/script_call.h"
#include "albumist/gob/gob.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/shell/unattended_album.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/dialogs/message_box.h"
#include "platform/objects/object.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/every_moment.h"
#include "platform/testing/full_disk.h"
#include "platform/testing/silent_disk.h"
#include "platform/testing/source_path.h"
#include "platform/testing/window_test.h"

namespace {

namespace fs = std::filesystem;
using platform::IDCANCEL, platform::IDNO, platform::IDOK, platform::IDYES;
using testing::AllOf, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::Not;

// Answers the dialogs as a test has prepared.
class AnsweringAlbum : public UnattendedAlbum {
public:
    bool ChooseAlbumFile(std::string& path, bool, std::string_view) override {
        proposed = path;
        return Choose(path);
    }
    bool ChooseMissingPhoto(std::string& path) override { return Choose(path); }
    bool AskPhotosPerPage(int& count) override {
        count /= 2;
        return true;
    }
    bool RunImportProgress(std::string_view title, std::string_view text,
                           UT_ProgressClient& progress) override {
        return !cancels_progress && UnattendedAlbum::RunImportProgress(title, text, progress);
    }
    bool WaitFor(std::shared_future<void> work, const std::string& title,
                 const std::string& text) override {
        return !cancels_progress && UnattendedAlbum::WaitFor(std::move(work), title, text);
    }
    bool IsIndexPrintMode() const override { return index_mode; }
    void AlbumStatusChanged() override {
        UnattendedAlbum::AlbumStatusChanged();
        status_changed();
    }

    std::string choice; // Empty cancels.
    std::string proposed;
    std::function<void()> status_changed = [] {};
    bool cancels_progress = false;
    bool index_mode = false;

private:
    bool Choose(std::string& path) {
        path = choice;
        return !path.empty();
    }
};

class AlbumDocTest : public platform::WindowTest {
protected:
    std::string Path(const std::string& name) const { return folders.home() + name; }
    fs::path Real(const std::string& name) const { return platform::SystemPath(Path(name)); }
    std::string Bytes(const std::string& name) const {
        std::error_code error;
        return platform::ReadFile(Path(name), error).value();
    }

    void StartAdding(const std::vector<std::string>& names, const ici::Value& page = {}) {
        std::vector<AB_PhotoToAdd> photos;
        for (const std::string& name : names) {
            fs::create_directories(Real(name).parent_path());
            fs::copy_file(platform::SourcePath("data/samples/photos/alps.jpg"), Real(name),
                          fs::copy_options::skip_existing);
            photos.push_back({Path(name)});
        }
        doc.AddPhoto(photos, page);
    }
    void Add(const std::vector<std::string>& names, const ici::Value& page = {}) {
        StartAdding(names, page);
        program.Settle();
    }
    // Without a theme a page takes four photos.
    void DropTheme() {
        script::call("ART_themes_set_current_theme", doc.album(), " No theme", 1, 1, 1);
    }
    void AddMany(size_t count) { Add(std::vector<std::string>(count, "a.jpg")); }

    ici::Root Page(size_t index) { return ICI_Hold(doc.pages().GetPages()->at(index)); }
    ici::Root Photo(size_t index) { return ICI_Hold(doc.pages().PagePhotos(Page(0))->at(index)); }
    std::vector<size_t> PhotoCounts() {
        std::vector<size_t> counts;
        for (size_t i = 0; i < doc.pages().GetPages()->size(); i++)
            counts.push_back(doc.pages().PagePhotos(Page(i))->size());
        return counts;
    }
    std::string Drawing(size_t photo) {
        return script::call<std::string>(
            "og_GenerateScript", doc.photos().PhotoGetGob(Photo(photo))->GetScriptObject(), 1, 0);
    }

    // The message boxes that the work shows, which are answered in turn.
    std::vector<std::string> Told(std::deque<int> answers, const std::function<void()>& work) {
        host.message_boxes.clear();
        host.message_box_answers = std::move(answers);
        work();
        program.Settle();
        std::vector<std::string> texts;
        for (const auto& box : host.message_boxes)
            texts.push_back(box.text);
        return texts;
    }
    void Redefine(const std::string& function) { Scripting().run_text("extern " + function); }

    platform::TestPrinters printers;
    PlainAlbumsPreferred plain;
    AnsweringAlbum program;
    AB_AlbumDoc& doc = program.document();
};

// ---- Saving

TEST_F(AlbumDocTest, AnAlbumThatMayNotBeReadIsNotCalledDamaged) {
    if (geteuid() == 0)
        GTEST_SKIP() << "Root may read everything.";
    ASSERT_TRUE(doc.DoSave(Path("a.album")));
    fs::permissions(Real("a.album"), fs::perms::none);
    EXPECT_THAT(Told({IDOK}, [&] { EXPECT_FALSE(program.Open(Path("a.album"))); }),
                ElementsAre(HasSubstr("You have no right to read this file")));
}

TEST_F(AlbumDocTest, AFailedSaveLeavesTheOldFileAndNoOther) {
    fs::create_directory(Real("albums"));
    ASSERT_TRUE(doc.DoSave(Path("albums\\a.album")));
    const std::string old = Bytes("albums\\a.album");
    Add({"a.jpg"});

    const auto save = [&] {
        const platform::FullDisk full(300);
        EXPECT_FALSE(doc.DoSave(Path("albums\\a.album")));
        EXPECT_FALSE(doc.DoSave(Path("albums\\b.album")));
        EXPECT_FALSE(doc.DoSave(Path("nowhere\\c.album")));
    };
    EXPECT_THAT(Told({IDOK, IDOK, IDOK}, save),
                ElementsAre(HasSubstr("/albums/a.album”.\n\nFile too large"), HasSubstr("b.album"),
                            HasSubstr("Its folder is no longer there")));
    EXPECT_EQ(Bytes("albums\\a.album"), old);
    EXPECT_EQ(std::distance(fs::directory_iterator(Real("albums")), {}), 1);
    EXPECT_TRUE(doc.IsModified());
    EXPECT_EQ(doc.path_name(), Path("albums\\a.album"));
    doc.Checkpoint();
    EXPECT_EQ(doc.GetUndoIndex(), 1);
}

TEST_F(AlbumDocTest, WhoWillNotWaitForADiskKeepsTheAlbumAndIsToldNothing) {
    ASSERT_TRUE(doc.DoSave(Path("a.album")));
    Add({"a.jpg"});
    program.cancels_progress = true;
    EXPECT_THAT(Told({},
                     [&] {
                         EXPECT_FALSE(doc.DoSave(Path("b.album")));
                         EXPECT_FALSE(program.Open(Path("a.album")));
                     }),
                IsEmpty());
    EXPECT_TRUE(doc.IsModified());
    EXPECT_EQ(doc.path_name(), Path("a.album"));
    EXPECT_THAT(PhotoCounts(), ElementsAre(1));
}

TEST_F(AlbumDocTest, KilledAtAnyMomentOfASaveItLeavesTheOldAlbumOrTheNew) {
    const auto save = [&] { doc.OnSaveDocument(Path("a.album")); };
    save();
    const std::string old = Bytes("a.album");
    AddMany(9);

    std::set<std::string> left;
    platform::AtEveryMomentOf(
        save, [&] { left.insert(fs::exists(Real("a.album")) ? Bytes("a.album") : "no file"); });
    save();
    EXPECT_THAT(left, testing::UnorderedElementsAre(old, Bytes("a.album")));
}

TEST_F(AlbumDocTest, SavingFollowsALinkAndKeepsPermissions) {
    std::ofstream(Real("real.album")) << "old";
    fs::permissions(Real("real.album"), fs::perms(0640));
    fs::create_symlink(Real("real.album"), Real("link.album"));
    Add({"a.jpg"});

    EXPECT_TRUE(doc.DoSave(Path("link.album")));
    EXPECT_FALSE(doc.IsModified());
    EXPECT_TRUE(fs::is_symlink(Real("link.album")));
    EXPECT_THAT(Bytes("real.album"), HasSubstr("a.jpg"));
    EXPECT_EQ(fs::status(Real("real.album")).permissions(), fs::perms(0640));
}

TEST_F(AlbumDocTest, SavingAsksForANameAndWaitsForPhotos) {
    doc.SetTitle("Summer in Rome");
    EXPECT_FALSE(doc.DoSave({}));
    EXPECT_EQ(program.proposed, "Summer in Rome.album");
    Redefine("ALB_get_cover_words(album) { return \"..Rome\\r\\n 24/12? * \"; }");
    EXPECT_FALSE(doc.DoSave({}));
    EXPECT_EQ(program.proposed, "Rome 24-12.album");

    StartAdding({"a.jpg", "b.jpg"});
    program.choice = Path("s.album");
    program.cancels_progress = true;
    EXPECT_FALSE(doc.DoSave({}));
    EXPECT_FALSE(fs::exists(Real("s.album")));
    EXPECT_EQ(program.GetPreferences().GetAlbumDir(), "");
    program.cancels_progress = false;
    EXPECT_TRUE(doc.DoSave({}));
    EXPECT_THAT(Bytes("s.album"), HasSubstr("b.jpg"));
    EXPECT_EQ(program.GetPreferences().GetAlbumDir() + "\\", folders.home());
}

TEST_F(AlbumDocTest, WhatIsRefusedIsToldBeforeTheAlbumIsSavedWithoutIt) {
    std::ofstream(Real("broken.jpg")) << "no picture";
    StartAdding({"broken.jpg", "a.jpg"});
    host.message_box_answers = {IDOK};
    EXPECT_TRUE(doc.DoSave(Path("a.album")));
    ASSERT_EQ(host.message_boxes.size(), 1u);
    EXPECT_THAT(host.message_boxes[0].text, HasSubstr("broken.jpg"));
}

TEST_F(AlbumDocTest, WhatIsNotWaitedForIsNotCalledFailed) {
    fs::create_directories(Real("art\\themes"));
    script::call("ART_cache_init", Path("art"));
    program.cancels_progress = true; // The drive is slow.
    EXPECT_THAT(Told({},
                     [&] {
                         EXPECT_FALSE(doc.DoSave(Path("slow.album")));
                         script::call("ART_ensure_art_cache_available", 1);
                     }),
                IsEmpty());
}

// ---- Opening

TEST_F(AlbumDocTest, PhotosThatMovedWithTheAlbumAreFound) {
    Add({"old\\pics\\a.jpg"});
    fs::create_directory(Real("old\\album1"));
    doc.DoSave(Path("old\\album1\\x.album"));
    fs::rename(Real("old"), Real("new"));

    EXPECT_THAT(Told({}, [&] { program.Open(Path("new\\album1\\x.album")); }), IsEmpty());
    EXPECT_FALSE(doc.IsModified());
    EXPECT_EQ(doc.photos().PhotoGetImagePath(Photo(0)), Path("new\\pics\\a.jpg"));

    // Once more, while it is open.
    fs::rename(Real("new"), Real("newest"));
    Told({IDOK}, [&] { doc.ApplicationActivated(); });
    EXPECT_THAT(Drawing(0), Not(HasSubstr("a.jpg")));
    const std::string album = Path("newest\\album1\\x.album");
    EXPECT_THAT(Told({}, [&] { EXPECT_TRUE(doc.DoSave(album)); }), IsEmpty());
    EXPECT_THAT(Drawing(0), HasSubstr("a.jpg"));
    EXPECT_FALSE(doc.IsModified());
    EXPECT_THAT(Told({}, [&] { EXPECT_TRUE(program.Open(album)); }), IsEmpty());

    // Beside a link to the album's folder lie others.
    fs::rename(Real("newest"), Real("disk"));
    fs::create_directory_symlink(Real("disk\\album1"), Real("link"));
    fs::create_directory(Real("pics"));
    std::ofstream(Real("pics\\a.jpg")) << "another photo";
    EXPECT_THAT(Told({}, [&] { EXPECT_TRUE(program.Open(Path("link\\x.album"))); }), IsEmpty());
    EXPECT_EQ(doc.photos().PhotoGetImagePath(Photo(0)), Path("link\\..\\pics\\a.jpg"));
}

TEST_F(AlbumDocTest, NoPhotoStaysBehindAFolderThatHasNothingToDoWithIt) {
    Add({"pics\\a.jpg"});
    fs::create_directory(Real("before"));
    ICI_Assign(Photo(0), "photo_path"_key, script::ToValue(Path("before\\..\\pics\\a.jpg")));
    doc.DoSave(Path("before\\x.album"));
    const auto opens = [&](const char* album) {
        EXPECT_THAT(Told({}, [&] { EXPECT_TRUE(program.Open(Path(album))); }), IsEmpty());
        EXPECT_EQ(doc.photos().PhotoGetImagePath(Photo(0)), Path("pics\\a.jpg"));
        EXPECT_FALSE(doc.IsModified());
    };
    {
        const platform::DiskWatch drive(Real("before\\..\\pics"));
        opens("before\\x.album");
        EXPECT_THAT(drive.own_calls(), IsEmpty()) << "A slow drive holds up the window.";
    }
    fs::rename(Real("before\\x.album"), Real("x.album"));
    fs::remove(Real("before"));
    opens("x.album");
}

TEST_F(AlbumDocTest, OnePhotoThatIsPointedToShowsWhereItsNeighboursAre) {
    Add({"pics\\a.jpg", "pics\\b.jpg"});
    doc.DoSave(Path("x.album"));
    fs::rename(Real("pics"), Real("elsewhere"));
    const ici::Root open = ICI_Hold(doc.album());

    EXPECT_THAT(Told({IDCANCEL}, [&] { EXPECT_FALSE(program.Open(Path("x.album"))); }),
                ElementsAre(HasSubstr("“a.jpg”")));
    EXPECT_TRUE(ici::same(doc.album(), open));
    EXPECT_FALSE(doc.IsModified());

    program.choice = Path("elsewhere\\a.jpg");
    Told({IDYES, IDOK}, [&] { EXPECT_TRUE(program.Open(Path("x.album"))); });
    EXPECT_EQ(doc.photos().PhotoGetImagePath(Photo(1)), Path("elsewhere\\b.jpg"));
    EXPECT_TRUE(doc.IsModified());
}

TEST_F(AlbumDocTest, WhatSomebodyElseHasSavedIsNotReplacedUnasked) {
    Add({"a.jpg"});
    doc.DoSave(Path("x.album"));
    doc.DoSave(Path("before.album"), false);
    ASSERT_TRUE(program.Open(Path("x.album")));
    Add({"b.jpg"});
    EXPECT_THAT(Told({}, [&] { EXPECT_TRUE(doc.DoSave(Path("x.album"))); }), IsEmpty());

    program.cancels_progress = true;
    EXPECT_THAT(Told({}, [&] { EXPECT_FALSE(doc.DoSave(Path("slow.album"))); }), IsEmpty());
    program.cancels_progress = false;
    fs::rename(Real("before.album"), Real("x.album"));
    const std::string theirs = Bytes("x.album");
    const auto is_changed = ElementsAre(HasSubstr("changed elsewhere"));
    EXPECT_THAT(Told({IDNO}, [&] { EXPECT_FALSE(doc.DoSave(Path("x.album"))); }), is_changed);
    EXPECT_EQ(Bytes("x.album"), theirs);
    EXPECT_THAT(Told({IDYES}, [&] { EXPECT_TRUE(doc.DoSave(Path("x.album"))); }), is_changed);
    EXPECT_NE(Bytes("x.album"), theirs);
    // What scripts write when the album is saved is not taken for it.
    program.status_changed = [&] { script::call("SAVE_object_to_file", Path("other"), "a", 1); };
    for (int turn = 0; turn < 2; turn++)
        EXPECT_THAT(Told({}, [&] { EXPECT_TRUE(doc.DoSave(Path("x.album"))); }), IsEmpty());
    EXPECT_THAT(Bytes("other"), HasSubstr("a=1"));
}

TEST_F(AlbumDocTest, ACopyIsKeptOfAnAlbumWithTheLongestName) {
    doc.DoSave(Path(std::string(249, 'x') + ".album"));
    Add({"a.jpg"});
    EXPECT_FALSE(doc.PrepareForEnd());
    std::error_code error;
    EXPECT_EQ(platform::ListFolder(folders.home(), "x*.album", error).size(), 2u);
}

TEST_F(AlbumDocTest, TheKeptCopyHasPhotosThatWaitForTheirPlaces) {
    doc.DoSave(Path("x.album"));
    StartAdding({"a.jpg"});
    const auto album = script::call<ici::Root>("alb_get_reference", doc.album());
    const ici::Root photo = ICI_Hold(ICI_Fetch(doc.album(), "new_photos_"_key).at(0));
    script::call("ALB_got_image_info", album, photo, 600, 400, 60.0, 40.0, 1);
    EXPECT_FALSE(doc.PrepareForEnd());
    EXPECT_THAT(Bytes("x (unsaved changes).album"), HasSubstr("a.jpg"));
}

TEST_F(AlbumDocTest, APhotoThatIsInTheAlbumTwiceIsAskedForOnce) {
    Add({"a.jpg", "a.jpg"});
    doc.DoSave(Path("x.album"));
    fs::rename(Real("a.jpg"), Real("b.jpg"));

    EXPECT_THAT(Told({IDNO, IDOK}, [&] { EXPECT_TRUE(program.Open(Path("x.album"))); }),
                ElementsAre(HasSubstr("“a.jpg”"), testing::_));
    program.choice = Path("b.jpg");
    Told({IDYES, IDOK}, [&] { EXPECT_TRUE(program.Open(Path("x.album"))); });
    for (const size_t number : {0, 1})
        EXPECT_EQ(doc.photos().PhotoGetImagePath(Photo(number)), Path("b.jpg"));

    // Nor for each one of hundreds that were renamed.
    Add({"c.jpg", "d.jpg", "e.jpg", "f.jpg"});
    doc.DoSave(Path("x.album"));
    for (const char* name : {"c.jpg", "d.jpg", "e.jpg", "f.jpg"})
        fs::remove(Real(name));
    EXPECT_THAT(Told({IDNO, IDNO, IDNO, IDOK}, [&] { EXPECT_TRUE(program.Open(Path("x.album"))); }),
                testing::SizeIs(4));
}

TEST_F(AlbumDocTest, PhotosOfAnUnpluggedDriveStayAndComeBack) {
    Add({"drive\\a.jpg", "drive\\b.jpg"});
    doc.photos().PhotoSetCropBounds(Photo(0), -30, -30, 30, 30);
    doc.DoSave(Path("x.album"));
    const std::string saved = Bytes("x.album");
    const auto activate = [&] { doc.ApplicationActivated(); };

    fs::rename(Real("drive"), Real("unplugged"));
    EXPECT_THAT(Told({IDOK}, activate), ElementsAre(HasSubstr("/drive/a.jpg")));
    EXPECT_THAT(Told({}, activate), IsEmpty());
    EXPECT_THAT(Drawing(1), Not(HasSubstr("b.jpg")));
    EXPECT_FALSE(doc.IsModified());
    EXPECT_THAT(Told({IDNO}, [&] { EXPECT_FALSE(doc.printing().ConfirmMissingPhotos()); }),
                ElementsAre(AllOf(HasSubstr("/drive/a.jpg\n"), HasSubstr("/drive/b.jpg\n"))));

    Told({IDNO, IDOK}, [&] { EXPECT_TRUE(program.Open(Path("x.album"))); });
    doc.DoSave(Path("x.album"));
    EXPECT_EQ(Bytes("x.album"), saved);

    fs::rename(Real("unplugged"), Real("drive"));
    EXPECT_THAT(Told({}, activate), IsEmpty());
    EXPECT_THAT(Drawing(1), HasSubstr("b.jpg"));
    EXPECT_TRUE(doc.printing().ConfirmMissingPhotos());
    EXPECT_FALSE(doc.IsModified());

    // The person plugs it in and stays in the program.
    fs::rename(Real("drive"), Real("unplugged"));
    Told({IDOK}, activate);
    fs::rename(Real("unplugged"), Real("drive"));
    Told({}, [&] { doc.LookForMissingPhotos(); });
    EXPECT_THAT(Drawing(1), HasSubstr("b.jpg"));
}

// Also when it was silent already while the photos, which are new, were looked at again.
TEST_F(AlbumDocTest, ADriveThatHasFallenSilentIsToldOfWhenThePersonComesBack) {
    Add({"drive\\a.jpg"});
    const platform::SilentDisk disk(Real("drive"));
    EXPECT_THAT(Told({}, [&] { doc.LookForMissingPhotos(); }), IsEmpty());
    EXPECT_THAT(Told({IDOK}, [&] { doc.ApplicationActivated(); }),
                ElementsAre(HasSubstr("/drive/a.jpg")));
}

TEST_F(AlbumDocTest, APhotoThatWasEditedElsewhereTakesItsNewShape) {
    auto edit = [&, hours = 0](const char* sample) mutable {
        fs::copy_file(platform::SourcePath("data/samples/photos/") + sample, Real("a.jpg"),
                      fs::copy_options::overwrite_existing);
        fs::last_write_time(Real("a.jpg"),
                            fs::last_write_time(Real("a.jpg")) + std::chrono::hours(++hours));
    };
    const auto shape = [&] {
        const auto frame = UT_Matrix::FromScript(
            ICI_Fetch(doc.photos().PhotoGetInfo(Photo(0)), "frame_usqmx"_key));
        return frame.UnitSquareWidth() / frame.UnitSquareHeight();
    };
    Add({"a.jpg"});
    edit("storm.jpg");
    Told({}, [&] { doc.ApplicationActivated(); });
    EXPECT_NEAR(shape(), 2 / 3.0, 0.001);
    EXPECT_EQ(doc.GetUndoIndex(), 1);

    // A folder that is kept alike on two computers changes while the person stays here.
    edit("alps.jpg");
    program.cancels_progress = true; // The photo's drive is slow, and nobody waits for it.
    EXPECT_FALSE(doc.printing().ConfirmMissingPhotos());
    program.cancels_progress = false;
    EXPECT_TRUE(doc.printing().ConfirmMissingPhotos());
    EXPECT_NEAR(shape(), 3 / 2.0, 0.001);
    EXPECT_EQ(doc.GetUndoIndex(), 1);

    Add({"b.jpg"});
    edit("storm.jpg");
    Told({}, [&] { doc.ApplicationActivated(); });
    Told({}, [&] { doc.Undo(); });
    EXPECT_NEAR(shape(), 2 / 3.0, 0.001);
    EXPECT_TRUE(doc.IsRedoAvailable());

    // The photo is not in the album meanwhile.
    doc.photos().PhotoRemove(Photo(0));
    doc.Checkpoint();
    edit("alps.jpg");
    Told({}, [&] { doc.Undo(); });
    EXPECT_NEAR(shape(), 3 / 2.0, 0.001);
    edit("storm.jpg");
    Told({}, [&] { doc.ApplicationActivated(); });

    // Many programs that turn a photo leave it its date.
    const auto date = fs::last_write_time(Real("a.jpg"));
    edit("alps.jpg");
    fs::last_write_time(Real("a.jpg"), date);
    Told({}, [&] { doc.ApplicationActivated(); });
    EXPECT_NEAR(shape(), 3 / 2.0, 0.001);

    fs::resize_file(Real("a.jpg"), 300);
    EXPECT_THAT(Told({IDNO}, [&] { EXPECT_FALSE(doc.printing().ConfirmMissingPhotos()); }),
                ElementsAre(HasSubstr("/a.jpg\n")));
}

TEST_F(AlbumDocTest, AFailureWhileOpeningLeavesTheOpenAlbumUsable) {
    doc.settings()->SetPageOrientation(PP_Orientation::landscape);
    doc.settings()->CommitSettings();
    doc.DoSave(Path("wide.album"));
    doc.settings()->SetPageOrientation(PP_Orientation::portrait);
    doc.settings()->CommitSettings();
    Add({"a.jpg"});
    doc.SetModifiedFlag(false);

    Redefine("ALB_finish_open_album(album) { alb_update_all_views(album); fail(\"broken\"); }");
    EXPECT_THAT(Told({IDOK}, [&] { EXPECT_FALSE(program.Open(Path("wide.album"))); }),
                ElementsAre(HasSubstr("broken")));
    EXPECT_FALSE(doc.IsModified());
    EXPECT_LT(program.GetPrinter().GetGuaranteedArea()->Width(), 210);
    Add({"b.jpg"});
    EXPECT_THAT(PhotoCounts(), ElementsAre(2));
}

// ---- Steps

TEST_F(AlbumDocTest, EvenTheFirstStepIsRepairedAfterAnException) {
    ICI_Assign(doc.album(), "pages"_key, Scripting().make_array());
    doc.Undo(true);
    AddMany(1);
    EXPECT_THAT(PhotoCounts(), ElementsAre(1));
    EXPECT_EQ(doc.settings()->GetAlbumType(), ASG_AlbumType::free_layout);
}

TEST_F(AlbumDocTest, ARenderErrorGreysThePhotoAndTakesNothing) {
    AddMany(2);
    const int identity =
        static_cast<int>(doc.photos().PhotoGetGob(Photo(1))->GetScriptObject().serial());
    EXPECT_THAT(Told({IDOK}, [&] { doc.RenderError(identity, "torn"); }),
                ElementsAre(AllOf(HasSubstr("a.jpg"), HasSubstr("torn"))));
    EXPECT_THAT(PhotoCounts(), ElementsAre(2));
    EXPECT_THAT(Drawing(0), HasSubstr("a.jpg"));
    EXPECT_THAT(Drawing(1), Not(HasSubstr("a.jpg")));
}

TEST_F(AlbumDocTest, ChoosingALayoutAgainGivesItsNextVariation) {
    AddMany(4);
    const auto variation = [&] { return ICI_FetchInt(Page(0), "variation_id"_key); };
    doc.pages().SetPageLayout(Page(0), 15);
    EXPECT_EQ(variation(), 0);
    doc.pages().SetPageLayout(Page(0), 15);
    EXPECT_EQ(variation(), 1);
    doc.pages().SetPageLayout(Page(0), 17);
    EXPECT_EQ(variation(), 1);
    doc.Checkpoint();
    EXPECT_EQ(doc.GetUndoIndex(), 4);
}

TEST_F(AlbumDocTest, AFewPhotosGoToTheChosenPageAndKeepTheirOrder) {
    DropTheme();
    AddMany(6);
    doc.pages().CascadeFixedNumber();
    EXPECT_THAT(PhotoCounts(), ElementsAre(2, 2, 2));
    EXPECT_EQ(program.GetPreferences().GetFetchNumPhotos(0), 2);
    Add({"b.jpg"}, Page(0));
    Add({"c.jpg", "d.jpg", "e.jpg"}, Page(0));
    EXPECT_THAT(PhotoCounts(), ElementsAre(6, 2, 2));
    std::string order;
    const auto photos = script::call<ici::Root>("alb_page_all_photos_in_layout_seq", Page(0));
    for (size_t i = 0; i < photos->size(); i++)
        order += UT_PathFileName(doc.photos().PhotoGetImagePath(photos->at(i)))[0];
    EXPECT_EQ(order, "cdebaa");

    Add(std::vector<std::string>(7, "f.jpg"), Page(0)); // Too many for a page.
    EXPECT_THAT(PhotoCounts(), ElementsAre(6, 2, 4, 4, 1));
    doc.settings()->SetFrontCover(true);
    doc.settings()->CommitSettings();
    const size_t on_cover = PhotoCounts()[0];
    Add({"g.jpg", "h.jpg"}, Page(0));
    EXPECT_EQ(PhotoCounts()[0], on_cover);
    Add({"i.jpg"}, Page(0));
    EXPECT_EQ(PhotoCounts()[0], on_cover + 1);
}

// ---- Texts, artwork and other programs' editors

TEST_F(AlbumDocTest, ATextComesBackAsItWasSet) {
    constexpr uint32_t grey = 0x808080;
    const ici::Root text = doc.items().CreateTextObject({}, 100, 100);
    EXPECT_TRUE(doc.items().TextGetTextInfo(text).is_empty);
    AlbumTextEdit edit;
    edit.rtf = script::call<std::string>("make_rtf_from_txt", "Rome");
    edit.text = "Rome";
    edit.width = 80;
    edit.colour = grey;
    edit.user_colour = true;
    doc.items().TextSetText(text, edit);
    EXPECT_TRUE(doc.HasPendingChange());

    const AlbumTextInfo info =
        doc.items().TextGetTextInfo(doc.pages().PageGetTextAndArt(Page(0))->at(0));
    EXPECT_EQ(std::tie(info.rtf, info.width, info.colour, info.user_colour),
              std::tie(edit.rtf, edit.width, edit.colour, edit.user_colour));
    doc.Checkpoint();
    doc.Undo();
    EXPECT_EQ(doc.pages().PageGetTextAndArt(Page(0))->size(), 0u);
}

TEST_F(AlbumDocTest, APhotoGoesToThePreferredEditorOrTheUsualOne) {
    Add({"a.jpg"});
    const auto edit = [&] { doc.photos().EditPhotoExternally(Photo(0)); };
    program.GetPreferences().SetPhotoEditorPath(Path("editor"));
    edit();
    std::ofstream(Real("editor")) << "installed now";
    edit();
    ASSERT_EQ(host.opened.size(), 2u);
    EXPECT_THAT(host.opened[0].target, HasSubstr("a.jpg"));
    EXPECT_THAT(host.opened[1].arguments, ElementsAre(Real("a.jpg").string()));

    fs::remove(Real("editor"));
    fs::remove(Real("a.jpg"));
    EXPECT_EQ(Told({IDOK}, edit).size(), 1u);
}

// ---- Settings

TEST_F(AlbumDocTest, EveryKindOfAlbumKeepsThePhotosAndIsUndoneAndOpened) {
    using enum ASG_AlbumType;
    AddMany(14);
    for (const ASG_AlbumType type :
         {contact_sheet, photo_size, rows_and_columns, one_photo, contact_sheet, free_layout}) {
        SCOPED_TRACE(static_cast<int>(type));
        const ASG_AlbumType type_before = doc.settings()->GetAlbumType();
        const std::vector<size_t> before = PhotoCounts();
        doc.settings()->SetAlbumType(type);
        ASSERT_TRUE(doc.settings()->CommitSettings());
        doc.Checkpoint();
        const std::vector<size_t> after = PhotoCounts();
        EXPECT_EQ(std::accumulate(after.begin(), after.end(), size_t(0)), 14u);
        EXPECT_NE(after.back(), 0u);

        doc.Undo();
        EXPECT_EQ(doc.settings()->GetAlbumType(), type_before);
        EXPECT_EQ(PhotoCounts(), before);
        doc.Redo();
        ASSERT_TRUE(doc.DoSave(Path("x.album")) && program.Open(Path("x.album")));
        EXPECT_EQ(doc.settings()->GetAlbumType(), type);
        EXPECT_EQ(PhotoCounts(), after);
    }
}

TEST_F(AlbumDocTest, CoversComeAndGo) {
    DropTheme();
    AddMany(5);
    ICI_Assign(doc.album(), "cover_title_off"_key, 1);
    doc.settings()->SetFrontCover(true);
    doc.settings()->SetBackCover(true);
    doc.settings()->CommitSettings();
    doc.Checkpoint();
    EXPECT_THAT(PhotoCounts(), ElementsAre(0, 4, 1, 0));
    AddMany(4);
    EXPECT_THAT(PhotoCounts(), ElementsAre(0, 4, 4, 1, 0));

    const ici::Root front = Page(0);
    doc.pages().PageRemove(front);
    doc.pages().PageRemove(front);
    doc.pages().PageRemove(Page(3));
    doc.Checkpoint();
    EXPECT_THAT(PhotoCounts(), ElementsAre(4, 4, 1));
    EXPECT_FALSE(doc.settings()->HasFrontCover() || doc.settings()->HasBackCover());
    doc.Undo();
    EXPECT_THAT(PhotoCounts(), ElementsAre(0, 4, 4, 1, 0));
    EXPECT_TRUE(doc.settings()->HasFrontCover() && doc.pages().PageIsBackCover(Page(4)));
}

TEST_F(AlbumDocTest, TheIndexPrintModeMakesContactSheets) {
    program.index_mode = true;
    ASSERT_TRUE(doc.OnNewDocument());
    EXPECT_FALSE(doc.IsModeLayout() || doc.IsModified());
    program.index_mode = false;
    doc.SyncIndexPrintMode();
    EXPECT_TRUE(doc.IsModeLayout());
}

TEST_F(AlbumDocTest, FailingSettingsScriptsDoNotThrow) {
    Redefine("ALB_get_margin_settings() { fail(\"no\"); }");
    Redefine("ALB_set_margin_settings() { fail(\"no\"); }");
    EXPECT_TRUE(doc.stored_settings().GetMarginSettings()->is_null());
    EXPECT_FALSE(doc.stored_settings().SetMarginSettings({}));
}

// ---- Scripts and other programs

TEST_F(AlbumDocTest, ScriptsTalkToThePerson) {
    Told({IDOK}, [] { script::call("AD_message_box", "Look", platform::MB_ICONERROR, 7); });
    EXPECT_EQ(host.message_boxes.at(0).flags,
              platform::MB_ICONEXCLAMATION | platform::MB_HELP | platform::MB_TASKMODAL);
    const auto search = [] {
        EXPECT_EQ(script::call<int>("AD_browse_missing_image", "bare.jpg", nullptr), 1);
    };
    EXPECT_THAT(Told({IDOK}, search),
                ElementsAre(HasSubstr("Could not find the photo “bare.jpg”")));
}

TEST_F(AlbumDocTest, IAlbumistHasBothItsNumbers) {
    EXPECT_THAT(doc.GetAutomationObject()->Interfaces(),
                ElementsAre(platform::Guid("{FEDCFFC3-BEC4-11D1-93B9-0060979C8AB8}"),
                            platform::Guid("{6CC9E307-67AE-11D2-A24A-0060979C8AB8}")));
}

} // namespace
