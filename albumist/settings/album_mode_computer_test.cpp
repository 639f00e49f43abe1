#include "albumist/settings/printer/data_files.h"
#include "albumist/settings/testing/settings_test.h"

namespace {

using testing::ElementsAre;

class AlbumTypes : public SettingsTest {
protected:
    ASG_Names TypeNames() {
        ASG_Names names;
        for (const ASG_AlbumTypeName& type : settings.GetAlbumTypeNames())
            names.push_back(type.name);
        return names;
    }
    void Prefer(std::string_view key, const auto& value) { Preferences().Set(key, value); }
};

TEST_F(AlbumTypes, AreThoseThatThePrinterCanPrint) {
    NewAlbum();
    EXPECT_THAT(TypeNames(), ElementsAre("Photo album", "Contact sheet", "One photo a page",
                                         "Prints of one size", "Rows and columns"));
    ChoosePrinter("Photo");
    EXPECT_EQ(TypeNames().back(), "Perforated paper");
    ChoosePrinter("Card");
    EXPECT_THAT(TypeNames(),
                ElementsAre("Stickers", "Photo album", "Prints of one size", "Rows and columns"));
    EXPECT_EQ(settings.GetAlbumType(), ASG_AlbumType::free_layout);
    EXPECT_THAT(settings.GetPagesPerSideList(), ElementsAre(1));
    EXPECT_THAT(settings.GetBindingList(), ElementsAre(ASG_Binding::top, ASG_Binding::none));

    ASG_SetDataFiles({ASG_GetDataFiles().folder, "german"});
    NewAlbum();
    EXPECT_EQ(TypeNames()[0], "Aufkleber");
}

TEST_F(AlbumTypes, AWishThatCannotBeMetGetsTheNearest) {
    using enum ASG_AlbumType;
    const struct {
        const char* printer;
        const char* wish;
        int layout;
        ASG_AlbumType type;
    } cases[] = {
        {"Lab 10", "simple", 0, free_layout},
        {"Lab 10", "fixed_one", 0, one_photo},
        {"Lab 10", "perforated_paper", 201, one_photo},
        {"Photo", "perforated_paper", 202, fixed_layout},
        {"Photo", "fixed_layout", 202, one_photo},
        {"Card", "fixed_one", 0, photo_size},
        {"Card", "contact_sheet", 0, free_layout},
        {"Card", "fixed_layout", 303, photo_size},
        {"Card", "fixed_layout", 42, fixed_layout},
    };
    NewAlbum();
    for (const auto& c : cases) {
        Prefer("printer_name", c.printer);
        Prefer("album_type", c.wish);
        Prefer("layout_idr", c.layout);
        ASSERT_TRUE(NewAlbum());
        EXPECT_EQ(settings.GetAlbumType(), c.type) << c.printer << " " << c.wish;
    }
    EXPECT_EQ(settings.GetFixedLayout()->identifier, 302);
}

TEST_F(AlbumTypes, AFixedLayoutBringsItsPaperAndGivesTheOldOneBack) {
    NewAlbum();
    ChoosePrinter("Card");
    ChoosePaper("100 × 150 mm");
    settings.SetTopMargin(30);
    settings.SetAlbumType(ASG_AlbumType::fixed_layout);
    EXPECT_THAT(settings.GetLayoutNames(), ElementsAre("Two stickers", "One wide sticker"));
    EXPECT_EQ(settings.GetPhysPaperSize().code, 258);
    EXPECT_EQ(settings.GetPhotoCellSize(), (ASG_Size{31, 41}));
    settings.SetLayout(1);
    settings.CommitSettings();
    EXPECT_EQ(settings.GetPageSize(), (ASG_Size{60, 100}));
    EXPECT_EQ(album["fixed_options"].Record("special_desc").Int("identifier"), 302);
    EXPECT_EQ(album.GetFrontCoverState(), ASG_ItemState::none);

    settings.SetAlbumType(ASG_AlbumType::free_layout);
    settings.CommitSettings();
    EXPECT_EQ(settings.GetPhysPaperSize().code, 257);
    EXPECT_EQ(settings.GetOrientation(), PP_Orientation::portrait);
    EXPECT_FALSE(album["margins"].IsSet("top_user_set"));
    EXPECT_FALSE(album["fixed_options"]);
    EXPECT_EQ(album.GetFrontCoverState(), ASG_ItemState::on);
}

TEST_F(AlbumTypes, PerforatedPaperIsPrintedBeyondItsPerforations) {
    NewAlbum();
    ChoosePrinter("Photo");
    settings.SetDuplex(true);
    settings.SetAlbumType(ASG_AlbumType::fixed_layout);
    ASSERT_TRUE(settings.IsOverprintAdjustable());
    EXPECT_EQ(settings.GetOverprintNames()[settings.GetOverprintIndex()], "3.0 mm");
    settings.SetOverprintIndex(3);
    settings.CommitSettings();

    const ASG_Record fixed = album["fixed_options"];
    EXPECT_EQ(fixed.Size("photo_height", "photo_width"), (ASG_Size{103, 153}));
    EXPECT_EQ(fixed.Float("perf_overprint"), 1.5);
    EXPECT_EQ(fixed.Elements("perforations").size(), 6u);
    EXPECT_TRUE(fixed.IsSet("autoclip"));
    EXPECT_FALSE(settings.IsDuplexOn());
    EXPECT_FALSE(settings.IsBorderlessOn());
    EXPECT_EQ(printer.GetDuplex(), PP_Duplex::simplex);
}

TEST_F(AlbumTypes, PrintsOfOneSizeNeverLieBackToBack) {
    NewAlbum();
    ChoosePrinter("Photo");
    settings.SetDuplex(true);
    const auto has_two_sides = [&](ASG_AlbumType type) {
        settings.SetAlbumType(type);
        settings.CommitSettings();
        EXPECT_EQ(settings.IsDuplexAvailable(), settings.IsDuplexOn());
        EXPECT_EQ(printer.GetDuplex() != PP_Duplex::simplex, settings.IsDuplexOn());
        return settings.IsDuplexOn();
    };
    EXPECT_TRUE(has_two_sides(ASG_AlbumType::free_layout));
    NewAlbum(false); // The next one begins as this one was.
    EXPECT_FALSE(has_two_sides(ASG_AlbumType::photo_size));
    ChoosePaper("100 × 150 mm");
    EXPECT_FALSE(has_two_sides(ASG_AlbumType::photo_size));
    OpenAlbum(album.Save());
    EXPECT_FALSE(settings.IsDuplexOn());
    EXPECT_TRUE(has_two_sides(ASG_AlbumType::contact_sheet));
    EXPECT_TRUE(has_two_sides(ASG_AlbumType::free_layout));
}

TEST_F(AlbumTypes, TheShippedPerforatedPapersHoldTheirPhotos) {
    const ASG_FixedLayouts& layouts = ASG_PerforatedPapers().layouts;
    ASSERT_EQ(layouts.size(), 6u);
    for (const auto& layout : layouts) {
        const double x = layout->photo_size.width / 2 + 3;
        const double y = layout->photo_size.height / 2 + 3;
        for (const UT_Point& centre : layout->photo_centres) {
            EXPECT_GE(std::min(centre.x, layout->paper.width - centre.x) - x, 5) << layout->name;
            EXPECT_GE(std::min(centre.y, layout->paper.length - centre.y) - y, 5) << layout->name;
        }
    }
    ASG_SetDataFiles({});
    EXPECT_TRUE(ASG_PrinterRules().empty());
}

TEST_F(AlbumTypes, AContactSheetStoresItsGridAndDetails) {
    NewAlbum();
    settings.SetAlbumType(ASG_AlbumType::contact_sheet);
    for (int count : {5, 0, 51}) {
        settings.SetContactRows(count);
        settings.SetContactColumns(count == 5 ? 4 : count);
    }
    settings.CommitSettings();
    EXPECT_EQ(album["contact_sheet_settings"].Int("num_rows"), 5);
    EXPECT_EQ(album["contact_sheet_settings"].Int("num_cols"), 4);
    EXPECT_EQ(album["contact_sheet_settings"].Text("exif"), "medium");
    EXPECT_FALSE(album["booklet_settings"]);

    settings.SetContactInfoIndex(0);
    settings.CommitSettings();
    EXPECT_EQ(Preferences().Text("contact_info_level"), "none");
    OpenAlbum(album.Save());
    EXPECT_EQ(settings.GetContactInfoLevel(), 0);
    EXPECT_EQ(settings.GetContactRows(), 5);
}

TEST_F(AlbumTypes, BindingsFollowFromSidesAndOrientation) {
    using enum ASG_Binding;
    using enum PP_Orientation;
    const struct {
        bool duplex;
        int pages;
        PP_Orientation orientation;
        std::vector<ASG_Binding> offered;
        ASG_Binding chosen;
        PP_Duplex mode;
        ASG_Size page;
    } cases[] = {
        {false, 1, portrait, {none, left, top}, top, PP_Duplex::simplex, {297, 210}},
        {false, 2, portrait, {left, top}, top, PP_Duplex::simplex, {210, 148.5}},
        {true, 1, portrait, {none, left, top}, left, PP_Duplex::long_edge, {297, 210}},
        {true, 1, portrait, {none, left, top}, top, PP_Duplex::short_edge, {297, 210}},
        {true, 1, landscape, {none, left, top}, top, PP_Duplex::long_edge, {210, 297}},
        {true, 1, landscape, {none, left, top}, none, PP_Duplex::short_edge, {210, 297}},
        {true, 2, portrait, {left}, left, PP_Duplex::short_edge, {210, 148.5}},
        {true, 2, landscape, {top}, top, PP_Duplex::short_edge, {148.5, 210}},
    };
    NewAlbum();
    ChoosePrinter("PDF file");
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        settings.SetDuplex(c.duplex);
        settings.SetPagesPerSideIndex(c.pages - 1);
        settings.SetPageOrientation(c.orientation);
        EXPECT_EQ(settings.GetBindingList(), c.offered);
        settings.SetBindingIndex(std::ranges::find(c.offered, c.chosen) - c.offered.begin());
        settings.CommitSettings();
        EXPECT_EQ(printer.GetDuplex(), c.mode);
        EXPECT_EQ(settings.GetPageSize(), c.page);
        EXPECT_EQ(ICI_GetHandle<PRT_RenderMap>(album["booklet_settings"]["render_page_map_"]) !=
                      nullptr,
                  c.pages == 2);
    }
    EXPECT_EQ(album["booklet_settings"].Text("binding"), "top");
    EXPECT_EQ(album["margins"].Text("swap"), "vert");

    OpenAlbum(R"([struct booklet_settings = [struct pages_per_side = 4, binding = "left_intlv"]])");
    EXPECT_EQ(settings.GetPagesPerSide(), 2);
}

} // namespace
