// Runs one export of an album: checks the folder, starts the chosen exporter, keeps what the wizard
// shows, and clears up after a failure.
#pragma once

#include <array>

#include "albumist/export/exporter.h"

class EW_Orchestrator : public EW_ExporterProgressClient {
public:
    enum FolderState { usable, unwritable, is_file, bad_name, unnamed };

    explicit EW_Orchestrator(AB_AlbumDoc& document);

    static FolderState ValidateFolder(const std::string& path); // Leaves nothing behind.
    bool CheckExistingExport(const std::string& path) const;
    bool ConfirmOverwrite(); // Asks, once, when the folder holds an export.
    bool StartExport();
    void Cancel();
    bool IsStarted() const { return started_; }

    // What the person has chosen.
    size_t exporter_index = 0; // Web album, web pages, pictures.
    std::string folder;
    int level = 1;
    bool overwrite_confirmed = false;

    // What the person is shown.
    std::function<void()> refresh = [] {};
    int percent = 0;
    std::string status_text;
    std::vector<std::string> info_lines;

private:
    void OnProgress(const std::vector<std::string>& lines) override { info_lines = lines; }
    void OnStatus(int done, const char* text) override;
    void OnFinished(const std::optional<std::string>& error) override;
    void MakeUniqueFolder();
    void CleanUp(unsigned info);

    AB_AlbumDoc& document_;
    std::array<std::unique_ptr<EW_Exporter>, 3> exporters_;
    bool started_ = false;
    bool cancelled_ = false;
    bool created_folder_ = false;
    bool touched_folder_ = false; // Until then an earlier export is whole, and stays.
};

int EW_Warn(const std::string& text, uint32_t buttons = 0);
