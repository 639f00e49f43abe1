// Any bytes as a script end in a result or a script error. The first byte chooses between page
// descriptions, album scripts and data of other people; the rest is the text.
#include "ici/ici.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0)
        return 0;
    int left = 40; // times that a script is asked whether it may go on
    ici::Options options;
    options.dialect = data[0] % 3 == 0 ? ici::Dialect::Page : ici::Dialect::Album;
    options.compositing = data[0] % 3 == 0;
    options.memory_limit = size_t(24) << 20;
    options.file_functions = false;
    options.keep_going = [&left] { return --left > 0; };
    ici::Interpreter script(options);
    std::string text(reinterpret_cast<const char*>(data) + 1, size - 1);
    try {
        ici::Root file(script, script.make_text_file(text, "fuzz"));
        if (data[0] % 3 == 2)
            script.deep_atom(script.run_data(file));
        else
            script.run(file, script.default_scope());
    } catch (const ici::Error&) {
    }
    script.collect();
    return 0;
}
