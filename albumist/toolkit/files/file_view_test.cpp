#include <numeric>

#include "albumist/toolkit/files/files_test.h"
#include "platform/draw/density.h"

using namespace platform;

namespace {

class FileView : public FilesTest {
protected:
    void MakePhotos(int count) {
        for (int i = 0; i < count; i++)
            Make({"Documents/" + std::to_string(1000 + i) + ".jpg"});
    }
    void Answer(size_t request, uint32_t pixel) {
        const Size box = program.requests.at(request).order.box;
        const std::vector<uint32_t> pixels(static_cast<size_t>(box.width * box.height), pixel);
        const VQK_PictureReply reply = program.requests[request].reply;
        reply(VWDX_Pixels(box.width, box.height, pixels.data()), "");
    }
    Colour ShownFor(const std::string& label) {
        return ColourAt(*shown, PlaceOf(label) - GetWindowRect(*shown).corner());
    }

    const FD_FileDialogParams with_pictures = {.flags = FD_SEVERAL_FILES,
                                               .view_style = ID_FILES_MEDIUM};
};

TEST_F(FileView, ColumnsSortBothWays) {
    Make({"Documents/b.txt", "Documents/A.txt", "Documents/z/"}, "1");
    Make({"Documents/c.jpg"}, std::string(1025, 'x'));
    Make({"Documents/d.jpg"}, "");
    std::filesystem::last_write_time(System("Documents/d.jpg"),
                                     std::filesystem::file_time_type::clock::now() -
                                         std::chrono::hours(1));
    Run(FD_FileDialog({}), [&] {
        const auto click = [&](FD_Column column) {
            const WindowHandle header = List().GetHeader();
            Rect place;
            SendMessage(header, HDM_GETITEMRECT, column, AsLParam(&place));
            host.Click(Middle(ClientToScreen(header, place)));
            Wait();
            return Listed();
        };
        EXPECT_EQ(Listed(), (Texts{"z", "A.txt", "b.txt", "c.jpg", "d.jpg"}));
        Texts sizes;
        for (int i = 0; i < List().GetItemCount(); i++)
            sizes.push_back(List().GetItem(i)->GetText(FD_SIZE_COLUMN));
        EXPECT_EQ(sizes, (Texts{"", "1 KB", "1 KB", "2 KB", "0 KB"}));
        EXPECT_EQ(click(FD_SIZE_COLUMN), (Texts{"z", "d.jpg", "A.txt", "b.txt", "c.jpg"}));
        EXPECT_EQ(click(FD_SIZE_COLUMN), (Texts{"c.jpg", "b.txt", "A.txt", "d.jpg", "z"}));
        EXPECT_EQ(click(FD_TYPE_COLUMN), (Texts{"z", "c.jpg", "d.jpg", "A.txt", "b.txt"}));
        EXPECT_EQ(click(FD_DATE_COLUMN)[1], "d.jpg");
    });
    EXPECT_THAT(program.requests, testing::IsEmpty());
}

// The others take what their words need. What a person has dragged stays.
TEST_F(FileView, TheNameHasWhatTheOtherColumnsLeave) {
    using Widths = std::vector<int>;
    const auto widths = [&] {
        Widths all;
        for (int i = 0; i < FD_COLUMN_COUNT; i++)
            all.push_back(List().GetColumnWidth(i));
        EXPECT_EQ(std::accumulate(all.begin(), all.end(), 0), GetClientRect(List()).width());
        return all;
    };
    const auto widen_dialog = [&](int by) {
        Rect place = GetWindowRect(*shown);
        place.right += by;
        MoveWindow(*shown, place);
    };
    Make({"Documents/a.jpg", "Pictures/a.AnEndingThatIsUnusuallyLong"});
    Widths dragged;
    Run(FD_FileDialog({}), [&] {
        widen_dialog(200);
        const Widths before = widths();
        widen_dialog(100);
        EXPECT_EQ(widths(), (Widths{before[0] + 100, before[1], before[2], before[3]}));
        GoTo("Pictures");
        EXPECT_GT(widths()[FD_TYPE_COLUMN], before[FD_TYPE_COLUMN]);

        const Rect header = GetWindowRect(List().GetHeader());
        const Point edge = {header.left + before[0] + before[1], Middle(header).y};
        GoTo("Documents");
        host.Drag(edge + Point{100, 0}, edge + Point{130, 0});
        Wait();
        GoTo("Pictures");
        dragged = widths();
        EXPECT_EQ(dragged[FD_SIZE_COLUMN], before[FD_SIZE_COLUMN] + 30);
    });
    Run(FD_FileDialog({}), [&] {
        GoTo("Pictures");
        EXPECT_EQ(widths(), dragged);
    });
}

// The scroll bars come and go with the rows, and the name with the room that they leave.
TEST_F(FileView, AnyNumberOfFilesIsShown) {
    for (int count = 0; count < 40; count++) {
        if (count > 0)
            Make({"Documents/" + std::to_string(100 + count) + ".jpg"});
        Run(FD_FileDialog({}), [&] {
            GoTo("Documents");
            EXPECT_EQ(List().GetItemCount(), count);
        });
    }
}

TEST_F(FileView, AsksAtOnceForWhatIsInSightAndCancelsWhatLeaves) {
    SetDensity(2);
    MakePhotos(200);
    Make({"Documents/0 folder/"});
    mkfifo(System("Documents/0 pipe.jpg").c_str(), 0600);
    Run(FD_FileDialog(with_pictures), [&] {
        const size_t first_screen = program.requests.size();
        EXPECT_TRUE(first_screen > 6 && first_screen < 30) << first_screen;
        EXPECT_EQ(program.requests[0].order.path, Path("Documents/1000.jpg"));
        EXPECT_EQ(program.requests[0].order.box, (Size{180, 180}));
        Answer(0, 0xFFFF0000);
        program.requests[1].reply({}, "It is broken.");

        host.MovePointer(Middle(List()));
        host.Wheel(-100);
        Wait();
        EXPECT_EQ(program.cancelled.size(), first_screen - 2);
        EXPECT_EQ(program.requests.back().order.path, Path("Documents/1199.jpg"));
        const size_t asked = program.requests.size();
        host.Wheel(100);
        Wait();
        EXPECT_EQ(program.requests.size() - asked, first_screen - 2);
        EXPECT_EQ(ShownFor("1000.jpg"), RGB(255, 0, 0));
    });
    EXPECT_EQ(program.cancelled.size(), program.requests.size() - 2);
}

TEST_F(FileView, AThumbnailOnlyEverGoesToItsOwnFile) {
    MakePhotos(2);
    Make({"Pictures/x.jpg"});
    Run(FD_FileDialog(with_pictures), [&] {
        List().SortBy(FD_NAME_COLUMN, false);
        Answer(0, 0x80800000);
        EXPECT_EQ(ShownFor("1000.jpg"), RGB(255, 127, 127)); // Over white.
        GoTo("Pictures");
        const Colour waiting = ShownFor("x.jpg");
        Answer(1, 0xFF00FF00);
        EXPECT_EQ(ShownFor("x.jpg"), waiting);
        Answer(2, 0xFF0000FF);
        Command(ID_FILES_LARGE);
        EXPECT_EQ(ShownFor("x.jpg"), RGB(0, 0, 255)); // Until the larger one is there.
        EXPECT_EQ(program.requests.back().order.box, (Size{170, 170}));
    });
    Answer(3, 0xFF0000FF); // After the dialog's end.
}

TEST_F(FileView, ThumbnailsKeepToTheirBudget) {
    FD_Thumbnails thumbnails([](const std::string&) {}, 2 * 10 * 10 * 4);
    for (const char* path : {"a", "b", "a", "c", "d"}) {
        thumbnails.Want({path}, 10);
        Answer(program.requests.size() - 1, 0xFFFFFFFF);
    }
    EXPECT_EQ(program.requests.size(), 4u);
    EXPECT_FALSE(thumbnails.Find("b").picture);
    EXPECT_TRUE(thumbnails.Find("a").picture && thumbnails.Find("c").picture);
}

TEST_F(FileView, SelectedFilesCanBeDraggedAway) {
    struct Receiver : DropTarget {
        uint32_t DragEnter(const DataObject&, uint32_t, Point, uint32_t) override { return 1; }
        uint32_t DragOver(uint32_t, Point, uint32_t) override { return DROPEFFECT_COPY; }
        uint32_t Drop(const DataObject& data, uint32_t, Point, uint32_t) override {
            paths = GetDroppedFiles(data);
            return DROPEFFECT_COPY;
        }
        Texts paths;
    };
    const auto receiver = std::make_shared<Receiver>();
    MakePhotos(3);
    Make({"Documents/folder/"});
    Run(FD_FileDialog(with_pictures), [&] {
        RegisterDragDrop(shown->GetFolderTree(), receiver);
        for (const char* label : {"folder", "1002.jpg", "1000.jpg"})
            Click(label);
        host.MovePointer(PlaceOf("1000.jpg"));
        host.Press();
        host.MovePointer(PlaceOf("1001.jpg"));
        host.Then([&] { host.MovePointer(Middle(shown->GetFolderTree())); });
        host.Then([&] { host.Release(); });
    });
    EXPECT_EQ(receiver->paths, (Texts{Path("Documents/1000.jpg"), Path("Documents/1002.jpg")}));
}

} // namespace
