// The record in which a program says on which printer, how and what it wants to print, and the
// dialog that lets a person fill it in.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "platform/print/device_mode.h"
#include "platform/windows/types.h"

namespace platform {

struct DEVNAMES {
    std::string driver;
    std::string device; // The printer's name.
    std::string output; // Its port.
};

constexpr uint32_t PD_SELECTION = 0x00001;
constexpr uint32_t PD_PAGENUMS = 0x00002;
constexpr uint32_t PD_USEDEVMODECOPIESANDCOLLATE = 0x40000;

struct PRINTDLG {
    std::optional<DEVMODE> hDevMode;
    std::optional<DEVNAMES> hDevNames;
    uint32_t Flags = 0;
    uint16_t nFromPage = 0;
    uint16_t nToPage = 0;
    uint16_t nMinPage = 0;
    uint16_t nMaxPage = 0;
    uint16_t nCopies = 1;
};

// Asks for printer, options and copies, starting from what the record holds. False, with the record
// untouched, when the person cancels.
bool PrintDlg(WindowHandle owner, PRINTDLG& record);

// A job names a record by its address, and a job is outside input. So only a record that this
// process has announced is found, for as long as the announcement lives.
class PrintDialogAnnouncement {
public:
    explicit PrintDialogAnnouncement(const PRINTDLG& record);
    PrintDialogAnnouncement(const PrintDialogAnnouncement&) = delete;
    ~PrintDialogAnnouncement();

private:
    const PRINTDLG& record_;
};
std::optional<PRINTDLG> FindAnnouncedPrintDialog(uintptr_t address);

} // namespace platform
