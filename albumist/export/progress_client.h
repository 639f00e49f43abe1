// How an exporter reports to whoever started it.
#pragma once

#include <optional>
#include <string>
#include <vector>

class EW_ExporterProgressClient {
public:
    virtual ~EW_ExporterProgressClient() = default;

    virtual void OnProgress(const std::vector<std::string>& lines) = 0; // They describe the job.
    // Of the whole job. The text may be null.
    virtual void OnStatus(int percent, const char* text) = 0;
    // Without a text the job has succeeded; any text, also an empty one, is a failure.
    virtual void OnFinished(const std::optional<std::string>& error_text) = 0;
};
