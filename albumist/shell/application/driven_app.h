// The whole program with its windows, worked by a script or a test in place of a person. Its caller
// has the thread, and lets the program handle its messages by Settle.
//
//     DrivenApp program;                  // After a window host was installed.
//     program.Start({"/tmp/a.jpg"});
//     program.Settle();
//     program.Command(platform::ID_EDIT_UNDO);
#pragma once

#include <functional>

#include "albumist/shell/application/app.h"

class DrivenApp : public AB_App {
public:
    explicit DrivenApp(const AB_AppOptions& options = {.meets_others = false}) : AB_App(options) {}
    ~DrivenApp() override; // Asks nothing.

    // False when the program has ended already. It has mostly said why in a message box.
    bool Start(std::vector<std::string> arguments = {}) { return StartWith(std::move(arguments)); }
    // Handles messages, painting and idle work until the workers are quiet and nothing changes.
    void Settle();
    bool HandleMessages() { return core().HandleMessages(); }
    // As a menu would give it: one that is disabled does nothing, and answers false.
    bool Command(uint32_t id);
    // Never asks to save the open album, and reads the file even when it is that one's.
    bool Open(std::string_view path);

    // Returns when the album is printed. False when there is no such printer, or a job has failed.
    bool Print(std::string_view printer);

    // Called whenever the document may have got another album.
    std::function<void()> album_changed;

private:
    void OnAlbumStatusChanged() override;
};
