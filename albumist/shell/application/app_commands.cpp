// The commands that belong to no window and no album.
#include "albumist/shell/application/app.h"

#include "albumist/document/album_doc.h"
#include "albumist/foundation/exception.h"
#include "albumist/language/application.h"
#include "albumist/language/commands.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/shell/application/camera.h"
#include "albumist/shell/application/preferences_dialog.h"
#include "albumist/shell/application/splash.h"
#include "albumist/toolkit/plain/message_boxes.h"
#include "albumist/toolkit/plain/web_link.h"
#include "platform/base/memory.h"
#include "platform/base/path.h"
#include "platform/base/registry.h"
#include "platform/classes/command_ids.h"
#include "platform/shell/execute.h"

using namespace platform;

namespace {

std::string_view NameOfHelpCommand(uint32_t command) {
    constexpr std::pair<HelpCommand, std::string_view> names[] = {
        {HH_DISPLAY_TOPIC, "HH_DISPLAY_TOPIC"}, {HH_DISPLAY_TOC, "HH_DISPLAY_TOC"},
        {HH_DISPLAY_INDEX, "HH_DISPLAY_INDEX"}, {HH_DISPLAY_SEARCH, "HH_DISPLAY_SEARCH"},
        {HH_HELP_CONTEXT, "HH_HELP_CONTEXT"},   {HH_TP_HELP_CONTEXTMENU, "HH_TP_HELP_CONTEXTMENU"}};
    for (const auto& [known, name] : names)
        if (known == command)
            return name;
    return "HH_HELP_???";
}

// For those who write the help.
void ShowHelpCall(std::string_view file, uint32_t command, uint32_t topic) {
    const std::string shown = DisplayPath(file);
    const MessageValue values[] = {std::string_view(shown), NameOfHelpCommand(command),
                                   int64_t{topic}};
    MessageBox(
        0, FormatMessage("HTMLHelp:\r\n  file = %1\r\n  mode = %2\r\n  topic = %3!08x!", values),
        "Debug HtmlHelp", MB_ICONINFORMATION);
}

std::string FolderOfHelpPages(std::string_view help_file) {
    return std::string(help_file.substr(0, help_file.rfind('.')));
}

void OpenHelpPage(std::string_view file, uint32_t command, uint32_t topic) {
    if (!HtmlHelp(file, command, topic))
        ShowErrorMessage(IDS_CANNOT_SHOW_HELP, DisplayPath(FolderOfHelpPages(file)));
}

void OpenWithItsProgram(std::string_view path) {
    const int result = ShellExecute(path);
    if (result == SE_ERR_FNF)
        ThrowWin32Error(DisplayPath(path).c_str(), ENOENT);
    if (result < shell_opened)
        ShowErrorMessage(IDS_NO_BROWSER);
}

} // namespace

const MessageMap& AB_App::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnCommand<&AB_App::OnAbout>(ID_APP_ABOUT),
        OnCommand<&AB_App::OnWebLink>(ID_FIRST_WEB_LINK, ID_LAST_WEB_LINK),
        OnCommand<&AB_App::OnHelpCommand>(ID_HELP_CONTENTS),
        OnCommand<&AB_App::OnHelpCommand>(ID_HELP_FIRST_STEPS),
        OnCommand<&AB_App::OnHelpCommand>(ID_HELP_KEYS),
        OnCommand<&AB_App::OnPreferences>(ID_PREFERENCES),
        OnCommand<&AB_App::OnMemoryReport>(ID_MEMORY_REPORT),
        OnCommand<&AB_App::OnReadMe>(ID_READ_ME),
        OnCommand<&AB_App::OnTutorial>(ID_TUTORIAL),
        OnCommand<&AB_App::OnCameraWindow>(ID_CAMERA_PHOTOS),
        OnUpdateCommand<&AB_App::OnUpdateCameraWindow>(ID_CAMERA_PHOTOS),
    };
    static const MessageMap map = {entries, &CWinApp::GetMessageMap()};
    return map;
}

// ---- Help

