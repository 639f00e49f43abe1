#include "platform/classes/application.h"

#include <system_error>
#include <utility>

#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/base/registry.h"
#include "platform/base/scoped_value.h"
#include "platform/classes/command_ids.h"
#include "platform/classes/dialog_object.h"
#include "platform/classes/document.h"
#include "platform/classes/document_template.h"
#include "platform/classes/frame_window.h"
#include "platform/classes/usual_parent.h"
#include "platform/controls/controls.h"
#include "platform/dialogs/dialogs.h"

namespace platform {
namespace {

CWinApp* the_application = nullptr;

constexpr std::string_view classes_key = "HKEY_CLASSES_ROOT\\";

// A field for a path, in the form that a person types.
class FileNameDialog : public CDialog {
public:
    FileNameDialog(std::string& path, bool open) : path_(path), open_(open) {}

    intptr_t DoModal() override {
        const auto button = [](uint32_t id, StandardText text, int32_t x, uint32_t style) {
            return DialogControl{.window_class = "Button",
                                 .id = id,
                                 .style = WS_VISIBLE | WS_TABSTOP | style,
                                 .text = LoadStandardText(text),
                                 .place = {x, 34, 50, 14}};
        };
        DialogTemplate dialog;
        dialog.caption = LoadStandardText(open_ ? text_open_title : text_save_as_title);
        dialog.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME;
        dialog.place = {0, 0, 260, 55};
        dialog.controls = {{.window_class = "Static",
                            .id = 0xFFFF,
                            .style = WS_VISIBLE,
                            .text = LoadStandardText(text_file_name),
                            .place = {7, 9, 45, 9}},
                           {.window_class = "Edit",
                            .id = field,
                            .style = WS_VISIBLE | WS_TABSTOP | WS_BORDER,
                            .text = {},
                            .place = {54, 7, 199, 13}},
                           button(IDOK, text_ok, 149, BS_DEFPUSHBUTTON),
                           button(IDCANCEL, text_cancel, 203, 0)};
        InitModalIndirect(std::move(dialog));
        return CDialog::DoModal();
    }

protected:
    void DoDataExchange(DataExchange& data) override {
        std::string typed = DisplayPath(path_);
        data.Text(field, typed);
        if (data.saves())
            path_ = typed.empty() ? typed : GetFullPathName(ProgramPath(typed));
    }

private:
    static constexpr uint32_t field = 100;
    std::string& path_;
    bool open_;
};

} // namespace

CWinApp::CWinApp() {
    the_application = this;
}

CWinApp::~CWinApp() {
    if (the_application == this)
        the_application = nullptr;
}

CWinApp* CWinApp::Get() {
    return the_application;
}

int CWinApp::Main(std::vector<std::string> arguments) {
    return StartWith(std::move(arguments)) ? Run() : ExitInstance();
}

bool CWinApp::StartWith(std::vector<std::string> arguments) {
    arguments_ = std::move(arguments);
    RegisterControls();
    RegisterFrameClass();
    if (const auto title = LoadString(AFX_IDS_APP_TITLE); title && name.empty())
        name = *title;
    return StartHere();
}

const MessageMap& CWinApp::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnCommand<&CWinApp::OnFileNew>(ID_FILE_NEW),
        OnCommand<&CWinApp::OnFileOpen>(ID_FILE_OPEN),
        OnCommand<&CWinApp::OnAppExit>(ID_APP_EXIT),
        OnCommand<&CWinApp::OnHelp>(ID_HELP),
        OnCommand<&CWinApp::OnOpenRecentFile>(ID_FILE_MRU_FIRST, ID_FILE_MRU_LAST),
        OnUpdateCommand<&CWinApp::OnUpdateRecentFileMenu>(ID_FILE_MRU_FIRST),
    };
    static const MessageMap map = {entries, &CWinThread::GetMessageMap()};
    return map;
}

// ---- Documents

