// The views in the real program, worked with mouse and keys.
#include "albumist/document/album_items.h"
#include "albumist/document/album_pages.h"
#include "albumist/document/album_photos.h"
#include "albumist/foundation/preferences.h"
#include "albumist/foundation/script_call.h"
#include "albumist/gob/render/services_test.h"
#include "albumist/language/commands.h"
#include "albumist/language/views.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/shell/testing/program_fixture.h"
#include "albumist/toolkit/scene/root.h"
#include "albumist/toolkit/scene/scene.h"
#include "albumist/views/animation_manager.h"
#include "albumist/views/drop_target.h"
#include "albumist/views/handles.h"
#include "albumist/views/help_contexts.h"
#include "albumist/views/main_view.h"
#include "albumist/views/make_copies_dialog.h"
#include "albumist/views/page_frame.h"
#include "albumist/views/page_manager.h"
#include "albumist/views/render_node.h"
#include "platform/classes/command_ids.h"
#include "platform/controls/tool_tip.h"
#include "platform/dialogs/track_menu.h"
#include "platform/draw/density.h"

using namespace platform;

namespace {

class AlbumViewTest : public ProgramTest {
protected:
    // Three columns, so that the cover and two pages are in sight.
    void StartWithPhotos(size_t count) {
        Start();
        MoveWindow(frame(), {0, 0, 1280, 900});
        Command(ID_VIEW_THREE_COLUMNS);
        AddPhotos(count);
        Rest();
    }
    // Until all pictures are there and nothing moves; the next click is no double click.
    void Rest() {
        Settle();
        host.AdvanceClock(ANIM_duration);
        {
            const ANIM_Lock lock(view());
            view().animations().StepAll();
            view().Redraw();
        }
        Settle();
    }

    AB_AlbumView& row() { return *view().OtherViews().at(0); }
    AV_Page& Page(int number) { return *view().page_manager()->GetPage(number); }
    AV_Page& PageInRow(int number) { return *row().page_manager()->GetPage(number); }
    AV_Photo& Photo(int page, size_t index = 0) { return *Page(page).photos().at(index); }

    // On the screen, of a point of its unit square.
    static Point At(const AV_SelectableItem& item, UT_Point point = {0.5, 0.5}) {
        const UT_Point p = item.own_unit_square().Multiply(item.view_matrix()).Transform(point);
        return ClientToScreen(item.view(), item.view().FromScene({int(p.x), int(p.y)}));
    }
    static constexpr UT_Point bare_spot = {0.5, 0.99}; // Of a page.
    Point HandleOf(AV_TransformableItem& item, AV_Handle handle) {
        host.MovePointer(At(item));
        Settle();
        EXPECT_TRUE(item.GetControlManager()->IsShown(handle));
        return ClientToScreen(view(), item.GetControlManager()->GetCentre(handle));
    }

    void Click(Point point) {
        host.Click(point);
        Rest();
    }
    void Hold(Point from, Point to) {
        host.MovePointer(from);
        host.Press();
        Settle();
        host.MovePointer(to);
        Settle();
    }
    void LetGo() {
        host.Release();
        Settle();
    }
    void Drag(Point from, Point to) {
        Hold(from, to);
        LetGo();
        Rest();
    }
    void ChooseFromMenu(Point point, uint32_t command) {
        host.Then([=, this] {
            const MenuHandle menu = GetTrackedMenu().menu;
            for (int i = 0; i < GetMenuItemCount(menu); ++i) {
                const uint32_t id = GetMenuItemID(menu, i);
                if (id != 0)
                    host.Key(VK_DOWN);
                if (id == command)
                    break;
            }
            host.Key(VK_RETURN);
        });
        host.Click(point, host_event::Button::right);
    }

