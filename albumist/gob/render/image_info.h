// The image-information service: how large a photo is, when it was changed and what its camera has
// noted, without decoding it.
// Files are slow, so the image worker looks at them, one after the other.
//
// Scripts call `IID_retrieve_image_info(path, user1, user2, success, failure)`; later exactly one
// of
//
//     success(user1, user2, width, height, width_mm, height_mm, time, size, exif)
//     failure(user1, user2, error_text)
//
// is called. `AD_get_image_infos(paths)` of the album's document waits for the answers. The program
// takes neither GIF files nor files with LZW compression.
//
// Whether files are there is asked apart from that, of many at once, and a disk that does not
// answer holds up none but its own (platform/base/patience.h). `IID_ask_file_times(paths, user,
// told)` does not wait, and `AD_get_file_times(paths)` of the album's document does. Both tell by
// path {mtime, size}, "missing" or "silent": the time of the last change and the bytes, which give
// away a program that has turned a photo and kept its date. `told(user, times)` hears of silent
// files again when their disk has answered.
#pragma once

#include <cstdint>
#include <future>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "albumist/foundation/message_requester.h"
#include "albumist/foundation/reference.h"
#include "albumist/foundation/script_host.h"
#include "albumist/gob/render/exif.h"
#include "platform/base/patience.h"

class BGD_PixreadHandler;

struct IID_ImageInfo {
    int width = 0; // Pixels of the photo as it stands upright.
    int height = 0;
    double width_mm = 0; // The size at which the composition library draws it.
    double height_mm = 0;
    int64_t time = 0; // Of the last change, in seconds since 1970.
    int64_t size = 0; // Of the file, in bytes.
    PZ_ExifRecord exif;
};

// Looks at a file right here, on any thread. The text stays empty for a file that is simply no
// picture.
std::optional<IID_ImageInfo> IID_ReadImageInfo(const std::string& path, std::string& error_text);

std::vector<std::string> IID_PathsFromScript(const ici::Value& paths); // An array of texts.
// What scripts are told about these files, and what they are told of a camera's notes.
ici::Value IID_FileTimesForScript(const std::vector<std::string>& paths,
                                  const std::vector<platform::FileSurvey::Answer>& answers);
ici::Value IID_ExifForScript(const PZ_ExifRecord& exif);
// So long nothing is heard of a disk that counts as silent.
constexpr platform::DiskPatience IID_file_patience = std::chrono::seconds(2);

// Receives one answer.
class IID_InfoClient : public RC_ThreadObject {
public:
    virtual void OnSuccess(const IID_ImageInfo& info) = 0;
    virtual void OnFailure(const std::string& error_text) = 0;
};

// For dialogs and tasks, which are not counted themselves and have to outlive the answer.
class IID_ImgInfoInterface {
public:
    virtual void OnImageInfo(const IID_ImageInfo& info) = 0;
    virtual void OnImageInfoFailed(const std::string& error_text) = 0;

protected:
    ~IID_ImgInfoInterface() = default;
};

class IID_ImgInfoClient : public IID_InfoClient {
public:
    explicit IID_ImgInfoClient(IID_ImgInfoInterface& receiver) : receiver_(receiver) {}
    void OnSuccess(const IID_ImageInfo& info) override { receiver_.OnImageInfo(info); }
    void OnFailure(const std::string& text) override { receiver_.OnImageInfoFailed(text); }

private:
    IID_ImgInfoInterface& receiver_;
};

class ImageInfoDealer : public AS_MessageRequester {
public:
    explicit ImageInfoDealer(BGD_PixreadHandler& worker);
    ~ImageInfoDealer() override;
    static ImageInfoDealer* Current(); // The program's; null while it has none.

    static void RegisterScriptFunctions();

    // The client is called on the program's thread, in the order of the questions.
    void PostImageInfoRequest(RC_Ptr<IID_InfoClient> client, std::string path);
    // From any thread. The client is called on the worker, so it touches no window and no script.
    // The future is ready after that, or with false when the request was dropped unanswered.
    std::future<bool> RequestImageInfo(RC_Ptr<IID_InfoClient> client, std::string path);

    void AskFileTimes(std::vector<std::string> paths, const ici::Value& user,
                      const ici::Value& told);
    bool IsAskingFileTimes() const; // Of disks that may still answer in time.

    BGD_PixreadHandler& worker() const { return worker_; }

private:
    friend class IID_FileTimesReply;
    // Script values stay on the program's thread.
    struct FileTimesClient {
        ici::Root user;
        ici::Root told;
        std::set<std::string> silent_files; // It will hear of these again.
    };
    using FileAnswers = std::vector<platform::FileSurvey::Answer>;
    void OnFileTimes(int client, const std::vector<std::string>& paths, const FileAnswers& answers);

    BGD_PixreadHandler& worker_;
    std::map<int, FileTimesClient> file_times_clients_;
    int newest_client_ = 0;
};
