#include "albumist/foundation/resource.h"

#include <cerrno>

#include "albumist/foundation/exception.h"
#include "platform/base/module.h"

namespace {

std::string Describe(const platform::ResourceName& name) {
    const std::optional<unsigned> number = name.number();
    return number ? std::to_string(*number) : name.text();
}

} // namespace

platform::ResourceData UT_LoadResource(const platform::ResourceName& name,
                                       const platform::ResourceName& type,
                                       const platform::Resources* module) {
    if (!module)
        module = platform::Module::Program().resources();
    std::optional<platform::ResourceData> data;
    if (module)
        data = module->Find(type, name);
    if (!data && type == platform::ResourceName("ICI"))
        return {};
    if (!data)
        ThrowAppError("Can't find resource %s (type %s)", Describe(name).c_str(),
                      Describe(type).c_str());
    if (data->empty())
        ThrowWin32Error("LoadResource", ENODATA);
    return *data;
}