std::string AB_App::HelpFilePath() const {
    const std::string all = PathAppend(GetAppDir(), LoadText(IDS_HELP_FOLDER));
    return PathAppend(PathAppend(all, LoadText(IDS_LANGUAGE_FOLDER)), "Albumist.chm");
}

void AB_App::ShowHelp(uint32_t topic, uint32_t command) {
    if (topic == 0 && (command == HH_HELP_CONTEXT || command == HH_TP_HELP_CONTEXTMENU))
        return;
    const std::string file = HelpFilePath() + (command == HH_HELP_CONTEXT ? ">Context" : "");
    if (core_ && GetPreferences().GetBool("show_help_id"))
        ShowHelpCall(file, command, topic);
    OpenHelpPage(file, command, topic);
}

void AB_App::WinHelp(uintptr_t topic, uint32_t) {
    ShowHelp(static_cast<uint32_t>(topic), HH_HELP_CONTEXT);
}

void AB_App::OnHelpCommand(uint32_t id) {
    if (id == ID_HELP_CONTENTS)
        ShowHelp(0, HH_DISPLAY_TOC);
    else if (id == ID_HELP_FIRST_STEPS)
        OpenHelpPage(HelpFilePath(), HH_HELP_CONTEXT, id);
    else
        ShowHelp(id, HH_HELP_CONTEXT);
}

// A link that the language module gives no address leads into the help.
void AB_App::OnWebLink(uint32_t id) {
    if (LoadString(id))
        OpenWebLink(id);
    else
        ShowHelp(id, HH_HELP_CONTEXT);
}

void AB_App::OnReadMe() {
    if (const std::optional<std::string> file = LoadString(IDS_READ_ME_FILE))
        OpenWithItsProgram(GetAppDir() + *file);
}

// An installation may name another one than that among the help pages.
void AB_App::OnTutorial() {
    constexpr char key[] = "HKEY_LOCAL_MACHINE\\Software\\ORVANE\\Albumist\\Installation";
    constexpr char setting[] = "TutorialPath";
    const std::string own = PathAppend(FolderOfHelpPages(HelpFilePath()), "tutorial.html");
    if (const std::optional<std::string> installed = ReadRegistryText(key, setting))
        OpenWithItsProgram(ProgramPath(*installed));
    else if (PathFileExists(own))
        OpenWithItsProgram(own);
    else
        ShowErrorMessage(IDS_NO_TUTORIAL);
}

// ---- The others

void AB_App::OnAbout() {
    APP_AboutDialog().DoModal();
}

void AB_App::OnPreferences() {
    GetPreferences().RenewChoices();
    if (APP_PrefDlg(GetPreferences()).DoModal() != IDOK)
        return;
    SavePreferences(); // The program may never come to its end.
    if (AB_AlbumDoc* document = GetAlbumDoc()) {
        document->settings()->ReloadAfterPreferences();
        document->Checkpoint();
    }
}

void AB_App::OnMemoryReport() {
    const MemoryStatus memory = GlobalMemoryStatus();
    const auto line = [](std::string_view name, uint64_t bytes) {
        return std::string(name) + " = " + std::to_string(bytes) + "\r\n";
    };
    const uint64_t load = memory.total ? 100 - memory.available * 100 / memory.total : 0;
    AfxMessageBox("Memory load = " + std::to_string(load) + "%\r\n" +
                      line("Total physical memory", memory.total) +
                      line("Available physical memory", memory.available) +
                      line("Total page file", memory.total_swap) +
                      line("Available page file", memory.available_swap) +
                      line("Total virtual memory", memory.total + memory.total_swap) +
                      line("Available virtual memory", memory.available + memory.available_swap),
                  MB_ICONINFORMATION);
}

void AB_App::OnCameraWindow() {
    if (!camera_ || !camera_->ShowCameraWindow())
        ShowErrorMessage(IDS_NO_CAMERA_WINDOW);
}

void AB_App::OnUpdateCameraWindow(CCmdUI& state) {
    state.Enable(camera_ != nullptr);
}
