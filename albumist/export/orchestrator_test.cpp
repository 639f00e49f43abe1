#include <fcntl.h>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

#include "albumist/document/album_printing.h"
#include "albumist/export/export_test.h"
#include "albumist/export/single_exporter.h"
#include "albumist/foundation/preferences.h"
#include "platform/dialogs/resource_module.h"
#include "platform/testing/full_disk.h"
#include "platform/testing/silent_disk.h"

namespace {

using namespace testing;
namespace fs = std::filesystem;

TEST_F(ExportTest, JudgesFoldersAndLeavesNothingBehind) {
    using enum EW_FolderState;
    Put(home / "box" / "file");
    fs::create_directory(home / "box" / "locked");
    fs::permissions(home / "box" / "locked", fs::perms::owner_write, fs::perm_options::remove);
    const std::string box = Inside(home / "box");
    const std::pair<std::string, EW_FolderState> cases[] = {
        {"", unnamed},
        {"C:\\a#b", bad_name},
        {"a\\b", unwritable},
        {box + "\\file", is_file},
        {box + "\\file\\below", unwritable},
        {box + "\\locked", unwritable},
        {box + "\\new\\why?", unwritable},
        {"C:\\proc\\new", unwritable},
        {box + "\\", usable},
        {box + "\\new\\newer", usable},
    };
    for (const auto& [path, state] : cases) {
        job.SetFolder(path);
        EXPECT_EQ(job.ValidateCurrentFolder().state, state) << path;
    }
    EXPECT_EQ(std::distance(fs::recursive_directory_iterator(home / "box"), {}), 2);
    EXPECT_EQ(GetNearestExistingFolder(box + "\\new\\newer"), box);
}

TEST_F(ExportTest, ProposesAFolderBesideTheLastThatHoldsNoExport) {
    const auto proposal = [&] { return EW_Orchestrator(document).GetFolder(); };
    document.SetTitle("Trip.album");
    EXPECT_THAT(proposal(), EndsWith("\\Albumist\\Trip_export"));
    document.SetTitle(std::string(249, 'x') + ".album");
    job.SetFolder(proposal());
    EXPECT_EQ(job.ValidateCurrentFolder().state, EW_FolderState::usable);
    job.SetFolder(Inside(folder));
    document.SetTitle("Trip.album");

    Export(pictures);
    const Path trips = folder.parent_path();
    Put(trips / "Trip_export" / "domain.html");
    EXPECT_EQ(proposal(), Inside(trips / "Trip_export"));
    Put(trips / "Trip_export" / "main.html");
    Put(trips / "Trip_export_1" / "page_1_11000_export.jpg");
    EXPECT_EQ(proposal(), Inside(trips / "Trip_export_2"));
    EXPECT_EQ(EW_NextFolderName("C:\\Set_7"), "C:\\Set_8");
    EXPECT_EQ(EW_NextFolderName("C:\\Set_7\\best"), "C:\\Set_7\\best_1");

    document.SetTitle("Tom & Ann?.album");
    EXPECT_EQ(proposal(), Inside(trips / "Tom _ Ann__export"));
}

TEST_F(ExportTest, EachKindReplacesTheOneBeforeAndSparesThePersonsFiles) {
    AddPhotos({"a.jpg"});
    const Texts mine = {
        "Photos/mine.jpg", "artwork/logo.gif", "domain.html", "first_link_gif",
        "main.html.old",   "page_one.html",    "pages.html",  "pages/page_best_export.jpg"};
    for (const std::string& name : mine)
        Put(folder / name);
    EXPECT_FALSE(job.ValidateCurrentFolder().holds_export);

    Export(web_album);
    EXPECT_THAT(Files(), Contains("photos/photo_1_a_S_export.jpg"));
    Export(web_pages);
    EXPECT_THAT(Files(), Not(Contains("main.html")));
    Export(pictures);
    Texts expected = mine;
    for (int page = 1; page <= document.printing().GetNumPrintablePages(); page++)
        expected.push_back("page_" + std::to_string(page) + "_S_export.jpg");
    EXPECT_THAT(Files(), UnorderedElementsAreArray(expected));

    ASSERT_EQ(host.opened.size(), 3u);
    EXPECT_THAT(host.opened[0].target, EndsWith("north\\main.html"));
    EXPECT_THAT(host.opened[1].target, EndsWith("north\\page_1.html"));
    EXPECT_THAT(host.opened[2].target, ContainsRegex(R"(north\\?$)"));
}

struct Watcher : EW_ProgressView {
    std::function<void()> look;
    void RefreshProgress() override { look(); }
};

// Also when they are so small that the library never reports on them.
TEST_F(ExportTest, ProgressCountsThePages) {
    Watcher watcher;
    std::set<int> percents;
    watcher.look = [&] { percents.insert(job.GetPercent()); };
    job.SetProgressView(&watcher);
    AddPhotos({"a.jpg", "b.jpg", "c.jpg"});
    Export(pictures);
    const int pages = document.printing().GetNumPrintablePages();
    ASSERT_GT(pages, 1);
    for (int done = 0; done < pages; done++)
        EXPECT_THAT(percents,
                    Contains(AllOf(Ge(done * 100 / pages), Lt((done + 1) * 100 / pages))));
}

TEST_F(ExportTest, ProgressOnlyRisesAndCancelLeavesNothing) {
    Watcher watcher;
    std::vector<int> percents;
    std::set<std::string> texts;
    watcher.look = [&] {
        if (!job.IsStarted())
            return;
        percents.push_back(job.GetPercent());
        texts.insert(job.GetStatusText());
        if (job.GetStatusText() == "Exporting photo 2...")
            job.Cancel();
    };
    job.SetProgressView(&watcher);
    AddPhotos({"a.jpg", "b.jpg", "c.jpg"});
    Export(web_album);

    EXPECT_TRUE(std::ranges::is_sorted(percents));
    EXPECT_THAT(percents.back(), AllOf(Ge(60), Le(80))); // In the fourth of five steps.
    EXPECT_THAT(texts, IsSupersetOf({"Exporting page 2...", "Making the preview of page 1..."}));
    EXPECT_THAT(job.GetInfoLines(), ElementsAre(platform::LoadText(IDS_EXPORT_CANCELLED)));
    EXPECT_FALSE(fs::exists(folder.parent_path()));
    EXPECT_THAT(host.opened, IsEmpty());
}

// A pipe that nobody reads holds up its writer, as a silent disk does.
class SilentExport : public ExportTest {
protected:
    ~SilentExport() override { close(reader); }

