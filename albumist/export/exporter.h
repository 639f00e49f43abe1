// What the three kinds of export have in common. An export is a chain of renders in the background,
// each started by the reply to the one before, and at its end the web pages that show the pictures.
// While a picture is written into the folder, the next one is made.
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
#include "albumist/export/traces.h"
#include "albumist/export/writing.h"
#include "albumist/foundation/message_requester.h"
#include "platform/base/set_aside.h"

class AB_AlbumDoc;

class EW_Exporter : public AS_MessageRequester {
public:
    using Failure = std::optional<BGD_Failure>; // None when all went well.
    static constexpr int level_count = 3;       // Low, medium and high quality.

    ~EW_Exporter() override { *cancelled_ = true; }

    // Folders end in a backslash.
    virtual void Setup(const std::string& folder, int level, std::shared_ptr<EW_Traces> traces);
    virtual bool Start(); // After true, the client hears of the end.
    // Nothing more is written. The client hears of the end when the disk has done `last_work`,
    // which it does even when nobody hears.
    void Cancel(std::function<void()> last_work) { End({}, std::move(last_work)); }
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

    bool CreateSubfolders();
    std::vector<std::string> FindPreviousExport(const std::string& folder) const;

    // Each starts a render, or throws. Files are named from the export's folder on.
    void RenderAlbum(double resolution, std::function<std::string(int page)> file_of_page);
    void SubmitRender(const std::string& file,
                      const std::function<std::string(const std::string& path)>& make_job);
    void TakeAnotherTurn(); // As after a render, when the window has had its own.

    virtual void OnRenderProgress(int percent, int page) = 0; // The percent are that page's.
    // Comes when a picture is written. It starts the next render, or calls Finish, or throws what
    // the person is to read.
    virtual void OnRenderDone() = 0;
    // Writes the files that are still missing. A success is told when the medium has all of it.
    void Finish(std::vector<EW_SmallFile> files) { Write(std::move(files), true); }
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
    void OnJobProgress(int percent);
    void OnRendered(const Failure& failure, EW_SmallFile picture);
    void Write(std::vector<EW_SmallFile> files, bool are_last);
    void OnWritten(const std::string& unwritten, bool were_last); // Empty when all is written.
    void GoOn();
    void WriteRendered();
    void RenderNextPage();
    // Stops what is under way, and tells the client when the disk has nothing more to do.
    void End(const Failure& failure, std::function<void()> last_work);

    const std::vector<EW_FilePattern> own_files_;
    EW_Flag cancelled_ = std::make_shared<std::atomic<bool>>();
    std::shared_ptr<EW_Traces> traces_;
    std::vector<EW_SmallFile> rendered_; // One at most, until the disk has the one before.
    bool is_writing_ = false;            // Such a picture.

    // The latest render of the album.
    double resolution_ = 1;
    std::function<std::string(int page)> file_of_page_;
    int page_ = 0; // From 1.
};
