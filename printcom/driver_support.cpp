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

void RXPC_AdjustDeviceMode(RXPC_Job& job, RXPC_ColourModeEnum colour) {
    ObjectRef object;
    if (job.calibration_file.empty() || !job.mode || colour != RXPC_ColourModeEnumNormalInk ||
        job.driver_model.find("Halvex") == std::string::npos ||
        !Succeeded(CreateObject(RXPC_IDriverSupport::id, object)))
        return;
    try {
        const auto support = Dispatch<RXPC_IDriverSupport>(object);
        if (LoadDriver(*support, job))
            if (const auto mode = Adjusted(*support, *job.mode))
                job.mode = mode;
    } catch (const ObjectError&) {
        // A driver without help prints with the mode as it is.
    }
}
