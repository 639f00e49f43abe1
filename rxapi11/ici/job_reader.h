// The text of a job: script text in sections, with blocks of raw data in between.
//
// A job is read only once and from front to back, and a script may read the data that follow its
// statement, so nobody may read ahead on his own: everybody asks the one job_reader. It knows where
// a section's text ends, which is at the next line that begins with "#[" or "#]", and where data
// begin and end. "#data 10" on a line of its own announces 10 bytes, which follow the next "*" and
// are handed over as they are. All other text comes with its line ends, CR, LF or CR LF, as LF.
#pragma once

#include "rxapi11/general/stream.h"
#include "rxapi11/sqm/pool.h"

class job_reader {
public:
    job_reader(Core& core, stream& input);

    // Hands over 1 to `size` bytes of the current section, or 0 where it ends. It waits for no more
    // input than it needs to answer.
    size_t read(char* to, size_t size);
    void skip_section();
    // The line that ended the section, or nothing at the end of the job.
    std::optional<std::string> next_section_line();

    // Lines read so far, those inside data not counted.
    int line() const { return lines; }

private:
    // The byte at that distance from the next one, or -1 behind the end of the job.
    int peek(size_t distance);
    bool at_section_line();
    void find_data_header();
    size_t read_data(char* to, size_t size);
    size_t read_line(char* to, size_t size);

    Core& core;
    stream& input;
    pool_vector<char> buffer;
    size_t next = 0; // the bytes from here to `end` wait in the buffer
    size_t end = 0;
    int lines = 0;
    bool line_start = true;
    bool after_return = false; // an LF that comes next belongs to the CR before it
    bool in_header = false;    // of data: they begin behind the next "*"
    size_t data_size = 0;      // of the block that was announced
    size_t data_left = 0;      // of the block that is being read
};
