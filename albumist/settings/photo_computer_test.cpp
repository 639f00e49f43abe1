#include "albumist/settings/photo_computer.h"

#include "albumist/settings/testing/settings_test.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::Not;

class PhotoPlaces : public SettingsTest {
protected:
    void ChooseSize(const char* name) {
        const ASG_Names& names = settings.GetPhotoSizeNames();
        settings.SetPhotoSizeIndex(
            static_cast<int>(std::ranges::find(names, name) - names.begin()));
    }
};

TEST(PhotoGrid, HoldsAsManyAsFit) {
    const struct {
        ASG_Size area;
        ASG_Size photo;
        ASG_PhotoGrid grid;
    } cases[] = {
        {{257, 200}, {127, 89}, {{2, 2}, false}},   {{200, 190}, {89, 127}, {{1, 2}, true}},
        {{49, 98}, {49, 49.00005}, {{1, 1}, true}}, {{100, 150}, {300, 200}, {{1, 1}, true}},
        {{150, 100}, {300, 200}, {{1, 1}, false}},  {{-5, -5}, {10, 10}, {{1, 1}, false}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ASG_FitPhotos(c.area, c.photo), c.grid) << &c - cases;
}

TEST_F(PhotoPlaces, PrintsOfOneSizeLieSideBySideInTheMiddle) {
    NewAlbum();
    settings.SetAlbumType(ASG_AlbumType::photo_size);
    settings.SetPhotoSizeIndex(1);
    settings.CommitSettings();
    const ASG_Record fixed = album["fixed_options"];
    EXPECT_EQ(fixed.Size("photo_height", "photo_width"), (ASG_Size{127, 89}));
    EXPECT_THAT(ReadPointList(fixed["photo_centres"]),
                ElementsAre(UT_Point{60.5, 218.5}, UT_Point{149.5, 218.5}, UT_Point{60.5, 91.5},
                            UT_Point{149.5, 91.5}));
    EXPECT_EQ(fixed.Record("special_desc").Text("type"), "photo_size");
    EXPECT_TRUE(fixed.IsSet("autoclip"));

    settings.SetAutoclip(false);
    settings.CommitSettings();
    EXPECT_FALSE(album["fixed_options"].IsSet("autoclip"));
    EXPECT_EQ(Preferences().Int("no_autoclip"), 1);
}

TEST_F(PhotoPlaces, NewSheetsSpareTheEdgesOfAPrinterThatNeedsNoMargin) {
    NewAlbum();
    ChoosePrinter("PDF file");
    settings.SetAlbumType(ASG_AlbumType::photo_size);
    ChooseSize("Passport (35 × 45 mm)");
    EXPECT_EQ(settings.GetPhotoCellSize(), (ASG_Size{35, 45}));
    EXPECT_EQ(settings.GetPhotoCentres().size(), 7 * 4u);
    settings.CommitSettings();
    OpenAlbum(album.Save());
    EXPECT_EQ(settings.GetPhotoCentres().size(), 7 * 4u);

    // An album from before has sheets of 5 × 6, up to the edge.
    ASG_Record fixed = album["fixed_options"];
    fixed.Set("photo_height", 45.0);
    fixed.Set("photo_width", 35.0);
    fixed.Set("photo_centres", PointListToScript(std::vector<UT_Point>(30)));
    OpenAlbum(album.Save());
    EXPECT_EQ(settings.GetPhotoCellSize(), (ASG_Size{45, 35}));
    EXPECT_EQ(settings.GetPhotoCentres().size(), 5 * 6u);

    ChooseSize("20 × 25 cm (8 × 10 in)"); // It fits only without an edge.
    EXPECT_EQ(settings.GetPhotoCellSize(), (ASG_Size{254, 203}));
    ChoosePaper("100 × 150 mm");
    EXPECT_EQ(settings.GetPhotoCentres().size(), 1u);
}

TEST_F(PhotoPlaces, APrintFillsPhotoPaper) {
    printers.Amend("Lab 10", "margins = 0 0 0 0\n"
                             "paper = 257 100 150 10 × 15 cm\n"
                             "paper = 258 127 177.8 5 × 7 in\n"
                             "paper = 259 152.4 203.2 6 × 8 in\n"
                             "paper = 260 127 127 13 × 13 cm\n");
    NewAlbum();
    settings.SetAlbumType(ASG_AlbumType::photo_size);
    ChoosePaper("5 × 7 in");
    ChooseSize("13 × 18 cm (5 × 7 in)");
    EXPECT_EQ(settings.GetPhotoCellSize(), (ASG_Size{178, 127}));
    EXPECT_THAT(settings.GetPhotoCentres(), ElementsAre(UT_Point{63.5, 88.9}));

    ChoosePaper("10 × 15 cm");
    ChooseSize("10 × 15 cm");
    EXPECT_EQ(settings.GetPhotoCellSize(), (ASG_Size{150, 100}));
    EXPECT_THAT(settings.GetPhotoCentres(), ElementsAre(UT_Point{50, 75}));
    ChooseSize("Passport (35 × 45 mm)");
    EXPECT_EQ(settings.GetPhotoCentres().size(), 4 * 2u);

    // An album from before has margins there, and keeps its sheets as they are.
    settings.CommitSettings();
    const std::vector<UT_Point> before{{27.5, 116.5}, {72.5, 116.5}, {27.5, 81.5},
                                       {72.5, 81.5},  {27.5, 46.5},  {72.5, 46.5}};
    album["fixed_options"].Set("photo_centres", PointListToScript(before));
    OpenAlbum(album.Save());
    EXPECT_EQ(settings.GetPhotoCentres(), before);
    EXPECT_THAT(settings.GetPhotoSizeNames(), Contains("10 × 15 cm"));

    // Also where new ones would be turned.
    ChoosePaper("6 × 8 in");
    ChooseSize("10 × 15 cm");
    EXPECT_EQ(settings.GetPhotoCellSize(), (ASG_Size{100, 150}));
    settings.CommitSettings();
    album["fixed_options"].Set("photo_height", 150.0);
    album["fixed_options"].Set("photo_width", 100.0);
    album["fixed_options"].Set("photo_centres",
                               PointListToScript(std::vector<UT_Point>{{76.2, 108.1}}));
    OpenAlbum(album.Save());
    EXPECT_EQ(settings.GetPhotoCellSize(), (ASG_Size{150, 100}));
    EXPECT_THAT(settings.GetPhotoCentres(), ElementsAre(UT_Point{76.2, 108.1}));

    // Also one that is as wide as paper cut in inches.
    for (const char* key : {"photo_height", "photo_width"})
        album["fixed_options"].Set(key, 152.4);
    album["fixed_options"].Set("special_desc", ici::Value());
    OpenAlbum(album.Save());
    EXPECT_EQ(settings.GetPhotoCellSize(), (ASG_Size{152.4, 152.4}));

    // An earlier one could have as many of this size, but elsewhere.
    ChoosePaper("13 × 13 cm");
    settings.SetPhotoHeight(28);
    settings.SetPhotoWidth(30);
    settings.CommitSettings();
    const std::vector<UT_Point> today = settings.GetPhotoCentres();
    OpenAlbum(album.Save());
    EXPECT_EQ(settings.GetPhotoCentres(), today);
}

TEST_F(PhotoPlaces, APrintReachesTheEdgeOfPaperThatItFills) {
    const auto is_filled = [&] {
        settings.CommitSettings();
        return settings.IsBorderlessOn();
    };
    NewAlbum();
    ChoosePrinter("Photo");
    settings.SetBorderlessRequested(false); // That is for other kinds of album.
    settings.SetAlbumType(ASG_AlbumType::photo_size);
    EXPECT_FALSE(is_filled());
    const ASG_Names papers = settings.GetPhysSizeNames();
    ChoosePaper("100 × 150 mm");
    EXPECT_TRUE(is_filled());
    EXPECT_THAT(settings.GetMediaTypeNames(), Not(Contains("Plain paper")));
    EXPECT_EQ(settings.GetPhysSizeNames(), papers);
    const auto expect_print = [&] {
        EXPECT_EQ(settings.GetPhotoSize(), (ASG_Size{150, 100}));
        EXPECT_EQ(settings.GetPhotoCellSize(), (ASG_Size{156, 106})); // No white line stays.
        EXPECT_THAT(settings.GetPhotoCentres(), ElementsAre(UT_Point{50, 75}));
    };
    expect_print();
    const std::string saved = album.Save();

    // All others lie inside the usual margins, also in albums from before.
    ChooseSize("9 × 9 cm");
    EXPECT_FALSE(is_filled());
    OpenAlbum(album.Save());
    EXPECT_THAT(settings.GetPhotoSizeNames(), Contains("10 × 15 cm"));
    EXPECT_THAT(settings.GetPhotoCentres(), ElementsAre(UT_Point{50, 81.5}));
    EXPECT_THAT(settings.GetMediaTypeNames(), Contains("Plain paper"));
    EXPECT_THAT(settings.GetPhotoSizeNames(), Not(Contains("9 × 13 cm (3½ × 5 in)")));

    OpenAlbum(saved);
    expect_print();
    settings.SetPhotoWidth(80);
    EXPECT_FALSE(is_filled());
    EXPECT_EQ(settings.GetPhotoSize(), (ASG_Size{110, 80}));

    ChooseSize("10 × 15 cm");
    EXPECT_TRUE(is_filled());
    for (const char* unfilled : {"A5", "A4"}) {
        ChoosePaper(unfilled);
        EXPECT_FALSE(is_filled());
        ChoosePaper("100 × 150 mm");
        EXPECT_TRUE(is_filled());
    }
    settings.Checkpoint();
    ChoosePaper("A5");
    settings.RestoreCheckpoint();
    EXPECT_TRUE(is_filled());
    ChoosePrinter("Card");
    EXPECT_FALSE(is_filled());
    ChoosePrinter("Photo");
    ChooseSize("10 × 15 cm");
    EXPECT_TRUE(is_filled());

    NewAlbum(false);
    EXPECT_TRUE(is_filled());
    settings.SetAlbumType(ASG_AlbumType::one_photo);
    settings.SetAlbumType(ASG_AlbumType::free_layout);
    EXPECT_FALSE(is_filled());
}

TEST_F(PhotoPlaces, APrintAsLargeAsItsPaperGoesUpToTheMarginsOfOtherPrinters) {
    printers.Amend("Lab 10", "paper = 257 100 150 100 × 150 mm\n"
                             "margins = 3 12 4 4\n"
                             "paper = 258 127 178 13 × 18 cm\n"
                             "paper = 259 74 105 A7\n");
    NewAlbum();
    settings.SetAlbumType(ASG_AlbumType::photo_size);
    const auto expect_print = [&](ASG_Size size, ASG_Size cell, UT_Point centre) {
        settings.CommitSettings();
        OpenAlbum(album.Save());
        EXPECT_THAT(album.changed, testing::IsEmpty());
        EXPECT_EQ(settings.GetPhotoSize(), size);
        EXPECT_EQ(settings.GetPhotoCellSize(), cell);
        EXPECT_THAT(settings.GetPhotoCentres(), ElementsAre(centre));
    };
    for (const char* paper : {"A7", "100 × 150 mm"}) // A wrong one first, and its size.
        ChoosePaper(paper);
    expect_print({150, 100}, {140, 90}, {50, 75});
    ChoosePaper("13 × 18 cm"); // Its sheet has no room for the one before.
    expect_print({178, 127}, {163, 119}, {63.5, 93.5});
    printers.Describe("Upside down", "resolutions = 254\n"
                                     "margins = 12 3 4 4\n"
                                     "paper = 258 127 178 13 × 18 cm\n");
    OpenAlbum(album.Save());
    ChoosePrinter("Upside down");
    expect_print({178, 127}, {163, 119}, {63.5, 84.5});
    ChoosePrinter("Lab 10");
    settings.SetPageOrientation(PP_Orientation::landscape);
    expect_print({178, 127}, {119, 163}, {84.5, 63.5});

    // Albums from before have squares.
    ChoosePaper("100 × 150 mm");
    ChooseSize("9 × 9 cm");
    expect_print({89, 89}, {89, 89}, {68.5, 50});

    // One photo a page has no size of its own.
    settings.SetAlbumType(ASG_AlbumType::one_photo);
    settings.CommitSettings();
    OpenAlbum(album.Save());
    settings.SetAlbumType(ASG_AlbumType::photo_size);
    expect_print({150, 100}, {90, 140}, {75, 50});
}

TEST_F(PhotoPlaces, OnlySizesThatFitAreOffered) {
    NewAlbum();
    settings.SetAlbumType(ASG_AlbumType::photo_size);
    settings.SetPhotoSizeIndex(6);
    EXPECT_EQ(settings.GetPhotoSize(), (ASG_Size{240, 180}));
    EXPECT_EQ(settings.GetMaxPhotoSize(), (ASG_Size{257, 200}));
    ChoosePaper("A5");
    EXPECT_THAT(settings.GetPhotoSizeNames(), Not(Contains("18 × 24 cm")));
    EXPECT_EQ(settings.GetPhotoSize(), (ASG_Size{150, 100}));
}

TEST_F(PhotoPlaces, TypingASizeMakesItThePersonsOwn) {
    NewAlbum();
    settings.SetAlbumType(ASG_AlbumType::photo_size);
    for (double width : {9.0, 258.0, 100.0})
        settings.SetPhotoWidth(width);
    EXPECT_EQ(settings.GetPhotoSizeIndex(), 0);

    settings.SetPhotoWidth(190);
    settings.SetPhotoHeight(195); // One fits either way, so it is turned.
    settings.CommitSettings();
    EXPECT_EQ(settings.GetPhotoSizeNames()[settings.GetPhotoSizeIndex()], "My own size");
    EXPECT_EQ(settings.GetPhotoCellSize(), (ASG_Size{190, 195}));
    const std::string saved = album.Save();

    settings.SetPhotoHeight(50);
    settings.CommitSettings();
    OpenAlbum(saved);
    ChoosePaper("Letter");
    EXPECT_EQ(settings.GetPhotoSize(), (ASG_Size{195, 190}));
    ChoosePaper("A5");
    EXPECT_EQ(settings.GetPhotoSize(), (ASG_Size{170, 138}));
}

TEST_F(PhotoPlaces, RowsAndColumnsShareWhatTheMarginsLeave) {
    NewAlbum();
    settings.SetAlbumType(ASG_AlbumType::rows_and_columns);
    EXPECT_EQ(settings.GetRowsColumnsNames()[0], "2 photos in 1 row");
    EXPECT_EQ(settings.GetRowsColumnsNames()[8], "6 photos in 3 rows");
    settings.SetRowsColumnsIndex(8);
    settings.SetTopMargin(17);
    EXPECT_EQ(settings.GetPhotoCellSize(), (ASG_Size{90, 95}));
    EXPECT_EQ(settings.GetPhotoCentres().front(), (UT_Point{57.5, 235}));
    EXPECT_EQ(settings.GetPhotoCentres().back(), (UT_Point{152.5, 55}));

    settings.SetAlbumType(ASG_AlbumType::one_photo);
    settings.CommitSettings();
    OpenAlbum(album.Save());
    EXPECT_EQ(settings.GetAlbumType(), ASG_AlbumType::one_photo);
    EXPECT_THAT(settings.GetPhotoCentres(), ElementsAre(UT_Point{105, 148.5}));
}

TEST_F(PhotoPlaces, RowsAndColumnsBeginAsThePaperLies) {
    using enum PP_Orientation;
    const auto turn = [&](PP_Orientation orientation) {
        settings.SetPageOrientation(orientation);
        settings.CommitSettings();
    };
    const auto choice = [&] {
        settings.SetAlbumType(ASG_AlbumType::rows_and_columns);
        settings.CommitSettings();
        return settings.GetRowsColumnsNames()[settings.GetRowsColumnsIndex()];
    };
    const auto choose_one_photo = [&] { // That is no choice among these.
        settings.SetAlbumType(ASG_AlbumType::one_photo);
        settings.CommitSettings();
    };
    NewAlbum();
    choose_one_photo();
    turn(landscape);
    EXPECT_EQ(choice(), "2 photos in 1 row");
    turn(portrait);
    EXPECT_EQ(choice(), "2 photos in 1 row");

    Preferences().Set("num_rows", 0); // Nothing was chosen yet.
    NewAlbum();
    choose_one_photo();
    EXPECT_EQ(choice(), "2 photos in 2 rows");
    settings.SetRowsColumnsIndex(8);
    settings.CommitSettings();
    choose_one_photo();
    NewAlbum();
    EXPECT_EQ(choice(), "6 photos in 3 rows"); // The last one chosen.
}

} // namespace