    AV_TextArt& AddCaption(AV_Photo& photo) {
        const ici::Root text = document().items().CreateTextObject(photo.GetScriptObject());
        ICI_Assign(text, "text_kind"_key, "caption"_key);
        Write(text, "By the sea");
        return *photo.attached_items().at(0);
    }
    void Write(const ici::Value& text, const std::string& words, int points = 20) {
        AlbumTextEdit edit;
        edit.rtf = R"({\rtf1\ansi{\fonttbl{\f0\fswiss Arial;}}\f0\fs)" +
                   std::to_string(2 * points) + " " + words + "}";
        edit.text = words;
        edit.width = document().items().TextGetTextInfo(text).width;
        edit.family = "swiss";
        edit.face = "Arial";
        edit.point_size = points;
        document().items().TextSetText(text, edit);
        document().Checkpoint();
        Rest();
    }
    // In page units, with their frames.
    static std::vector<UT_Rect> BoundsOn(const AV_Page& page) {
        std::vector<UT_Rect> bounds;
        for (const RC_Ptr<AV_Photo>& photo : page.photos())
            bounds.push_back(photo->own_unit_square().GetUnitSquareBounds());
        return bounds;
    }
    static std::vector<std::string> NamesOn(const AV_Page& page) {
        std::vector<std::string> names;
        for (const RC_Ptr<AV_Photo>& photo : page.photos())
            names.push_back(*photo->GetToolTipText());
        return names;
    }
    // Of every few pixels of the large view.
    std::vector<uint32_t> Picture() {
        std::vector<uint32_t> picture;
        const Rect client = GetClientRect(view());
        const Point corner = ClientToScreen(view(), Point()) - GetWindowRect(frame()).corner();
        for (int y = 0; y < client.height(); y += 5)
            for (int x = 0; x < client.width(); x += 5)
                picture.push_back(host.Pixel(frame(), corner + Point{x, y}));
        return picture;
    }
    Colour ColourAt(Point on_screen) {
        return ColourOf(host.Pixel(frame(), on_screen - GetWindowRect(frame()).corner()));
    }
};

TEST_F(AlbumViewTest, ADragIsOneMoveAndOneStep) {
    StartWithPhotos(5);
    AV_Photo& photo = Photo(1);
    const UT_Matrix before = photo.own_unit_square();
    const int steps = document().GetUndoIndex();

    Drag(At(photo), At(photo) + Point{10, -20});
    const double scale = photo.GetViewScale();
    EXPECT_TRUE(photo.own_unit_square().ApproxEqual(
        before.Multiply(UT_Matrix::Translation(10 / scale, 20 / scale))));
    EXPECT_EQ(document().GetUndoIndex(), steps + 1);

    Command(ID_EDIT_UNDO);
    EXPECT_TRUE(view().animations().IsAnimating(Photo(1)));
    Rest();
    EXPECT_TRUE(Photo(1).own_unit_square().ApproxEqual(before));
    EXPECT_TRUE(Photo(1).drag_transform().ApproxEqual({}));
}

TEST_F(AlbumViewTest, PhotosLandWhereTheFirstOneIsDropped) {
    StartWithPhotos(5);
    AV_Photo& first = Photo(2, 0);
    AV_Photo& second = Photo(2, 1);
    view().SelectItems({&second, &first}, true);
    const Point drop = At(Page(1), {0.5, 0.8});
    Hold(At(first), drop);
    EXPECT_EQ(ColourAt(At(Page(1), {0, 0.1})), RGB(255, 0, 0));
    LetGo();
    EXPECT_EQ(first.GetPage(), &Page(1));
    EXPECT_EQ(second.GetPage(), &Page(1));

    // Wherever the album has put it, it is still seen where it was let go.
    const ANIM_Lock lock(view());
    const UT_Point seen = first.own_unit_square()
                              .Multiply(first.drag_transform())
                              .Multiply(first.view_matrix())
                              .Transform({0.5, 0.5});
    EXPECT_NEAR(seen.x, ScreenToClient(view(), drop).x, 2);
    EXPECT_NEAR(seen.y, ScreenToClient(view(), drop).y, 2);
}

TEST_F(AlbumViewTest, PhotosOfSeveralPagesStayThereWhenTheyAreMovedALittle) {
    StartWithPhotos(9);
    std::vector<std::pair<AV_Photo*, AV_Page*>> before;
    for (const RC_Ptr<AV_Page>& page : view().page_manager()->pages())
        for (const RC_Ptr<AV_Photo>& photo : page->photos())
            before.emplace_back(photo.get(), page.get());
    ASSERT_NE(before.front().second, before.back().second);

    view().SelectAll(true);
    Drag(At(Photo(2)), At(Photo(2)) + Point{12, -9});
    for (const auto& [photo, page] : before)
        EXPECT_EQ(photo->GetPage(), page);
    view().SelectAll(true);
    Drag(At(Photo(2)), At(Page(1), {0.5, 0.8}));
    for (const auto& entry : before)
        EXPECT_EQ(entry.first->GetPage(), &Page(1));
}

TEST_F(AlbumViewTest, PhotosThatComeAlongFindRoomOnTheNewPage) {
    for (const bool was_arranged_by_hand : {false, true}) {
        StartWithPhotos(5);
        if (was_arranged_by_hand)
            Drag(At(Photo(2)), At(Photo(2)) + Point{3, 9});
        view().SelectAll(true);
        const AV_TextArtItems title = Page(1).text_art();
        ASSERT_EQ(title.size(), 1u);
        Drag(At(Photo(1)), At(Page(2), {0.5, 0.6}));
        EXPECT_EQ(Page(1).text_art(), title);
        const std::vector<UT_Rect> places = BoundsOn(Page(2));
        ASSERT_EQ(places.size(), 5u);
        for (size_t i = 0; i < places.size(); ++i) {
            EXPECT_GE(std::min(places[i].xmin, places[i].ymin), 0);
            EXPECT_LE(places[i].xmax, Page(2).size().width);
            EXPECT_LE(places[i].ymax, Page(2).size().height);
            for (size_t other = 0; other < i && !was_arranged_by_hand; ++other) {
                const UT_Rect &a = places[i], &b = places[other];
                EXPECT_LE(std::min(std::min(a.xmax, b.xmax) - std::max(a.xmin, b.xmin),
                                   std::min(a.ymax, b.ymax) - std::max(a.ymin, b.ymin)),
                          0.01);
            }
        }
        End();
    }
}

TEST_F(AlbumViewTest, ATextBesideAPhotoGoesWithItToAnotherPage) {
    StartWithPhotos(9);
    AV_Photo& photo = Photo(2);
    AV_TextArt& text = AddCaption(photo);
    Drag(At(text), At(Page(2), {0.1, 0.95}));
    ASSERT_EQ(text.GetOwnerPhoto(), nullptr);
    view().SelectItems({&photo, &text}, true);
    Drag(At(photo), At(Page(3)));
    EXPECT_EQ(photo.GetPage(), &Page(3));
    EXPECT_EQ(text.GetPage(), &Page(3));
}

TEST_F(AlbumViewTest, TextsThatAreMovedTogetherKeepTheirDistance) {
    StartWithPhotos(9);
    const auto write_on = [&](int page, const std::string& words) -> AV_TextArt& {
        Write(document().items().CreateTextObject(Page(page).GetScriptObject()), words);
        return *Page(page).text_art()[0];
    };
    const auto move = [&](AV_TextArt& first, AV_TextArt& second, int way) {
        view().SelectItems({&first, &second}, true);
        Drag(At(first), At(first) + Point{0, way});
    };
    const auto box = [](const AV_TextArt& text) {
        return text.own_unit_square().GetUnitSquareBounds();
    };

    AV_TextArt& heading = write_on(2, "By the sea");
    AV_TextArt& story = write_on(2, "We took the train");
    const double place = box(heading).ymin, gap = place - box(story).ymax;
    move(heading, story, 7);
    EXPECT_LT(box(heading).ymin, place - 3);
    EXPECT_NEAR(box(heading).ymin - box(story).ymax, gap, 0.01);
    move(story, heading, -7);
    EXPECT_NEAR(box(heading).ymin, place, 0.01);
    EXPECT_NEAR(box(heading).ymin - box(story).ymax, gap, 0.01);

    // Also when everything is selected, with the title of the cover.
    view().SelectAll(true);
    Drag(At(heading), At(heading) + Point{0, 7});
    EXPECT_NEAR(box(heading).ymin - box(story).ymax, gap, 0.01);

    // They go onto a photo together, which may grow then, but not onto one that comes along.
    view().SelectItems({&heading, &story, &Photo(2)}, true);
    Drag(At(story), At(Photo(2), {0.5, 0.2}));
    EXPECT_EQ(story.GetOwnerPhoto(), nullptr);
    EXPECT_NEAR(box(heading).ymin - box(story).ymax, gap, 0.01);
    view().SelectItems({&heading, &story}, true);
    Drag(At(story), At(Photo(2)));
    EXPECT_EQ(heading.GetOwnerPhoto(), &Photo(2));
    EXPECT_NEAR(box(heading).ymin - box(story).ymax, gap, 1);
    // On another page, too, where one of them alone would miss it.
    view().SelectItems({&heading, &story}, true);
    Drag(At(heading), At(Photo(1), {0.5, 0.05}));
    EXPECT_EQ(story.GetOwnerPhoto(), &Photo(1));
    EXPECT_NEAR(box(heading).ymin - box(story).ymax, gap, 1);
    Command(ID_EDIT_UNDO);

    // Nor does what stays come to lie on what follows the cover's title.
    AV_TextArt& names = write_on(1, "Ana and Ben");
    AV_TextArt& year = write_on(1, "Summer 2026");
    ASSERT_LT(box(year).ymax, box(names).ymin + 0.01);
    AV_TextArt& cover_title = *Page(1).text_art().back();
    move(cover_title, names, 4);
    EXPECT_LT(box(year).ymax, box(names).ymin + 0.01);
    Command(ID_EDIT_UNDO);
    // What leads the way does not stay where the title was in its way.
    Drag(At(year), At(cover_title) - Point{0, 25});
    const double way_up = box(year).ymin - box(cover_title).ymin;
    view().SelectAll(true);
    Drag(At(year), At(year) + Point{0, 7});
    EXPECT_NEAR(box(year).ymin - box(cover_title).ymin, way_up, 0.01);
    Command(ID_EDIT_UNDO);
    Command(ID_EDIT_UNDO);

    // Nor is a cover's title then written across the others when it grows.
    script::call("ART_themes_set_current_theme", document().album(), " No theme", 1, 1, 1);
    document().Checkpoint();
    AV_TextArt& title = *Page(1).text_art().back();
    AV_TextArt& words = write_on(1, "With Ana and Ben");
    Drag(At(words), At(title) - Point{0, 19});
    move(words, title, 10);
    Write(title.GetScriptObject(), "Our long summer in the mountains, by the sea and at home", 80);
    EXPECT_GT(box(title).ymax, 35);
    EXPECT_GT(box(words).ymin, box(title).ymax - 0.01);
}

TEST_F(AlbumViewTest, APhotoThatIsDroppedOnTheMiddleOfAnotherTakesItsPlace) {
    StartWithPhotos(5);
    AV_Photo& first = Photo(2, 0);
    AV_Photo& second = Photo(2, 1);
    const UT_Point place = first.GetCentre(), other_place = second.GetCentre();
    const auto expect_near = [](UT_Point point, UT_Point expected) {
        EXPECT_NEAR(point.x, expected.x, 25);
        EXPECT_NEAR(point.y, expected.y, 25);
    };
    Drag(At(first), At(second) + Point{3, -3});
    expect_near(first.GetCentre(), other_place);
    expect_near(second.GetCentre(), place);

    // Elsewhere it stays as it is put, and then the page is the person's own.
    Drag(At(first), At(first) + Point{-30, 25});
    const UT_Point chosen = first.GetCentre();
    Drag(At(second), At(first));
    EXPECT_EQ(first.GetCentre(), chosen);
}

TEST_F(AlbumViewTest, PhotosThatAreMovedTogetherDoNotSwap) {
    StartWithPhotos(5);
    AV_Photo& first = Photo(2, 0);
    AV_Photo& second = Photo(2, 1);
    const UT_Point before = first.GetCentre(), other_before = second.GetCentre();
    view().SelectItems({&first, &second}, true);
    Drag(At(first), At(second));
    EXPECT_NEAR(first.GetCentre().x, other_before.x, 2);
    EXPECT_GT((second.GetCentre().x - other_before.x) * (other_before.x - before.x), 1);
}

TEST_F(AlbumViewTest, ADragThatIsGivenUpChangesNothing) {
    StartWithPhotos(25);
    AV_Photo& photo = Photo(2);
    const UT_Matrix before = photo.own_unit_square();
    Drag(At(photo), At(Page(3), {1, 0.5}) + Point{4, 0}); // Onto no page.
    const Point small_page = At(PageInRow(2));            // Behind it a large one goes on.
    ASSERT_TRUE(view().FindPageAt(ScreenToClient(view(), small_page)));
    Drag(At(photo), small_page);
    Hold(At(photo), At(Page(1)));
    host.Key(VK_ESCAPE);
    LetGo();
    Rest();
    Hold(HandleOf(photo, AV_Handle::bottom_edge), At(photo));
    host.Key(VK_ESCAPE);
    LetGo();
    EXPECT_TRUE(photo.own_unit_square().ApproxEqual(before));
    EXPECT_TRUE(photo.drag_transform().ApproxEqual({}));
    EXPECT_FALSE(photo.IsRaised());
}

TEST_F(AlbumViewTest, ADragGoesOnThroughUpdatesAndScrollsAtTheEdge) {
    StartWithPhotos(40);
    AV_Photo& photo = Photo(1);
    const Rect client = GetClientRect(view());
    Hold(At(photo), {At(photo).x, ClientToScreen(view(), Point{0, client.bottom + 5}).y});
    document().RefreshViews();
    host.AdvanceClock(1000);
    EXPECT_EQ(view().GetScrollPosition().y, 200);
    host.MovePointer(At(Page(4)));
    LetGo();
    EXPECT_EQ(photo.GetPage(), &Page(4));
}

TEST_F(AlbumViewTest, HandlesScaleAndTurn) {
    StartWithPhotos(1);
    AV_Photo& photo = Photo(1);
    const double width = photo.own_unit_square().UnitSquareWidth();
    const Point edge = HandleOf(photo, AV_Handle::right_edge);
    Drag(edge, {(edge.x + At(photo).x) / 2, edge.y});
    EXPECT_NEAR(photo.own_unit_square().UnitSquareWidth() / width, 0.5, 0.02);

    Click(HandleOf(photo, AV_Handle::switch_to_rotating));
    const Point arm = HandleOf(photo, AV_Handle::corner) - At(photo);
    Drag(At(photo) + arm, At(photo) + Point{arm.y, -arm.x});
    EXPECT_NEAR(photo.own_unit_square().Decompose().rotation, M_PI / 2, 0.05);

    Click(HandleOf(photo, AV_Handle::switch_to_scaling));
    Drag(HandleOf(photo, AV_Handle::bottom_edge), At(photo));
    EXPECT_GE(photo.own_unit_square().UnitSquareHeight() * photo.GetViewScale(), 3.9);
}

TEST_F(AlbumViewTest, TheButtonThatSwitchesTheHandlesDoesTheSameWhenItIsDragged) {
    StartWithPhotos(1);
    AV_Photo& photo = Photo(1);
    const auto turned = [&] { return photo.own_unit_square().Decompose().rotation; };
    const Point arrow = HandleOf(photo, AV_Handle::switch_to_rotating) - At(photo);
    Drag(At(photo) + arrow, At(photo) + Point{arrow.y, -arrow.x});
    EXPECT_NEAR(turned(), M_PI / 2, 0.05);

    Click(HandleOf(photo, AV_Handle::switch_to_rotating));
    const double width = photo.own_unit_square().UnitSquareWidth();
    const Point corner = HandleOf(photo, AV_Handle::switch_to_scaling);
    Drag(corner, {(corner.x + At(photo).x) / 2, (corner.y + At(photo).y) / 2});
    EXPECT_NEAR(photo.own_unit_square().UnitSquareWidth() / width, 0.5, 0.05);
    EXPECT_NEAR(turned(), M_PI / 2, 0.05);
}

TEST_F(AlbumViewTest, AClickLeavesACaptionACaptionAndADragTakesItAway) {
    StartWithPhotos(5);
    AV_TextArt& caption = AddCaption(Photo(1));
    const auto kind = [&] { return ICI_Fetch(caption.GetScriptObject(), "text_kind"_key); };
    ASSERT_TRUE(ici::same(kind(), "caption"_key));

    Drag(At(caption), At(caption) + Point{3, 0});
    EXPECT_TRUE(caption.IsSelected());
    EXPECT_TRUE(ici::same(kind(), "caption"_key));

    Drag(At(caption), At(Photo(2)));
    EXPECT_EQ(caption.GetOwnerPhoto(), &Photo(2));
    Drag(At(caption), At(Page(3)));
    EXPECT_EQ(caption.GetOwnerPhoto(), nullptr);
    EXPECT_EQ(caption.GetPage(), &Page(3));
}

TEST_F(AlbumViewTest, ANarrowTextIsTakenByItsEdgeAndItsArrowStandsBesideIt) {
    StartWithPhotos(5);
    AV_TextArt& caption = AddCaption(Photo(1));
    Command(ID_VIEW_FOUR_COLUMNS);
    Rest();
    const double width = caption.own_unit_square().UnitSquareWidth() * caption.GetViewScale();
    document().items().TextArtUserTransform(
        caption.GetScriptObject(), UT_Matrix::Scale(50 / width, 50 / width), false, true, false);
    document().Checkpoint();
    Rest();
    const auto turned = [&] { return caption.own_unit_square().Decompose().rotation; };
    const UT_Matrix before = caption.own_unit_square();
    Drag(At(caption, {0.1, 0.2}), At(caption, {0.1, 0.2}) + Point{6, -20});
    EXPECT_NEAR(turned(), 0, 0.001);
    EXPECT_NEAR(caption.own_unit_square().ty - before.ty, 20 / caption.GetViewScale(), 1);

    const Point arrow = HandleOf(caption, AV_Handle::switch_to_rotating);
    for (int x = At(caption).x; x > arrow.x; x -= 3) { // As a hand gets there.
        host.MovePointer({x, arrow.y});
        Settle();
    }
    Drag(arrow, At(caption) + Point{0, -40});
    EXPECT_GT(std::abs(turned()), 0.5);
}

TEST_F(AlbumViewTest, ALowTextIsTakenByItsMiddle) {
    StartWithPhotos(5);
    AV_TextArt& caption = AddCaption(Photo(1));
    document().items().TextArtUserTransform(caption.GetScriptObject(), UT_Matrix::Scale(0.4, 0.4),
                                            false, true, false);
    document().Checkpoint();
    Command(ID_VIEW_FOUR_COLUMNS);
    Rest();
    for (const int height : {10, 14, 16}) { // Larger, it would come to the photo's handle.
        const double factor =
            height / (caption.own_unit_square().UnitSquareHeight() * caption.GetViewScale());
        document().items().TextArtUserTransform(
            caption.GetScriptObject(), UT_Matrix::Scale(factor, factor), false, true, false);
        document().Checkpoint();
        Rest();
        const UT_Matrix before = caption.own_unit_square();
        const Point below_middle = At(caption) + Point{0, 4};
        Drag(below_middle, below_middle + Point{0, -10});
        EXPECT_NEAR(caption.own_unit_square().UnitSquareWidth(), before.UnitSquareWidth(), 0.1);
        EXPECT_NEAR(caption.own_unit_square().ty - before.ty, 10 / caption.GetViewScale(), 1);
    }
}

TEST_F(AlbumViewTest, WhatIsSmallIsTakenFromUnderAHandleOfItsPhoto) {
    StartWithPhotos(1);
    AV_Photo& photo = Photo(1);
    const UT_Matrix place = photo.own_unit_square();
    const std::pair<AV_Handle, Point> inwards[] = {{AV_Handle::bottom_edge, {0, -5}},
                                                   {AV_Handle::right_edge, {-5, 0}},
                                                   {AV_Handle::switch_to_rotating, {5, -5}}};
    for (const auto& [handle, inward] : inwards) {
        SCOPED_TRACE(static_cast<int>(handle));
        const ici::Root art = document().items().CreateClipartObject(photo.GetScriptObject(),
                                                                     no_position, no_position, {});
        Rest();
        AV_TextArt& item = *photo.attached_items().at(0);
        const double scale = item.GetViewScale();
        const double factor = 10 / (item.own_unit_square().UnitSquareWidth() * scale);
        view().SelectItem(&photo, true);
        const Point grip = HandleOf(photo, handle);
        document().items().TextArtUserTransform(
            art,
            AV_ScaleMatrix(item.own_unit_square(), item.GetCentre(), factor, {1000, 1000, 0})
                .Multiply(AV_MoveMatrix(grip + inward - At(item), scale)),
            true, true, false);
        document().Checkpoint();
        Rest();
        Drag(At(item), At(Page(1), {0.5, 0.9}));
        EXPECT_EQ(item.GetOwnerPhoto(), nullptr);
        EXPECT_TRUE(photo.own_unit_square().ApproxEqual(place));
        document().items().TextArtRemove(art);
        Rest();
    }
}

TEST_F(AlbumViewTest, AHandleWinsOverWhatIsLargeBehindIt) {
    StartWithPhotos(1);
    AV_Photo& photo = Photo(1);
    const ici::Root art = document().items().CreateClipartObject(Page(1).GetScriptObject(),
                                                                 no_position, no_position, {});
    Rest();
    AV_TextArt& item = *Page(1).text_art().at(0);
    const auto move_to = [&](Point point) {
        document().items().TextArtUserTransform(
            art, AV_MoveMatrix(point - At(item), item.GetViewScale()), true, false, false);
        document().Checkpoint();
        Rest();
    };
    for (const AV_Handle handle : {AV_Handle::bottom_edge, AV_Handle::right_edge}) {
        move_to(At(Page(1), {0.5, 0.9}));
        view().SelectItem(&photo, true);
        const Point grip = HandleOf(photo, handle);
        move_to(grip);
        const UT_Point place = item.GetCentre();
        const double width = photo.own_unit_square().UnitSquareWidth();
        Drag(grip, {(grip.x + At(photo).x) / 2, (grip.y + At(photo).y) / 2});
        EXPECT_LT(photo.own_unit_square().UnitSquareWidth(), 0.7 * width);
        EXPECT_NEAR(item.GetCentre().x, place.x, 0.01);
        Command(ID_EDIT_UNDO);
        Rest();
    }
}

TEST_F(AlbumViewTest, TheSelectionFollowsClicksInBothViews) {
    struct Listener : STG_ControlSet {
        void OnSettingsChanged(STG_Orchestrator*) override { ++calls; }
        int calls = 0;
    } listener;
    StartWithPhotos(9);
    Click(At(*PageInRow(2).photos().at(0)));
    EXPECT_THAT(view().GetSelectedItems(), testing::ElementsAre(&Page(2)));

    host.KeyDown(VK_CONTROL);
    Click(At(Photo(1)));
    EXPECT_THAT(view().GetSelectedItems(), testing::ElementsAre(&Photo(1), &Page(2)));
    EXPECT_THAT(row().GetSelectedItems(), testing::ElementsAre(&PageInRow(2)));
    Click(At(Photo(1)));
    EXPECT_FALSE(Photo(1).IsSelected());

    const AV_TextArt& number = *Page(2).text_art().at(0);
    Click(At(number));
    EXPECT_TRUE(number.IsSelected());
    Click(At(number));
    host.KeyUp(VK_CONTROL);
    EXPECT_FALSE(number.IsSelected());
    EXPECT_THAT(row().GetSelectedItems(), testing::ElementsAre(&PageInRow(2)));

    view().RegisterControlSet(&listener);
    view().SelectItem(Page(2).text_art().at(0).get(), true);
    view().UnregisterControlSet(&listener);
    const size_t inner_pages = view().page_manager()->pages().size() - 2;
    EXPECT_EQ(view().GetSelected<AV_PageNumberText>().size(), inner_pages);
    EXPECT_EQ(listener.calls, 1);
    EXPECT_TRUE(row().GetSelectedItems().empty());

    SetFocus(view());
    host.Key(VK_DELETE);
    Settle();
    EXPECT_TRUE(Page(2).text_art().empty());
    EXPECT_TRUE(view().GetSelectedItems().empty());
}

TEST_F(AlbumViewTest, PagesAreReorderedInTheRowAndGlide) {
    StartWithPhotos(13);
    AV_Page& moved = Page(4);
    Drag(At(PageInRow(4)), At(PageInRow(1), {0.1, 0.5})); // Before the cover.
    EXPECT_EQ(&Page(4), &moved);

    Hold(At(PageInRow(4)), At(PageInRow(2), {0.1, 0.5}));
    LetGo();
    EXPECT_EQ(&Page(2), &moved);
    EXPECT_TRUE(view().animations().IsAnimating(Page(3)));
    Rest();

    // Neither scrolling nor another size is a move.
    view().OnScrollBy({0, 90});
    MoveWindow(frame(), {0, 0, 1200, 800});
    document().RefreshViews();
    EXPECT_FALSE(view().animations().IsAnimating(Page(3)));
}

// Each of these has pages glide with photos on them, which a quick undo puts on other pages.
TEST_F(AlbumViewTest, WhatLeavesAGlidingPageHangsWhereTheAlbumHasIt) {
    StartWithPhotos(18);
    AddCaption(Photo(3));
    view().ScrollToPage(3);
    host.MovePointer({}); // Nothing lights up under it.
    const auto delete_page = [&] {
        document().pages().PageRemove(Page(2).GetScriptObject());
        document().Checkpoint();
    };
    const auto lay_out_anew = [&] {
        script::call("alb_al_cascade_range", document().album(), 0, 3);
        document().Checkpoint();
    };
    const auto undo = [&] { document().Undo(); };
    const auto redo = [&] { document().Redo(); };
    const std::vector<std::function<void()>> rows[] = {
        {lay_out_anew, delete_page, undo, undo},
        {delete_page, undo, redo, undo},
        {delete_page, lay_out_anew, undo, redo, undo, undo},
    };
    for (const std::vector<std::function<void()>>& steps : rows)
        for (const int pause : {0, 100, 400}) {
            for (const std::function<void()>& step : steps) {
                step();
                Settle();
                host.AdvanceClock(static_cast<uint32_t>(pause));
            }
            Rest();
            const std::vector<uint32_t> seen = Picture();
            view().ReleaseItems(); // They are made anew.
            document().RefreshViews();
            Rest();
            EXPECT_EQ(seen == Picture(), true) << &steps - rows << " with a pause of " << pause;
        }
}

TEST_F(AlbumViewTest, WhatThePersonAddsIsShownOnce) {
    StartWithPhotos(40);
    const auto last_page = [&] {
        return static_cast<int>(view().page_manager()->pages().size()) - 1;
    };
    const auto at_top = [&] { return view().GetScrollPosition().y == 0; };
    const DataObject files = {{MakeFileDrop({SamplePhoto(7), SamplePhoto(3)})}};
    const auto expect_shown = [&] {
        Rest();
        EXPECT_FALSE(at_top());
        EXPECT_TRUE(view().page_manager()->IsInView(Page(last_page())));
        EXPECT_TRUE(row().page_manager()->IsInView(PageInRow(last_page())));
        view().ScrollToPage(1);
        AddPhotos(1); // From a camera or another program.
        Rest();
        EXPECT_TRUE(at_top());
    };
    document().DropPhotos(files);
    expect_shown();
    Click(At(Photo(2)));
    Command(ID_EDIT_COPY);
    view().ClearSelection(true);
    Command(ID_EDIT_PASTE);
    expect_shown();

    // What arrives in sight moves nothing, and nobody goes after what was taken back.
    host.DropFrom(At(Page(2), bare_spot), {{MakeFileDrop({SamplePhoto(7)})}});
    Rest();
    EXPECT_TRUE(at_top());
    document().DropPhotos(files);
    document().Undo();
    Rest();
    EXPECT_TRUE(at_top());

    // A page that is full of photos is chosen by a click on one of them.
    Click(At(Photo(2)));
    const size_t before = Page(2).photos().size();
    Command(ID_EDIT_PASTE);
    Rest();
    EXPECT_EQ(Page(2).photos().size(), before + 1);
}

TEST_F(AlbumViewTest, UndoingShowsWhatItHasChanged) {
    StartWithPhotos(40);
    const auto see = [&](uint32_t command, int page_in_sight) {
        Command(command);
        Rest();
        EXPECT_TRUE(view().page_manager()->IsPageFullyVisible(Page(page_in_sight)));
        EXPECT_TRUE(row().page_manager()->IsPageFullyVisible(PageInRow(page_in_sight)));
    };
    const int last = static_cast<int>(view().page_manager()->pages().size()) - 1;
    for (int i = 1; i <= 3; ++i)
        Command(ID_ADD_PAGE);
    for (int i = 1; i <= 3; ++i)
        Command(ID_EDIT_UNDO);
    view().ScrollToPage(1);
    for (int i = 1; i <= 3; ++i)
        see(ID_EDIT_REDO, last + i);

    view().ScrollToPage(last);
    Rest();
    document().photos().PhotoRemove(Page(last).photos().at(0)->GetScriptObject());
    document().Checkpoint();
    view().ScrollToPage(1);
    see(ID_EDIT_UNDO, last);
    view().ScrollToPage(1);
    see(ID_EDIT_REDO, last);

    document().pages().MovePage(Page(last).GetScriptObject(), Page(last - 1).GetScriptObject());
    document().Checkpoint();
    view().ScrollToPage(1);
    see(ID_EDIT_UNDO, last - 1);

    // What is partly in sight moves nothing.
    view().ScrollToPage(1);
    document().settings()->SetPageNumbering(false);
    document().settings()->CommitSettings();
    see(ID_EDIT_UNDO, 1);

    // Nor does the rest of the pages, when all photos are dealt out anew.
    script::call("alb_al_cascade_range", document().album(), 0, 1);
    document().Checkpoint();
    see(ID_EDIT_UNDO, 1);
    see(ID_EDIT_REDO, 1);
}

TEST_F(AlbumViewTest, TheSamePageIsShownWhenThePaperIsTurned) {
    StartWithPhotos(60);
    for (const uint32_t columns : {ID_VIEW_ONE_PAGE, ID_VIEW_TWO_COLUMNS, ID_VIEW_FOUR_COLUMNS}) {
        Command(columns);
        Rest();
        view().ScrollToPage(7);
        for (const auto way : {PP_Orientation::landscape, PP_Orientation::portrait}) {
            document().settings()->SetPageOrientation(way);
            document().settings()->CommitSettings();
            Rest();
            EXPECT_TRUE(view().page_manager()->IsInView(Page(7)));
            EXPECT_NEAR(ScreenToClient(view(), At(Page(7), {0, 1})).y, 0,
                        columns == ID_VIEW_ONE_PAGE ? 200 : 25);
        }
    }
}

TEST_F(AlbumViewTest, OtherColumnsBeginWithThePageThatWasShownFirst) {
    StartWithPhotos(60);
    for (const uint32_t columns : {ID_VIEW_ONE_PAGE, ID_VIEW_ONE_COLUMN, ID_VIEW_TWO_COLUMNS}) {
        Command(ID_VIEW_FOUR_COLUMNS);
        SetFocus(view());
        host.Key(VK_HOME);
        Rest();
        view().ScrollToPage(9);
        host.Key(VK_UP); // What is left over of the row before does not count.
        Rest();
        Command(columns);
        Rest();
        EXPECT_TRUE(view().page_manager()->IsInView(Page(9)));
        EXPECT_NEAR(ScreenToClient(view(), At(Page(9), {0, 1})).y, 75, 75);
    }
    const int last = static_cast<int>(view().page_manager()->pages().size());
    for (const int number : {3, 7, last}) {
        Command(ID_VIEW_ONE_PAGE);
        Rest();
        view().ScrollToPage(number);
        Command(ID_VIEW_FOUR_COLUMNS);
        Rest();
        Command(ID_VIEW_ONE_PAGE);
        Rest();
        EXPECT_TRUE(view().page_manager()->IsInView(Page(number))) << number;
    }
}

TEST_F(AlbumViewTest, PagesThatAreDraggedTogetherLandTogetherInTheirOrder) {
    StartWithPhotos(25);
    const std::vector<RC_Ptr<AV_Page>> before = view().page_manager()->pages();
    const auto order = [&] {
        std::string numbers;
        for (const RC_Ptr<AV_Page>& page : view().page_manager()->pages())
            numbers += std::to_string(std::ranges::find(before, page) - before.begin() + 1);
        return numbers;
    };
    ASSERT_EQ(order().substr(0, 6), "123456");
    Click(At(PageInRow(3)));
    host.KeyDown(VK_CONTROL);
    Click(At(PageInRow(5)));
    host.KeyUp(VK_CONTROL);
    Drag(At(PageInRow(5)), At(PageInRow(3), {0.1, 0.5}));
    EXPECT_EQ(order().substr(0, 6), "123546");
    Drag(At(PageInRow(3)), At(PageInRow(2), {0.1, 0.5}));
    EXPECT_EQ(order().substr(0, 6), "135246");
}

TEST_F(AlbumViewTest, ContextMenusActOnWhatWasClicked) {
    StartWithPhotos(5);
    const int pages = static_cast<int>(view().page_manager()->pages().size());
    AV_Page& page = Page(2);
    Click(At(page, bare_spot));
    Command(ID_INSERT_PAGE);
    Rest();
    EXPECT_EQ(&Page(3), &page);
    EXPECT_NE(view().page_manager()->GetPage(pages + 1), nullptr);

    ChooseFromMenu(At(Photo(1)), ID_MAKE_COPIES);
    for (const char* typed : {"100", "2"}) {
        host.Then([typed] {
            SetDlgItemText(GetActiveWindow(), IDC_COPIES_COUNT, typed);
            PostMessage(GetActiveWindow(), WM_COMMAND, IDOK);
        });
    }
    host.message_box_answers.push_back(IDOK);
    Rest();
    EXPECT_EQ(Photos().size(), 7u);

    // A key asks for that of what is selected. Its last command deletes.
    Click(At(Photo(1)));
    host.Then([&] { host.Key(VK_UP); });
    host.Then([&] { host.Key(VK_RETURN); });
    host.Key(VK_APPS);
    Rest();
    EXPECT_EQ(Photos().size(), 6u);
    Command(ID_EDIT_UNDO);
    Rest();

    // A menu of the row leaves the menu bar to the pages.
    host.Then([&] { host.Key(VK_ESCAPE); });
    host.Click(At(PageInRow(2)), host_event::Button::right);
    Rest();
    Click(At(Photo(1)));
    Command(ID_EDIT_CUT);
    EXPECT_EQ(Photos().size(), 6u);

    // So does a click there that brings the program back to the front.
    host.SwitchAway();
    Click(At(PageInRow(3)));
    Click(At(Photo(3)));
    Command(ID_EDIT_CUT);
    EXPECT_EQ(Photos().size(), 5u);
}

TEST_F(AlbumViewTest, ANewPageIsShownAndSelected) {
    StartWithPhotos(40);
    const auto expect_new = [&](int number) {
        Rest();
        AV_Page& page = Page(number);
        EXPECT_TRUE(page.photos().empty());
        EXPECT_THAT(view().GetSelectedItems(), testing::ElementsAre(&page));
        EXPECT_TRUE(view().page_manager()->IsPageFullyVisible(page));
        EXPECT_TRUE(row().page_manager()->IsPageFullyVisible(PageInRow(number)));
    };
    const int count = static_cast<int>(view().page_manager()->pages().size());
    Command(ID_ADD_PAGE);
    expect_new(count); // Before the back cover.
    view().ScrollToPage(1);
    Click(At(Page(2), bare_spot));
    Command(ID_INSERT_PAGE);
    expect_new(2);
}

// The scene comes to rest by itself, and who listens hears nothing of that.
TEST_F(AlbumViewTest, PagesAndTextsAreReadOutBeforeTheyHaveFadedIn) {
    const auto told = [this] {
        std::vector<std::pair<std::string, Rect>> labels;
        const auto add = [&](auto self, const Accessible& object) -> void {
            if (object.window == view() || object.window == row())
                labels.emplace_back(object.name, object.place);
            for (const Accessible& part : object.parts)
                self(self, part);
        };
        for (const Accessible& window : DescribeWindows())
            add(add, window);
        return labels;
    };
    StartWithPhotos(3);
    ASSERT_TRUE(document().DoSave(folders.home() + "Summer 234.album"));
    AddCaption(Photo(2));
    Command(ID_VIEW_FOUR_COLUMNS);
    const std::pair<uint32_t, std::vector<std::string>> steps[] = {
        {ID_ADD_PAGE, {"Page 3", "3"}},
        {ID_ADD_PAGE, {"Page 4", "4"}},
        {ID_EDIT_UNDO, {"Back cover", "3"}},
        {ID_EDIT_REDO, {"Page 4", "4"}}};
    for (const auto& [command, names] : steps) {
        Command(command);
        const auto at_once = told();
        for (const std::string& name : names)
            EXPECT_THAT(at_once, testing::Contains(testing::Key(name)));
        EXPECT_THAT(at_once, testing::Contains(testing::Key("By the sea")));
        Rest();
        EXPECT_EQ(told(), at_once);
    }
}

TEST_F(AlbumViewTest, TheStatusLineSaysThatPhotosWentWithTheirPage) {
    StartWithPhotos(9);
    const std::string hint = StatusText();
    Click(At(Page(2), bare_spot));
    Command(ID_DELETE_PAGE);
    EXPECT_EQ(StatusText(), "The photos went along. Undo brings them back.");
    Command(ID_EDIT_UNDO);
    EXPECT_EQ(StatusText(), hint);
    EXPECT_EQ(Photos().size(), 9u);
}

TEST_F(AlbumViewTest, ThePlaceOfAClickIsKeptUntilSomethingElseIsSelected) {
    StartWithPhotos(5);
    const UT_Point place = Page(2).PixelToPage(ScreenToClient(view(), At(Page(2), bare_spot)));
    ChooseFromMenu(At(Page(2), bare_spot), ID_ADD_CLIP_ART_TO_PAGE);
    Settle();
    MoveWindow(frame(), {0, 0, 1000, 700});
    view().OnScrollBy({0, 60});
    document().RefreshViews();
    EXPECT_EQ(view().GetKeptPlace(), place);
    Click(At(PageInRow(3)));
    EXPECT_EQ(view().GetKeptPlace(), std::nullopt);
}

// The layout has selected that page, too.
TEST_F(AlbumViewTest, TextIsAddedToThePageWhoseMenuWasOpened) {
    StartWithPhotos(8);
    Click(At(Page(2), bare_spot));
    constexpr int one_photo = 9;
    document().pages().SetPageLayout(Page(2).GetScriptObject(), one_photo);
    Rest();
    ASSERT_TRUE(Page(3).HasComeSelected());
    ChooseFromMenu(At(Page(3), bare_spot), ID_ADD_TEXT_TO_PAGE);
    Settle();
    EXPECT_TRUE(Page(3).IsSelected());
    EXPECT_EQ(view().GetSelectedItems().size(), 1u);
}

TEST_F(AlbumViewTest, WhatIsCutOffAtThePagesEdgeIsNotThereForTheMouse) {
    StartWithPhotos(9);
    AV_Photo& photo = Photo(2);
    const Point over_the_edge = At(Page(2), {1, 0.5}) - Point{4, 0};
    Drag(At(photo), over_the_edge);
    ASSERT_EQ(photo.GetPage(), &Page(2));
    const Point hidden = At(photo, {1, 0.5}) - Point{5, 0};
    ASSERT_EQ(view().FindPageAt(ScreenToClient(view(), hidden)), &Page(3));

    Click(hidden);
    EXPECT_FALSE(photo.IsSelected());
    host.MovePointer(hidden);
    Settle();
    EXPECT_EQ(photo.GetControlManager()->alpha(), 0);
    EXPECT_FALSE(photo.GetControlManager()->IsShown(AV_Handle::right_edge));
    Click(over_the_edge - Point{5, 0});
    EXPECT_TRUE(photo.IsSelected());
}

TEST_F(AlbumViewTest, LookingAroundIsNoStep) {
    StartWithPhotos(5);
    ASSERT_TRUE(document().DoSave(folders.home() + "seen.album"));
    const auto look_around = [&] {
        const int steps = document().GetUndoIndex();
        for (const Point point :
             {At(Photo(2)), At(Photo(2, 1)), At(Page(2), bare_spot), At(Photo(2))})
            Click(point);
        EXPECT_EQ(document().GetUndoIndex(), steps);
    };
    look_around();
    EXPECT_FALSE(document().IsModified());
    Command(ID_DELETE_SELECTION);
    EXPECT_EQ(Photos().size(), 4u);
    look_around();
    Command(ID_EDIT_UNDO);
    EXPECT_EQ(Photos().size(), 5u);
    Rest();
    EXPECT_THAT(view().GetSelectedItems(), testing::ElementsAre(&Photo(2))); // As it went.
    look_around();
    Command(ID_EDIT_REDO);
    EXPECT_EQ(Photos().size(), 4u);
}

TEST_F(AlbumViewTest, PhotosComeByDropAndGoByTheClipboard) {
    StartWithPhotos(5);
    const DataObject file = {{MakeFileDrop({SamplePhoto(7)})}};
    const auto is_marked = [&] {
        Settle();
        return ColourAt(At(Page(2), {0, 0.5})) == RGB(255, 0, 0);
    };
    AV_DropTarget target(view());
    target.DragEnter(file, 0, ScreenToClient(view(), At(Page(2))), DROPEFFECT_COPY);
    EXPECT_TRUE(is_marked());
    target.DragLeave();
    EXPECT_FALSE(is_marked());
    const DataObject many = {{MakeFileDrop(std::vector<std::string>(7, SamplePhoto(7)))}};
    target.DragEnter(many, 0, ScreenToClient(view(), At(Page(2))), DROPEFFECT_COPY);
    EXPECT_FALSE(is_marked()); // They go to the end of the album.
    target.DragLeave();

    EXPECT_EQ(host.DropFrom(At(Page(1), bare_spot), file), DROPEFFECT_COPY);
    Rest();
    EXPECT_THAT(NamesOn(Page(1)), testing::Contains("winter.jpg"));

    Click(At(Photo(2)));
    Command(ID_EDIT_CUT);
    EXPECT_EQ(Photos().size(), 5u);
    for (const uint32_t id : {ID_EDIT_COPY, ID_TURN_LEFT, ID_TURN_UPSIDE_DOWN, ID_FLIP_TOP_BOTTOM})
        EXPECT_FALSE(IsEnabled(id)) << id;
    Command(ID_EDIT_PASTE);
    EXPECT_EQ(Photos().size(), 6u);
}

TEST_F(AlbumViewTest, TellsWhatIsUnderTheMouse) {
    StartWithPhotos(1);
    const auto help_at = [&](Point point) {
        return uint32_t(
            view().SendMessage(WM_HELPHITTEST, 0, MakeLong(ScreenToClient(view(), point))));
    };
    EXPECT_EQ(help_at(At(Photo(1))), AV_help_photo);
    EXPECT_EQ(help_at(At(Page(1), bare_spot)), AV_help_page);
    EXPECT_EQ(help_at(At(Page(1), {0.5, -0.5})), AV_help_view);

    const auto tip_at = [&](Point point, WindowHandle asked_about) {
        host.MovePointer(point);
        Settle();
        ToolTipText notice;
        notice.id = asked_about;
        notice.code = TTN_NEEDTEXT;
        view().SendMessage(WM_NOTIFY, 0, AsLParam(&notice));
        return notice.text;
    };
    EXPECT_EQ(tip_at(At(Photo(1)), view()), "alps.jpg");
    EXPECT_EQ(tip_at(HandleOf(Photo(1), AV_Handle::bottom_edge), view()), "Drag to resize");
    EXPECT_EQ(tip_at(At(Photo(1)), frame()), ""); // Buttons around the pages have their own tips.
}

TEST_F(AlbumViewTest, OnlyPagesNearTheWindowHavePictures) {
    StartWithPhotos(120);
    EXPECT_EQ(document().GetStatusMessage(), "");
    Command(ID_VIEW_ONE_PAGE);
    EXPECT_TRUE(Photo(2).picture()->proxy());
    EXPECT_FALSE(Photo(20).picture());

    Click(At(PageInRow(10)));
    EXPECT_EQ(view().GetScrollPosition().y, 9 * GetClientRect(view()).height());
    EXPECT_TRUE(Photo(10).picture()->proxy());
    EXPECT_FALSE(Photo(2).picture()->proxy());

    view().SelectAll(true);
    Hold(At(Photo(10)), At(Photo(10)) + Point{20, 20});
    EXPECT_FALSE(Photo(20).picture()->proxy());
    host.Key(VK_ESCAPE);
    LetGo();

    host.MovePointer(At(Page(10)));
    host.Wheel(-1);
    Settle();
    MoveWindow(frame(), {0, 0, 1000, 700});
    EXPECT_TRUE(view().page_manager()->IsPageFullyVisible(Page(11)));
}

TEST_F(AlbumViewTest, OnePageAtATimeNoneStaysHalfInSight) {
    StartWithPhotos(20);
    Command(ID_VIEW_ONE_PAGE);
    Settle();
    const int screen = GetClientRect(view()).height();
    const auto position = [&] { return view().GetScrollPosition().y; };

    // A click on the smaller part shows all of it.
    view().OnScrollBy({0, screen + screen * 6 / 10 - position()});
    AV_Photo& photo = **std::ranges::min_element(
        Page(2).photos(), {}, [](const auto& each) { return each->own_unit_square().ty; });
    Click(At(photo, {0.5, 0.05}));
    EXPECT_TRUE(photo.IsSelected());
    EXPECT_EQ(position(), screen);

    // So does a photo that was carried there.
    Hold(At(photo), {At(photo).x, ClientToScreen(view(), Point{0, screen + 5}).y});
    host.AdvanceClock(100 * (screen / 20 * 4 / 10));
    ASSERT_LT(position(), screen * 3 / 2);
    host.MovePointer(ClientToScreen(view(), Point{GetClientRect(view()).width() / 2, screen - 9}));
    Settle();
    LetGo();
    EXPECT_EQ(photo.GetPage(), &Page(3));
    EXPECT_EQ(position(), 2 * screen);
}

TEST_F(AlbumViewTest, KeysOfTheRowScrollTheLargeViewWhileAllSmallPagesAreInSight) {
    StartWithPhotos(20);
    Command(ID_VIEW_ONE_COLUMN);
    Rest();
    const auto press = [&](uint32_t key) {
        host.Key(key);
        Rest();
        return view().GetScrollPosition().y;
    };
    Click(At(PageInRow(1)));
    const int page = press(VK_NEXT);
    EXPECT_GT(page, 0);
    EXPECT_GT(press(VK_END), page);
    EXPECT_EQ(press(VK_HOME), 0);

    MoveWindow(row(), MakeRect({}, {100, 80}));
    Rest();
    SetFocus(row());
    EXPECT_EQ(press(VK_END), 0);
    EXPECT_GT(row().GetScrollPosition().x, 0);
}

TEST_F(AlbumViewTest, HandlesFollowWhatComesUnderTheMouse) {
    StartWithPhotos(9);
    Command(ID_VIEW_ONE_PAGE);
    Rest();
    host.MovePointer(At(Photo(1)));
    Settle();
    ASSERT_NE(Photo(1).GetControlManager()->alpha(), 0);
    Command(ID_VIEW_FOUR_COLUMNS);
    Rest();
    ASSERT_NE(view().FindPhotoAt(ScreenToClient(view(), GetCursorPos())), &Photo(1));
    EXPECT_EQ(Photo(1).GetControlManager()->alpha(), 0);
}

TEST_F(AlbumViewTest, FarPagesCatchUpWhenTheyComeNearAndDoNotGlideForIt) {
    StartWithPhotos(60);
    Command(ID_VIEW_ONE_PAGE);
    const auto place_in_album = [&](const AV_Photo& photo) {
        const ici::Root info = document().photos().PhotoGetInfo(photo.GetScriptObject());
        return UT_Matrix::FromScript(ICI_Fetch(info, "frame_usqmx"_key));
    };
    for (const int number : {2, 12}) { // One that was seen before, and one that never was.
        view().ScrollToPage(7);
        AV_Photo& photo = Photo(number);
        document().photos().PhotoFixRotation(photo.GetScriptObject(), M_PI / 2);
        document().Checkpoint();
        EXPECT_TRUE(Page(number).IsOutdated());

        view().ScrollToPage(number);
        Settle();
        EXPECT_TRUE(photo.own_unit_square().ApproxEqual(place_in_album(photo)));
        EXPECT_TRUE(photo.picture()->proxy());
        document().RefreshViews();
        EXPECT_FALSE(view().animations().IsAnimating(photo));
    }
}

// An undo into the middle of an import takes its photos off their pages, and what is known of their
// files with them. A view that went on asking about them would fail.
TEST_F(AlbumViewTest, AViewWithoutRoomLetsGoOfWhatLeavesTheAlbum) {
    Start();
    MoveWindow(frame(), {0, 0, 1280, 900});
    std::vector<AB_PhotoToAdd> photos;
    for (size_t i = 0; i < 120; ++i)
        photos.push_back({SamplePhoto(i)});
    document().AddPhoto(photos);
    ASSERT_TRUE(app().Command(ID_ADD_PAGE)); // A step while they are on their way.
    Rest();
    ASSERT_EQ(Photos().size(), 120u);

    Command(ID_VIEW_PAGE_ROW);
    ASSERT_TRUE(GetClientRect(row()).empty());
    document().Undo();
    ASSERT_TRUE(Photos().empty());
    row().ScrollToPage(20);
    EXPECT_EQ(row().page_manager()->pages().size(), view().page_manager()->pages().size());

    Rest(); // They come again.
    EXPECT_EQ(Photos().size(), 120u);
    Command(ID_ADD_PAGE);
    Command(ID_ADD_PAGE);
    const int added =
        view().page_manager()->GetPageNumber(view().GetSelected<AV_Page>().at(0).get());
    Command(ID_VIEW_PAGE_ROW);
    EXPECT_TRUE(row().page_manager()->IsPageFullyVisible(PageInRow(added)));
    EXPECT_EQ(NamesOn(PageInRow(added - 3)), NamesOn(Page(added - 3)));
}

// Behind the dialog of a long export the status line would go on about them.
TEST_F(AlbumViewTest, PhotosThatWereWaitedForAreShownAtOnce) {
    Start();
    document().AddPhoto(std::vector<AB_PhotoToAdd>{{SamplePhoto(0)}});
    ASSERT_TRUE(document().WaitForImports());
    EXPECT_THAT(NamesOn(Page(1)), testing::ElementsAre("alps.jpg"));
}

// Scripts share the preferences, and the album may have changed since the view was arranged.
TEST_F(AlbumViewTest, ColumnsThatAScriptChoseComeWithTheNextUpdate) {
    Start();
    MoveWindow(frame(), {0, 0, 1280, 900});
    document().AddPhoto(std::vector<AB_PhotoToAdd>(60, {SamplePhoto(0)}));
    ASSERT_TRUE(app().Command(ID_ADD_PAGE)); // A step while they are on their way.
    Rest();
    view().SelectItem(&Photo(12), true);
    GetAlbumShell().GetPreferences().SetInt("num_columns", 4);
    document().Undo();
    EXPECT_EQ(dynamic_cast<AB_MainView&>(view()).GetNumColumns(), 4);
    EXPECT_TRUE(view().GetSelected<AV_Photo>().empty());

    Rest(); // They come again.
    view().SelectItem(&Page(12), true);
    GetAlbumShell().GetPreferences().SetInt("num_columns", 3);
    document().RefreshViews();
    EXPECT_TRUE(view().page_manager()->IsPageFullyVisible(Page(12)));
}

TEST_F(AlbumViewTest, WhatIsSelectedOutOfSightIsLetGoWithItsPhoto) {
    Start();
    document().AddPhoto(std::vector<AB_PhotoToAdd>{{SamplePhoto(0)}});
    ASSERT_TRUE(app().Command(ID_ADD_PAGE));
    Rest();
    view().SelectItem(&Photo(1), true);
    frame().GetSplitter().SetRowInfo(AB_SplitterWnd::main_row, 0, 1);
    frame().GetSplitter().RecalcLayout();
    ASSERT_TRUE(GetClientRect(view()).empty());
    document().Undo();
    EXPECT_TRUE(view().GetSelected<AV_Photo>().empty());
}

TEST_F(AlbumViewTest, PerforationsAreDottedLines) {
    StartWithPhotos(0);
    const AV_PageSize size = Page(1).size();
    Page(1).frame().SetPerforationLines({{0, size.height / 2, size.width, size.height / 2}});
    view().Rearrange();
    int dark = 0;
    for (int y = -1; y <= 1; ++y)
        for (int x = 0; x < 20; ++x)
            dark += Red(ColourAt(At(Page(1)) + Point{x, y})) < 200;
    EXPECT_EQ(dark, 10);
}

TEST_F(AlbumViewTest, AtRestNothingIsRenderedOrDrawn) {
    SetDensity(2);
    StartWithPhotos(5);
    document().pages().SetPageLayout(Page(2).GetScriptObject(), 5); // Tilted.
    Rest();
    const GOD_Proxy* shown = Photo(2).picture()->proxy();
    ASSERT_GT(std::fabs(Photo(2).own_unit_square().b), 1);
    EXPECT_GT(
        shown->width(),
        2 * Photo(2).own_unit_square().GetUnitSquareBounds().Width() * Photo(2).GetViewScale() - 1);

    document().RefreshViews();
    EXPECT_FALSE(Photo(2).picture()->IsRendering());
    EXPECT_EQ(Photo(2).picture()->proxy(), shown);
    EXPECT_FALSE(view().animations().IsAnimating(Photo(2)));
    Settle();
    const int frames = view().GetRoot().GetScene().frames_drawn();
    host.AdvanceClock(5000);
    EXPECT_EQ(view().GetRoot().GetScene().frames_drawn(), frames);
}

// As when the corrections of photos arrive one after the other.
TEST_F(AlbumViewTest, PhotosThatOnlyLookDifferentAreShownWithoutAnUpdate) {
    StartWithPhotos(2);
    const auto middle = [&] {
        const VWDX_Pixels& pixels = *Photo(1).picture()->proxy()->GetPixels();
        return pixels.row(pixels.height() / 2)[static_cast<size_t>(pixels.width() / 2)];
    };
    const uint32_t before = middle();
    document().photos().PhotoSetBrightness(Photo(1).GetScriptObject(), 0.9, false);
    Rest();
    ASSERT_EQ(middle(), before);
    AB_NewLooks looks;
    looks.photos = document().pages().PagePhotos(Photo(1).GetPage()->GetScriptObject());
    document().UpdateAllViews(nullptr, 0, &looks);
    EXPECT_TRUE(Photo(1).picture()->IsRendering());
    EXPECT_FALSE(Photo(2).picture()->IsRendering());
    Rest();
    EXPECT_NE(middle(), before);
}

TEST_F(AlbumViewTest, TheLargePagesDoNotWaitForTheRow) {
    StartWithPhotos(1);
    AS_ThreadHandler& renderer = GOD_Manager::Current()->worker();
    std::promise<void> gate = Gate::Close(renderer), next_gate; // No thread passes the next one.
    renderer.Post(std::make_unique<Gate>(next_gate.get_future(), std::promise<void>()));
    document().photos().PhotoSetBrightness(Photo(1).GetScriptObject(), 0.9, false);
    AB_NewLooks looks;
    looks.photos = document().pages().PagePhotos(Photo(1).GetPage()->GetScriptObject());
    for (AB_AlbumView* asking : {&row(), &view()})
        asking->OnUpdate(nullptr, 0, &looks);
    std::vector<const void*> waiting;
    renderer.CancelIf([&](const AS_Message& request) {
        waiting.push_back(request.subject());
        return false;
    });
    std::erase(waiting, nullptr); // The gates.
    gate.set_value();
    next_gate.set_value();
    const std::vector<GOD_Proxy*>& pictures = Photo(1).picture()->record().proxies();
    ASSERT_EQ(waiting.size(), 2u);
    EXPECT_EQ(waiting[0], *std::ranges::max_element(pictures, {}, &GOD_Proxy::width));
}

// Reading a photo may tell of an error, and while that is on the screen other photos change.
TEST_F(AlbumViewTest, AnUpdateThatComesWhileAPhotoIsReadIsNotLost) {
    StartWithPhotos(2);
    script::call("parse",
                 "extern read_photo; read_photo = ALB_photo_get_ogob;"
                 "ALB_photo_get_ogob = [func (photo) {"
                 "    ALB_photo_get_ogob = read_photo;"
                 "    AD_refresh_views(photo._album.ad_); return read_photo(photo); }];",
                 Scripting().default_scope());
    document().photos().PhotoSetBrightness(Photo(2).GetScriptObject(), 0.9, false);
    AB_NewLooks looks;
    looks.photos = document().pages().PagePhotos(Photo(1).GetPage()->GetScriptObject());
    document().UpdateAllViews(nullptr, 0, &looks);
    EXPECT_TRUE(Photo(2).picture()->IsRendering());
}

TEST_F(AlbumViewTest, PhotosOfACrowdedPageAppearAtOnce) {
    StartWithPhotos(1);
    for (const bool crowded : {false, true}) {
        const ANIM_Lock lock(view());
        view().animations().AddItem(Photo(1), true, crowded);
        view().animations().StepAll();
        EXPECT_EQ(view().animations().IsAnimating(Photo(1)), !crowded);
        EXPECT_EQ(Photo(1).opacity() == 255, crowded);
    }
}

TEST_F(AlbumViewTest, ATiltedPhotoHasSmoothSides) {
    StartWithPhotos(1);
    const auto half_covered = [&] {
        const VWDX_Pixels& pixels = *Photo(1).picture()->proxy()->GetPixels();
        int count = 0;
        for (int y = 0; y < pixels.height(); ++y)
            for (const uint32_t pixel : pixels.row(y))
                count += pixel >> 24 != 0 && pixel >> 24 != 255;
        return count;
    };
    const int when_upright = half_covered();
    Click(HandleOf(Photo(1), AV_Handle::switch_to_rotating));
    const Point corner = HandleOf(Photo(1), AV_Handle::corner);
    Drag(corner, corner + Point{-4, 30});
    EXPECT_GT(half_covered(), when_upright + Photo(1).picture()->proxy()->width());
    Command(ID_EDIT_UNDO);
    Rest();
    EXPECT_EQ(half_covered(), when_upright);
}

TEST_F(AlbumViewTest, AnExceptionLeavesNothingInvisible) {
    Start();
    AddPhotos(1);
    ASSERT_TRUE(view().animations().IsAnimating(Photo(1)));
    try {
        const ANIM_Lock lock(view());
        throw CMemoryException();
    } catch (const CMemoryException&) {
    }
    EXPECT_EQ(Photo(1).opacity(), 255);
    EXPECT_EQ(Page(1).opacity(), 255);

    view().SelectItem(&Photo(1), true);
    document().Undo(true);
    EXPECT_EQ(Page(1).photos().size(), 1u);
}

} // namespace
