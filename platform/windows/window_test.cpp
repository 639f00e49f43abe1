// How windows live, where they stand, and who hears of it.

#include "platform/windows/windows_test.h"

namespace platform {
namespace {

using testing::ElementsAre;

TEST_F(Windows, LifeHasItsOrder) {
    const std::map<uint32_t, std::string> life = {{WM_NCCALCSIZE, "calc"},
                                                  {WM_CREATE, "create"},
                                                  {WM_DESTROY, "destroy"},
                                                  {WM_NCDESTROY, "last"},
                                                  {WM_TIMER, "timer"}};
    const WindowHandle top = Top(Tell("top", life));
    const WindowHandle child = Child(top, {0, 0, 10, 10}, Tell("child", life));
    SetTimer(child, 1, 10);
    PostMessage(child, WM_USER);
    EXPECT_TRUE(DestroyWindow(top));
    host.AdvanceClock(100);
    EXPECT_THAT(log, ElementsAre("top:calc", "top:create", "child:calc", "child:create",
                                 "top:destroy", "child:destroy", "child:last", "top:last"));

    EXPECT_FALSE(IsWindow(top));
    EXPECT_FALSE(PostMessage(child, WM_USER));
    EXPECT_EQ(SendMessage(child, WM_GETTEXTLENGTH), 0);
    EXPECT_EQ(GetWindowRect(child), Rect());
    EXPECT_FALSE(SetWindowPos(top, 0, 0, 0, 5, 5, 0));
    EXPECT_EQ(GetDC(top), nullptr);
    EXPECT_FALSE(DestroyWindow(top));
}

TEST_F(Windows, AHandlerCanRefuseTheWindow) {
    const auto refuse = [this](WindowHandle w, uint32_t m, WParam wp, LParam lp) -> LResult {
        if (m == WM_CREATE)
            return -1;
        if (m == WM_NCDESTROY)
            log.push_back("last");
        return CallNextProcedure(w, m, wp, lp);
    };
    EXPECT_EQ(Top(refuse), 0u);
    EXPECT_THAT(log, ElementsAre("last"));
    EXPECT_EQ(CreateWindow({.class_name = "Nobody's"}), 0u);
    EXPECT_EQ(CreateWindow({.class_name = "Plain", .style = WS_CHILD}), 0u);
    EXPECT_TRUE(EnumWindows().empty());
}

TEST_F(Windows, ProceduresAreAChainThatCanChangeUnderWay) {
    const WindowHandle window = Top(Tell("first", {{WM_USER, ""}}));
    ProcedureId second = 0;
    second = AddProcedure(window, [&](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
        if (m != WM_USER)
            return CallNextProcedure(w, m, wp, lp);
        log.push_back("second:");
        RemoveProcedure(w, second);
        return CallNextProcedure(w, m, wp, lp);
    });
    AddProcedure(window, Tell("third", {{WM_USER, ""}}));
    SendMessage(window, WM_USER);
    SendMessage(window, WM_USER);
    EXPECT_THAT(log, ElementsAre("third:", "second:", "first:", "third:", "first:"));
}

TEST_F(Windows, PlaceChangesAreToldOnceAndCanBeSwallowed) {
    const std::map<uint32_t, std::string> places = {{WM_SHOWWINDOW, "show"},
                                                    {WM_WINDOWPOSCHANGED, "changed"},
                                                    {WM_NCCALCSIZE, "calc"},
                                                    {WM_MOVE, "move"},
                                                    {WM_SIZE, "size"}};
    const WindowHandle top = Top();
    const WindowHandle child = Child(top, {10, 10, 60, 60}, Tell("", places));
    log.clear();
    MoveWindow(child, {20, 10, 70, 60});
    EXPECT_THAT(log, ElementsAre(":changed", ":move"));
    log.clear();
    MoveWindow(child, {20, 10, 80, 60});
    EXPECT_THAT(log, ElementsAre(":calc", ":changed", ":size"));
    log.clear();
    MoveWindow(child, {20, 10, 80, 60});
    ShowWindow(child, SW_SHOW);
    EXPECT_THAT(log, ElementsAre());
    ShowWindow(child, SW_HIDE);
    EXPECT_THAT(log, ElementsAre(":show", ":changed"));
    log.clear();
    ShowWindow(child, SW_SHOW);
    ShowWindow(top, SW_HIDE); // Its children hear nothing.
    EXPECT_THAT(log, ElementsAre(":show", ":changed"));
    EXPECT_FALSE(IsWindowVisible(child));
    const WindowHandle hidden = Top(Tell("", places), {0, 0, 50, 50}, WS_POPUP);
    log.clear();
    ShowWindow(hidden, SW_SHOWMAXIMIZED);
    EXPECT_EQ(log.at(0), ":show");

    AddProcedure(child, [](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
        return m == WM_WINDOWPOSCHANGED ? 0 : CallNextProcedure(w, m, wp, lp);
    });
    log.clear();
    MoveWindow(child, {0, 0, 10, 10});
    EXPECT_THAT(log, ElementsAre(":calc"));
}

TEST_F(Windows, ChildrenStandInTheClientAreaOfTheirParent) {
    const auto frame = [](WindowHandle w, uint32_t m, WParam wp, LParam lp) {
        if (m != WM_NCCALCSIZE)
            return CallNextProcedure(w, m, wp, lp);
        Rect& client = FromLParam<NcCalcSizeParams>(lp)->client;
        client = {client.left + 4, client.top + 40, client.right - 4, client.bottom - 4};
        return LResult{0};
    };
    const WindowHandle top = Top(frame, {100, 100, 500, 400});
    const WindowHandle child = Child(top, {10, 20, 60, 60});
    EXPECT_EQ(GetClientRect(top), (Rect{0, 0, 392, 256}));
    EXPECT_EQ(GetWindowRect(child), (Rect{114, 160, 164, 200}));
    EXPECT_EQ(ScreenToClient(child, Point{114, 160}), Point());
    MoveWindow(top, {0, 0, 400, 300});
    EXPECT_EQ(GetWindowRect(child).corner(), (Point{14, 60}));
}

TEST_F(Windows, PopupsBelongToTheNearestTopLevelWindow) {
    const WindowHandle frame = Top();
    const WindowHandle pane = Child(frame, {0, 0, 100, 100});
    const WindowHandle button = Child(pane, {0, 0, 10, 10});
    const WindowHandle popup = Top({}, {0, 0, 50, 50}, WS_POPUP | WS_VISIBLE, button);
    const WindowHandle other = Top();
    EXPECT_EQ(GetOwner(popup), frame);
    SetActiveWindow(frame);
    EXPECT_THAT(EnumWindows(), ElementsAre(popup, frame, other));
}

} // namespace
} // namespace platform
