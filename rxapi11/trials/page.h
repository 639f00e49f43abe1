// What the trials render: a small page with a bit of everything.
#pragma once

#include "platform/testing/source_path.h"
#include "rxapi11/rxapi11.h"

#include <algorithm>
#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace trials {

inline constexpr int page_width = 60, page_height = 40;

inline std::string page_of_everything() {
    const std::string pictures = platform::SourcePath("fuzz/pictures");
    return R"(
static photo, tile;
static swap(u, i, o) { o[0] = i[2]; o[1] = i[1]; o[2] = i[0]; }

gc(1,0.9,0.7, 0,0, 0.6,0.8,1, 60,40); page = page_fill();
new_tile(4, 4); gc(0.2,0.4,0.1); rect(0,0, 2,2); tile = render_tile(p());
gs(); gc(tile, 0, 0); rect(0,0, 60,5); page := p(); gr();

photo = image(")" +
           pictures + R"(/jpeg/corpus/plain.jpg");
sx(); translate(20, 10); rotate(0.2); scale(9, 10); page := d(photo); rx();
sx(); translate(2, 8); scale(7, 7); page := d(image(")" +
           pictures + R"(/png/corpus/plain.png")); rx();

gc(0.6,0,0, 1,1,0); arc_acw(50,30, 8, 0,2*pi); fe(); arc_acw(50,30, 3, 0,2*pi); fe(); page := p();
gc(0,0,0.5); go(0.6); gc_draw_style("stroked"); gc_stroke_width(1.5); gc_dash(0, 3, 2);
m(2,35); c(10,40, 20,20, 45,38); page := p(); gc_draw_style("odd_even"); go(1);
gc(0,0,0); gc_font(SerifItalic, 7); m(4,24); page := t("Ahoi, sea!");

rect(30,2, 20,10); page := convolve(d(p()), [array 1,2,1, 2,4,2, 1,2,1], 3, 3);
scale(4, 4); page := unsharp_mask(d(photo), 0, 0.4, 2, 0, 0);
page := cmap(d(photo), make_cmap("RGB", NULL, "RGB", NULL, swap, 0), 1);
rect(0,0, 3,3); page := composite_ternary(0x5A, page, page, page) in p();
rect(2,2, 3,3); page = p() xor page plusw p();
)";
}

// Hands out a job's text, as RX_parse asks for it.
struct Job {
    std::string_view rest;

    static int read(void* buffer, int, int count, void* user) {
        std::string_view& rest = static_cast<Job*>(user)->rest;
        const size_t size = rest.copy(static_cast<char*>(buffer), size_t(count));
        rest.remove_prefix(size);
        return int(size);
    }
    static int no_error(char*, int, void*) { return 0; }
};

inline bool run(std::string_view text) {
    Job job{text};
    return RX_parse(Job::read, Job::no_error, &job, 0);
}

inline std::string job_of(const std::string& page) {
    return "#[document 0 0 60 40\n#[page\n" + page + "\n#]page\n#]document\n";
}

} // namespace trials
