// The print component turns a page script into a print job and has it printed by the print server,
// while its client goes on working.
//
//     ObjectRef object;
//     CreatePrintComponent(object);                        // client/create_component.h
//     auto print = QueryInterface<RXPC_IPrintRXScript>(object);
//     print->CreatePrintJob3("Summer", 1, &dialog, RXPC_ColourModeEnumNormalInk, 300);
//     print->SetDevParamLong("quality", 90);               // After the set-up, never before.
//     print->RunJob(script_path, job_id);                  // The script may be deleted now.
//
// Setting up always answers S_OK; a job that does not go out is S_FALSE with the number 0, or an
// ObjectError with E_ABORT when a person did not want to wait for a disk. An object is used on the
// thread that made it, and its events arrive there.
#pragma once

#include "platform/objects/interface.h"
#include "platform/print/print_dialog.h"

inline constexpr platform::Guid RXPC_component_class{"{63CCB35F-4B6C-11D2-BA18-00A024BF101B}"};

enum RXPC_ColourModeEnum : int32_t {
    RXPC_ColourModeEnumNormalInk = 0,
    RXPC_ColourModeEnumPhotoInk = 1,
    RXPC_ColourModeEnumFluoroInk = 2,
};

enum RXPC_PrintQualityEnum : int32_t {
    RXPC_PrintQualityEnumUnspecified = -1,
    RXPC_PrintQualityEnumLow = 0,
    RXPC_PrintQualityEnumNormal = 1,
    RXPC_PrintQualityEnumHigh = 2,
    RXPC_PrintQualityEnumSuperHigh = 3,
};

// Clients and components that were built apart share these numbers, so each of them stays, also
// the one that this component never answers.
enum RXPC_PrintDestinationEnum : int32_t {
    InvalidPrintDestination = 0,
    PrintToPrintProcessor = 1,
    PrintToRXPrinter = 2,  // The printer without a server between.
    PrintToRXRenderer = 3, // The print server.
};

struct RXPC_IPrintRXScriptSimple : virtual platform::Object {
    static constexpr platform::Guid id{"{CC09D8A2-51EF-11D2-BA2A-00A024BF101B}"};
    using I = RXPC_IPrintRXScriptSimple;
    using HRESULT = platform::HRESULT;
    using Text = const std::string&;
    using Dialog = platform::PRINTDLG*;
    using Colour = RXPC_ColourModeEnum;
    using Quality = RXPC_PrintQualityEnum;

    virtual HRESULT CreateAndRunPrintJob(Text script, Text name, Dialog dialog, Colour colour,
                                         Quality quality, int32_t& job_id) {
        return Call<&I::CreateAndRunPrintJob>(script, name, dialog, colour, quality, job_id);
    }
    // Writes the job into a file instead of sending it.
    virtual HRESULT CreateRXPrintFile(Text script, Text print_file, Text name, Dialog dialog,
                                      Colour colour, Quality quality) {
        return Call<&I::CreateRXPrintFile>(script, print_file, name, dialog, colour, quality);
    }
    virtual int16_t CanPrintToPrinter(Dialog dialog) { return Call<&I::CanPrintToPrinter>(dialog); }
    virtual RXPC_PrintDestinationEnum GetPrintDestinationType(Dialog dialog) {
        return Call<&I::GetPrintDestinationType>(dialog);
    }

    using Members = platform::Methods<&I::CreateAndRunPrintJob, &I::CreateRXPrintFile,
                                      &I::CanPrintToPrinter, &I::GetPrintDestinationType>;
};

struct RXPC_IPrintRXScript : RXPC_IPrintRXScriptSimple {
    static constexpr platform::Guid id{"{7076AC01-528D-11D2-BA2C-00A024BF101B}"};
    using Base = RXPC_IPrintRXScriptSimple;
    using I = RXPC_IPrintRXScript;

    virtual HRESULT CreatePrintJob(Text name, Dialog dialog, Colour colour, Quality quality) {
        return Call<&I::CreatePrintJob>(name, dialog, colour, quality);
    }
    virtual HRESULT DeleteJob() { return Call<&I::DeleteJob>(); }
    virtual HRESULT SetDevParamBstr(Text name, Text value) {
        return Call<&I::SetDevParamBstr>(name, value);
    }
    virtual HRESULT SetDevParamLong(Text name, int32_t value) {
        return Call<&I::SetDevParamLong>(name, value);
    }
    virtual HRESULT SetDevParamDouble(Text name, double value) {
        return Call<&I::SetDevParamDouble>(name, value);
    }
    virtual HRESULT AddDependentFile(Text path) { return Call<&I::AddDependentFile>(path); }
    // These two answer E_NOTIMPL.
    virtual HRESULT AdoptTempFile(Text path) { return Call<&I::AdoptTempFile>(path); }
    virtual HRESULT CreateTempFile(std::string& path) { return Call<&I::CreateTempFile>(path); }
    virtual HRESULT RunJob(Text script, int32_t& job_id) {
        return Call<&I::RunJob>(script, job_id);
    }
    virtual HRESULT WriteRXPrintFile(Text script, Text print_file) {
        return Call<&I::WriteRXPrintFile>(script, print_file);
    }
    virtual HRESULT SetRxHeaderLine(Text line) { return Call<&I::SetRxHeaderLine>(line); }
    virtual HRESULT AddOnlyRenderPage(int32_t page) { return Call<&I::AddOnlyRenderPage>(page); }
    virtual HRESULT CreateAndRunPrintJob2(Text script, Text name, int32_t pages, Dialog dialog,
                                          Colour colour, Quality quality, int32_t& job_id) {
        return Call<&I::CreateAndRunPrintJob2>(script, name, pages, dialog, colour, quality,
                                               job_id);
    }
    virtual HRESULT CreatePrintJob2(Text name, int32_t pages, Dialog dialog, Colour colour,
                                    Quality quality) {
        return Call<&I::CreatePrintJob2>(name, pages, dialog, colour, quality);
    }
    virtual int16_t IsValidColourMode(Dialog dialog, Colour colour) {
        return Call<&I::IsValidColourMode>(dialog, colour);
    }
    virtual HRESULT CreatePrintJob3(Text name, int32_t pages, Dialog dialog, Colour colour,
                                    double dots_per_inch) {
        return Call<&I::CreatePrintJob3>(name, pages, dialog, colour, dots_per_inch);
    }

