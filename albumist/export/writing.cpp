#include "albumist/export/writing.h"

#include "albumist/export/traces.h"
#include "albumist/foundation/resource.h"
#include "albumist/screen/bridge/picture.h"
#include "platform/base/file.h"

EW_SmallFile EW_MakePicture(std::string path, const char* resource) {
    const platform::ResourceData bytes = UT_LoadResource(resource, "GIF", &VWDC_SkinResources());
    return {std::move(path), {reinterpret_cast<const char*>(bytes.data()), bytes.size()}};
}

// Unlike platform::WriteFile this does not wait for the medium, which hundreds of pages would show.
bool EW_WriteFile(const EW_SmallFile& file, const std::atomic<bool>& cancelled, EW_Traces& traces) {
    using platform::Open;
    std::error_code error;
    platform::File out(file.path, Open::writing | Open::create | Open::fresh, error);
    const bool was_there = error == std::errc::file_exists;
    if (was_there)
        out = platform::File(file.path, Open::writing, error);
    if (was_there && cancelled)
        return true; // It came while the disk was silent.
    if (const auto info = out.Info())
        traces.files.emplace_back(file.path, info->identity);
    return cancelled ||
           (out && (!was_there || out.Resize(0, error)) &&
            out.Write(file.contents.data(), file.contents.size(), error) && out.Close(error));
}
