// For the tests: a client that sends a script to "Lab 10" twice and is killed at once.

#include <csignal>

#include "printcom/client/create_component.h"

using namespace platform;

int main(int, char** argv) {
    ObjectRef component;
    CreatePrintComponent(component);
    PRINTDLG dialog = {std::nullopt, DEVNAMES{"", "Lab 10", ""}};
    int32_t job = 0;
    for (const char* name : {"1", "2"})
        QueryInterface<RXPC_IPrintRXScriptSimple>(component)->CreateAndRunPrintJob(
            argv[1], name, &dialog, RXPC_ColourModeEnumNormalInk, RXPC_PrintQualityEnumLow, job);
    raise(SIGKILL);
}
