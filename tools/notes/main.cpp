// Notes: see README.md.

#include <cstdio>
#include <cstring>
#include <filesystem>

#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/dialogs/dialogs.h"
#include "platform/objects/create.h"
#include "platform/windows/desktop/desktop.h"
#include "platform/windows/memory_host.h"
#include "tools/notes/commands.h"
#include "tools/notes/notes_document.h"
#include "tools/notes/notes_frame.h"
#include "tools/notes/notes_views.h"

using namespace platform;

namespace notes {
namespace {

constexpr Guid opener_class("{7B0F3C52-6D1E-4A7C-8E55-2F9A61C0D3B4}");

// What a running program does for one that was started after it.
struct NotesOpener : virtual Object {
    static constexpr Guid id{"{C8A4E1D6-0B93-4F62-A1D7-5E3C90B7F218}"};
    virtual void Open(const std::string& path) { return Call<&NotesOpener::Open>(path); }
    virtual void BringToFront() { return Call<&NotesOpener::BringToFront>(); }
    using Members = Methods<&NotesOpener::Open, &NotesOpener::BringToFront>;
};

class RunningNotes : public Implements<NotesOpener> {
    void Open(const std::string& path) override { CWinApp::Get()->OpenDocumentFile(path); }
    void BringToFront() override {
        if (const CWnd* window = CWinApp::Get()->main_window())
            SetForegroundWindow(*window);
    }
};

class NotesApp : public CWinApp {
public:
    // `alone`: without the user's settings and other running programs.
    explicit NotesApp(bool alone = false) : alone_(alone) {}
    bool InitInstance() override;

private:
    bool HandOver(const std::string& path);

    bool alone_;
    std::optional<ClassRegistration> opener_;
};

bool NotesApp::InitInstance() {
    if (!alone_)
        SetRegistryKey("Tools");
    LoadStdProfileSettings();
    AddDocTemplate(std::make_unique<CSingleDocTemplate>(
        document_texts, RuntimeClassOf<NotesDocument>(), RuntimeClassOf<NotesFrame>(),
        RuntimeClassOf<NoteList>()));
    CCommandLineInfo command_line;
    ParseCommandLine(arguments(), command_line);
    if (!command_line.file_name.empty())
        command_line.file_name = GetFullPathName(command_line.file_name);
    if (!alone_ && OleInitialize()) {
        if (HandOver(command_line.file_name))
            return false;
        opener_.emplace(opener_class, MakeFactory<RunningNotes>());
    }
    return ProcessShellCommand(command_line);
}

// To the program that runs already. False when there is none, or when it does not answer.
bool NotesApp::HandOver(const std::string& path) {
    ObjectRef object;
    if (!Succeeded(CreateObject(opener_class, object)))
        return false;
    try {
        const auto other = QueryInterface<NotesOpener>(object);
        if (other && !path.empty())
            other->Open(path);
        if (other)
            other->BringToFront();
        return other != nullptr;
    } catch (const ObjectError&) {
        return false;
    }
}

void UseOwnTexts() {
    SetResourceModule({std::shared_ptr<void>(), Module::Program().resources()});
}

// What a person would do, without a display: each picture is named after what it shows.
int SavePictures(const std::filesystem::path& folder) {
    std::filesystem::create_directories(folder);
    MemoryHost& host = MemoryHost::Install({760, 520});
    bool saved = true;
    const auto picture = [&](const char* name) {
        saved = host.SavePicture((folder / name).string()) && saved;
    };
    const auto add = [&](const char* text, bool show) {
        host.Then([&, show] { show ? host.Click({120, 97}) : host.Key(VK_INSERT); });
        host.Then([&, text] { host.Type(text); });
        if (show)
            host.Then([&] { picture("dialog.png"); });
        host.Then([&] { host.Key(VK_RETURN); });
    };
    add("Water the plants", false);
    add("Order prints of the summer album", true);
    add("Ask Ada about the frames", false);
    host.Then([&] { host.Chord({VK_MENU}, 'N'); });
    host.Then([&] { picture("menu.png"); });
    host.Then([&] { host.Key('O'); }); // The colour,
    host.Then([&] { host.Click({380, 200}); });
    host.Then([&] { picture("colour.png"); });
    host.Then([&] { host.Key(VK_RETURN); });
    host.Then([&] { picture("window.png"); });
    host.Then([&] { host.Chord({VK_MENU}, VK_F4); }); // and the question before it closes.
    host.Then([&] { picture("question.png"); });
    host.Then([&] { host.Key('N'); });
    UseOwnTexts();
    NotesApp application(true);
    const int result = application.Main({});
    std::printf(saved ? "Saved pictures in %s\n" : "Cannot write to %s\n", folder.c_str());
    return saved ? result : 1;
}

} // namespace
} // namespace notes

int main(int argc, char** argv) {
    if (argc == 3 && std::strcmp(argv[1], "--picture") == 0)
        return notes::SavePictures(argv[2]);
    return RunOnDesktop(argc, argv, [&] {
        notes::UseOwnTexts();
        notes::NotesApp application;
        return application.Main({argv + 1, argv + argc});
    });
}
