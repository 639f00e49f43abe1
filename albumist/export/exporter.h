// What the three kinds of export have in common. An export is a chain of renders in the background,
// one for each picture, and at its end the web pages that show the pictures.
//
// As many renders run side by side as there are threads for them. When the disk has the picture of
// one, the next begins. So the window never waits for the text of all pages, and a long album needs
// no more memory than a short one. The person hears how much is done, whichever pictures that is,
// so a large one among small ones holds nothing up.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "albumist/export/file_names.h"
#include "albumist/export/progress_client.h"
#include "albumist/export/render_request.h"
#include "albumist/export/traces.h"
#include "albumist/export/writing.h"
#include "albumist/foundation/message_requester.h"

class AB_AlbumDoc;

class EW_Exporter : public AS_MessageRequester {
public:
    using Failure = std::optional<BGD_Failure>; // None when all went well.

    ~EW_Exporter() override { *cancelled_ = *end_is_void_ = true; }

    // Folders end in a backslash.
    virtual void Setup(const std::string& folder, int level, std::shared_ptr<EW_Traces> traces);
    // The folder and its subfolders are there. After true, the client hears of the end.
    virtual bool Start();
    // Nothing more is written. The client hears of the end when the disk has done `last_work`,
    // which it does even when nobody hears.
    void Cancel(std::function<void()> last_work) { End({}, std::move(last_work)); }
    // All that this kind of export writes.
    const std::vector<EW_FilePattern>& own_files() const { return own_files_; }
    virtual void TellNoSubfolders() const {}
    void OpenResult() const;

protected:
    EW_Exporter(AB_AlbumDoc& document, EW_ExporterProgressClient& client,
                std::vector<EW_FilePattern> own_files);

    // Submits the next render, or throws. False when there is none left.
    virtual bool NextStep() = 0;
    int submitted() const { return static_cast<int>(percents_.size()); }
    // Files are named from the export's folder on, and pages count from 1.
    void SubmitPage(int page, double resolution, const std::string& file);
    void SubmitRender(const std::string& file,
                      const std::function<std::string(const std::string& path)>& make_job);
    void TakeAnotherTurn(); // As after a render, when the window has had its own.

    // So many renders are done, and of one more so much.
    virtual void OnRenderProgress(int percent, int done) = 0;
    // Comes when all pictures are written. It takes another turn, or calls Finish, or throws what
    // the person is to read.
    virtual void OnRenderDone() = 0;
    // Writes the files that are still missing. A success is told when the medium has all of it.
    void Finish(std::vector<EW_SmallFile> files) { Write(std::move(files), std::nullopt); }
    virtual std::string ExplainUnwritten(const std::string& path) const;

    AB_AlbumDoc& document_;
    EW_ExporterProgressClient& client_;
    std::string folder_;
    int level_ = 1; // The row of its quality.
    std::string stamp_;
    int page_count_ = 1;
    std::string result_path_;

private:
    friend class EW_ExporterRenderRequest;
    void OnJobProgress(int render, int percent);
    void SetProgress(int render, int percent);
    void TellProgress();
    void OnRendered(int render, const Failure& failure, EW_SmallFile picture);
    using Reply = std::function<void(EW_Exporter&)>;
    // The exporter hears what `work` answers, or `without_memory` when there was not enough.
    void StartDiskWork(std::function<Reply()> work, Reply without_memory, EW_Flag is_void);
    // The picture of a render, or the last files.
    void Write(std::vector<EW_SmallFile> files, std::optional<int> render);
    void OnWritten(const std::string& unwritten, std::optional<int> render); // Empty after success.
    void GoOn();
    void SubmitMore();
    // Stops what is under way, and tells the client when the disk has nothing more to do.
    void End(const Failure& failure, std::function<void()> last_work);

    const std::vector<EW_FilePattern> own_files_;
    EW_Flag cancelled_ = std::make_shared<std::atomic<bool>>();
    // Raised when another end comes first: who cancels an export that has failed hears of one end.
    EW_Flag end_is_void_ = std::make_shared<std::atomic<bool>>();
    std::shared_ptr<EW_Traces> traces_;

    std::vector<int> percents_; // Of the renders. The disk has the picture of one with 100.
    int progress_ = 0;          // Their sum.
    int running_ = 0;
};
