#include "rxapi11/pri/registry.h"

#include <algorithm>
#include <mutex>

namespace {

struct DeviceClass {
    std::string name;
    std::vector<pri_registration> devices;

    auto find(std::string_view device) {
        return std::ranges::find(devices, device, &pri_registration::name);
    }
};

struct Registry {
    std::vector<DeviceClass> classes;

    DeviceClass* find_class(std::string_view name) {
        auto found = std::ranges::find(classes, name, &DeviceClass::name);
        return found == classes.end() ? nullptr : &*found;
    }
    pri_registration* find(std::string_view name) {
        for (DeviceClass& in : classes)
            if (auto device = in.find(name); device != in.devices.end())
                return &*device;
        return nullptr;
    }
};

Registry& registry(Core& core) {
    return core.state<Registry>();
}

struct ClientDevices {
    std::mutex guard;
    std::vector<pri_registration> list;
};

ClientDevices& client_devices() {
    static ClientDevices devices;
    return devices;
}

} // namespace

bool pri_register_device(Core& core, const pri_registration& device) {
    Registry& all = registry(core);
    if (!all.find_class(device.device_class))
        all.classes.push_back({device.device_class, {}});
    DeviceClass& own = *all.find_class(device.device_class);
    if (auto old = own.find(device.name); old != own.devices.end())
        *old = device;
    else
        own.devices.push_back(device);

    for (DeviceClass& other : all.classes)
        if (&other != &own && other.find(device.name) != other.devices.end())
            return error_issue(core, 1301092, device.name);
    return true;
}

bool pri_register_client_device(Core& core, const pri_registration& device) {
    {
        ClientDevices& clients = client_devices();
        std::lock_guard lock(clients.guard);
        std::erase_if(clients.list, [&](const pri_registration& old) {
            return old.name == device.name && old.device_class == device.device_class;
        });
        clients.list.push_back(device);
    }
    return pri_register_device(core, device);
}

bool pri_register_client_devices(Core& core) {
    ClientDevices& clients = client_devices();
    std::lock_guard lock(clients.guard);
    return std::ranges::all_of(
        clients.list, [&](const auto& device) { return pri_register_device(core, device); });
}

void pri_forget_client_devices() {
    ClientDevices& clients = client_devices();
    std::lock_guard lock(clients.guard);
    clients.list.clear();
}

bool pri_register_missing_device(Core& core, std::string_view name, std::string_view device_class) {
    auto refuse = [device = std::string(name)](Core& of, bool, void*) {
        error_issue(of, 202010, device);
        return std::unique_ptr<pri_device>();
    };
    return pri_register_device(core, {std::string(name), std::string(device_class), refuse});
}

bool pri_set_default_device(Core& core, std::string_view name, bool class_too) {
    auto& classes = registry(core).classes;
    for (auto in = classes.begin(); in != classes.end(); ++in) {
        auto device = in->find(name);
        if (device == in->devices.end())
            continue;
        std::rotate(in->devices.begin(), device, device + 1);
        if (class_too)
            std::rotate(classes.begin(), in, in + 1);
        return true;
    }
    return error_issue(core, 202005, name);
}

bool pri_device_names(Core& core, const char* device_class, std::vector<std::string>& names) {
    if (device_class && !registry(core).find_class(device_class))
        return error_issue(core, 202006, device_class);
    for (const DeviceClass& in : registry(core).classes)
        if (!device_class || in.name == device_class)
            for (const pri_registration& device : in.devices)
                names.push_back(device.name);
    return true;
}

bool pri_device_exists(Core& core, std::string_view name) {
    return registry(core).find(name) != nullptr;
}

bool pri_class_has_device(Core& core, std::string_view device_class, const char* name) {
    DeviceClass* in = registry(core).find_class(device_class);
    return in && (!name || in->find(name) != in->devices.end());
}

bool pri_device_info(Core& core, std::string_view name, const pri_report& report) {
    const pri_registration* found = registry(core).find(name);
    if (!found)
        return error_issue(core, 202007, name);
    pri_registration device = *found; // it may register itself anew
    return report("class", device.device_class.c_str(), 0) &&
           (!device.info || device.info(core, report));
}

std::unique_ptr<pri_device> pri_open_device(Core& core, std::string_view name, bool with_pages,
                                            void* open_argument) {
    const pri_registration* found = registry(core).find(name);
    if (!found) {
        error_issue(core, 202008, name);
        return nullptr;
    }
    pri_open open = found->open;
    return open(core, with_pages, open_argument);
}
