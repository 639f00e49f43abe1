// The program without windows and without a person: the real document, settings, scripts and
// workers, with a new, empty album. Dialogs are cancelled, and nothing is stored at the end.
//
//     UnattendedAlbum program;              // After a window host was installed.
//     program.document().AddPhoto(photos);
//     program.Settle();
//     program.document().DoSave(path);
#pragma once

#include <memory>

#include "albumist/document/album_doc.h"
#include "albumist/document/album_shell.h"
#include "albumist/shell/core.h"

class UnattendedAlbum : public AlbumShell {
public:
    explicit UnattendedAlbum(const AB_Core::Options& options = {}); // Throws a CException.
    ~UnattendedAlbum() override;

    AB_AlbumDoc& document() { return *document_; }

    // Handles messages and idle work until the workers are quiet and a round changes nothing.
    void Settle();
    // Never asks to save the open album, and reads the file even when it is that one's.
    bool Open(std::string_view path);
    // As a menu would give it: one that is disabled does nothing.
    void Command(uint32_t id);

    APP_Prefs& GetPreferences() override { return core_.preferences(); }
    AB_SpecialPrinterPixie& GetPrinter() override { return core_.printer(); }
    AB_AlbumDoc* GetActiveDocument() override { return document_.get(); }
    bool IsInterfaceStarted() const override { return started_; }
    bool RunImportProgress(std::string_view title, std::string_view text,
                           UT_ProgressClient& progress) override;
    void EndImportProgress() override { waits_for_imports_ = false; }

private:
    AB_Core core_;
    std::unique_ptr<AB_AlbumDoc> document_;
    bool started_ = false;
    bool waits_for_imports_ = false;
};