    // The disk writes `before`, and then no longer answers.
    void ExportUntilSilence(EW_Orchestrator::Kind kind, const char* before, const char* silent) {
        job.SetExporterIndex(kind);
        ASSERT_TRUE(job.StartExport());
        fs::remove(pipe);
        ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
        fs::create_hard_link(pipe, folder / silent);
        while (!fs::exists(folder / before))
            host.RunUntilIdle();
    }
    void Answer() {
        close(reader);
        reader = open(pipe.c_str(), O_RDONLY | O_NONBLOCK);
    }

    const Path pipe = home / "pipe";
    int reader = -1;
};

TEST_F(SilentExport, HoldsUpNeitherTheWindowNorWhoCancels) {
    for (const auto& [kind, before, silent] :
         {std::tuple(web_album, "spacer.html", "main.html"),
          std::tuple(web_pages, "page_1.html", "page_2.html")}) {
        SCOPED_TRACE(silent);
        ExportUntilSilence(kind, before, silent);
        job.Cancel();
        EXPECT_EQ(job.GetInfoLines().at(0), platform::LoadText(IDS_EXPORT_CANCELLING));
        Put(home / "newer");
        fs::rename(home / "newer", folder / silent);
        host.RunUntilIdle();

        Answer();
        AwaitEnd();
        EXPECT_THAT(job.GetInfoLines(), ElementsAre(platform::LoadText(IDS_EXPORT_CANCELLED)));
        EXPECT_THAT(Files(), ElementsAre(silent));
        EXPECT_EQ(Read(silent), "mine");
        fs::remove_all(folder);
    }
}

TEST_F(SilentExport, ALaterExportBeginsWhenTheCancelledOneIsOver) {
    AddPhotos({"a.jpg"});
    Export(pictures);
    const Texts expected = Files();
    // The cancelled export puts it back, and the later one replaces it.
    Put(folder / "page_9_11000_export.jpg");
    ExportUntilSilence(web_album, "spacer.html", "main.html");
    job.Cancel();
    fs::remove(folder / "main.html");
    EW_Orchestrator later(document);
    later.SetFolder(job.GetFolder());
    later.SetExporterIndex(pictures);
    std::thread disk([this] { Answer(); });
    EXPECT_TRUE(later.StartExport());
    disk.join();
    while (later.IsStarted() || job.IsStarted())
        program.Settle();
    EXPECT_EQ(Files(), expected);
    EXPECT_EQ(host.opened.size(), 2u);
}

TEST_F(ExportTest, AMissingPhotoIsAskedAboutWhileTheEarlierExportIsWhole) {
    AddPhotos({"a.jpg", "b.jpg"});
    Export(web_album);
    const Texts earlier = Files();
    fs::remove(home / "a.jpg");

    host.Then([&] {
        EXPECT_EQ(Files(), earlier);
        host.Key(platform::VK_ESCAPE);
    });
    EXPECT_FALSE(job.StartExport());
    EXPECT_THAT(Messages(), ElementsAre(HasSubstr("a.jpg")));
    EXPECT_EQ(Files(), earlier);

    host.message_box_answers = {platform::IDYES};
    Export(web_album);
    EXPECT_EQ(Files(), earlier);
    EXPECT_EQ(host.opened.size(), 2u);
}

class SecondExport : public ExportTest {
protected:
    SecondExport() {
        AddPhotos({"a.jpg", "b.jpg"});
        Put(folder / "mine.txt");
        Export(web_album);
        earlier = Contents();
        host.opened.clear();
    }

