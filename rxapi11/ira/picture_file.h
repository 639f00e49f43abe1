// The file of a picture, which is opened anew whenever the picture is decoded.
#pragma once

#include "rxapi11/general/stream.h"

class img_file {
public:
    img_file() = default;
    // `opened` is a stream of the file, as it was found under this name.
    img_file(std::string name, const stream& opened)
        : name(std::move(name)), identity(opened.identity()), open_same(opened.opener()) {}

    // A stream with a place of its own. All that are open on one file use one descriptor. Nothing
    // with an error pending when the file is gone.
    std::unique_ptr<stream> open(Core& core) const;

    // Equal for the same file under the same name.
    std::string key() const { return identity + " " + name; }

    // Files of the job can be opened only on its thread.
    bool is_of_job() const { return bool(open_same); }

    std::string name;

private:
    std::string identity;
    stream::Opener open_same;
};
