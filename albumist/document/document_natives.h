// What album scripts ask of their document: the functions AD_..., most of which take the album's
// key `ad_` first.
#pragma once

#include <functional>
#include <string_view>
#include <system_error>

#include "platform/base/scoped_value.h"

void RegisterDocumentNatives();

// Hears of the files that scripts work on while it lives. Of several the newest one does.
class ScriptFileWatch {
public:
    ScriptFileWatch();

    std::error_code write_error; // Why one was not written (AD_replace_file, AD_write_file).
    bool gave_photos_up = false; // Nobody waited until they were found (AD_get_file_times).
    // What the album's file holds is known without reading it again: a hash of what was last read
    // (AD_read_file), and of what was last put in place of a file (AD_replace_file).
    size_t read_hash = 0;
    size_t replaced_hash = 0;

private:
    const platform::ScopedValue<ScriptFileWatch*> newest_;
};

// Works on a file that may lie anywhere, and waits for that under a dialog with these texts if it
// takes long. The work must own all that it uses: false when the person did not want to wait, and
// then it goes on.
bool WorkOnFile(std::string_view path, unsigned title, unsigned text,
                const std::function<void()>& work);
