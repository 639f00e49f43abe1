// How the text of a job falls into sections, whoever delivers it and in whatever pieces.
#include "rxapi11/ici/sections.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

// Hands over a text in pieces of a given size.
class Pieces final : public stream {
public:
    Pieces(std::string_view text, size_t size) : text(text), piece(size) {}
    size_t read(void* buffer, size_t size) override {
        const size_t count = text.copy(static_cast<char*>(buffer), std::min(size, piece));
        text.remove_prefix(count);
        return count;
    }
    size_t write(const void*, size_t) override { return 0; }
    bool seek(int64_t, int) override { return false; }
    int64_t tell() override { return 0; }
    bool close() override { return true; }

private:
    std::string_view text;
    const size_t piece;
};

// Writes down what it is told, the texts in quotes.
class Record final : public job_section_callbacks {
public:
    std::string log;

private:
    bool note(const std::string& text) {
        log += text + "; ";
        return true;
    }
    std::string rest(job_reader& text) {
        std::string all;
        char part[7];
        while (const size_t count = text.read(part, sizeof part))
            all.append(part, count);
        return all.empty() ? "" : " \"" + all + "\"";
    }
    bool start_job() override { return note("start"); }
    bool end_job() override { return note("end"); }
    void abort_job(const std::exception*) override { note("abort"); }
    bool between(job_reader& text) override { return note("between" + rest(text)); }
    bool open(job_section section, const std::string* argument, job_reader& text) override {
        return note("open " + std::string(job_section_name(section)) +
                    (argument ? "(" + *argument + ")" : "") + rest(text));
    }
    bool close(job_section section) override {
        return note("close " + std::string(job_section_name(section)));
    }
    void fail(int32_t number, std::span<const ErrorArgument> arguments) override {
        std::string text = std::to_string(number);
        for (const ErrorArgument& argument : arguments)
            text += " " + argument.text;
        note(text);
    }
};

std::string read_job(std::string_view text, size_t piece, bool several_jobs = false) {
    Core core;
    Pieces input(text, piece);
    job_reader reader(core, input);
    Record record;
    gen_parse_job_sections(reader, record, several_jobs);
    return record.log;
}

} // namespace

TEST(Sections, ComeInOrderHoweverTheTextIsDelivered) {
    constexpr struct {
        std::string_view text, log;
    } jobs[] = {
        {"#[document 0 0 210 297\n#[page\n#]page\n#]document\n#[page\n",
         "between; start; open document(0 0 210 297); open page(); close page; open document; "
         "close document; end; "},
        {"#!Rendrix\r\n\r\n#[device  ppm \r\na;\r\n#]device\r\n#[device_class printer\r\n"
         "#]device_class\r\n",
         "between \"#!Rendrix\n\n\"; start; open device(ppm ) \"a;\n\"; close device; between; "
         "open device_class(printer); close device_class; between; end; "},
        {"#[document 1\rd\r#[page one\rp\r#[subpage\rs\r#[subpagex\r#]subpage\r#]subpage\rq\r"
         "#]page\r#]document",
         "between; start; open document(1) \"d\n\"; open page(one) \"p\n\"; open subpage() "
         "\"s\n\"; open subpage(x); close subpage; open page; close subpage; open page "
         "\"q\n\"; close page; open document; close document; end; "},
        // Data may look like anything. A header has nothing behind its count.
        {"#[unstructured 1\n#data 9\nx *\r\n#]page\n;\n#data 5 x\n#d * #]\n #]page\n"
         "#]unstructured\n",
         "between; start; open unstructured(1) \"#data 9\nx *\r\n#]page\n;\n#data 5 x\n"
         "#d * #]\n #]page\n\"; close unstructured; "},
        // What does not belong where it stands.
        {"#]page\n", "between; 605122 1:   #]page; "},
        {"a\r\nb\r\n#[device x\r\n#]page\r\n",
         "between \"a\nb\n\"; start; open device(x); 605124 4:  #]device #]page; abort; "},
        {"#[document 1\n#[page\n#[subpage\n#]page\n",
         "between; start; open document(1); open page(); open subpage(); "
         "605126 4:  #[subpage #]page; abort; "},
        {"#[document 1\n#[pag\n", "between; start; open document(1); 605128 2:  #[pag; abort; "},
        {"#[document 1\n#[page\n", "between; start; open document(1); open page(); 605129 2: ; "
                                   "abort; "},
    };
    for (const auto& job : jobs)
        for (size_t piece : {1, 2, 5, 100000})
            EXPECT_EQ(read_job(job.text, piece), job.log) << "in pieces of " << piece;
}

TEST(Sections, SeveralJobsFollowEachOther) {
    EXPECT_EQ(read_job("#[device a\n#]device\n#[device b\n#]device\n#[document 1\n#]document\n"
                       "rest\n#[unstructured 2\n#]unstructured\n",
                       3, true),
              "between; start; open device(a); close device; between; end; start; open device(b); "
              "close device; between; open document(1); close document; end; between \"rest\n\"; "
              "start; open unstructured(2); close unstructured; between; ");
}

TEST(Sections, LinesAreLimited) {
    const std::string longest(1022 - 7, 'x');
    EXPECT_EQ(read_job("#[page " + longest + "\n", 100), "between; 605122 1:   #[page; ");
    EXPECT_EQ(read_job("#[page " + longest + "y\n", 100), "between; 605127 1: ; ");
}
