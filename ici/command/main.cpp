// The command `ici` runs script files:
//     ici [--album | --data] [--operators] FILE [ARGUMENT ...]
// "-" stands for the standard input. Errors go to the error output, and the command then answers 1.
#include "ici/ici.h"

#include <cstdio>
#include <string>
#include <vector>

int main(int argc, char** argv) {
    ici::Options options;
    bool data = false;
    int at = 1;
    for (; at < argc && std::string_view(argv[at]).starts_with("--"); at++) {
        std::string_view option = argv[at];
        if (option == "--album") {
            options.dialect = ici::Dialect::Album;
        } else if (option == "--operators") {
            options.compositing = true;
        } else if (option == "--data") {
            data = true;
        } else {
            std::fprintf(stderr, "ici: unknown option %s\n", argv[at]);
            return 2;
        }
    }
    if (at >= argc) {
        std::fputs("usage: ici [--album | --data] [--operators] FILE [ARGUMENT ...]\n", stderr);
        return 2;
    }
    std::string name = argv[at];
    std::vector<std::string> arguments(argv + at, argv + argc);
    options.prints = true;
    options.arguments = arguments;
    ici::Interpreter script(options);
    script.define_standard_files();
    try {
        auto stream = name == "-" ? ici::standard_stream(0) : ici::open_system_file(name, "rb");
        if (!stream)
            throw ici::Error("could not open \"" + name + "\"");
        ici::Root file(script, script.make_file(std::move(stream), name));
        if (data)
            script.run_data(file);
        else
            script.run(file, script.default_scope());
    } catch (const ici::Error& error) {
        std::fflush(stdout);
        if (error.ending == ici::Error::Ending::Quiet)
            return 0;
        std::fprintf(stderr, "%s%s\n", error.what(), error.calls.c_str());
        return 1;
    }
    return 0;
}
