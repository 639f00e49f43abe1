#include "albumist/gob/render/image_info.h"

#include <algorithm>
#include <span>
#include <system_error>

#include "albumist/foundation/script_native.h"
#include "albumist/gob/render/image_worker.h"
#include "albumist/language/render.h"
#include "pixread/pixread.h"
#include "platform/dialogs/resource_module.h"
#include "rxapi11/rxapi11.h"

namespace {

constexpr int info_request_priority = 3;
constexpr int info_reply_priority = 2;

ImageInfoDealer* current_dealer = nullptr;

// The text that says why the program does not take this picture.
std::optional<unsigned> FindRefusal(PXR_Image* image) {
    constexpr struct {
        std::string_view name;
        std::string_view value;
        unsigned text;
    } refusals[] = {{"compression", "lzw", IDS_LZW_REFUSED}, {"type", "GIF", IDS_GIF_REFUSED}};

    PXR_Property* first = nullptr;
    const auto count = static_cast<size_t>(PXR_image_properties(image, &first));
    const std::unique_ptr<PXR_Property, void (*)(PXR_Property*)> owner(first,
                                                                       PXR_free_image_properties);
    for (const PXR_Property& property : std::span(first, count))
        for (const auto& refusal : refusals)
            if (property.name == refusal.name && property.value == refusal.value)
                return refusal.text;
    return std::nullopt;
}

std::string WhyNotRead(std::error_code error) {
    if (error == std::errc::permission_denied)
        return platform::LoadText(IDS_NO_RIGHT_TO_READ);
    if (error == std::errc::timed_out)
        return platform::LoadText(IDS_DISK_IS_SILENT);
    return error == std::errc::operation_not_supported ? platform::LoadText(IDS_NO_PHOTO)
                                                       : platform::DescribeReason(error);
}

struct InfoAnswer {
    explicit InfoAnswer(const std::string& path) : info(IID_ReadImageInfo(path, error_text)) {}
    void Tell(IID_InfoClient& client) const {
        info ? client.OnSuccess(*info) : client.OnFailure(error_text);
    }

    std::string error_text;
    std::optional<IID_ImageInfo> info;
};

class IID_SizeTimeReply : public AS_Message {
public:
    IID_SizeTimeReply(RC_Ptr<IID_InfoClient> client, InfoAnswer answer)
        : AS_Message(info_reply_priority), client_(std::move(client)), answer_(std::move(answer)) {}
    void Process(AS_Handler&) override { answer_.Tell(*client_); }

private:
    const RC_Ptr<IID_InfoClient> client_;
    const InfoAnswer answer_;
};

class IID_SizeTimeRequest : public AS_Message {
public:
    IID_SizeTimeRequest(const AS_Address& dealer, RC_Ptr<IID_InfoClient> client, std::string path)
        : AS_Message(info_request_priority, dealer), client_(std::move(client)),
          path_(std::move(path)) {}

    // The reference to the client travels on with the reply, so that the worker keeps none.
    void Process(AS_Handler&) override {
        InfoAnswer answer(path_);
        requester().Post(
            std::make_unique<IID_SizeTimeReply>(std::move(client_), std::move(answer)));
    }

protected:
    RC_Ptr<IID_InfoClient> client_;
    const std::string path_;
};

class IID_SizeTimeSyncRequest : public IID_SizeTimeRequest {
public:
    using IID_SizeTimeRequest::IID_SizeTimeRequest;

    // The worker lets go of the client before whoever waits is woken.
    void Process(AS_Handler&) override {
        InfoAnswer(path_).Tell(*client_);
        client_ = nullptr;
    }
};

// Keeps the four script values alive until the answer has come.
class IID_IciInfoClient : public IID_InfoClient {
public:
    IID_IciInfoClient(const ici::Value& user1, const ici::Value& user2, const ici::Value& success,
                      const ici::Value& failure)
        : user1_(ICI_Hold(user1)), user2_(ICI_Hold(user2)), success_(ICI_Hold(success)),
          failure_(ICI_Hold(failure)) {}

    void OnSuccess(const IID_ImageInfo& info) override {
        CallScriptFunction(success_, "ooiiffiio", user1_, user2_, info.width, info.height,
                           info.width_mm, info.height_mm, info.time, info.size,
                           IID_ExifForScript(info.exif));
    }
    void OnFailure(const std::string& error_text) override {
        CallScriptFunction(failure_, "oos", user1_, user2_, error_text);
    }

private:
    const ici::Root user1_;
    const ici::Root user2_;
    const ici::Root success_;
    const ici::Root failure_;
};

void RetrieveImageInfo(std::string_view path, ici::Value user1, ici::Value user2,
                       ici::Value success, ici::Value failure) {
    for (const ici::Value& function : {success, failure})
        if (!function.is(ici::Kind::Function) || function.is_native_function())
            throw ici::Error("parameter is not a function");
    if (!current_dealer)
        throw ici::Error("the image-information service does not run");
    current_dealer->PostImageInfoRequest(RC_Make<IID_IciInfoClient>(user1, user2, success, failure),
                                         std::string(path));
}

// ---- Whether files are there

void AskFileTimes(script::Array paths, ici::Value user, ici::Value told) {
    if (current_dealer)
        current_dealer->AskFileTimes(IID_PathsFromScript(paths), user, told);
}

} // namespace

