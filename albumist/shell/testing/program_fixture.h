// The fixture for tests of the whole program: the real application with its main window, album,
// scripts and workers, in the memory host, with the test printers and folders of its own.
//
//     TEST_F(ProgramTest, UndoTakesAPhotoBack) {
//         Start();
//         AddPhotos(1);
//         Command(platform::ID_EDIT_UNDO);
//         EXPECT_THAT(PhotoNames(), testing::IsEmpty());
//     }
//
// What happens in a dialog is given before, with `host.Then` and `host.message_box_answers`. A
// message box that nobody has expected fails the test.
#pragma once

#include <optional>

#include "albumist/document/album_doc.h"
#include "albumist/shell/application/driven_app.h"
#include "albumist/shell/frame/main_frame.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/window_test.h"

class TestedApp : public DrivenApp {
public:
    using DrivenApp::DrivenApp;
    int DoMessageBox(std::string_view text, uint32_t type, uint32_t help_context,
                     const std::function<bool()>& until) override;
};

class ProgramTest : public platform::WindowTest {
protected:
    explicit ProgramTest(platform::Size screen = {1280, 1024}) : WindowTest(screen) {}

    // With this command line, and settled. Throws when the program does not start. Preferences
    // last from one start to the next.
    void Start(std::vector<std::string> arguments = {});
    void End() { running.reset(); } // Without a question.

    DrivenApp& app() { return *running; }
    AB_MainFrame& frame() { return *GetMainFrame(); }
    AB_AlbumDoc& document() { return frame().GetActiveAlbumDoc(); }
    AB_AlbumView& view() { return *frame().GetAlbumView(); } // The large one.

    void Settle() { app().Settle(); }
    // Through the main window, and settled. The test fails when the command is disabled.
    void Command(uint32_t id);
    bool IsEnabled(uint32_t id) { return platform::IsCommandEnabled(frame(), id); }

    // alps.jpg, dawn.jpg, dunes.jpg, evening.jpg, fjord.jpg, poppies.jpg, storm.jpg, winter.jpg,
    // and from the beginning again.
    static std::string SamplePhoto(size_t index);
    void AddPhotos(size_t count);              // The first samples, settled.
    std::vector<ici::Root> Photos();           // Page by page.
    std::vector<std::string> PhotoNames();     // Of their files, sorted.
    std::vector<std::string> Messages() const; // Of all boxes so far.
    std::string StatusText();

    platform::TestPrinters printers;
    std::optional<TestedApp> running;
};
