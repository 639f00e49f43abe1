// Running jobs, and cutting them into one job a page.
#include "rxapi11/api/guard.h"
#include "rxapi11/ici/parse.h"
#include "rxapi11/ici/sections.h"

#include <algorithm>
#include <climits>

namespace {

// A job that the client reads.
class ClientStream final : public stream {
public:
    ClientStream(RX_ReadJob read_job, RX_ReadError read_error, void* user)
        : read_job(read_job), read_error(read_error), user(user) {}

    size_t read(void* buffer, size_t size) override {
        const int wanted = int(std::min<size_t>(size, INT_MAX));
        const int count = read_job(buffer, 1, wanted, user);
        return size_t(std::clamp(count, 0, wanted));
    }
    size_t write(const void*, size_t) override { return 0; }
    bool seek(int64_t, int) override { return false; }
    int64_t tell() override { return 0; }
    bool close() override { return true; }

    bool check_error(Core& core) override {
        char text[256] = {};
        if (!read_error || !read_error(text, sizeof text - 1, user))
            return false;
        if (text[0])
            error_issue(core, 200003, text);
        else
            error_issue(core, 1202012);
        return true;
    }

private:
    const RX_ReadJob read_job;
    const RX_ReadError read_error;
    void* const user;
};

// Copies the text of a job, one page to a file, with everything of the document that comes before.
class Splitter final : public job_section_callbacks {
public:
    Splitter(Core& core, int first, int last, const char* prefix, const char* suffix,
             bool with_device)
        : core(core), first(first), last(last), prefix(prefix), suffix(suffix ? suffix : ""),
          with_device(with_device) {}

    int pages_written = 0;

private:
    bool start_job() override { return true; }
    bool end_job() override {
        header.clear();
        return true;
    }
    void abort_job(const std::exception*) override { page = nullptr; }
    bool between(job_reader& text) override { return copy(text, Target::header); }
    void fail(int32_t number, std::span<const ErrorArgument> arguments) override {
        error_raise(core, number, arguments);
    }

    bool open(job_section section, const std::string* argument, job_reader& text) override {
        if (section == job_section::page && argument && !begin_page())
            return false;
        const Target target = target_of(section);
        const std::string name(job_section_name(section));
        return (!argument || write(target, "#[" + name + " " + *argument + "\r\n")) &&
               copy(text, target);
    }

    bool close(job_section section) override {
        if (section == job_section::document)
            return true; // each page has ended it for itself
        const std::string name(job_section_name(section));
        if (!write(target_of(section), "#]" + name + "\r\n"))
            return false;
        if (section != job_section::page || !page)
            return true;
        const bool complete = write(Target::page, "#]document\r\n") && (page->close() || report());
        page = nullptr;
        return complete;
    }

    enum class Target { nowhere, header, page };

    Target target_of(job_section section) const {
        switch (section) {
        case job_section::page:
        case job_section::subpage:
            return page ? Target::page : Target::nowhere;
        case job_section::device:
        case job_section::device_class:
            return with_device ? Target::header : Target::nowhere;
        default:
            return Target::header;
        }
    }

    bool write(Target target, std::string_view text) {
        if (target == Target::header)
            header += text;
        return target != Target::page || page->write(text.data(), text.size()) == text.size() ||
               report();
    }
    bool report() {
        page->check_error(core);
        return error_issue(core, 604011, page_name);
    }

    bool copy(job_reader& text, Target target) {
        char part[4096];
        while (const size_t count = text.read(part, sizeof part))
            if (!write(target, {part, count}))
                return false;
        return true;
    }

    // Opens the file of the next page, if it is wanted.
    bool begin_page() {
        number++;
        if (number < first || number > last)
            return true;
        page_name = prefix + std::to_string(number) + suffix;
        page = stream_open(core, page_name, "wb");
        if (!page)
            return error_cannot_open(core, page_name);
        pages_written++;
        return write(Target::page, header);
    }

    Core& core;
    const int first, last;
    const std::string prefix, suffix;
    const bool with_device;
    std::string header; // what every later page of the job begins with
    int number = 0;
    std::unique_ptr<stream> page; // the file of the current page, none when it is not wanted
    std::string page_name;
};

bool parse(Core& core, stream& text, int several_jobs) {
    core.forget_aborts();
    return rx_parse_stream(core, text, several_jobs != 0);
}

} // namespace

int RX_parse(RX_ReadJob read, RX_ReadError error, void* user, int several_jobs) {
    return exported([&](Core& core) {
        ClientStream text(read, error, user);
        return parse(core, text, several_jobs);
    });
}

int RX_parse_file(const char* name, int several_jobs) {
    return exported([&](Core& core) {
        const auto text = stream_open(core, name, "rb");
        return text ? parse(core, *text, several_jobs) : error_cannot_open(core, name);
    });
}

int RX_split(const char* name, int first_page, int last_page, const char* prefix,
             const char* suffix, int with_device, int several_jobs) {
    return exported([&](Core& core) {
        const auto input = stream_open(core, name, "rb");
        if (!input) {
            error_cannot_open(core, name);
            return 0;
        }
        Splitter splitter(core, first_page ? first_page : 1, last_page ? last_page : INT_MAX,
                          prefix, suffix, with_device != 0);
        job_reader text(core, *input);
        gen_parse_job_sections(text, splitter, several_jobs != 0);
        return splitter.pages_written;
    });
}
