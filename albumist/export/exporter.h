// An export is a chain of jobs for the composition library, rendered one after the other in the
// background, and then the web pages that show their pictures. Each kind of export says what its
// jobs are and which files are its own.
#pragma once

#include <atomic>
#include <string>
#include <vector>

#include "albumist/export/progress_client.h"
#include "albumist/foundation/message_requester.h"

class AB_AlbumDoc;

class EW_Exporter : public AS_MessageRequester {
public:
    EW_Exporter(AB_AlbumDoc& document, EW_ExporterProgressClient& client)
        : document_(document), client_(client) {}

    void Setup(std::string folder, int level); // The folder ends in a backslash.
    bool Start();
    void Cancel() { *cancelled_ = true; }
    bool HasPreviousExport(const std::string& folder) const;
    void RemovePreviousExport(const std::string& folder) const;
    void OpenResult() const;

    // Replies of the worker, on the program's thread.
    void OnRenderProgress(int percent, int page);
    void OnRenderDone(const std::string& error);

protected:
    struct OwnFiles {
        std::string subfolder; // Empty for the export's folder itself.
        std::string pattern;   // Matches the whole of a name.
    };
    struct Step {
        std::function<std::string()> job; // Made when its turn comes.
        unsigned status = 0;
        int photo = 0; // Its number; 0 for a job of all pages.
    };
    virtual std::vector<OwnFiles> GetOwnFiles() const = 0;
    virtual std::vector<Step> PlanSteps() = 0;
    virtual std::string Finalise() = 0; // Answers what to open. Throws when it fails.

    Step PagesStep(double resolution, const std::string& name, unsigned status);
    double GetResolution() const;
    // `page` is a number, or "%s" for the library to fill in.
    std::string PageImage(const std::string& page, const std::string& kind = "export") const;
    void Write(const std::string& name, std::string_view contents) const;
    void WritePicture(const std::string& name, const char* resource) const;

    AB_AlbumDoc& document_;
    std::string folder_;
    std::string stamp_;
    int level_ = 1;
    int page_count_ = 1;

private:
    std::vector<std::string> FindOwnFiles(const std::string& folder) const;
    void NextStep();

    EW_ExporterProgressClient& client_;
    const std::shared_ptr<std::atomic<bool>> cancelled_ = std::make_shared<std::atomic<bool>>();
    std::vector<Step> steps_;
    size_t step_ = 0; // How many have been started.
    std::string result_;
};

// A text of the language module, with `insert` in the place of its "%s" or "%d".
std::string EW_Text(unsigned id, const std::string& insert = {});
// For HTML text and attributes. Characters above 127 become numeric references.
std::string EW_Escape(std::string_view text);
