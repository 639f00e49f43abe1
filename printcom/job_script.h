// The job script carries one print job to whatever renders it: a device section that says which
// printer prints and how, and then the client's document as the client wrote it. These functions
// only make and read text.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "printcom/job.h"

// The client's script from its line "#[document" on; nothing when it has none.
std::optional<std::string_view> RXPC_FindDocument(std::string_view client_script);

std::string RXPC_MakeJobScript(const RXPC_Job& job, std::string_view document);

// The same in two pieces. The document of a large album has many megabytes, and stays where it is.
struct RXPC_JobScriptParts {
    std::string head;
    std::string_view rest;
};
RXPC_JobScriptParts RXPC_MakeJobScriptParts(const RXPC_Job& job, std::string_view document);

// About how many bytes the rendered pages of a job script take in a spooler; 0 when it does not
// say.
double RXPC_EstimateSpoolBytes(std::string_view job_script, std::string_view rest = {});
