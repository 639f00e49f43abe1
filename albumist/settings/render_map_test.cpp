#include "albumist/settings/exceptions.h"
#include "albumist/settings/print_items.h"
#include "albumist/settings/print_selection.h"
#include "albumist/settings/testing/settings_test.h"

namespace {

using testing::ElementsAre;

using Booklets = SettingsTest;

constexpr ASG_Size a4_sheet{297, 210};

RC_Ptr<PRT_RenderMap> BothSides(ASG_Binding binding) {
    return PRT_RenderMap::Make({2, true, PP_Orientation::portrait, binding}, a4_sheet);
}

std::vector<std::vector<int>> PagesOfSides(const PRT_RenderMap& map, int pages) {
    std::vector<std::vector<int>> sides;
    for (int side = 0; side < map.SheetsForPages(pages); side++)
        sides.push_back(map.PagesForSide(side, map.SheetsForPages(pages)));
    return sides;
}

TEST_F(Booklets, PagesComeInTheOrderOfFolding) {
    NewAlbum();
    ChoosePrinter("PDF file");
    settings.SetDuplex(true);
    settings.SetPagesPerSideIndex(1);
    const PRT_RenderMap& map = *settings.GetRenderMap();
    using Sides = std::vector<std::vector<int>>;
    EXPECT_EQ(PagesOfSides(map, 8), (Sides{{0, 3}, {1, 2}, {4, 7}, {5, 6}}));
    EXPECT_THAT(map.SlotsForSide(0)[0].matrix.GetElements(), ElementsAre(0, 1, -1, 0, 210, 148.5));
    EXPECT_TRUE(map.IsRotatedInPrint());
    EXPECT_EQ(PagesOfSides(*BothSides(ASG_Binding::left_interleaved), 6),
              (Sides{{0, 5}, {1, 4}, {2, 3}}));
}

TEST_F(Booklets, EveryPageIsPrintedOnceAndFillsItsPartOfTheSheet) {
    int maps = 0;
    for (int variant = 0; variant < 2 * 2 * 2 * 5 * 2; variant++) {
        const PRT_RenderMap::Booklet booklet{variant & 1 ? 4 : 2, (variant & 2) != 0,
                                             static_cast<PP_Orientation>(variant >> 2 & 1),
                                             static_cast<ASG_Binding>(variant >> 4)};
        const ASG_Size sheet =
            ASG_Oriented(variant & 8 ? ASG_Size{500, 100} : a4_sheet, booklet.orientation);
        RC_Ptr<PRT_RenderMap> map;
        try {
            map = PRT_RenderMap::Make(booklet, sheet);
        } catch (const ASG_AlbumTypeException&) {
            continue;
        }
        SCOPED_TRACE(variant);
        maps++;
        for (int pages = 0; pages < 14; pages++) {
            std::vector<int> printed(pages);
            for (const std::vector<int>& side : PagesOfSides(*map, pages)) {
                for (int page : side) {
                    if (page < pages)
                        printed.at(page)++;
                }
            }
            EXPECT_THAT(printed, testing::Each(1)) << pages << " pages";
        }

        const ASG_Size upright = ASG_Oriented(sheet, PP_Orientation::portrait);
        const ASG_Size page = ASG_Oriented(
            {upright.height / 2, upright.width * 2 / booklet.pages_per_side}, booklet.orientation);
        for (int side : {0, 1}) {
            UT_Rect covered{1000, 0, 1000, 0};
            for (const PRT_Slot& slot : map->SlotsForSide(side)) {
                const UT_Rect place =
                    UT_Rect::Around(slot.matrix.Transform({0, 0}),
                                    slot.matrix.Transform({page.width, page.height}));
                EXPECT_EQ(
                    place,
                    (UT_Rect{slot.clip.xmin.value_or(0), slot.clip.xmax.value_or(sheet.width),
                             slot.clip.ymin.value_or(0), slot.clip.ymax.value_or(sheet.height)}));
                covered = covered.Union(place);
            }
            EXPECT_EQ(covered, (UT_Rect{0, sheet.width, 0, sheet.height}));
        }
    }
    EXPECT_EQ(maps, 2 * (12 + 4)); // Four pages a side are the same on one side and on both.
}

TEST_F(Booklets, ASelectionIsOfWholeSheetsAndIsKeptByThePrinter) {
    PRT_PrintSelection selection;
    EXPECT_FALSE(selection.HasAnythingToPrint());
    selection.SetRenderMap(BothSides(ASG_Binding::left).get(), 9, true, {});
    ASSERT_EQ(selection.GetSheets().size(), 3u);
    EXPECT_EQ(selection.GetSheets()[0].name, "Pages 1, 2, 3, 4");
    EXPECT_EQ(selection.GetSheets()[2].name, "Page 9");

    selection.SelectAll();
    selection.SetAllPages(false);
    EXPECT_FALSE(selection.HasAnythingToPrint());
    selection.Select(2, true);
    selection.SetAllPages(false); // Again.
    EXPECT_TRUE(selection.HasAnythingToPrint());
    selection.SetRenderMap(BothSides(ASG_Binding::left).get(), 9, true, {});
    selection.ApplyToPrinter(printer);
    EXPECT_THAT(printer.GetSelectedPages(), ElementsAre(2));

    printer.SetSelectedPages({0, 2, 7});
    PRT_PrintSelection again;
    again.SetRenderMap(nullptr, 5, true, {.front = true, .back = true});
    again.UpdateFromPrinter(printer);
    EXPECT_THAT(again.GetSelectedSides(), ElementsAre(0, 1, 4, 5));
    EXPECT_THAT(again.GetSheets()[2].pages, ElementsAre(4));
    EXPECT_EQ(again.GetSheets()[0].name, "Front cover, Page 2");
    EXPECT_EQ(again.GetSheets()[2].name, "Back cover");
    again.SetAllPages(true);
    again.ApplyToPrinter(printer);
    EXPECT_EQ(printer.GetPrintRange(), PP_PrintRange::all);
}

TEST_F(Booklets, ScriptsAreToldOnlyWhatASlotHas) {
    const PRT_Slot slot = BothSides(ASG_Binding::left)->SlotsForSide(0)[0];
    const PRT_PrintSide sides[] = {{{ICI_Hold(7), slot.matrix, slot.clip}, {}}};
    const ici::Value items = PRT_PrintSidesToScript(sides).at(0);
    const ASG_Record placed = items.at(0);
    EXPECT_EQ(placed.Int("igob"), 7);
    EXPECT_EQ(placed.Record("mx").Float("ty"), 148.5);
    EXPECT_EQ(placed.Record("bounds").Float("ymin"), 148.5);
    EXPECT_EQ(placed["bounds"].size(), 1u);
    EXPECT_EQ(items.at(1).size(), 0u);
}

} // namespace
