#include "rxapi11/ici/parse.h"

#include "rxapi11/general/status.h"
#include "rxapi11/ici/job.h"
#include "rxapi11/ici/scopes.h"
#include "rxapi11/ici/types.h"
#include "rxapi11/rip/state.h"

namespace {

using ici::Root;
using ici::Value;

// The text of a section as the interpreter reads it.
class SectionStream final : public ici::Stream {
public:
    explicit SectionStream(job_reader& text) : text(text) {}
    size_t read(void* to, size_t size) override { return text.read(static_cast<char*>(to), size); }
    long seek(long, int) override { return 0; }

private:
    job_reader& text;
};

// How far the job of a core has come, for the status text.
struct Progress {
    const char* section = nullptr; // none while no job runs
    std::string name;              // in quotes behind it, for sections that have one
    bool named = false;
    const job_reader* text = nullptr;
    Root file; // the part of it that runs
};

void rx_parse_status(Core& core, int, std::string& text) {
    const Progress& progress = core.state<Progress>();
    if (!progress.section)
        return;
    const std::string_view section = progress.section;
    text += "parsing: ";
    if (section != "start-of-job" && section != "end-of-job") {
        const bool runs = progress.file->is(ici::Kind::File);
        const int line = runs ? progress.file->file().line() : progress.text->line();
        text += "line " + std::to_string(line) + " section ";
    }
    text += section;
    if (progress.named)
        text += " \"" + progress.name + "\"";
    text += "\n";
}

class JobRun final : public job_section_callbacks {
public:
    explicit JobRun(Core& core)
        : core(core), script(rx_script_of(core)), scopes(rx_build_section_scopes(core)),
          progress(core.state<Progress>()) {}
    ~JobRun() override { progress = {}; }

    // Whether a script ended the job with exit(), which is no failure.
    bool left_quietly = false;

private:
    bool start_job() override {
        report("start-of-job");
        return rx_start_job(core);
    }

    bool end_job() override {
        report("end-of-job");
        forget_scopes();
        const bool complete = rx_end_job(core);
        empty_scopes(settings);
        free_memory();
        return complete;
    }

    void abort_job(const std::exception* thrown) override {
        if (thrown) // A document that is being printed is taken back when an error is pending.
            error_of_exception(core, *thrown);
        forget_scopes();
        rx_drop_job(core);
        empty_scopes(settings);
        free_memory();
    }

    void fail(int32_t number, std::span<const ErrorArgument> arguments) override {
        error_raise(core, number, arguments);
        const std::string text = error_text(core);
        report("error error-status", &text);
    }

    bool open(job_section section, const std::string* argument, job_reader& text) override {
        progress.text = &text;
        if (!argument)
            return resume(section, text);
        switch (section) {
        case job_section::device:
        case job_section::device_class:
            return open_settings(section, *argument, text);
        case job_section::document:
            report("document");
            return open_document(section, *argument, text, 0);
        case job_section::unstructured:
            report("unstructured");
            return open_document(section, *argument, text, 1);
        case job_section::page:
            return open_page(*argument, text);
        case job_section::subpage:
            return open_subpage(*argument, text);
        case job_section::count:
            break;
        }
        return false;
    }

    bool close(job_section section) override {
        switch (section) {
        case job_section::page:
            return close_page();
        case job_section::subpage:
            return close_subpage();
        case job_section::document:
            forget_scopes();
            free_memory();
            return true;
        case job_section::unstructured: {
            forget_scopes();
            const bool complete = rx_drop_job(core);
            free_memory();
            return complete;
        }
        default:
            return true;
        }
    }

    bool open_settings(job_section section, const std::string& argument, job_reader& text) {
        bool applies = false;
        const bool device = section == job_section::device;
        report(device ? "device device-name" : "device-class device-class-name", &argument);
        if (!(device ? rx_choose_device : rx_choose_device_class)(core, argument, applies))
            return false;
        return !applies ||
               run(text, settings.emplace_back(script, script.new_scope(scopes.of(section))));
    }

    bool open_document(job_section section, const std::string& argument, job_reader& text,
                       int32_t first_page) {
        if (!rx_open_job_device(core, argument))
            return false;
        rip_clear_render_info(core);
        rip_set_page(core, first_page, std::to_string(first_page));
        document = {script, script.new_scope(scopes.of(section))};
        return run(text, document);
    }

    // The page sees the document's variables and, above them, the functions for drawing.
    bool open_page(const std::string& name, job_reader& text) {
        free_memory();
        if (!rx_begin_page(core, name))
            return false;
        report("page page-name", &rip_current_pages(core).page_name);
        const Value variables = script.super(document);
        script.set_super(variables, scopes.of(job_section::page));
        return begin_drawing(variables, 1, text);
    }