    std::map<std::string, std::string> Contents() const {
        std::map<std::string, std::string> contents;
        for (const auto& entry : fs::recursive_directory_iterator(folder)) {
            const std::string name = entry.path().lexically_relative(folder).string();
            contents[name] = entry.is_directory() ? "" : Read(name);
        }
        return contents;
    }

    // Its disk has lost the rest, which the file's time does not tell.
    // The look at the photos before an export does not notice it, as on a disk that fails.
    void CutPhoto(size_t bytes) const {
        const auto time = fs::last_write_time(home / "a.jpg");
        const auto size = fs::file_size(home / "a.jpg");
        fs::resize_file(home / "a.jpg", bytes);
        fs::resize_file(home / "a.jpg", size); // With zeros.
        fs::last_write_time(home / "a.jpg", time);
    }

    std::map<std::string, std::string> earlier;
};

TEST_F(SecondExport, ThatFailsLeavesTheEarlierOne) {
    const std::string photo = Read("../../a.jpg");
    for (const auto kind : {web_album, web_pages, pictures}) {
        SCOPED_TRACE(kind);
        CutPhoto(300);
        host.message_box_answers = {platform::IDOK};
        Export(kind);
        EXPECT_THAT(Messages().back(), HasSubstr("damaged"));
        EXPECT_EQ(Contents(), earlier);
        Put(home / "a.jpg", photo);

        ASSERT_TRUE(job.StartExport());
        EXPECT_NE(Contents(), earlier);
        job.Cancel();
        AwaitEnd();
        EXPECT_EQ(Contents(), earlier);
    }
    EXPECT_THAT(host.opened, IsEmpty());
}

// A network drive may take a fiftieth of a second for each.
TEST_F(SecondExport, TheWindowWaitsForNoneOfItsManyQuestionsToTheDisk) {
    const platform::DiskWatch watch(folder.string());
    EXPECT_TRUE(job.ValidateCurrentFolder().holds_export);
    EXPECT_LE(watch.calls().size(), 30u);
    for (const auto kind : {web_album, pictures})
        Export(kind);
    EXPECT_LE(watch.own_calls().size(), 4u) << "But for a look at what is opened";
}

TEST_F(SecondExport, ShowsWhatIsLeftOfAPhotoThatWasCutShort) {
    CutPhoto(fs::file_size(home / "a.jpg") / 2);
    Export(pictures);
    EXPECT_THAT(Messages(), IsEmpty());
    EXPECT_NE(Contents(), earlier);
}

TEST_F(SecondExport, AsksBeforeItDeletesTheEarlierOneToMakeRoom) {
    const auto no_room_for_both = HasSubstr(platform::LoadText(IDS_EXPORT_MAKE_ROOM));
    const platform::FullDisk disk(1000);
    host.message_box_answers = {platform::IDNO};
    Export(pictures);
    EXPECT_THAT(Messages(), ElementsAre(no_room_for_both));
    EXPECT_EQ(Contents(), earlier);

    host.message_box_answers = {platform::IDYES, platform::IDOK};
    Export(pictures);
    EXPECT_THAT(Messages(), ElementsAre(_, no_room_for_both, Not(no_room_for_both)));
    EXPECT_THAT(Files(), ElementsAre("mine.txt"));
}

TEST_F(SecondExport, AsksForNoRoomWhenAPhotoIsDamaged) {
    CutPhoto(300);
    const platform::FullDisk disk(1000);
    host.message_box_answers = {platform::IDOK};
    Export(pictures);
    EXPECT_THAT(Messages(), ElementsAre(EndsWith(platform::LoadText(IDS_EXPORT_BAD_PAGE))));
    EXPECT_EQ(Contents(), earlier);
}

TEST_F(SecondExport, FindsTheEarlierOneAfterAProcessWasKilled) {
    const std::string of_dead_process = ".albumist-999999999";
    for (const auto& [name, contents] : earlier)
        if (name.ends_with("html") || name.ends_with("jpg"))
            fs::rename(folder / name, folder / (name + of_dead_process));
    Put(folder / "main.html", "half a page");
    EXPECT_TRUE(job.ValidateCurrentFolder().holds_export);
    EXPECT_EQ(Contents(), earlier);
}

TEST_F(SecondExport, TellsWhereTheEarlierOneIsWhenItCannotComeBack) {
    job.SetExporterIndex(pictures);
    ASSERT_TRUE(job.StartExport());
    fs::create_directories(folder / "main.html" / "in the way");
    job.Cancel();
    host.message_box_answers = {platform::IDOK};
    AwaitEnd();
    EXPECT_THAT(Messages(), ElementsAre(HasSubstr("north/main.html.albumist-")));

    fs::remove_all(folder / "main.html");
    EXPECT_TRUE(job.ValidateCurrentFolder().holds_export);
    EXPECT_EQ(Contents(), earlier);
}

class FailingExport : public ExportTest {
protected:
    void ExpectFailure(const std::vector<Matcher<std::string>>& messages) {
        EXPECT_THAT(Messages(), ElementsAreArray(messages));
        host.message_boxes.clear();
        EXPECT_THAT(job.GetInfoLines(), ElementsAre(platform::LoadText(IDS_EXPORT_FAILED)));
        EXPECT_THAT(host.opened, IsEmpty());
        std::string saved;
        EXPECT_FALSE(job.GetSavedExportFolder(saved));
    }
};

TEST_F(FailingExport, APictureThatFindsNoRoomIsReportedAndWhatWasWrittenGoes) {
    AddPhotos({"a.jpg"});
    for (const auto kind : {web_album, web_pages, pictures}) {
        SCOPED_TRACE(kind);
        host.message_box_answers = {platform::IDOK};
        {
            const platform::FullDisk memory(1000); // Where each picture is made.
            Export(kind);
        }
        ExpectFailure({EndsWith(platform::LoadStandardText(platform::text_no_memory))});
        EXPECT_FALSE(fs::exists(folder));

        host.message_box_answers = {platform::IDOK};
        ASSERT_TRUE(job.StartExport());
        fs::remove_all(folder);
        AwaitEnd();
        ExpectFailure({HasSubstr("The disk may be full")});
        EXPECT_FALSE(fs::exists(folder));
    }
}

TEST_F(FailingExport, EndsAlsoWhenItsDiskWorkFindsNoMemory) {
    struct : EW_ExporterProgressClient {
        void OnProgress(const Texts&) override {}
        void OnStatus(int, const char*) override {}
        void OnFinished(const std::optional<BGD_Failure>&) override { has_ended = true; }
        bool has_ended = false;
    } client;
    EW_ImageExporter exporter(document, client);
    exporter.Setup(EW_WithBackslash(Inside(home)), 0, std::make_shared<EW_Traces>());
    exporter.Cancel([] { throw std::bad_alloc(); });
    while (!client.has_ended)
        program.Settle();
}

TEST_F(FailingExport, SoIsADiskThatFillsAfterThePictures) {
    const auto no_pages = HasSubstr(platform::LoadText(IDS_EXPORT_NO_WEB_PAGES));
    const std::tuple<EW_Orchestrator::Kind, const char*, Matcher<std::string>> cases[] = {
        {web_pages, "page_1.html", HasSubstr("north/page_1.html")},
        {web_album, "spacer.html", no_pages},
        {web_album, "topbar.html", no_pages},
        {web_album, "artwork/last_arrow.gif", HasSubstr("last_arrow.gif")},
    };
    for (const auto& [kind, file, message] : cases) {
        SCOPED_TRACE(file);
        job.SetExporterIndex(kind);
        ASSERT_TRUE(job.StartExport());
        fs::create_symlink("/dev/full", folder / file);
        host.message_box_answers = {platform::IDOK};
        AwaitEnd();
        ExpectFailure({message});
        fs::remove_all(folder);
    }
}

TEST_F(FailingExport, DoesNotStartWhereItsFoldersCannotBeMade) {
    const std::string cannot_start = platform::LoadText(IDS_EXPORT_CANNOT_START);
    Put(folder / "pages");
    host.message_box_answers = {platform::IDOK, platform::IDOK};
    EXPECT_FALSE(job.StartExport());
    ExpectFailure({HasSubstr("trips/north"), cannot_start});
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 1);

    job.SetFolder("C:\\proc\\new");
    host.message_box_answers = {platform::IDOK};
    EXPECT_FALSE(job.StartExport());
    ExpectFailure({cannot_start});
}

} // namespace
