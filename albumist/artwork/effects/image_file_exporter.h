// Renders page texts into picture files with transparency, on the background renderer. A file has
// its name only when it is whole, and a render that has begun makes no room for more urgent work.
#pragma once

#include <map>
#include <string>

#include "albumist/foundation/geometry.h"
#include "albumist/foundation/message_requester.h"

struct AB_ImageFileJob {
    std::string file;
    std::string script; // A whole document without a device.
    UT_Rect bounds;
    double resolution; // Pixels for each unit of the script.
};

class AB_ExportReplyListener {
public:
    virtual void OnExportReply(uint64_t request, const std::string& file,
                               const std::string& error) = 0;

protected:
    ~AB_ExportReplyListener() = default;
};

class AB_Script2ImageFileExporter : public AS_MessageRequester, public AB_ExportReplyListener {
public:
    ~AB_Script2ImageFileExporter() override;

    // Takes the place of an unfinished request for the same file. The future is for whoever has to
    // wait: it gets ready however the request ends.
    std::future<bool> RenderScriptToFile(AB_ImageFileJob job);
    void CancelFile(const std::string& file); // Nothing more is heard of it.

protected:
    // On the program's thread. The text is empty on success.
    virtual void OnImageFileReady(const std::string& /*file*/, const std::string& /*error*/) {}

private:
    uint64_t TrackPending(const std::string& file); // The number for its next request.
    void OnExportReply(uint64_t number, const std::string& file, const std::string& error) override;

    // The number of each file's latest request; a reply to an earlier one may be on its way.
    std::map<std::string, uint64_t> pending_;
};
