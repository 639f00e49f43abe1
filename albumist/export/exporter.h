// What the three kinds of export have in common. An export is a chain of renders in the background,
// each started by the reply to the one before, and at its end the web pages that show the pictures.
//
// A render of the album goes to the composition library one page at a time. So the window never
// waits for the text of all pages, and a long album needs no more memory than a short one.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "albumist/export/file_names.h"
#include "albumist/export/progress_client.h"
#include "albumist/export/render_request.h"
#include "albumist/export/writing.h"
#include "albumist/foundation/message_requester.h"
#include "platform/base/set_aside.h"

class AB_AlbumDoc;

class EW_Exporter : public AS_MessageRequester {
public:
    using Failure = std::optional<BGD_Failure>; // None when all went well.
    static constexpr int level_count = 3;       // Low, medium and high quality.

    ~EW_Exporter() override { Cancel(); }

    // Folders end in a backslash.
    virtual void Setup(const std::string& folder, int level);
    virtual bool Start(); // After true, the client hears of the end.
    void Cancel() { *cancelled_ = true; }
    bool HasPreviousExport(const std::string& folder) const;
    // False when not all of it could be moved.
    bool SetAsidePreviousExport(const std::string& folder, platform::SetAside& aside) const;
    bool RemovePreviousExport(const std::string& folder) const;
    void RemoveEmptySubfolders(const std::string& folder) const;
    void OpenResult() const;

protected:
    // `own_files` are all that this kind of export writes.
    EW_Exporter(AB_AlbumDoc& document, EW_ExporterProgressClient& client,
                std::vector<EW_FilePattern> own_files);

    bool CreateSubfolders() const;
    std::vector<std::string> FindPreviousExport(const std::string& folder) const;

    // Each starts a render, or throws. Files are named from the export's folder on.
    void RenderAlbum(double resolution, std::function<std::string(int page)> file_of_page);
    void SubmitRender(std::string job);

    virtual void OnRenderProgress(int percent, int page) = 0; // The percent are that page's.
    // Comes for a render that was neither cancelled nor has failed. It starts the next one, or
    // calls Finish, or throws what the person is to read.
    virtual void OnRenderDone() = 0;
    // Writes the files that are still missing. A success is told when the medium has all of it.
    void Finish(std::vector<EW_SmallFile> files);
    virtual std::string ExplainUnwritten(const std::string& path) const;

    AB_AlbumDoc& document_;
    EW_ExporterProgressClient& client_;
    std::string folder_;
    int level_ = 1;
    std::string stamp_;
    int page_count_ = 1;
    std::string result_path_;

private:
    friend class EW_ExporterRenderRequest;
    friend class EW_ExporterWriteRequest;
    void OnJobProgress(int percent);
    void OnJobDone(const Failure& failure);
    void OnWritten(const std::string& unwritten); // Empty when the medium has all.
    void RenderNextPage();

    const std::vector<EW_FilePattern> own_files_;
    const EW_ExporterRenderRequest::Flag cancelled_ = std::make_shared<std::atomic<bool>>();

    // The latest render of the album.
    double resolution_ = 1;
    std::function<std::string(int page)> file_of_page_;
    int page_ = 0; // From 1.
};
