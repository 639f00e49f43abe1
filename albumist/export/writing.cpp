#include "albumist/export/writing.h"

#include "albumist/foundation/resource.h"
#include "albumist/screen/bridge/picture.h"
#include "platform/base/file.h"

EW_SmallFile EW_MakePicture(std::string path, const char* resource) {
    const platform::ResourceData bytes = UT_LoadResource(resource, "GIF", &VWDC_SkinResources());
    return {std::move(path), {reinterpret_cast<const char*>(bytes.data()), bytes.size()}};
}

// Unlike platform::WriteFile this does not wait for the medium, which hundreds of pages would show.
bool EW_WriteFile(const EW_SmallFile& file) {
    using platform::Open;
    std::error_code error;
    platform::File out(file.path, Open::writing | Open::create | Open::truncate, error);
    return out && out.Write(file.contents.data(), file.contents.size(), error) && out.Close(error);
}
