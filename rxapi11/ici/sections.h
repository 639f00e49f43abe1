// The sections of a job, in their order.
//
//     #[device ppm          which device, and its settings
//     #]device
//     #[device_class file   settings for any device of a class
//     #]device_class
//     #[document 0 0 210 297
//     #[page
//     #[subpage             may hold others
//     #]subpage
//     #]page
//     #]document
//
// The first two may be missing; an "unstructured" section may stand in place of the document.
#pragma once

#include "rxapi11/ici/job_reader.h"

enum class job_section { device_class, device, document, page, subpage, unstructured, count };

std::string_view job_section_name(job_section section);

// What a job is read for. Each function answers false to give the job up.
class job_section_callbacks {
public:
    virtual ~job_section_callbacks() = default;

    virtual bool start_job() = 0;
    virtual bool end_job() = 0;
    // A job that was started is given up, also because of an exception, which then goes on.
    virtual void abort_job(const std::exception* thrown) = 0;
    // Text outside of all sections. Here and below, text that is left unread is skipped.
    virtual bool between(job_reader&) { return true; }
    // The argument is what follows the name on the line. There is none when the text of a document,
    // page or subpage goes on behind a section inside it.
    virtual bool open(job_section section, const std::string* argument, job_reader& text) = 0;
    virtual bool close(job_section section) = 0;
    // The job is not put together as it should be; the first argument names the line.
    virtual void fail(int32_t number, std::span<const ErrorArgument> arguments) = 0;
};

// Reads one job, or all that follow each other, and tells whether nothing went wrong.
bool gen_parse_job_sections(job_reader& text, job_section_callbacks& callbacks, bool several_jobs);
