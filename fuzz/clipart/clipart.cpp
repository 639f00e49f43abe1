// Loads any bytes as clip-art, asks what it is and draws it with one argument of each kind.
#include "rxapi11/rxapi11.h"

#include <csignal>
#include <cstdio>
#include <cstring>
#include <string>
#include <sys/time.h>
#include <unistd.h>

namespace {

std::string path;

// Clip-art reaches no file but its own.
const char* only_itself(const char* name, const char* mode, char*) {
    const size_t length = std::strlen(name);
    const bool own = length >= path.size() && name + length - path.size() == path;
    return own && mode[0] == 'r' ? name : nullptr;
}

void stop_after(int milliseconds) {
    const itimerval timer = {{}, {0, milliseconds * 1000}};
    setitimer(ITIMER_REAL, &timer, nullptr);
}

bool start() {
    path = "/dev/shm/clipart" + std::to_string(getpid());
    std::atexit([] { std::remove(path.c_str()); });
    std::signal(SIGALRM, [](int) { RX_abort_render(); });
    RX_register_file_access(only_itself);
    return RX_init(0) && RX_device("null", nullptr, 0, 0, 20, 20);
}

void use(rx_clipart* clipart) {
    if (RX_ClipartInfo* info = RX_clipart_info(clipart, "deen"))
        RX_free_clipart_info(info);
    RX_rect(0, 0, 5, 5);
    RX_ClipartArgument arguments[3] = {
        {RX_ARGUMENT_NUMBER, {}}, {RX_ARGUMENT_TEXT, {}}, {RX_ARGUMENT_GOB, {}}};
    arguments[0].value.number = 3;
    arguments[1].value.text = "text";
    arguments[2].value.gob = RX_draw(RX_path());
    if (RX_Gob* drawn = RX_draw_clipart(clipart, 3, arguments))
        RX_render(drawn);
    RX_free_clipart(clipart);
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const bool started = start();
    FILE* file = started ? std::fopen(path.c_str(), "wb") : nullptr;
    if (!file)
        return 0;
    std::fwrite(data, 1, size, file);
    std::fclose(file);
    stop_after(300);
    if (rx_clipart* clipart = RX_load_clipart(path.c_str(), nullptr))
        use(clipart);
    stop_after(0);
    RX_clear_error();
    return 0;
}
