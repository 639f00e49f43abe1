// Renders job files from the command line.
#include "platform/print/devices/printer_devices.h"
#include "rxapi11/rxapi11.h"

#include <cstdio>
#include <filesystem>
#include <string>
#include <vector>

static int fail() {
    const char* text = RX_error();
    std::fprintf(stderr, "rxrender: %s\n", text ? text : "the work failed without a reason");
    return 1;
}

static int list_devices() {
    constexpr struct {
        int flag;
        const char* title;
    } classes[] = {{RX_PRINTERS, "Printers"}, {RX_FILES, "Files"}, {RX_SCREENS, "Screens"}};
    std::printf("%s %g\n", RX_software_name(), RX_software_number());
    for (auto& device_class : classes) {
        int count = 0;
        if (!RX_device_names(device_class.flag, &count, nullptr))
            return fail();
        std::vector<char[32]> names(static_cast<size_t>(count));
        RX_device_names(device_class.flag, &count, names.data());
        std::printf("%s:", device_class.title);
        for (auto& name : names)
            std::printf(" %s", name);
        std::printf("\n");
    }
    return 0;
}

static std::filesystem::path job_folder;

// A job's pictures may stand beside it, wherever the command is called.
static const char* find_beside_job(const char* name, const char* mode, char* buffer) {
    std::error_code missing;
    if (mode[0] != 'r' || std::filesystem::exists(name, missing))
        return name;
    const std::string beside = (job_folder / name).string();
    if (beside.size() >= 260 || !std::filesystem::exists(beside, missing))
        return name;
    buffer[beside.copy(buffer, beside.size())] = 0;
    return buffer;
}

static int render(int count, char** files) {
    RX_register_file_access(find_beside_job);
    for (int i = 0; i < count; i++) {
        job_folder = std::filesystem::path(files[i]).parent_path();
        if (!RX_parse_file(files[i], 1))
            return fail();
    }
    return 0;
}

int main(int argc, char** argv) {
    if (!RX_init(0))
        return fail();
    RX_set_host(platform::HostForDevices(platform::PrintDialogs::refused));
    int result = argc > 1 ? render(argc - 1, argv + 1) : list_devices();
    RX_exit();
    return result;
}
