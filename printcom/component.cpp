#include "printcom/component.h"

using namespace platform;

namespace {

constexpr int32_t pages_not_known = -1;

} // namespace

// ---- Setting up a job

HRESULT RXPC_PrintComponent::CreatePrintJob(Text name, Dialog dialog, Colour colour,
                                            Quality quality) {
    return CreatePrintJob2(name, pages_not_known, dialog, colour, quality);
}

HRESULT RXPC_PrintComponent::CreatePrintJob2(Text name, int32_t pages, Dialog dialog, Colour colour,
                                             Quality quality) {
    engine_.SetUpJob(name, pages, dialog, colour, quality);
    return S_OK;
}

HRESULT RXPC_PrintComponent::CreatePrintJob3(Text name, int32_t pages, Dialog dialog, Colour colour,
                                             double dots_per_inch) {
    engine_.SetUpJob(name, pages, dialog, colour, RXPC_PrintQualityEnumUnspecified, dots_per_inch);
    return S_OK;
}

HRESULT RXPC_PrintComponent::Add(RXPC_DevParam parameter) {
    engine_.AddDevParam(std::move(parameter));
    return S_OK;
}

HRESULT RXPC_PrintComponent::AddDependentFile(Text path) {
    engine_.AddDependentFile(path);
    return S_OK;
}

HRESULT RXPC_PrintComponent::SetRxHeaderLine(Text line) {
    engine_.AddHeaderLine(line);
    return S_OK;
}

HRESULT RXPC_PrintComponent::AddOnlyRenderPage(int32_t page) {
    engine_.AddOnlyRenderPage(page);
    return S_OK;
}

// ---- Sending it

HRESULT RXPC_PrintComponent::RunJob(Text script, int32_t& job_id) {
    const auto id = engine_.RunJob(script);
    job_id = id.value_or(0);
    return id ? S_OK : S_FALSE;
}

HRESULT RXPC_PrintComponent::CreateAndRunPrintJob(Text script, Text name, Dialog dialog,
                                                  Colour colour, Quality quality, int32_t& job_id) {
    CreatePrintJob(name, dialog, colour, quality);
    return RunJob(script, job_id);
}

HRESULT RXPC_PrintComponent::CreateAndRunPrintJob2(Text script, Text name, int32_t, Dialog dialog,
                                                   Colour colour, Quality quality,
                                                   int32_t& job_id) {
    return CreateAndRunPrintJob(script, name, dialog, colour, quality, job_id);
}

HRESULT RXPC_PrintComponent::WriteRXPrintFile(Text script, Text print_file) {
    return engine_.WriteJobScript(script, print_file) ? S_OK : S_FALSE;
}

HRESULT RXPC_PrintComponent::CreateRXPrintFile(Text script, Text print_file, Text name,
                                               Dialog dialog, Colour colour, Quality quality) {
    CreatePrintJob(name, dialog, colour, quality);
    return WriteRXPrintFile(script, print_file);
}

// ---- Questions

int16_t RXPC_PrintComponent::CanPrintToPrinter(Dialog dialog) {
    return GetPrintDestinationType(dialog) != InvalidPrintDestination;
}

RXPC_PrintDestinationEnum RXPC_PrintComponent::GetPrintDestinationType(Dialog dialog) {
    return engine_.ChooseDestination(dialog);
}

int16_t RXPC_PrintComponent::IsValidColourMode(Dialog dialog, Colour colour) {
    return engine_.IsValidColourMode(dialog, colour);
}

HRESULT RXPC_PrintComponent::InterfaceSupportsErrorInfo(const std::string& interface) {
    return Guid::Parse(interface) == RXPC_IPrintRXScriptSimple::id ? S_OK : S_FALSE;
}

// ---- The queue

int32_t RXPC_PrintComponent::Advise(const ObjectRef& sink) {
    constexpr int32_t only_cookie = 1;
    engine_.server().Advise(sink);
    return only_cookie;
}

HRESULT RXPC_PrintComponent::Unadvise(int32_t) {
    engine_.server().Advise(nullptr);
    return S_OK;
}

Answer<int16_t> RXPC_PrintComponent::IsExecutingMyJob() {
    const bool executing = engine_.server().IsExecutingMyJob();
    return {executing ? S_OK : S_FALSE, executing};
}

int16_t RXPC_PrintComponent::HasMyJobs() {
    return engine_.server().HasMyJobs();
}

int16_t RXPC_PrintComponent::CancelMyJobs() {
    return static_cast<int16_t>(engine_.server().CancelMyJobs());
}

int16_t RXPC_PrintComponent::CancelMyCurrentJob() {
    return static_cast<int16_t>(engine_.server().CancelMyCurrentJob());
}

int16_t RXPC_PrintComponent::CancelJob(int32_t job_id) {
    return static_cast<int16_t>(engine_.server().CancelJob(job_id));
}