    bool open_subpage(const std::string& name, job_reader& text) {
        report("subpage subpage-name", &name);
        rx_begin_subpage(core);
        return begin_drawing(script.super(pages.back()), 0, text);
    }

    // Runs the script of a page or subpage with the variable "page", which it is to draw on.
    bool begin_drawing(const Value& outside, float opacity, job_reader& text) {
        rip_node_ref white = rx_initial_page_gob(core, opacity);
        if (!white)
            return false;
        pages.emplace_back(script, script.new_scope(outside));
        of_this_page.push_back(pages.back());
        script.define(script.super(pages.back()), "page", rx_make_object(script, std::move(white)));
        return run(text, pages.back());
    }

    bool resume(job_section section, job_reader& text) {
        if (section == job_section::document) {
            script.set_super(script.super(document), scopes.of(section));
            report("document");
            return run(text, document);
        }
        report("page page-name", &rip_current_pages(core).page_name);
        return run(text, pages.back());
    }

    bool close_page() {
        const Value drawn = script.fetch(pages.back(), "page");
        pages.pop_back();
        if (drawn.is_null())
            return error_issue(core, 1301177);
        const rip_node_ref page = to_gob(drawn);
        const bool complete = page && rx_end_page(core, page);
        empty_scopes(of_this_page);
        return complete;
    }

    bool close_subpage() {
        const Value drawn = script.fetch(pages.back(), "page");
        pages.pop_back();
        if (drawn.is_null())
            return error_issue(core, 801000, "no \"page\" variable in subpage scope");
        if (!rx_end_subpage(core))
            return false;
        script.define(script.super(pages.back()), "subpage", drawn);
        return true;
    }

    rip_node_ref to_gob(const Value& drawn) {
        try {
            return rx_object_to_gob(script, drawn);
        } catch (const ici::Error&) {
            error_issue(core, 605193);
            return nullptr;
        }
    }

    bool run(job_reader& text, const Value& scope) {
        const Root file(
            script, script.make_file(std::make_unique<SectionStream>(text), "", text.line() + 1));
        progress.file = file;
        bool complete = true;
        try {
            script.run(file, scope);
        } catch (const ici::Error& error) {
            complete = false;
            left_quietly = error.ending == ici::Error::Ending::Quiet;
            if (!left_quietly)
                error_issue(core, 801000, error.text);
        } catch (...) {
            file->file().close();
            throw;
        }
        progress.file = {};
        file->file().close(); // a script may have kept it
        return complete;
    }

    void report(const char* section, const std::string* name = nullptr) {
        progress.section = section;
        progress.named = name != nullptr;
        progress.name = name ? *name : "";
    }

    // A colour map keeps its function, the function the variables around it, and these may hold the
    // map. The collector cannot see into maps, so such a ring ends only with its variables.
    void empty_scope(const Value& scope) {
        for (const Value& variables : {scope, script.super(scope)}) {
            if (!variables.is(ici::Kind::Struct) || variables.is_atomic())
                continue; // the script has chosen other surroundings
            Value name, value;
            for (size_t at = 0; script.next(variables, at, name, value);)
                script.remove(variables, name);
        }
    }

    void empty_scopes(std::vector<Root>& list) {
        for (const Root& scope : list)
            empty_scope(scope);
        list.clear();
    }

    void forget_scopes() {
        empty_scopes(of_this_page);
        if (!document->is_null())
            empty_scope(document);
        document.reset();
        pages.clear();
        script.may_write_files = true;
    }

    void free_memory() {
        script.collect_memory();
        rip_purge_paints(core);
    }

    Core& core;
    rx_script& script;
    const rx_section_scopes& scopes;
    Progress& progress;
    Root document;           // the scope of the document's own text
    std::vector<Root> pages; // those of the page and the subpages that are open
    // Maps call their functions when the page is rendered, so these stay until it is.
    std::vector<Root> of_this_page;
    std::vector<Root> settings; // of the sections for the device, whose maps serve the whole job
};

// Adds the job's lines to the status text from the first job on.
struct StatusLine {
    explicit StatusLine(Core& core) { st_add_status_callback(core, rx_parse_status); }
};

void flush_output(rx_script& script) {
    for (const char* name : {"stdout", "stderr"})
        if (const Value file = script.fetch(script.globals(), name);
            file.is(ici::Kind::File) && file.file().is_open())
            file.file().flush();
}

} // namespace

bool rx_parse_stream(Core& core, stream& input, bool several_jobs) {
    error_clear(core);
    core.state<StatusLine>();
    job_reader text(core, input);
    JobRun job(core);
    const bool complete = gen_parse_job_sections(text, job, several_jobs) || job.left_quietly;
    flush_output(rx_script_of(core));
    return complete && !error_pending(core);
}
