// What the three kinds of export write, and what a browser makes of it.

#include "albumist/document/album_pages.h"
#include "albumist/document/album_photos.h"
#include "albumist/document/album_printing.h"
#include "albumist/document/album_settings.h"
#include "albumist/export/export_test.h"
#include "albumist/export/file_names.h"
#include "albumist/export/frame_maker.h"
#include "albumist/export/qualities.h"
#include "albumist/foundation/script_value.h"

namespace {

using namespace testing;

class ExportedFiles : public ExportTest {
protected:
    void MakeBare() {
        document.stored_settings().SetPageNumbering(ASG_ItemState::off);
        document.stored_settings().SetCovers(ASG_ItemState::off, ASG_ItemState::off);
        document.stored_settings().UpdateToNewSettings();
    }
    void SetPageCount(int count) {
        while (document.printing().GetNumPrintablePages() < count)
            document.pages().InsertPage();
        ASSERT_EQ(document.printing().GetNumPrintablePages(), count);
    }

    // What a command prints. The test fails when it does.
    static std::string Output(const std::string& command) {
        std::string output;
        FILE* pipe = popen(command.c_str(), "r");
        for (int character; (character = fgetc(pipe)) != EOF;)
            output += static_cast<char>(character);
        EXPECT_EQ(pclose(pipe), 0) << command;
        return output;
    }
    std::string InFolder(const std::string& command) const {
        return Output("cd '" + folder.string() + "' && " + command);
    }
    std::string WalkInBrowser(size_t photos) {
        return InFolder("python3 '" + platform::SourcePath("albumist/export/walk_in_browser.py") +
                        "' . " + std::to_string(document.printing().GetNumPrintablePages()) + " " +
                        std::to_string(photos));
    }
};

TEST_F(ExportedFiles, OnePageHasNoLinks) {
    MakeBare();
    SetPageCount(1);
    Export(web_pages);
    EXPECT_THAT(Files(), ElementsAre("page_1.html", "pages/page_1_S_export.jpg"));
    EXPECT_THAT(Read("page_1.html"), AllOf(HasSubstr("<B>Page 1 of 1</B>"), Not(HasSubstr("<A"))));
}

TEST_F(ExportedFiles, APageInTheMiddleLeadsBothWays) {
    SetPageCount(3);
    Export(web_pages);
    const UT_Rect bounds = document.GetAlbumRenderBounds();
    EXPECT_EQ(WithoutStamps(Read("page_2.html")),
              "<HTML>\n<HEAD>\n\t<TITLE>Page 2</TITLE>\n</HEAD>\n<BODY BGCOLOR=WHITE>\n<CENTER>\n"
              "\t<TABLE COLS=1 WIDTH=" +
                  std::to_string(int(bounds.xmax - bounds.xmin)) +
                  " CELLPADDING=0 CELLSPACING=0 BORDER=0>\n\t\t<TR>\n\t\t\t<TD>\n"
                  "\t\t\t\t<TABLE CELLPADDING=0 CELLSPACING=0 BORDER=0 WIDTH=100%>\n"
                  "\t\t\t\t\t<TR>\n\t\t\t\t\t\t<TD ALIGN=LEFT VALIGN=CENTER WIDTH=100>"
                  "<A HREF=\"page_1.html\"><IMG SRC=\"first_link.gif\" BORDER=0></A>"
                  "<A HREF=\"page_1.html\"><IMG SRC=\"prev_link.gif\" BORDER=0></A></TD>\n"
                  "\t\t\t\t\t\t<TD ALIGN=CENTER VALIGN=CENTER><B>Page 2 of 3</B></TD>\n"
                  "\t\t\t\t\t\t<TD ALIGN=RIGHT VALIGN=CENTER WIDTH=100>"
                  "<A HREF=\"page_3.html\"><IMG SRC=\"next_link.gif\" BORDER=0></A>"
                  "<A HREF=\"page_3.html\"><IMG SRC=\"last_link.gif\" BORDER=0></A></TD>\n"
                  "\t\t\t\t</TABLE>\n\t\t\t</TD>\n\t\t</TR>\n\t\t<TR>\n\t\t\t<TD>\n"
                  "\t\t\t\t<font size=\"-2\">&nbsp;</font>\t\t\t</TD>\n\t\t</TR>\n"
                  "\t\t<TR>\n\t\t\t<TD>\n"
                  "\t\t\t\t<TABLE CELLPADDING=0 CELLSPACING=0 BORDER=1><TR><TD>"
                  "<IMG SRC=\"pages/page_2_S_export.jpg\" BORDER=0></TD></TR></TABLE>\n"
                  "\t\t\t</TD>\n\t\t</TR>\n\t</TABLE>\n</CENTER>\n</BODY>\n</HTML>\n");
    EXPECT_EQ(InFolder("identify -format '%wx%h ' *.gif"), "50x47 50x47 38x47 38x47 ");
}

TEST_F(ExportedFiles, TheQualitySetsTheSizes) {
    AddPhotos({"a.jpg"});
    const UT_Rect bounds = document.GetAlbumRenderBounds();
    const auto measure = [&](const std::string& what, const std::string& files) {
        return std::stod(InFolder("identify -format '%[fx:" + what + "]' " + files));
    };
    const struct {
        double dots_per_inch, page_height, thumbnail, photo_area;
    } levels[] = {{36, 810, 78, 900'000}, {72, 885, 113, 1'800'000}, {180, 1335, 140, 3'600'000}};
    static_assert(std::size(levels) == std::size(EW_qualities));
    for (int level = 0; const auto& expected : levels) {
        job.SetLevel(level++);
        Export(pictures);
        EXPECT_NEAR(measure("w", "page_1_*"),
                    (bounds.xmax - bounds.xmin) / 25.4 * expected.dots_per_inch, 1);
        Export(web_album);
        EXPECT_NEAR(measure("h", "pages/page_1_*_export.jpg"), expected.page_height, 1);
        EXPECT_NEAR(measure("h", "pages/page_1_*_thumbnail.jpg"), expected.thumbnail, 1);
        EXPECT_NEAR(measure("w*h", "photos/*") / expected.photo_area, 1, 0.01);
    }
}

TEST_F(ExportedFiles, APhotosLinkLiesWhereItsPictureDoes) {
    MakeBare();
    AddPhotos({"a.jpg"});
    job.SetLevel(2);
    Export(web_album);
    int x[4], y[4], left, top, width;
    const std::string page = Read("page_1.html");
    ASSERT_EQ(sscanf(page.c_str() + page.find("coords="), "coords=\"%d,%d,%d,%d,%d,%d,%d,%d\"", x,
                     y, x + 1, y + 1, x + 2, y + 2, x + 3, y + 3),
              8);
    std::istringstream(InFolder("convert pages/page_1_*_export.jpg -bordercolor white -border 1 "
                                "-fuzz 25% -trim -format '%X %Y %w' info:")) >>
        left >> top >> width;
    EXPECT_NEAR(x[3], left - 1, 2);
    EXPECT_NEAR(y[3], top - 1, 2);
    EXPECT_NEAR(x[2], left - 1 + width, 2);
}

// As on a paper with a strip to tear off at its foot only.
TEST_F(ExportedFiles, APhotosLinkFollowsTheTopOfThePicture) {
    MakeBare();
    AddPhotos({"a.jpg"});
    const ici::Root page = ICI_Hold(document.pages().GetPages()->at(0));
    const auto first_y = [&](double ymin, double ymax) {
        const UT_Rect bounds = {.xmax = 200, .ymin = ymin, .ymax = ymax};
        return ICI_2int(script::call<ici::Value>("alb_ewfm_get_photo_extents", page,
                                                 document.pages().PagePhotos(page)->at(0), 2.0,
                                                 bounds)
                            .at(1));
    };
    EXPECT_EQ(first_y(20, 290), first_y(0, 290));
    EXPECT_EQ(first_y(0, 280), first_y(0, 290) - 20);
}

TEST_F(ExportedFiles, AFullColourComesOutAsItIs) {
    MakeBare();
    Output("convert -size 900x600 'xc:rgb(242,0,58)' -quality 100 '" +
           (home / "pink.jpg").string() + "'");
    const AB_PhotoToAdd pink[] = {{Inside(home / "pink.jpg")}};
    document.AddPhoto(pink);
    program.Settle();
    Export(web_album);
    int red, green, blue;
    std::istringstream(InFolder("convert pages/page_1_*_export.jpg -gravity center -crop 9x9+0+0 "
                                "-format '%[fx:int(255*mean.r)] %[fx:int(255*mean.g)] "
                                "%[fx:int(255*mean.b)]' info:")) >>
        red >> green >> blue;
    EXPECT_NEAR(red, 242, 2);
    EXPECT_NEAR(green, 0, 2);
    EXPECT_NEAR(blue, 58, 2);
}

TEST_F(ExportedFiles, ATurnedPhotoHasSmoothSides) {
    MakeBare();
    Output("convert -size 900x600 xc:black '" + (home / "black.jpg").string() + "'");
    const AB_PhotoToAdd black[] = {{Inside(home / "black.jpg")}};
    document.AddPhoto(black);
    program.Settle();
    const ici::Root photos = document.pages().PagePhotos(document.pages().GetPages()->at(0));
    document.photos().PhotoUserTransform(photos->at(0), UT_Matrix::Rotation(0.1), false, false,
                                         true);
    Export(web_album);

    // Steps have nothing between black and white. Of a smooth side most pixels are grey.
    for (const std::string files : {"pages/page_1_*_export.jpg", "photos/*"}) {
        double greys = 0, blacks = 0;
        std::istringstream(InFolder("convert " + files +
                                    " -colorspace gray \\( -clone 0 -solarize 50% -threshold 25% "
                                    "\\) \\( -clone 0 -negate -threshold 50% \\) -delete 0 "
                                    "-format '%[fx:mean*w*h] ' info:")) >>
            greys >> blacks;
        EXPECT_GT(greys, 1.5 * std::sqrt(blacks)) << files;
    }
}

TEST(ExportedNames, APhotosNameMeansNothingInALinkOrAPattern) {
    const std::pair<std::string, std::string> cases[] = {
        {"my trip #2.jpg", "my_trip__2"},
        {"%s\"'<>&?*|\uF05C\uF03A\n.old.jpg", "_s___________"},
        {"Grüße.jpg", "Grüße"},
        {"Stra\u00C3\u009Fe.jpg", "Stra\u00C3_e"},
        {".jpg", ""},
        {std::string(250, 'x') + ".jpg", std::string(200, 'x')},
    };
    for (const auto& [name, safe] : cases)
        EXPECT_EQ(EW_PhotoImage(5, "C:\\a.b\\" + name, "11000"),
                  "photo_5_" + safe + "_11000_export.jpg");
}

TEST_F(ExportedFiles, OnlyTheMakerAtWorkAnswersTokens) {
    EW_FrameMaker maker(document);
    EXPECT_EQ(maker.ExpandToken("ewfm_unheard_of"), "default handler result");
    EXPECT_THROW(script::call("EWFM_generate_token", maker, "ewfm_copyright"), ICI_Exception);
    EXPECT_THROW(script::call("EWFM_generate_token", Scripting().make_memory(64), "ewfm_copyright"),
                 ICI_Exception);
}

TEST_F(ExportedFiles, ABrowserWalksBothKindsWhateverTheNames) {
    const std::string title = "</title><script>alert(\"Zoë\")<!-- \\1 [ewfm_main_total_pages] &lt;";
    const Texts names = {"my trip #2.jpg",
                         "100%s %41?.jpg",
                         "\"><img src=x onerror=alert(1)>.jpg",
                         "Tom's & 12:30 a\\b.jpg",
                         "\\[ewfm_page_n_of_m] [ewfm_copyright].jpg",
                         "Grüße 日本 🌄.jpg"};
    AddPhotos(names);
    document.SetTitle(title + ".album");

    Export(web_album);
    for (const std::string& file : Files())
        if (file.ends_with(".html")) {
            EXPECT_THAT(Read(file),
                        AllOf(Each(AllOf(Gt('\0'), Lt('\x7F'))), StartsWith("<!DOCTYPE"),
                              Not(HasSubstr("[ewfm_")), Not(HasSubstr("\\[")),
                              Not(HasSubstr("default handler"))));
        }
    const std::string shown = WalkInBrowser(names.size());
    EXPECT_THAT(shown, StartsWith(title + "\n"));
    for (std::string name : names) {
        std::erase(name, '\'');
        EXPECT_THAT(shown, HasSubstr("\n" + name + "\n"));
    }

    Export(web_pages);
    WalkInBrowser(0);
}

} // namespace
