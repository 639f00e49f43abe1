#include "platform/print/service_job.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/print/service_printer.h"

namespace platform {
namespace {

constexpr std::chrono::seconds job_patience{60};

// The service refuses a name that is too long, is no UTF-8 or holds control characters.
std::string AcceptableJobName(std::string_view name) {
    std::string sound(CutText(SoundText(std::string(name)), 255));
    std::ranges::replace_if(
        sound, [](unsigned char c) { return c < ' ' || c == 0x7F; }, ' ');
    return sound;
}

class ServiceJob : public SpoolJob {
public:
    ServiceJob(std::string printer_name, const JobTicket& ticket, const ServiceOptions& options)
        : printer_name_(std::move(printer_name)), destination_(control_, printer_name_) {
        if (!destination_ || !*data_) {
            FailGone();
            return;
        }
        const std::string name = AcceptableJobName(ticket.name);
        if (!Create(name, options) ||
            cupsStartDestDocument(data_->ForCall(), destination_.dest(), destination_.info(), id_,
                                  name.c_str(), ticket.raw ? CUPS_FORMAT_RAW : CUPS_FORMAT_PDF, 0,
                                  nullptr, 1) != HTTP_STATUS_CONTINUE)
            FailRefused(cupsLastErrorString());
    }

    ~ServiceJob() override {
        data_.reset(); // The service drops a document that breaks off.
        if (id_ != 0 && !ended_)
            control_.Ask(RequestAboutJob(IPP_OP_CANCEL_JOB));
    }

    bool Write(std::string_view bytes) override {
        constexpr size_t most_at_once = 1 << 20;
        while (!failure() && !bytes.empty()) {
            const size_t count = std::min(bytes.size(), most_at_once);
            if (cupsWriteRequestData(data_->ForCall(), bytes.data(), count) != HTTP_STATUS_CONTINUE)
                return IsWanted() && FailRefused("the connection broke off");
            bytes.remove_prefix(count);
        }
        return !failure();
    }

    bool EndPage() override { return !failure() && IsWanted(); }

    bool End() override {
        if (failure() || !IsWanted())
            return false;
        if (cupsFinishDestDocument(data_->ForCall(), destination_.dest(), destination_.info()) >
            IPP_STATUS_OK_CONFLICTING) {
            const std::string reason = cupsLastErrorString();
            return IsWanted() && FailRefused(reason);
        }
        ended_ = true;
        return true;
    }

private:
    bool Create(const std::string& name, const ServiceOptions& options) {
        cups_option_t* list = nullptr;
        int count = 0;
        for (const auto& [key, value] : options)
            count = cupsAddOption(key.c_str(), value.c_str(), count, &list);
        cupsCreateDestJob(control_.ForCall(), destination_.dest(), destination_.info(), &id_,
                          name.c_str(), count, list);
        cupsFreeOptions(count, list);
        return id_ != 0;
    }

    IppMessage RequestAboutJob(ipp_op_t operation) const {
        IppMessage request(ippNewRequest(operation));
        const std::string uri = "ipp://localhost/jobs/" + std::to_string(id_);
        ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_URI, "job-uri", nullptr,
                     uri.c_str());
        return request;
    }

    // Fails the job when it has left the queue.
    bool IsWanted() {
        const IppMessage answer = control_.Ask(RequestAboutJob(IPP_OP_GET_JOB_ATTRIBUTES));
        if (!answer)
            return FailGone();
        const int state =
            ippGetInteger(ippFindAttribute(answer.get(), "job-state", IPP_TAG_ENUM), 0);
        if (state == IPP_JSTATE_ABORTED)
            return FailRefused("the print service gave it up");
        if (state != IPP_JSTATE_CANCELED && cupsLastError() != IPP_STATUS_ERROR_NOT_FOUND)
            return true;
        // The jobs of a printer that is removed are cancelled too, but nobody asked for that.
        if (!ServiceDestination(control_, printer_name_))
            return FailGone();
        return Fail("The job was cancelled.", true);
    }

    bool FailGone() { return Fail("The printer \"" + printer_name_ + "\" cannot be reached."); }

    bool FailRefused(const std::string& reason) {
        return Fail("The printer \"" + printer_name_ + "\" did not take the job: " + reason);
    }

    const std::string printer_name_;
    // The document occupies its connection from start to end, so questions need another.
    ServiceConnection control_{job_patience};
    std::optional<ServiceConnection> data_{std::in_place, job_patience};
    ServiceDestination destination_;
    int id_ = 0;
    bool ended_ = false;
};

} // namespace

std::unique_ptr<SpoolJob> StartServiceJob(const std::string& printer_name, const JobTicket& ticket,
                                          const ServiceOptions& options) {
    return std::make_unique<ServiceJob>(printer_name, ticket, options);
}

} // namespace platform
