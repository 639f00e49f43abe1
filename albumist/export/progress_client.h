// How an exporter reports to whoever started it.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "albumist/gob/render/error_advice.h"

class EW_ExporterProgressClient {
public:
    virtual ~EW_ExporterProgressClient() = default;

    virtual void OnProgress(const std::vector<std::string>& lines) = 0; // They describe the job.
    // Of the whole job. The text may be null.
    virtual void OnStatus(int percent, const char* text) = 0;
    // Without a failure the job has succeeded; its text may be empty.
    virtual void OnFinished(const std::optional<BGD_Failure>& failure) = 0;
};
