// Runs a script in the album program, without a display:
//
//     album_script FILE.ici [ARGUMENT ...]
//
// It ends with 0, or with 1 and the error on the error output. README.md lists what the script
// sees.
#include <cstdio>
#include <string>
#include <thread>
#include <vector>

#include "albumist/document/album_doc.h"
#include "albumist/foundation/script_native.h"
#include "albumist/shell/application/driven_app.h"
#include "albumist/shell/frame/main_frame.h"
#include "albumist/shell/unattended_host.h"
#include "albumist/toolkit/plain/progress_dialog.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "rxapi11/rxapi11.h"

namespace {

UnattendedHost* host = nullptr;
DrivenApp* program = nullptr;

AB_AlbumDoc& Document() {
    return GetMainFrame()->GetActiveAlbumDoc();
}

// Called when a thread is about to wait. A progress dialog ends by itself; for any other, the
// program would wait for ever.
bool CancelWaitingDialog() {
    using namespace platform;
    if (&CWinThread::Current() != CWinApp::Get())
        return false;
    CWnd* front = CWnd::FromHandle(GetActiveWindow());
    return dynamic_cast<CDialog*>(front) && !dynamic_cast<DLG_ProgressDialog*>(front) &&
           PostMessage(*front, WM_COMMAND, IDCANCEL);
}

// ---- What only the script sees

// Scripts get paths from people too: in the system's form, and from the current folder on.
std::string FullPath(std::string_view path) {
    return platform::GetFullPathName(platform::ProgramPath(path));
}

void AddPhotos(script::Array paths) {
    std::vector<AB_PhotoToAdd> photos;
    for (size_t i = 0; i < paths.size(); i++)
        photos.push_back({FullPath(ICI_2string(paths.at(i)))});
    Document().AddPhoto(photos);
}

void Settle() {
    program->Settle();
}

bool OpenAlbum(std::string_view path) {
    return program->Open(FullPath(path));
}

bool SaveAlbum(std::string_view path) {
    return Document().DoSave(FullPath(path));
}

bool PrintAlbum(std::string_view printer) {
    return program->Print(printer);
}

void GiveCommand(int id) {
    program->Command(static_cast<uint32_t>(id));
}

ici::Value Messages() {
    const ici::Value texts = Scripting().make_array();
    for (const auto& box : host->message_boxes)
        Scripting().push(texts, script::ToValue(box.text));
    return texts;
}

void MakeFolder(std::string_view path) {
    std::error_code error;
    if (!platform::CreateDirectories(FullPath(path), error) && error)
        throw ici::Error(error.message());
}

// On a thread of its own, which gives the job a fresh state of the library.
void RenderJob(std::string_view job) {
    const auto read = [](void* buffer, int size, int items, void* rest) {
        auto& text = *static_cast<std::string_view*>(rest);
        const size_t count =
            text.copy(static_cast<char*>(buffer), static_cast<size_t>(size * items));
        text.remove_prefix(count);
        return static_cast<int>(count) / size;
    };
    std::string failure;
    std::thread([&] {
        if (!RX_init(0) || !RX_parse(read, nullptr, &job, 1))
            failure = RX_error() ? RX_error() : "The job could not be rendered.";
    }).join();
    if (!failure.empty())
        throw ici::Error(failure);
}

void FailToDraw(ici::Value gob, std::string_view reason) {
    Document().RenderError(static_cast<int>(gob.serial()), reason);
}

constexpr ici::Native script_natives[] = {
    script::Native<AddPhotos>("add_photos"),   script::Native<Settle>("settle"),
    script::Native<OpenAlbum>("open_album"),   script::Native<SaveAlbum>("save_album"),
    script::Native<PrintAlbum>("print_album"), script::Native<GiveCommand>("command"),
    script::Native<Messages>("messages"),      script::Native<MakeFolder>("make_folder"),
    script::Native<RenderJob>("render"),       script::Native<FailToDraw>("fail_to_draw"),
};

// ---- Running

void RunFile(const std::vector<std::string>& arguments) {
    DrivenApp running({.meets_others = false,
                       .stores_settings = false,
                       .script_arguments = arguments,
                       .script_output = ScriptOutput::shown});
    if (!running.Start())
        ThrowAppError("The program did not start.");
    running.Settle();
    program = &running;

    ici::Interpreter& ici = Scripting();
    const ici::Root own = ICI_Hold(ici.make_struct(ici.globals()));
    ici.define_functions(own, script_natives);
    running.album_changed = [&] { ici.define(own, "album", Document().album()); };
    running.album_changed();

    const ici::Root file = ICI_Hold(ici.call("fopen", {script::ToValue(arguments.front())}));
    ici.run(file, ICI_Hold(ici.new_scope(own)));
}

int Fail(const std::string& text) {
    std::fflush(stdout);
    // A start that fails has mostly said why in a message box.
    if (!program)
        for (const auto& box : host->message_boxes)
            std::fprintf(stderr, "%s\n", box.text.c_str());
    std::fprintf(stderr, "%s\n", text.c_str());
    return 1;
}

} // namespace

int main(int argc, char** argv) {
    host = &UnattendedHost::Install();
    host->when_waiting = CancelWaitingDialog;
    if (argc < 2)
        return Fail("usage: album_script FILE.ici [ARGUMENT ...]");
    std::vector<std::string> arguments(argv + 1, argv + argc);
    arguments.front() = FullPath(arguments.front());

    try {
        RunFile(arguments);
        return 0;
    } catch (const ici::Error& error) {
        return error.ending == ici::Error::Ending::Quiet ? 0 : Fail(error.text + error.calls);
    } catch (const ICI_Exception& failure) {
        return Fail(failure.error().text + failure.error().calls);
    } catch (const platform::CException& failure) {
        return Fail(failure.GetErrorMessage());
    }
}
