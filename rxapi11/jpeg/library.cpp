#include "rxapi11/jpeg/library.h"

#include <jerror.h>

jpeg_errors::jpeg_errors() : jpeg_error_mgr() {
    jpeg_std_error(this);
    error_exit = leave;
    output_message = ignore;
    emit_message = ignore_warning;
    message[0] = 0;
}

void jpeg_errors::leave(j_common_ptr jpeg) {
    auto& errors = *static_cast<jpeg_errors*>(jpeg->err);
    errors.format_message(jpeg, errors.message);
    std::longjmp(errors.way_out, 1);
}

jpeg_input::jpeg_input(Core& core, std::unique_ptr<stream> from)
    : jpeg_source_mgr(), core(core), file(std::move(from)) {
    init_source = begin;
    fill_input_buffer = fill;
    skip_input_data = skip;
    resync_to_restart = jpeg_resync_to_restart;
    term_source = end;
}

boolean jpeg_input::fill(j_decompress_ptr jpeg) {
    auto& input = *static_cast<jpeg_input*>(jpeg->src);
    size_t count = input.file->read(input.buffer, sizeof(input.buffer));
    if (!count) {
        if (input.file->check_error(input.core))
            ERREXIT(jpeg, JERR_FILE_READ);
        input.buffer[0] = 0xFF;
        input.buffer[1] = JPEG_EOI;
        count = 2;
    }
    input.next_input_byte = input.buffer;
    input.bytes_in_buffer = count;
    return TRUE;
}

void jpeg_input::skip(j_decompress_ptr jpeg, long count) {
    auto& input = *static_cast<jpeg_input*>(jpeg->src);
    if (count <= 0)
        return;
    if (size_t(count) <= input.bytes_in_buffer) {
        input.next_input_byte += count;
        input.bytes_in_buffer -= size_t(count);
        return;
    }
    input.file->seek(count - int64_t(input.bytes_in_buffer), 1);
    input.bytes_in_buffer = 0;
}

jpeg_output::jpeg_output(stream& file) : jpeg_destination_mgr(), file(file) {
    init_destination = begin;
    empty_output_buffer = empty;
    term_destination = end;
}

void jpeg_output::write(size_t count) {
    if (count && file.write(buffer, count) != count)
        complete = false;
    next_output_byte = buffer;
    free_in_buffer = sizeof(buffer);
}

void jpeg_output::begin(j_compress_ptr jpeg) {
    static_cast<jpeg_output*>(jpeg->dest)->write(0);
}

boolean jpeg_output::empty(j_compress_ptr jpeg) {
    auto& output = *static_cast<jpeg_output*>(jpeg->dest);
    output.write(sizeof(output.buffer));
    return TRUE;
}

void jpeg_output::end(j_compress_ptr jpeg) {
    auto& output = *static_cast<jpeg_output*>(jpeg->dest);
    output.write(sizeof(output.buffer) - output.free_in_buffer);
}
