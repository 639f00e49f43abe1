// The output devices that can be opened, by class and name.
//
// The first device of a class is its default. Modules register their devices when a core starts;
// what a client registers counts for the whole process, and cores that start later have it too.
#pragma once

#include "rxapi11/general/core.h"
#include "rxapi11/pri/device.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// Opens a device from the recorded parameters; empty with an error pending. `with_pages` is false
// when a job ends without any page.
using pri_open =
    std::function<std::unique_ptr<pri_device>(Core& core, bool with_pages, void* open_argument)>;
// The same for a device that is made from the core and then told to `open()`.
template <typename Device>
std::unique_ptr<pri_device> pri_opener(Core& core, bool, void*) {
    auto device = std::make_unique<Device>(core);
    if (!device->open())
        return nullptr;
    return device;
}
// Is called with what there is to know of a device: a key with a text or a number. False ends it.
using pri_report = std::function<bool(const char* key, const char* text, double number)>;
using pri_info = std::function<bool(Core& core, const pri_report& report)>;

struct pri_registration {
    std::string name;
    std::string device_class;
    pri_open open;
    pri_info info = nullptr;
};

// A device that is there already gets the new functions and keeps its place. A name that another
// class uses too is the error 1301092, though the registration stays.
bool pri_register_device(Core& core, const pri_registration& device);
bool pri_register_client_device(Core& core, const pri_registration& device);
// Registers what clients registered before this core started.
bool pri_register_client_devices(Core& core);
// For the end of the last core: the next start finds no client devices.
void pri_forget_client_devices();
// A device that is known, but cannot be opened here.
bool pri_register_missing_device(Core& core, std::string_view name, std::string_view device_class);

// Makes the device the first of its class and, if wanted, its class the first.
bool pri_set_default_device(Core& core, std::string_view name, bool class_too);

// The names of a class's devices, or of all devices; false with 202006 for an unknown class.
bool pri_device_names(Core& core, const char* device_class, std::vector<std::string>& names);
bool pri_device_exists(Core& core, std::string_view name);
bool pri_class_has_device(Core& core, std::string_view device_class, const char* name);
bool pri_device_info(Core& core, std::string_view name, const pri_report& report);
std::unique_ptr<pri_device> pri_open_device(Core& core, std::string_view name, bool with_pages,
                                            void* open_argument);
