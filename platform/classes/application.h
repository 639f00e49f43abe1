// The program as an object: it starts, knows its kinds of documents and its settings, and is asked
// last about every command.
#pragma once

#include <functional>

#include "platform/classes/command_line.h"
#include "platform/classes/recent_files.h"
#include "platform/classes/thread.h"

namespace platform {

class CDocTemplate;
class CDocument;

class CWinApp : public CWinThread {
public:
    static constexpr std::string_view class_name = "CWinApp";

    CWinApp();
    ~CWinApp() override;
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CWinApp>(); }

    static CWinApp* Get(); // The one of the process, or null.

    // The whole life of the program, on the calling thread, which has to be able to make windows.
    int Main(std::vector<std::string> arguments);
    // Its beginning only: see StartHere.
    bool StartWith(std::vector<std::string> arguments);
    const std::vector<std::string>& arguments() const { return arguments_; }

    std::string name; // In titles and message boxes; else string 57344.
    int show_command = -1;
    uint32_t prompt_context = 0; // The help about the message box that is open.

    // ---- Documents
    void AddDocTemplate(std::unique_ptr<CDocTemplate> document_template);
    const std::vector<std::unique_ptr<CDocTemplate>>& templates() const { return templates_; }
    virtual CDocument* OpenDocumentFile(std::string_view path);
    // Does what the command line asked for. False when that failed, or when it was all that the
    // program was started for.
    bool ProcessShellCommand(const CCommandLineInfo& info);
    // Lets a person choose a file. False when they did not.
    virtual bool PromptFileName(std::string& path, bool open, const CDocTemplate* of);
    void RegisterShellFileTypes();
    void UnregisterShellFileTypes();

    // ---- Settings
    // The key below which they stand: HKEY_CURRENT_USER\Software\<company>\<name of the program>.
    void SetRegistryKey(std::string_view company);
    void LoadStdProfileSettings(size_t recent_files = 4);
    void DeleteProfileSettings(); // All of them; nothing more is saved.
    std::string GetProfileString(std::string_view section, std::string_view entry,
                                 std::string_view otherwise = {}) const;
    // An empty text removes the entry.
    bool WriteProfileString(std::string_view section, std::string_view entry,
                            std::string_view value);
    CRecentFileList* recent_files() { return recent_files_ ? &*recent_files_ : nullptr; }
    void AddToRecentFileList(std::string_view path);

    // ---- What a person sees
    virtual int DoMessageBox(std::string_view text, uint32_t type, uint32_t help_context,
                             const std::function<bool()>& until);
    virtual void WinHelp(uintptr_t topic, uint32_t command);

protected:
    const MessageMap& GetMessageMap() const override;

    void OnFileNew();
    void OnFileOpen();
    void OnAppExit();
    void OnHelp(); // About the message box or the frame that is in front.
    void OnOpenRecentFile(uint32_t id);
    void OnUpdateRecentFileMenu(CCmdUI& state);

private:
    void ReadRecentFiles();
    void ChangeRecentFiles(const std::function<void(CRecentFileList&)>& change);

    std::vector<std::string> arguments_;
    std::vector<std::unique_ptr<CDocTemplate>> templates_;
    std::string profile_key_;
    std::optional<CRecentFileList> recent_files_;
};

// A message box in the name of the program. The help context is what its F1 key asks for. A
// question that may settle itself while it stands goes, and answers 0, as soon as `until` holds.
int AfxMessageBox(std::string_view text, uint32_t type = MB_OK, uint32_t help_context = 0,
                  const std::function<bool()>& until = {});

} // namespace platform
