#include "rxapi11/ira/runs.h"

#include <algorithm>

img_run_reader::Result img_run_reader::expand(std::span<const uint8_t>& input,
                                              std::span<uint8_t> row) {
    while (filled < row.size()) {
        if (input.empty())
            return Result::needs_more;
        if (count == 0) {
            const uint8_t control = input.front();
            repeats = control >= 128;
            count = repeats ? 257u - control : control + 1u;
            input = input.subspan(1);
            if (count > row.size() - filled)
                return Result::too_long;
            continue;
        }
        const size_t taken = repeats ? 1 : std::min(count, input.size());
        const size_t given = repeats ? count : taken;
        if (repeats)
            std::fill_n(&row[filled], given, input.front());
        else
            std::copy_n(input.begin(), given, &row[filled]);
        input = input.subspan(taken);
        filled += given;
        count -= given;
    }
    filled = 0;
    return Result::row_complete;
}
