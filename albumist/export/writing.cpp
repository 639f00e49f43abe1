#include "albumist/export/writing.h"

#include "albumist/export/texts.h"
#include "albumist/foundation/resource.h"
#include "albumist/language/export.h"
#include "albumist/screen/bridge/picture.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/classes/exception.h"

// Unlike platform::WriteFile this does not wait for the medium, which hundreds of pages would show.
void EW_WriteFile(const std::string& path, std::string_view contents) {
    using platform::Open;
    std::error_code error;
    platform::File file(path, Open::writing | Open::create | Open::truncate, error);
    if (!file || !file.Write(contents.data(), contents.size(), error) || !file.Close(error))
        throw platform::CException(EW_Text(IDS_EXPORT_CANNOT_WRITE, platform::DisplayPath(path)));
}

void EW_WritePicture(const std::string& path, const char* resource) {
    const platform::ResourceData bytes = UT_LoadResource(resource, "GIF", &VWDC_SkinResources());
    EW_WriteFile(path, {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}
