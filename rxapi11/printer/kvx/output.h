// Where the printer's code goes: into a file, or for "/dev/usblp0" to the printer on the port
// "USB001". Printers are reached through the hosting program; without one there are none.
#pragma once

#include "rxapi11/general/core.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

class kvx_output {
public:
    static std::unique_ptr<kvx_output> open(Core& core, const std::string& name);
    virtual ~kvx_output() = default; // A job that was not closed is taken back.

    virtual void write(std::string_view bytes) = 0;
    virtual void close() = 0;
};

bool kvx_is_port(std::string_view output);
// The model that the printer at an output says it is.
std::string kvx_identify_printer(const std::string& output);
// The outputs of the USB printers that are switched on.
std::vector<std::string> kvx_usb_outputs();
