#include "printcom/driver_support.h"

#include "platform/objects/create.h"

using namespace platform;

namespace {

bool LoadDriver(RXPC_IDriverSupport& support, const RXPC_Job& job) {
    support.SetDevice(job.names.device);
    support.SetPort(job.names.output);
    for (const std::string& file :
         {job.driver_file, job.names.driver + ".drv", job.names.driver + ".dll"}) {
        support.SetDriverFile(file);
        if (support.LoadDriver())
            return true;
    }
    return false;
}

std::optional<DEVMODE> Adjusted(RXPC_IDriverSupport& support, const DEVMODE& mode) {
    const std::string_view bytes = DeviceModeBytes(mode);
    support.SetMode(Bytes(bytes.begin(), bytes.end()));
    if (!support.Adjust())
        return std::nullopt;
    const Bytes answer = support.Mode();
    return ReadDeviceMode(std::string(answer.begin(), answer.end()));
}

} // namespace

bool RXPC_AdjustDeviceMode(RXPC_Job& job, RXPC_ColourModeEnum colour) {
    ObjectRef object;
    if (job.calibration_file.empty() || !job.mode || colour != RXPC_ColourModeEnumNormalInk ||
        job.driver_model.find("Halvex") == std::string::npos ||
        !Succeeded(CreateObject(RXPC_IDriverSupport::id, object)))
        return false;
    try {
        const auto support = Dispatch<RXPC_IDriverSupport>(object);
        const auto mode = LoadDriver(*support, job) ? Adjusted(*support, *job.mode) : std::nullopt;
        if (mode)
            job.mode = mode;
        return mode.has_value();
    } catch (const ObjectError&) {
        return false;
    }
}
