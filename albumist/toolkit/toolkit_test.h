// For tests of skinned windows: the English texts, services that remember what they are asked, and
// a skinned dialog with whatever controls a test needs.
#pragma once

#include <map>

#include "albumist/toolkit/dialog.h"
#include "albumist/toolkit/look/services.h"
#include "albumist/toolkit/scene/scene.h"
#include "platform/base/module.h"
#include "platform/controls/controls.h"
#include "platform/dialogs/resource_module.h"
#include "platform/testing/window_test.h"

class RecordingServices : public VQK_Services {
public:
    struct Request {
        uint64_t number;
        VQK_PictureOrder order;
        VQK_PictureReply reply;
    };

    void RequestPicture(uint64_t number, const VQK_PictureOrder& order,
                        VQK_PictureReply reply) override {
        requests.push_back({number, order, std::move(reply)});
    }
    void CancelPicture(uint64_t number) override { cancelled.push_back(number); }
    void ShowHelp(uint32_t topic, uint32_t) override { help_topics.push_back(topic); }
    std::array<int, 4> GetProgramVersion() override { return {1, 2, 3, 4}; }

    std::vector<Request> requests;
    std::vector<uint64_t> cancelled;
    std::vector<uint32_t> help_topics;
};

// Remembers the notices of its controls, and the system commands, which it leaves undone.
class RecordingDialog : public VQK_Dialog {
public:
    std::vector<std::pair<int, int>> notices; // The control's id, the notice.
    std::vector<uint32_t> system_commands;

protected:
    platform::LResult WindowProc(uint32_t message, platform::WParam wparam,
                                 platform::LParam lparam) override {
        if (message == platform::WM_SYSCOMMAND) {
            system_commands.push_back(static_cast<uint32_t>(wparam));
            return 0;
        }
        if (message == platform::WM_COMMAND)
            notices.emplace_back(platform::LowWord(wparam), platform::HighWord(wparam));
        return VQK_Dialog::WindowProc(message, wparam, lparam);
    }
};

class ToolkitTest : public platform::WindowTest {
protected:
    ToolkitTest() {
        platform::RegisterControls();
        std::error_code error;
        platform::SetResourceModule(
            platform::Resources::Load(platform::FindModule("Albumist_9.dll"), error));
        VQK_SetServices(&services);
    }
    ~ToolkitTest() override {
        DestroyWindows();
        VQK_SetServices(nullptr);
    }

    // At (100, 100) on the screen, with this size of the whole window.
    void OpenDialog(platform::Size size = {400, 300},
                    uint32_t style = platform::WS_CAPTION | platform::WS_SYSMENU) {
        platform::DialogTemplate empty;
        empty.caption = "A dialog";
        empty.style = platform::WS_POPUP | style;
        ASSERT_TRUE(dialog.CreateIndirect(empty));
        platform::MoveWindow(dialog, platform::MakeRect({100, 100}, size));
        platform::ShowWindow(dialog, platform::SW_SHOW);
        host.RunUntilIdle();
    }

    // A plain control, in the dialog unless another parent is given.
    platform::WindowHandle AddControl(std::string_view class_name, uintptr_t id,
                                      const platform::Rect& place, std::string_view text = {},
                                      uint32_t style = 0, platform::WindowHandle parent = 0) {
        return platform::CreateWindow({.class_name = class_name,
                                       .text = text,
                                       .style = platform::WS_CHILD | platform::WS_VISIBLE | style,
                                       .x = place.left,
                                       .y = place.top,
                                       .width = place.width(),
                                       .height = place.height(),
                                       .parent = parent ? parent : dialog.window(),
                                       .id = id});
    }

    static platform::Point Middle(const platform::Rect& rect) {
        return {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
    }
    static platform::Point Middle(platform::WindowHandle window) {
        return Middle(platform::GetWindowRect(window));
    }
    // What a window shows at a point from its outer corner.
    platform::Colour ColourAt(platform::WindowHandle window, platform::Point point) {
        host.RunUntilIdle();
        const platform::WindowHandle top = platform::GetAncestor(window, platform::Ancestor::root);
        const platform::Point corner =
            platform::GetWindowRect(window).corner() - platform::GetWindowRect(top).corner();
        return platform::ColourOf(host.Pixel(top, corner + point));
    }

    RecordingServices services;
    RecordingDialog dialog;
};
