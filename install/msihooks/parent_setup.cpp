// A parent setup names its key in "IPRINTERKEY" and reads numbers there. An older kind names none,
// and reads texts from a key of its own.
#include "install/msihooks/helpers.h"
#include "platform/base/registry.h"
#include "platform/base/text.h"

using namespace platform;

namespace {

const std::string older_key = local_machine + "Software\\Halvex\\Camvex Master Setup";
constexpr uint32_t running = 0, finished = 1, not_finished = 100;

void Tell(const std::string& key, const char* name, const RegistryValue& value) {
    std::error_code ignored;
    UserRegistry().Write(key, name, value, ignored);
}

// False when the parent is of the older kind.
bool TellParent(MSIHANDLE installation, const char* name, uint32_t number) {
    const std::string key = GetInstallerProperty(installation, "IPRINTERKEY");
    const bool named = StartsWithNoCase(key, "Software\\Halvex\\");
    if (named)
        Tell(local_machine + key, name, number);
    return named;
}

bool TellState(MSIHANDLE installation, uint32_t state) {
    return TellParent(installation, "APPLICATION_COMPLETED", state);
}

} // namespace

unsigned CA_CAMVEXXStart(MSIHANDLE installation) {
    std::error_code ignored;
    if (!TellState(installation, running))
        UserRegistry().RemoveValue(older_key, "ErrorString", ignored);
    return ERROR_SUCCESS;
}

unsigned CA_CAMVEXXCancel(MSIHANDLE installation) {
    if (!TellState(installation, not_finished))
        Tell(older_key, "Cancelled", "TRUE");
    return ERROR_SUCCESS;
}

unsigned CA_CAMVEXXError(MSIHANDLE installation) {
    if (!TellState(installation, not_finished))
        Tell(older_key, "ErrorString", GetInstallerProperty(installation, "AB_CAMVEXXErrorString"));
    return ERROR_SUCCESS;
}

unsigned CA_CAMVEXXFinish(MSIHANDLE installation) {
    const bool restart = MsiGetMode(installation, MSIRUNMODE_REBOOTATEND) ||
                         !GetInstallerProperty(installation, "REBOOT_REQ_BY_WI").empty();
    if (restart)
        TellParent(installation, "REBOOT", 1);
    if (!TellState(installation, finished)) {
        Tell(older_key, "RebootNeeded", restart ? "TRUE" : "FALSE");
        Tell(older_key, "Status", "2");
    }
    return ERROR_SUCCESS;
}
