// The component's one class: each method is an operation of its job engine.
#pragma once

#include "printcom/job_engine.h"

class RXPC_PrintComponent
    : public platform::Implements<RXPC_IPrintRXScript, RXPC_IPrintQueue, ISupportErrorInfo> {
public:
    HRESULT CreateAndRunPrintJob(Text script, Text name, Dialog dialog, Colour colour,
                                 Quality quality, int32_t& job_id) override;
    HRESULT CreateRXPrintFile(Text script, Text print_file, Text name, Dialog dialog, Colour colour,
                              Quality quality) override;
    int16_t CanPrintToPrinter(Dialog dialog) override;
    RXPC_PrintDestinationEnum GetPrintDestinationType(Dialog dialog) override;

    HRESULT CreatePrintJob(Text name, Dialog dialog, Colour colour, Quality quality) override;
    HRESULT DeleteJob() override { return platform::S_OK; }
    HRESULT SetDevParamBstr(Text name, Text value) override { return Add({name, value}); }
    HRESULT SetDevParamLong(Text name, int32_t value) override { return Add({name, value}); }
    HRESULT SetDevParamDouble(Text name, double value) override { return Add({name, value}); }
    HRESULT AddDependentFile(Text path) override;
    HRESULT RunJob(Text script, int32_t& job_id) override;
    HRESULT WriteRXPrintFile(Text script, Text print_file) override;
    HRESULT SetRxHeaderLine(Text line) override;
    HRESULT AddOnlyRenderPage(int32_t page) override;
    HRESULT CreateAndRunPrintJob2(Text script, Text name, int32_t pages, Dialog dialog,
                                  Colour colour, Quality quality, int32_t& job_id) override;
    HRESULT CreatePrintJob2(Text name, int32_t pages, Dialog dialog, Colour colour,
                            Quality quality) override;
    int16_t IsValidColourMode(Dialog dialog, Colour colour) override;
    HRESULT CreatePrintJob3(Text name, int32_t pages, Dialog dialog, Colour colour,
                            double dots_per_inch) override;

    int32_t Advise(const platform::ObjectRef& sink) override;
    HRESULT Unadvise(int32_t cookie) override;
    platform::Answer<int16_t> IsExecutingMyJob() override;
    int16_t HasMyJobs() override;
    int16_t CancelMyJobs() override;
    int16_t CancelMyCurrentJob() override;
    int16_t CancelJob(int32_t job_id) override;

    HRESULT InterfaceSupportsErrorInfo(const std::string& interface) override;

private:
    HRESULT Add(RXPC_DevParam parameter);

    RXPC_JobEngine engine_;
};
