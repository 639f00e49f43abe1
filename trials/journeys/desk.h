// A person at a desk: a real display with a window manager, the real program in a process of its
// own, and a mouse and keyboard that `xdotool` works.
//
//     Desk desk;
//     desk.Start({photo});
//     desk.Click(IDC_TEXT_TAB);
//     desk.Type("Summer");
//
// Each action waits until its control is in sight and can be used, and throws when that does not
// happen soon. The error lists what was in sight instead.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "platform/draw/geometry.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/private_display.h"
#include "platform/testing/private_folders.h"

// A window, a control or a row of a list.
struct Sight {
    int depth = 0; // 0 for a top-level window.
    unsigned id = 0;
    bool enabled = false;
    platform::Rect place; // On the screen.
    std::string kind;
    std::string text;

    // Both from 0 to 1.
    platform::Point At(double across = 0.5, double down = 0.5) const;
};

// A control's id, or a part of its text.
using Wanted = std::variant<unsigned, std::string>;

class Desk {
public:
    static constexpr platform::Size screen{1280, 800};

    Desk();
    ~Desk();
    std::string home() const { return folders_.system_home(); }
    platform::TestPrinters& printers() { return printers_; }

    // ---- The program

    void Start(const std::vector<std::string>& arguments = {}); // Does not wait.
    void FillScreen();                                          // With its main window.
    void Signal(int signal);
    std::optional<int> WaitForExitCode() { return program_->WaitForExitCode(); }

    // ---- Looking

    std::vector<Sight> Look() const; // The front window first.
    bool Sees(const Wanted& wanted) const;
    bool CanUse(const Wanted& wanted) const { return FindUsable(wanted).has_value(); }
    Sight Find(const Wanted& wanted) const;     // One that is enabled, in a window that is.
    std::string TextOf(unsigned control) const; // Also of a disabled one. Does not wait.
    std::vector<std::string> Opened() const;    // What the desktop was asked to show.
    void WaitUntilGone(const Wanted& wanted) const;
    void WaitFor(const std::string& what, const std::function<bool()>& holds) const;
    void WaitForStillness() const; // Nothing on the screen glides or sharpens any more.
    // Of the screen when it is still, in the format that the file's ending names.
    void TakePicture(const std::string& file, const platform::Rect& part) const;

    // ---- Doing

    void PointAtNothing(); // So that no tool tip or outline shows.
    void Click(platform::Point point, int times = 1);
    void Click(const Wanted& wanted) { Click(Find(wanted).At()); }
    void Drag(platform::Point from, platform::Point to);
    void Choose(unsigned combo, const std::string& entry);
    void Press(const std::string& keys); // "ctrl+s", "Tab Return"
    void Type(const std::string& text);
    void Enter(const Wanted& field, const std::string& text); // In place of what it shows.
    void LookAwayAndBack();                                   // At another program.

private:
    void WaitForTheKeyboard() const;
    std::optional<Sight> FindUsable(const Wanted& wanted) const;
    std::string SpySocket() const { return home() + "/.spy"; }

    platform::PrivateFolders folders_;
    platform::TestPrinters printers_;
    platform::PrivateDisplay display_{home(), screen.width, screen.height};
    std::optional<platform::Companion> program_;
};

std::string Quoted(const std::string& text); // As one word for the shell.