    using Members = platform::BaseAndMethods<
        Base, &I::CreatePrintJob, &I::DeleteJob, &I::SetDevParamBstr, &I::SetDevParamLong,
        &I::SetDevParamDouble, &I::AddDependentFile, &I::AdoptTempFile, &I::CreateTempFile,
        &I::RunJob, &I::WriteRXPrintFile, &I::SetRxHeaderLine, &I::AddOnlyRenderPage,
        &I::CreateAndRunPrintJob2, &I::CreatePrintJob2, &I::IsValidColourMode, &I::CreatePrintJob3>;
};

// "My" jobs are those of all objects of this process; HasMyJobs only knows those of its own object.
// The cancellations answer how many they met.
struct RXPC_IPrintQueue : virtual platform::Object {
    static constexpr platform::Guid id{"{A8279F61-528D-11D2-BA2C-00A024BF101B}"};
    using I = RXPC_IPrintQueue;

    // One sink, with the numbers of RXPC_IJobPrintCallback; a new one replaces it.
    virtual int32_t Advise(const platform::ObjectRef& sink) { return Call<&I::Advise>(sink); }
    virtual platform::HRESULT Unadvise(int32_t cookie) { return Call<&I::Unadvise>(cookie); }
    virtual platform::Answer<int16_t> IsExecutingMyJob() { return Call<&I::IsExecutingMyJob>(); }
    virtual int16_t HasMyJobs() { return Call<&I::HasMyJobs>(); }
    virtual int16_t CancelMyJobs() { return Call<&I::CancelMyJobs>(); }
    virtual int16_t CancelMyCurrentJob() { return Call<&I::CancelMyCurrentJob>(); }
    virtual int16_t CancelJob(int32_t job_id) { return Call<&I::CancelJob>(job_id); }

    using Members = platform::Methods<&I::Advise, &I::Unadvise, &I::IsExecutingMyJob, &I::HasMyJobs,
                                      &I::CancelMyJobs, &I::CancelMyCurrentJob, &I::CancelJob>;
};

// What PrintJobComplete answers when the client itself tells the person of the failure. Its message
// then stands in one row with its others, and the keys go to the one in front.
inline constexpr int32_t RXPC_client_tells = 1;

// A job that is cancelled while it waits has no events of its own.
struct RXPC_IJobPrintCallback : virtual platform::Object {
    static constexpr platform::Guid id{"{D1E7DB41-57F6-11D2-BA37-00A024BF101B}"};
    using I = RXPC_IJobPrintCallback;

    // `percent` is that of the current page.
    virtual int32_t PrintJobProgress(int32_t job_id, const std::string& name, int16_t percent) {
        return Call<&I::PrintJobProgress>(job_id, name, percent);
    }
    // `error` is empty when the job was printed or stopped.
    virtual int32_t PrintJobComplete(int32_t job_id, const std::string& name, int16_t percent,
                                     const std::string& error) {
        return Call<&I::PrintJobComplete>(job_id, name, percent, error);
    }
    // Comes before the completion of a job that has become a file.
    virtual platform::HRESULT PrintJobSaved(int32_t job_id, const std::string& path) {
        return Call<&I::PrintJobSaved>(job_id, path);
    }
    // The object has no more jobs, whether the last one was printed, cancelled or lost.
    virtual platform::HRESULT PrintJobsEnded() { return Call<&I::PrintJobsEnded>(); }

    using Members = platform::Methods<&I::PrintJobProgress, &I::PrintJobComplete, &I::PrintJobSaved,
                                      &I::PrintJobsEnded>;
};

struct ISupportErrorInfo : virtual platform::Object {
    static constexpr platform::Guid id{"{6B1F0C52-93A7-4E58-8D24-C7E05A3B9F16}"};

    // S_OK or S_FALSE for the number of an interface, as text.
    virtual platform::HRESULT InterfaceSupportsErrorInfo(const std::string& interface) {
        return Call<&ISupportErrorInfo::InterfaceSupportsErrorInfo>(interface);
    }
    using Members = platform::Methods<&ISupportErrorInfo::InterfaceSupportsErrorInfo>;
};
