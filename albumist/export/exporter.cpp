#include "albumist/export/exporter.h"

#include <algorithm>
#include <regex>

#include "albumist/document/album_doc.h"
#include "albumist/foundation/exception.h"
#include "albumist/foundation/resource.h"
#include "albumist/foundation/text.h"
#include "albumist/gob/render/manager.h"
#include "albumist/language/export.h"
#include "albumist/screen/bridge/picture.h"
#include "platform/base/clock.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/dialogs/resource_module.h"
#include "platform/shell/execute.h"
#include "rxapi11/rxapi11.h"

namespace {

constexpr int export_priority = 3;

class EW_ExporterRenderReply : public AS_Message {
public:
    explicit EW_ExporterRenderReply(std::function<void(EW_Exporter&)> tell)
        : AS_Message(export_priority), tell_(std::move(tell)) {}
    void Process(AS_Handler& exporter) override { tell_(static_cast<EW_Exporter&>(exporter)); }

private:
    std::function<void(EW_Exporter&)> tell_;
};

class EW_ExporterRenderRequest : public AS_Message {
public:
    EW_ExporterRenderRequest(std::string job, AS_Address exporter,
                             std::shared_ptr<std::atomic<bool>> cancelled)
        : AS_Message(export_priority, std::move(exporter)), cancelled_(std::move(cancelled)) {
        job_.Append(std::move(job));
    }

    void Process(AS_Handler&) override {
        running = this;
        RX_clear_error();
        RX_set_render_color_space("Lab");
        RX_set_callback(OnProgress);
        std::string error;
        if (!RX_parse(UT_ParseableString::Read, UT_ParseableString::Error, &job_, 0) &&
            !*cancelled_)
            error = RX_error() ? RX_error() : " ";
        RX_set_callback(nullptr);
        RX_clear_error();
        Reply([error](EW_Exporter& exporter) { exporter.OnRenderDone(error); });
    }

private:
    void Reply(std::function<void(EW_Exporter&)> tell) {
        requester().Post(std::make_unique<EW_ExporterRenderReply>(std::move(tell)));
    }

    static int OnProgress(int percent, const char* text) {
        const int page = std::max(1, text ? std::atoi(text) : 1);
        const std::pair news(percent, page);
        if (std::exchange(running->told_, news) != news)
            running->Reply(
                [=](EW_Exporter& exporter) { exporter.OnRenderProgress(percent, page); });
        return !*running->cancelled_;
    }

    static inline thread_local EW_ExporterRenderRequest* running = nullptr;
    UT_ParseableString job_;
    std::shared_ptr<std::atomic<bool>> cancelled_;
    std::pair<int, int> told_;
};

} // namespace

std::string EW_Text(unsigned id, const std::string& insert) {
    std::string text = platform::LoadString(id).value_or("");
    const size_t at = std::min(text.find("%s"), text.find("%d"));
    return at == text.npos ? text : text.replace(at, 2, insert);
}

std::string EW_Escape(std::string_view text) {
    std::string escaped;
    for (const char32_t character : platform::CodePoints(text)) {
        if (character > 127 || std::u32string_view(U"<>&\"'").find(character) != std::string::npos)
            escaped += "&#" + std::to_string(static_cast<uint32_t>(character)) + ";";
        else
            escaped += static_cast<char>(character);
    }
    return escaped;
}

void EW_Exporter::Setup(std::string folder, int level) {
    folder_ = std::move(folder);
    level_ = std::clamp(level, 0, 2);
    page_count_ = document_.GetNumPrintablePages();
    const auto now = platform::ToLocalTime(platform::GetSystemTime());
    stamp_.clear();
    for (const int number : {now.month, now.day, now.hour, now.minute, now.second})
        stamp_ += std::to_string(number);
}