void CWinApp::AddDocTemplate(std::unique_ptr<CDocTemplate> document_template) {
    templates_.push_back(std::move(document_template));
}

CDocument* CWinApp::OpenDocumentFile(std::string_view path) {
    const std::string full = GetFullPathName(path);
    CDocTemplate* best = templates_.empty() ? nullptr : templates_.front().get();
    for (const auto& candidate : templates_) {
        if (CDocument* open = candidate->FindOpen(full))
            return open;
        if (candidate->MatchesName(full) && !best->MatchesName(full))
            best = candidate.get();
    }
    return best ? best->OpenDocumentFile(full) : nullptr;
}

void CWinApp::OnFileNew() {
    if (!templates_.empty())
        templates_.front()->OpenDocumentFile({});
}

void CWinApp::OnFileOpen() {
    std::string path;
    if (PromptFileName(path, true, nullptr))
        OpenDocumentFile(path);
}

void CWinApp::OnAppExit() {
    if (main_window())
        main_window()->SendMessage(WM_CLOSE);
}

void CWinApp::OnHelp() {
    const auto* frame = dynamic_cast<const CFrameWnd*>(main_window());
    WinHelp(frame && frame->prompt_context ? frame->prompt_context : prompt_context, 1);
}

void CWinApp::OnOpenRecentFile(uint32_t id) {
    const size_t index = id - ID_FILE_MRU_FIRST;
    if (!recent_files_ || index >= recent_files_->paths().size())
        return;
    const std::string path = recent_files_->paths()[index];
    if (!OpenDocumentFile(path) && !PathFileExists(path))
        ChangeRecentFiles([&](CRecentFileList& files) { files.Remove(path); });
}

void CWinApp::OnUpdateRecentFileMenu(CCmdUI& state) {
    if (!recent_files_)
        return state.Enable(false);
    ReadRecentFiles();
    recent_files_->UpdateMenu(state);
}

bool CWinApp::ProcessShellCommand(const CCommandLineInfo& info) {
    using Command = CCommandLineInfo::ShellCommand;
    switch (info.shell_command) {
    case Command::file_new:
        OnFileNew();
        return main_window() != nullptr;
    case Command::file_open:
        return OpenDocumentFile(info.file_name) != nullptr;
    case Command::file_print:
    case Command::file_print_to:
        if (!OpenDocumentFile(info.file_name) || !main_window())
            return false;
        main_window()->SendMessage(WM_COMMAND, ID_FILE_PRINT);
        return false; // The program ends when it has printed.
    case Command::app_register:
        RegisterShellFileTypes();
        return false;
    case Command::app_unregister:
        UnregisterShellFileTypes();
        DeleteProfileSettings();
        return false;
    default:
        return true;
    }
}

bool CWinApp::PromptFileName(std::string& path, bool open, const CDocTemplate* of) {
    while (FileNameDialog(path, open).DoModal() == IDOK && !path.empty()) {
        const std::string extension = of ? of->GetDocString(DocString::filter_extension) : "";
        if (!open && !PathMatchSpec(PathStripPath(path), "*" + extension))
            path += extension;
        if (open || !PathFileExists(path))
            return true;
        const std::string shown = DisplayPath(path);
        const MessageValue values[] = {std::string_view(shown)};
        if (AfxMessageBox(FormatStandardText(text_replace_file, values),
                          MB_YESNO | MB_ICONEXCLAMATION | MB_DEFBUTTON2) == IDYES)
            return true;
    }
    return false;
}

void CWinApp::RegisterShellFileTypes() {
    const std::string program = GetModuleFileName();
    const auto write = [](const std::string& key, const std::string& value) {
        std::error_code error;
        UserRegistry().Write(std::string(classes_key) + key, {}, value, error);
    };
    for (const auto& candidate : templates_) {
        const std::string type = candidate->GetDocString(DocString::file_type_id);
        const std::string extension = candidate->GetDocString(DocString::filter_extension);
        if (type.empty())
            continue;
        write(type, candidate->GetDocString(DocString::file_type_name));
        write(type + "\\DefaultIcon", program + ",0");
        write(type + "\\shell\\open\\command", "\"" + program + "\" \"%1\"");
        if (!extension.empty())
            write(extension, type);
    }
}