std::vector<std::string> IID_PathsFromScript(const ici::Value& paths) {
    std::vector<std::string> result;
    for (size_t i = 0; i < paths.size(); i++)
        result.emplace_back(ICI_2string(paths.at(i)));
    return result;
}

// Albums keep a file's time in 32 bits, and only ask whether it is still the same. So after 2038 it
// goes on from the lowest number, in every answer.
ici::Value IID_FileTimesForScript(const std::vector<std::string>& paths,
                                  const std::vector<platform::FileSurvey::Answer>& answers) {
    const ici::Value times = Scripting().make_struct();
    for (size_t i = 0; i < paths.size(); i++) {
        const auto& [is_silent, info] = answers[i];
        ici::Value answer = script::ToValue(is_silent ? "silent" : "missing");
        if (info && !info->is_folder) {
            answer = Scripting().make_struct();
            ICI_Assign(answer, script::ToValue("mtime"),
                       script::ToValue(static_cast<int64_t>(info->modified)));
            ICI_Assign(answer, script::ToValue("size"), script::ToValue(info->size));
        }
        ICI_Assign(times, script::ToValue(paths[i]), answer);
    }
    return times;
}

ici::Value IID_ExifForScript(const PZ_ExifRecord& exif) {
    const ici::Value info = Scripting().make_struct();
    const auto set = [&](const char* key, const auto& value) {
        Scripting().define(info, key, script::ToValue(value));
    };
    const auto version = [](const std::string& digits) { return std::atoi(digits.c_str()) * 0.01; };
    set("exif_file_name", exif.file_name);
    set("exif_file_size", exif.file_size);
    set("exif_model_name", exif.model);
    set("exif_make", exif.maker);
    set("exif_orientation", exif.orientation);
    set("exif_xres", exif.x_resolution.Quotient());
    set("exif_yres", exif.y_resolution.Quotient());
    set("exif_res_unit", exif.resolution_unit);
    set("exif_date_time", exif.date_time);
    set("exif_ycrcb_pos", exif.ycbcr_positioning);
    set("exif_exposure_time", exif.exposure_time.numerator);
    set("exif_exposure_time2", exif.exposure_time.denominator);
    set("exif_fnumber", exif.f_number.Quotient());
    set("exif_iso_speed", exif.iso_speed);
    set("exif_version", version(exif.exif_version));
    set("exif_orig_date", exif.shooting_time);
    set("exif_dig_date", exif.digitised_time);
    set("exif_comp_config", exif.components.empty() ? 0 : exif.components[0]);
    set("exif_comp_bpp", exif.bits_per_pixel.Quotient());
    set("exif_shutter_speed", exif.shutter_speed.Quotient());
    set("exif_aperture", exif.aperture.Quotient());
    set("exif_exposure_bias", exif.exposure_bias.numerator);
    set("exif_exposure_bias2", exif.exposure_bias.denominator);
    set("exif_max_aperture", exif.maximum_aperture.Quotient());
    set("exif_subject_dist", exif.subject_distance.Quotient());
    set("exif_metering_mode", exif.metering_mode);
    set("exif_flash", int16_t(exif.flash));
    set("exif_focal_length", exif.focal_length.Quotient());
    set("exif_focal_length35", exif.focal_length_35mm);
    set("exif_maker_note", exif.maker_note);
    set("exif_user_comment", exif.user_comment);
    set("exif_flashpix_ver", version(exif.flashpix_version));
    set("exif_colorspace", exif.colour_space);
    set("exif_image_width", exif.pixel_width);
    set("exif_image_height", exif.pixel_height);
    set("exif_focal_xres", exif.focal_plane_x_resolution.Quotient());
    set("exif_focal_yres", exif.focal_plane_y_resolution.Quotient());
    set("exif_focal_res_u", exif.focal_plane_unit);
    set("exif_sensing_meth", exif.sensing_method);
    set("exif_file_source", exif.file_source);
    set("exif_exp_mode", exif.exposure_mode);
    set("exif_auto_wb", exif.white_point);
    set("exif_cap_scene", exif.scene_capture_type);
    set("exif_custom_rend", exif.custom_rendered);
    return info;
}

class IID_FileTimesReply : public AS_Message {
public:
    IID_FileTimesReply(int client, std::vector<std::string> paths,
                       std::vector<platform::FileSurvey::Answer> answers)
        : AS_Message(info_reply_priority), client_(client), paths_(std::move(paths)),
          answers_(std::move(answers)) {}
    void Process(AS_Handler& dealer) override {
        static_cast<ImageInfoDealer&>(dealer).OnFileTimes(client_, paths_, answers_);
    }

private:
    const int client_;
    const std::vector<std::string> paths_;
    const std::vector<platform::FileSurvey::Answer> answers_;
};