bool EW_Exporter::Start() {
    constexpr const char* level_names[] = {"low", "medium", "high"};
    *cancelled_ = false;
    client_.OnProgress({EW_Text(IDS_EXPORT_WRITING_TO), platform::DisplayPath(folder_),
                        EW_Text(IDS_EXPORT_LEVEL, level_names[level_])});
    std::error_code error;
    for (const OwnFiles& own : GetOwnFiles())
        if (!platform::CreateDirectories(folder_ + own.subfolder, error))
            return false;
    try {
        steps_ = PlanSteps();
        step_ = 0;
        NextStep();
    } catch (const platform::CException&) {
        return false;
    }
    return true;
}

void EW_Exporter::NextStep() {
    GOD_Manager::Current()->worker().Post(
        std::make_unique<EW_ExporterRenderRequest>(steps_[step_++].job(), address(), cancelled_));
}

void EW_Exporter::OnRenderProgress(int percent, int page) {
    const Step& step = steps_[step_ - 1];
    const double within = step.photo ? percent : ((page - 1) * 100.0 + percent) / page_count_;
    const double overall =
        (within + 100.0 * static_cast<double>(step_ - 1)) / static_cast<double>(steps_.size());
    client_.OnStatus(static_cast<int>(overall),
                     EW_Text(step.status, std::to_string(step.photo ? step.photo : page)).c_str());
}

void EW_Exporter::OnRenderDone(const std::string& error) {
    std::string failure = error;
    try {
        if (failure.empty() && !*cancelled_) {
            if (step_ < steps_.size())
                return NextStep();
            result_ = Finalise();
        }
    } catch (const platform::CException& exception) {
        failure = exception.GetErrorMessage() + " ";
    }
    steps_.clear();
    client_.OnFinished(failure.empty() ? std::nullopt : std::optional(failure));
}

std::vector<std::string> EW_Exporter::FindOwnFiles(const std::string& folder) const {
    std::vector<std::string> paths;
    std::error_code error;
    for (const OwnFiles& own : GetOwnFiles()) {
        const std::regex pattern(own.pattern);
        for (const auto& entry : platform::ListFolder(folder + own.subfolder, "*.*", error))
            if (!entry.info.is_folder && std::regex_match(entry.name, pattern))
                paths.push_back(platform::PathAppend(folder + own.subfolder, entry.name));
    }
    return paths;
}

bool EW_Exporter::HasPreviousExport(const std::string& folder) const {
    return !FindOwnFiles(folder).empty();
}

void EW_Exporter::RemovePreviousExport(const std::string& folder) const {
    std::error_code error;
    for (const std::string& path : FindOwnFiles(folder))
        platform::DeleteFile(path, error);
    for (const OwnFiles& own : GetOwnFiles())
        if (!own.subfolder.empty())
            platform::RemoveDirectory(folder + own.subfolder, error); // Only when it is empty.
}

void EW_Exporter::OpenResult() const {
    platform::ShellExecute(result_);
}

EW_Exporter::Step EW_Exporter::PagesStep(double resolution, const std::string& name,
                                         unsigned status) {
    return {[=, this] { return document_.GetAlbumScriptForRender(resolution, folder_ + name); },
            status};
}

double EW_Exporter::GetResolution() const {
    constexpr double pixels_per_millimetre[] = {1.4173, 2.8346, 7.0866};
    return pixels_per_millimetre[level_];
}

std::string EW_Exporter::PageImage(const std::string& page, const std::string& kind) const {
    return "page_" + page + "_" + stamp_ + "_" + kind + ".jpg";
}

void EW_Exporter::Write(const std::string& name, std::string_view contents) const {
    std::error_code error;
    const std::string path = folder_ + name;
    if (!platform::WriteFile(path, contents, error))
        ThrowAppError("%s", EW_Text(IDS_EXPORT_CANNOT_WRITE, platform::DisplayPath(path)).c_str());
}

void EW_Exporter::WritePicture(const std::string& name, const char* resource) const {
    const auto bytes = UT_LoadResource(resource, "GIF", &VWDC_SkinResources());
    Write(name, {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}