void CWinApp::UnregisterShellFileTypes() {
    for (const auto& candidate : templates_) {
        const std::string type = candidate->GetDocString(DocString::file_type_id);
        const std::string extension = candidate->GetDocString(DocString::filter_extension);
        std::error_code ignored; // What is not there needs no removing.
        if (!type.empty())
            UserRegistry().RemoveTree(std::string(classes_key) + type, ignored);
        if (!extension.empty() && !type.empty() &&
            ReadRegistryText(std::string(classes_key) + extension, {}) == type)
            UserRegistry().RemoveTree(std::string(classes_key) + extension, ignored);
    }
}

// ---- Settings

void CWinApp::SetRegistryKey(std::string_view company) {
    profile_key_ = "HKEY_CURRENT_USER\\Software\\" + std::string(company) + "\\" + name;
}

void CWinApp::LoadStdProfileSettings(size_t recent_files) {
    recent_files_.emplace(recent_files);
    recent_files_->ReadList(*this);
}

void CWinApp::DeleteProfileSettings() {
    std::error_code ignored; // There may be none.
    if (!profile_key_.empty())
        UserRegistry().RemoveTree(profile_key_, ignored);
    profile_key_.clear();
}

std::string CWinApp::GetProfileString(std::string_view section, std::string_view entry,
                                      std::string_view otherwise) const {
    const auto text = profile_key_.empty()
                          ? std::nullopt
                          : ReadRegistryText(profile_key_ + "\\" + std::string(section), entry);
    return text.value_or(std::string(otherwise));
}

bool CWinApp::WriteProfileString(std::string_view section, std::string_view entry,
                                 std::string_view value) {
    if (profile_key_.empty())
        return false;
    const std::string key = profile_key_ + "\\" + std::string(section);
    std::error_code error;
    if (!value.empty())
        return UserRegistry().Write(key, entry, std::string(value), error);
    return UserRegistry().RemoveValue(key, entry, error) ||
           error == std::errc::no_such_file_or_directory;
}

void CWinApp::AddToRecentFileList(std::string_view path) {
    ChangeRecentFiles([&](CRecentFileList& files) { files.Add(path); });
}

// The person may have the program on several displays, which share the stored list.
void CWinApp::ReadRecentFiles() {
    if (!profile_key_.empty())
        recent_files_->ReadList(*this);
}

void CWinApp::ChangeRecentFiles(const std::function<void(CRecentFileList&)>& change) {
    if (!recent_files_)
        return;
    ReadRecentFiles();
    change(*recent_files_);
    recent_files_->WriteList(*this);
}

// ---- What a person sees

int CWinApp::DoMessageBox(std::string_view text, uint32_t type, uint32_t help_context,
                          const std::function<bool()>& until) {
    const WindowHandle owner = UsualParent();
    const ScopedValue asking(prompt_context, help_context);
    return MessageBox(owner, text, name, type, [&] { WinHelp(help_context, 1); },
                      {.idle = OnIdleBehindDialog, .until = until});
}

void CWinApp::WinHelp(uintptr_t, uint32_t) {}

int AfxMessageBox(std::string_view text, uint32_t type, uint32_t help_context,
                  const std::function<bool()>& until) {
    // Without an icon the kind of question chooses one.
    const uint32_t kind = type & 0xF;
    if (!(type & 0xF0))
        type |= kind == MB_YESNO || kind == MB_YESNOCANCEL ? MB_ICONQUESTION : MB_ICONEXCLAMATION;
    if (CWinApp* application = CWinApp::Get())
        return application->DoMessageBox(text, type, help_context, until);
    return MessageBox(GetActiveWindow(), text, {}, type, {}, {.until = until});
}

} // namespace platform