std::optional<IID_ImageInfo> IID_ReadImageInfo(const std::string& path, std::string& error_text) {
    std::error_code error;
    const std::optional<platform::FileInfo> file = platform::GetFileInfo(path, error);
    PZ_ExifRecord exif;
    if (file && !file->is_folder)
        exif = PZ_ReadExif(path, error);
    if (error) {
        error_text = WhyNotRead(error);
        return std::nullopt;
    }
    RX_clear_error(); // Of a render that was stopped: it would stand for the reason.
    PXR_Info info;
    const std::unique_ptr<PXR_Image, void (*)(PXR_Image*)> image(
        PXR_open(path.c_str(), 0, 0, "RGB", &info), PXR_close);
    if (!image && !platform::GetFileInfo(path, error)) {
        error_text = WhyNotRead(error); // Its disk has fallen silent in the middle of it.
        return std::nullopt;
    }
    std::optional<unsigned> refusal;
    if (image)
        refusal = FindRefusal(image.get());
    else if (file->is_folder)
        refusal = IDS_FOLDER_REFUSED;
    else
        refusal = PXR_unknown_format().empty() ? IDS_NO_PHOTO : IDS_KIND_REFUSED;
    error_text = refusal ? platform::LoadText(*refusal) : "";
    if (refusal)
        return std::nullopt;
    return IID_ImageInfo{info.width,
                         info.height,
                         info.width / info.x_resolution,
                         info.height / info.y_resolution,
                         static_cast<int64_t>(file->modified),
                         static_cast<int64_t>(file->size),
                         std::move(exif)};
}

ImageInfoDealer::ImageInfoDealer(BGD_PixreadHandler& worker) : worker_(worker) {
    current_dealer = this;
}

ImageInfoDealer::~ImageInfoDealer() {
    if (current_dealer == this)
        current_dealer = nullptr;
}

ImageInfoDealer* ImageInfoDealer::Current() {
    return current_dealer;
}

void ImageInfoDealer::RegisterScriptFunctions() {
    static constexpr ici::Native table[] = {
        script::Native<RetrieveImageInfo>("IID_retrieve_image_info"),
        script::Native<::AskFileTimes>("IID_ask_file_times"),
    };
    RegisterNatives(table);
}

void ImageInfoDealer::AskFileTimes(std::vector<std::string> paths, const ici::Value& user,
                                   const ici::Value& told) {
    // Every question to a silent disk keeps a thread, so one that still owes an answer to the same
    // asker is not asked again.
    std::erase_if(paths, [&](const std::string& path) {
        return std::ranges::any_of(file_times_clients_, [&](const auto& client) {
            return client.second.silent_files.contains(path) && same(client.second.user, user);
        });
    });
    if (paths.empty())
        return;
    const int client = ++newest_client_;
    file_times_clients_.emplace(client, FileTimesClient{ICI_Hold(user), ICI_Hold(told), {}});
    // A thread that nobody waits for: it may never end.
    platform::StartDiskWork({}, [dealer = address(), client, paths = std::move(paths)] {
        const platform::FileSurvey survey(paths);
        const FileAnswers answers = survey.Wait(IID_file_patience);
        dealer.Post(std::make_unique<IID_FileTimesReply>(client, paths, answers));
        if (std::ranges::none_of(answers, &platform::FileSurvey::Answer::is_silent))
            return;
        constexpr platform::DiskPatience endless{0};
        const FileAnswers all_answers = survey.Wait(endless);
        std::vector<std::string> late_paths;
        FileAnswers late_answers;
        for (size_t i = 0; i < paths.size(); i++)
            if (answers[i].is_silent) {
                late_paths.push_back(paths[i]);
                late_answers.push_back(all_answers[i]);
            }
        dealer.Post(std::make_unique<IID_FileTimesReply>(client, std::move(late_paths),
                                                         std::move(late_answers)));
    });
}

bool ImageInfoDealer::IsAskingFileTimes() const {
    return std::ranges::any_of(
        file_times_clients_, [](const auto& client) { return client.second.silent_files.empty(); });
}

void ImageInfoDealer::OnFileTimes(int client, const std::vector<std::string>& paths,
                                  const FileAnswers& answers) {
    const auto found = file_times_clients_.find(client);
    const FileTimesClient asker = found->second;
    for (size_t i = 0; i < paths.size(); i++)
        if (answers[i].is_silent)
            found->second.silent_files.insert(paths[i]);
    if (std::ranges::none_of(answers, &platform::FileSurvey::Answer::is_silent))
        file_times_clients_.erase(found);
    CallScriptFunction(asker.told, "oo", asker.user, IID_FileTimesForScript(paths, answers));
}

void ImageInfoDealer::PostImageInfoRequest(RC_Ptr<IID_InfoClient> client, std::string path) {
    worker_.Post(
        std::make_unique<IID_SizeTimeRequest>(address(), std::move(client), std::move(path)));
}

std::future<bool> ImageInfoDealer::RequestImageInfo(RC_Ptr<IID_InfoClient> client,
                                                    std::string path) {
    auto request =
        std::make_unique<IID_SizeTimeSyncRequest>(address(), std::move(client), std::move(path));
    std::future<bool> answered = request->Completion();
    worker_.Post(std::move(request));
    return answered;
}
