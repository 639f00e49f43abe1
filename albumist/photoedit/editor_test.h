// The whole program, with one photo in the editor.
#pragma once

#include "albumist/document/album_photos.h"
#include "albumist/document/album_shell.h"
#include "albumist/foundation/script_call.h"
#include "albumist/foundation/script_host.h"
#include "albumist/gob/render/photos_test.h"
#include "albumist/language/commands.h"
#include "albumist/language/photo_editor.h"
#include "albumist/photoedit/photo_frame.h"
#include "albumist/photoedit/photo_view.h"
#include "albumist/shell/testing/program_fixture.h"
#include "platform/base/path.h"

class PhotoEditorTest : public ProgramTest {
protected:
    using Point = platform::Point;
    using ProgramTest::ProgramTest;

    // Red and green above blue and yellow, 600 x 400.
    inline static const Words four_colours = {
        "-size", "300x200", "(",         "xc:red",  "xc:lime", "+append", ")",
        "(",     "xc:blue", "xc:yellow", "+append", ")",       "-append"};

    std::string File() const { return folders.system_home() + "/photo.jpg"; }

    void StartWithPhoto(const Words& drawing, const Words& tags = {}) {
        DrawPhoto(File(), drawing);
        if (!tags.empty())
            WriteExif(File(), tags);
        Start();
        const AB_PhotoToAdd photos[] = {{platform::ProgramPath(File())}};
        document().AddPhoto(photos);
        Settle();
    }
    void OpenEditor() {
        GetAlbumShell().CreatePhotoEditor(frame(), document(), Photos().at(0));
        Settle();
    }
    void Edit(const Words& drawing) {
        StartWithPhoto(drawing);
        OpenEditor();
    }

    PV_Frame* editor() { return dynamic_cast<PV_Frame*>(frame().GetPhotoEditFrame()); }
    AB_PhotoView& photo_view() {
        if (!editor())
            throw std::logic_error("The editor is closed.");
        return *editor()->view();
    }
    const PV_Viewport& viewport() { return photo_view().viewport(); }
    platform::WindowHandle Tool(uint32_t id) {
        return platform::GetDlgItem(editor()->tool_bar(), id);
    }

    std::string EditorStatus() {
        return platform::GetWindowText(
            platform::GetDlgItem(*editor(), platform::AFX_IDW_STATUS_BAR));
    }

    void Do(uint32_t command) {
        editor()->SendMessage(platform::WM_COMMAND, command);
        Settle();
    }
    void Click(Point on_screen) {
        host.AdvanceClock(1000); // No double click.
        host.Click(on_screen);
        Settle();
    }
    void ClickTool(uint32_t id) { Click(platform::GetWindowRect(Tool(id)).corner() + Point{8, 8}); }
    void Drag(Point from, Point to) {
        host.AdvanceClock(1000);
        host.Drag(from, to);
        Settle();
    }
    void Crop(Point from, Point to) {
        Do(ID_CROP);
        Drag(from, to);
    }
    void ZoomIn(int times) {
        for (int i = 0; i < times; ++i) {
            Do(ID_ZOOM_IN);
            Click(At(0.5, 0.5));
        }
    }

    // On the screen, by parts of the photo's width and height from its top left corner.
    Point At(double across, double down) {
        const platform::Size size = viewport().PhotoSize();
        const Point in_photo = {int(across * size.width), int(down * size.height)};
        return platform::ClientToScreen(photo_view(), viewport().origin + in_photo);
    }
    // The crop in the same parts: left, top, right, bottom. Empty without one.
    std::vector<double> CropParts() {
        const ici::Root info = document().photos().PhotoGetPhotoViewInfo(Photos().at(0));
        const ici::Value value = ICI_Fetch(info, "crop_bounds"_key);
        if (value.is_null())
            return {};
        const UT_Rect crop = UT_Rect::FromScript(value);
        const UT_Rect all = UT_Rect::FromScript(ICI_Fetch(info, "photo_bounds"_key));
        return {(crop.xmin - all.xmin) / all.Width(), (all.ymax - crop.ymax) / all.Height(),
                (crop.xmax - all.xmin) / all.Width(), (all.ymax - crop.ymin) / all.Height()};
    }
    static auto About(const std::vector<double>& parts) {
        return testing::Pointwise(testing::DoubleNear(0.006), parts);
    }

    uint32_t PixelAt(platform::WindowHandle top, Point on_screen) {
        return host.Pixel(top, on_screen - platform::GetWindowRect(top).corner());
    }
    // The letters of the colours in the four quarters, row by row: "RGBY" for `four_colours`.
    std::string Quarters(platform::WindowHandle top, const platform::Rect& on_screen) {
        std::string letters;
        for (const int down : {1, 3})
            for (const int across : {1, 3}) {
                const Point offset = {on_screen.width() * across / 4,
                                      on_screen.height() * down / 4};
                const uint32_t pixel = PixelAt(top, on_screen.corner() + offset);
                letters += "KBGCRMYW"[(pixel >> 21 & 4) | (pixel >> 14 & 2) | (pixel >> 7 & 1)];
            }
        return letters;
    }
    std::string QuartersInEditor() {
        return Quarters(*editor(), platform::MakeRect(At(0, 0), viewport().PhotoSize()));
    }
};
