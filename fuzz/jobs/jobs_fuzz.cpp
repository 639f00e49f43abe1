// Any bytes as a job end in pages or in an error, and the next job finds everything in order. The
// first byte chooses whether the rest is a whole job or the script of a small page.
#include "rxapi11/rxapi11.h"

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>
#include <sys/time.h>

namespace {

struct Job {
    std::string text;
    size_t read = 0;
};

int read_job(void* buffer, int, int count, void* user) {
    Job& job = *static_cast<Job*>(user);
    const size_t size = job.text.copy(static_cast<char*>(buffer), size_t(count), job.read);
    job.read += size;
    return int(size);
}

// Jobs reach no file on disk.
const char* refuse(const char*, const char*, char*) {
    return nullptr;
}

// A script may run for ever; somebody has to stop it.
void stop_after(int milliseconds) {
    const itimerval timer = {{}, {0, milliseconds * 1000}};
    setitimer(ITIMER_REAL, &timer, nullptr);
}

bool start() {
    RX_register_file_access(refuse);
    std::signal(SIGALRM, [](int) { RX_abort_render(); });
    return RX_init(0) && RX_set_default_dev("null", 1);
}

bool run(const std::string& text) {
    Job job{text};
    return RX_parse(read_job, nullptr, &job, 1);
}

[[noreturn]] void give_up(const char* what) {
    const char* reason = RX_error();
    std::fprintf(stderr, "%s: %s\n", what, reason ? reason : "no reason");
    std::abort();
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const bool started = start();
    if (!started || size == 0)
        return 0;
    std::string text(reinterpret_cast<const char*>(data) + 1, size - 1);
    if (data[0] % 2)
        text = "#[document 0 0 20 20\n#[page\n" + text + "\n#]page\n#]document\n";
    stop_after(300);
    const bool complete = run(text);
    stop_after(0);
    if (!complete && !RX_errored())
        give_up("the job failed without an error");
    RX_clear_error();
    if (!run("#[document 0 0 5 5\n#[page\nrect(1, 1, 2, 2); page := p();\n#]page\n#]document\n"))
        give_up("the next job failed");
    return 0;
}
