#include "rxapi11/ici/sections.h"

#include <algorithm>

namespace {

// In the order in which they are told apart: one name begins with another.
constexpr std::string_view names[] = {"device_class", "device",  "document",
                                      "page",         "subpage", "unstructured"};
static_assert(std::size(names) == size_t(job_section::count));

struct Marker {
    job_section section;
    bool opens;
    std::string argument;

    std::string text() const {
        return (opens ? "#[" : "#]") + std::string(job_section_name(section));
    }
};

std::optional<Marker> read_marker(std::string_view line) {
    if (!line.starts_with("#[") && !line.starts_with("#]"))
        return std::nullopt;
    const std::string_view rest = line.substr(2);
    for (size_t i = 0; i < std::size(names); i++)
        if (rest.starts_with(names[i])) {
            std::string_view argument = rest.substr(names[i].size());
            argument.remove_prefix(std::min(argument.find_first_not_of(" \t"), argument.size()));
            return Marker{job_section(i), line[1] == '[', std::string(argument)};
        }
    return std::nullopt;
}

class Reading {
public:
    Reading(job_reader& text, job_section_callbacks& callbacks, bool several_jobs)
        : text(text), job(callbacks), several_jobs(several_jobs) {}

    bool run() {
        try {
            if (!between())
                return false;
            while (state != State::done)
                if (!read_section()) {
                    if (started)
                        job.abort_job(nullptr);
                    return false;
                }
            return true;
        } catch (const std::exception& thrown) {
            if (started)
                job.abort_job(&thrown);
            throw;
        }
    }

private:
    enum class State {
        outside,
        in_device,
        after_device,
        in_device_class,
        after_device_class,
        in_document,
        in_page,
        in_subpage,
        in_unstructured,
        done
    };

    bool read_section() {
        constexpr size_t longest_line = 1022;
        const std::optional<std::string> line = text.next_section_line();
        if (!line)
            return end_of_text();
        if (line->size() > longest_line)
            return fail(605127);
        const std::optional<Marker> marker = read_marker(*line);
        if (!marker)
            return fail(605128, *line);
        return marker->opens ? open(*marker) : close(*marker);
    }

    bool end_of_text() {
        const bool complete = state == State::outside || state == State::after_device ||
                              state == State::after_device_class;
        if (!complete)
            return fail(605129);
        state = State::done;
        return !started || end_job();
    }

    bool open(const Marker& marker) {
        switch (marker.section) {
        case job_section::device:
            if (state == State::after_device || state == State::after_device_class)
                if (!end_job())
                    return false;
            return enter(marker, is_between(), State::in_device);
        case job_section::device_class:
            return enter(marker, state == State::outside || state == State::after_device,
                         State::in_device_class);
        case job_section::document:
            return enter(marker, is_between(), State::in_document);
        case job_section::unstructured:
            return enter(marker, is_between(), State::in_unstructured);
        case job_section::page:
            return enter(marker, state == State::in_document, State::in_page);
        case job_section::subpage:
            if (state == State::in_subpage)
                outer_subpages++;
            return enter(marker, state == State::in_page || state == State::in_subpage,
                         State::in_subpage);
        case job_section::count:
            break;
        }
        return false;
    }

    bool close(const Marker& marker) {
        static constexpr State insides[] = {State::in_device_class, State::in_device,
                                            State::in_document,     State::in_page,
                                            State::in_subpage,      State::in_unstructured};
        static_assert(std::size(insides) == size_t(job_section::count));
        if (state != insides[size_t(marker.section)])
            return misplaced(marker);
        if (!job.close(marker.section))
            return false;
        switch (marker.section) {
        case job_section::device:
            state = State::after_device;
            return between();
        case job_section::device_class:
            state = State::after_device_class;
            return between();
        case job_section::page:
            state = State::in_document;
            return read_text(job_section::document, nullptr);
        case job_section::subpage:
            state = outer_subpages > 0 ? State::in_subpage : State::in_page;
            outer_subpages -= outer_subpages > 0;
            return read_text(job_section::page, nullptr);
        case job_section::document:
            if (!end_job())
                return false;
            break;
        case job_section::unstructured:
            started = false;
            break;
        case job_section::count:
            break;
        }
        state = several_jobs ? State::outside : State::done;
        return !several_jobs || between();
    }

    bool is_between() const {
        return state == State::outside || state == State::after_device ||
               state == State::after_device_class;
    }

    bool enter(const Marker& marker, bool allowed, State inside) {
        if (!allowed)
            return misplaced(marker);
        if (!started) {
            started = true;
            if (!job.start_job())
                return false;
        }
        state = inside;
        return read_text(marker.section, &marker.argument);
    }

    bool read_text(job_section section, const std::string* argument) {
        if (!job.open(section, argument, text))
            return false;
        text.skip_section();
        return true;
    }

    bool between() {
        if (!job.between(text))
            return false;
        text.skip_section();
        return true;
    }

    bool end_job() {
        const bool complete = job.end_job();
        started = false;
        return complete;
    }

    template <typename... Args>
    bool fail(int32_t number, const Args&... more) {
        const ErrorArgument arguments[] = {std::to_string(text.line()) + ": ",
                                           ErrorArgument(more)...};
        job.fail(number, arguments);
        return false;
    }

    bool misplaced(const Marker& marker) {
        static constexpr struct {
            int32_t error;
            std::string_view expected;
        } reports[] = {{605122, ""},
                       {605124, "#]device"},
                       {605124, "#[device_class"},
                       {605124, "#]device_class"},
                       {605124, "#[document"},
                       {605126, "#[document"},
                       {605126, "#[page"},
                       {605126, "#[subpage"},
                       {605124, "#]unstructured"}};
        const auto& report = reports[size_t(state)];
        return fail(report.error, report.expected, marker.text());
    }

    job_reader& text;
    job_section_callbacks& job;
    const bool several_jobs;
    State state = State::outside;
    bool started = false;
    size_t outer_subpages = 0;
};

} // namespace

std::string_view job_section_name(job_section section) {
    return names[size_t(section)];
}

bool gen_parse_job_sections(job_reader& text, job_section_callbacks& callbacks, bool several_jobs) {
    return Reading(text, callbacks, several_jobs).run();
}
