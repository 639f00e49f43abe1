// The composition library: builds pages from pictures, paths and text, and renders them.
//
// A client starts the library with RX_init, opens an output device, sets the graphics state, makes
// graphic objects (gobs), composes them and hands the result to RX_render, once for each page. Or
// it hands a whole job in the page-description language to RX_parse or RX_parse_file, which do all
// of that themselves.
//
// Units. Page coordinates are millimetres, mapped to device pixels by the current matrix.
// Resolutions are pixels a millimetre, angles radians, colours and opacities 0 to 1. Texts are
// UTF-8 unless an encoding is named.
//
// Failures. Functions that answer int give 1 or a count, and 0 on failure; functions that answer a
// handle or a text give null on failure. The first reason stays pending, so a client clears it with
// RX_clear_error before the next operation. RX_device and a new job forget it by themselves.
//
// Ownership. A function that answers a gob gives one reference, to be released with
// RX_dec_ref_gob. A function that uses gobs as material (drawing, composing, filtering, rendering)
// takes one reference of each, whether it succeeds or not, unless it says otherwise; RX_inc_ref_gob
// keeps a gob for another use. A null gob as material answers null without an error, so that a
// chain of compositions carries the first failure to its end. Functions that only look at a gob
// leave it alone. Texts that the library answers stay its own and are valid until the next call.
//
// Threads. Each thread that calls the library has a state of its own, and several threads render
// side by side. Handles stay on the thread that made them. Only RX_abort_render and RX_abort_hard
// reach other threads.
#ifndef RXAPI11_H
#define RXAPI11_H

#include <stdint.h>

#if defined(RX_API)
#elif defined(_WIN32)
#define RX_API
#else
#define RX_API __attribute__((visibility("default")))
#endif

#ifdef __cplusplus
extern "C" {
#endif

// Handles; clients never look inside.
typedef struct RX_Gob RX_Gob;   // a graphic object: a picture, a path, a text or something drawn
typedef struct RX_Cmap RX_Cmap; // a colour map
typedef struct fh_font fh_font;
typedef struct tile_image tile_image;
typedef struct rx_clipart rx_clipart;

// ---- Start and stop -----------------------------------------------------------------------------

// Starts the library for this thread; the argument is not used. Again is harmless.
RX_API int RX_init(int unused);
// Ends it and frees everything. Answers 0 when it was not started.
RX_API int RX_exit(void);

// ---- Errors and version -------------------------------------------------------------------------

RX_API const char* RX_error(void);        // the pending error as a sentence, or null
RX_API const char* RX_error_string(void); // the same before its arguments are filled in
RX_API int RX_error_num(void);            // its number, 0 when none is pending
// Stores the address of ten texts, the unused ones null, and answers how many arguments there are.
RX_API int RX_error_args(const char* const** arguments);
RX_API int RX_errored(void);
// Chooses the language of the texts, such as "de" and "DE". A null language stands for "en", "US".
RX_API int RX_set_error_lang(const char* language, const char* country);
// Forgets the pending error and answers how many arguments it had.
RX_API int RX_clear_error(void);

// For callbacks of the client, which report in their own words why they fail.
RX_API int RX_error_set(const char* text);
RX_API int RX_error_issue(int number);
RX_API int RX_error_issue_1d(int number, int argument);
RX_API int RX_error_issue_1s(int number, const char* argument);
RX_API int RX_error_issue_1s1d(int number, const char* first, int second);
RX_API int RX_error_issue_1s1f(int number, const char* first, float second);

RX_API double RX_platform_number(void);
RX_API const char* RX_platform_name(void);
RX_API double RX_software_number(void);
RX_API const char* RX_software_name(void);

// ---- Files --------------------------------------------------------------------------------------

// Is asked before a file on disk is opened. Answers the name to open instead, which it may write
// into the buffer of 260 bytes, or null to refuse.
typedef const char* (*RX_FileAccess)(const char* name, const char* mode, char* buffer);
RX_API RX_FileAccess RX_register_file_access(RX_FileAccess hook); // answers the previous one

// Makes pieces of memory readable as one file, whose name is written into `name` (30 bytes). They
// are not copied and have to stay until the file is removed.
RX_API int RX_register_memory_file(char* name, int pieces, const void* const* addresses,
                                   const int* sizes);
RX_API int RX_remove_memory_file(const char* name);

// ---- Graphics state -----------------------------------------------------------------------------
// There are numbered states; number 0 is the current one, which everything drawn uses.

RX_API int RX_gc_save(void);
RX_API int RX_gc_restore(void);
RX_API int RX_gc_default(void);
RX_API int RX_gc_default_gcnum(int state);
RX_API int RX_gc_clear(void); // forgets all states but the current one
RX_API int RX_gc_copy(int group, int to, int from);
RX_API int RX_gc_swap(int group, int a, int b);
RX_API int RX_gc_choice_num(int choice);

RX_API int RX_gc_color_flat(double r, double g, double b);
RX_API int RX_gc_color_flat_cmyk(double c, double m, double y, double k);
// A blend runs from the first colour at its point to the second colour at its point.
RX_API int RX_gc_color_blend(double r0, double g0, double b0, double x0, double y0, double r1,
                             double g1, double b1, double x1, double y1);
RX_API int RX_gc_color_blend_cmyk(double c0, double m0, double y0, double k0, double px0,
                                  double py0, double c1, double m1, double y1, double k1,
                                  double px1, double py1);
// An edge blend runs from the shape's edge inwards.
RX_API int RX_gc_color_edge_blend(double r0, double g0, double b0, double r1, double g1, double b1);
RX_API int RX_gc_color_edge_blend_cmyk(double c0, double m0, double y0, double k0, double c1,
                                       double m1, double y1, double k1);
RX_API int RX_gc_tile(tile_image* tile, double x, double y);
RX_API int RX_gc_opacity_flat(double opacity);
RX_API int RX_gc_opacity_blend(double o0, double x0, double y0, double o1, double x1, double y1);
RX_API int RX_gc_opacity_edge_blend(double o0, double o1);
RX_API int RX_gc_cspace(const char* colour_space);

enum { RX_ODD_EVEN, RX_NONZERO_WINDING, RX_WINDING_COUNTING, RX_STROKED }; // draw styles
enum { RX_CAP_ROUND, RX_CAP_BUTT, RX_CAP_PROJECTED };
enum { RX_JOIN_ROUND, RX_JOIN_MITER, RX_JOIN_BEVEL };
RX_API int RX_gc_draw_style(int style);
RX_API int RX_get_gc_draw_style(void);
RX_API int RX_gc_stroke_width(double width);
RX_API double RX_get_gc_stroke_width(void);
RX_API int RX_gc_miter_limit(double limit);
RX_API int RX_gc_line_cap_style(int cap);
RX_API int RX_gc_line_join_style(int join);
RX_API int RX_gc_dash(float offset, int count, const float* lengths);
RX_API int RX_gc_set_antialiasing(int on);
// How pictures are resampled: a filter, and a size with its rule or 0, 0 for the default.
RX_API int RX_gc_image_transform_style(int filter, int width, int height, int flag);

// The state keeps a reference of its own. A size of 0 keeps the font matrix.
RX_API int RX_gc_font(fh_font* font, double size);
RX_API int RX_gc_std_font(int number, double size); // 0 to 11
RX_API int RX_gc_font_matrix(double a, double b, double c, double d);
RX_API int RX_gc_font_concat_matrix(double a, double b, double c, double d);
RX_API int RX_gc_font_scale(double sx, double sy);
RX_API int RX_gc_font_rotate(double angle);
RX_API int RX_gc_font_skew(double x_angle, double y_angle);
RX_API int RX_gc_font_draw_style(int style);
RX_API int RX_get_gc_font_draw_style(void);
RX_API int RX_gc_load_font_defaults(void);
RX_API int RX_gc_type_direction(int vertical);

// ---- Matrices -----------------------------------------------------------------------------------

// Maps (x, y) to (a x + c y + e, b x + d y + f).
typedef struct RX_Matrix {
    double a, b, c, d, e, f;
} RX_Matrix;

RX_API int RX_set_matrix(const RX_Matrix* matrix);
RX_API int RX_concat_matrix(double a, double b, double c, double d, double e, double f);
RX_API int RX_current_matrix(RX_Matrix* matrix);
RX_API int RX_current_font_matrix(double* matrix); // a, b, c, d
RX_API int RX_save_matrix(void);
RX_API int RX_restore_matrix(void);
RX_API int RX_translate(double tx, double ty);
RX_API int RX_scale(double sx, double sy);
RX_API int RX_rotate(double angle);
RX_API int RX_skew(double x_angle, double y_angle);

// ---- Paths --------------------------------------------------------------------------------------

RX_API int RX_move(double x, double y);
RX_API int RX_rmove(double dx, double dy); // the r functions count from the current point
RX_API int RX_line(double x, double y);
RX_API int RX_rline(double dx, double dy);
RX_API int RX_curve(double x1, double y1, double x2, double y2, double x3, double y3);
RX_API int RX_rcurve(double dx1, double dy1, double dx2, double dy2, double dx3, double dy3);
RX_API int RX_arc(double cx, double cy, double radius, double start, double end, int backwards);
RX_API int RX_rect(double x, double y, double width, double height);
RX_API int RX_end_edge(int open); // 0 closes the outline
RX_API RX_Gob* RX_path(void);     // what was built since the last call
RX_API RX_Gob* RX_reverse_path(RX_Gob* path);
RX_API int RX_current_point(float* x, float* y);
// Reads a path back. The arrays may be null: for each edge whether it is open, its number of
// segments, and the address of room for 3 x segments + 1 points of two numbers each. Every segment
// is given as a curve.
RX_API int RX_edges(RX_Gob* path, int* count, int* open, int* segments, double** points);

// ---- Drawing and composition --------------------------------------------------------------------

RX_API RX_Gob* RX_draw(RX_Gob* gob);
RX_API RX_Gob* RX_page_fill(void); // the whole page in the current colour

// Operators of RX_composite. In the raster operations the first gob is the pen.
enum {
    RX_OP_OVER,
    RX_OP_IN,
    RX_OP_OUT,
    RX_OP_ATOP,
    RX_OP_XOR,
    RX_OP_PLUSC,
    RX_OP_PLUSW,
    RX_OP_ROVER,
    RX_OP_RIN,
    RX_OP_ROUT,
    RX_OP_RATOP,
    RX_OP_R2_BLACK,
    RX_OP_R2_NOTMERGEPEN,
    RX_OP_R2_MASKNOTPEN,
    RX_OP_R2_NOTCOPYPEN,
    RX_OP_R2_MASKPENNOT,
    RX_OP_R2_NOT,
    RX_OP_R2_XORPEN,
    RX_OP_R2_NOTMASKPEN,
    RX_OP_R2_MASKPEN,
    RX_OP_R2_NOTXORPEN,
    RX_OP_R2_NOP,
    RX_OP_R2_MERGENOTPEN,
    RX_OP_R2_COPYPEN,
    RX_OP_R2_MERGEPENNOT,
    RX_OP_R2_MERGEPEN,
    RX_OP_R2_WHITE
};
RX_API RX_Gob* RX_composite(RX_Gob* a, int operation, RX_Gob* b);
RX_API RX_Gob* RX_over(RX_Gob* a, RX_Gob* b);
RX_API RX_Gob* RX_in(RX_Gob* a, RX_Gob* b);
RX_API RX_Gob* RX_out(RX_Gob* a, RX_Gob* b);
RX_API RX_Gob* RX_atop(RX_Gob* a, RX_Gob* b);
RX_API RX_Gob* RX_xor(RX_Gob* a, RX_Gob* b);
RX_API RX_Gob* RX_plusc(RX_Gob* a, RX_Gob* b);
RX_API RX_Gob* RX_plusw(RX_Gob* a, RX_Gob* b);
// Bits 16 to 23 of the code are one of the 256 raster operations of three operands.
RX_API RX_Gob* RX_composite_ternary(int code, RX_Gob* source, RX_Gob* pattern, RX_Gob* destination);
RX_API RX_Gob* RX_concat_gobs(RX_Gob* a, RX_Gob* b); // joins two texts, or paths and texts

RX_API RX_Gob* RX_inc_ref_gob(RX_Gob* gob);
RX_API int RX_dec_ref_gob(RX_Gob* gob);
// The largest x and y, then the smallest. `unbounded` becomes 1 for a gob without a bound, and the
// box stays as it was.
RX_API int RX_gob_bounding_box(RX_Gob* gob, int* unbounded, double* box);
RX_API int RX_gob_drawing_area(RX_Gob* gob, double* box);

// ---- Devices and rendering ----------------------------------------------------------------------

typedef char RX_Name[32]; // one place of a list of names

// Opens a device over an area of the page. `open_argument` is what the device asks for: the
// RX_MemoryImage of "memory_image", the RX_WindowTarget of "win_dev", the print-dialog record of
// "gdi_print" if there is one, the client's own value for its raster device, else null.
RX_API int RX_device(const char* name, void* open_argument, double min_x, double min_y,
                     double max_x, double max_y);
RX_API int RX_device_class(const char* device_class, double min_x, double min_y, double max_x,
                           double max_y);
RX_API int RX_close_device(void);

enum { RX_PRINTERS = 1, RX_FILES = 2, RX_SCREENS = 4, RX_MEMORY = 8 };
// `count` holds the number of places and becomes the number of names; without places it counts.
RX_API int RX_device_names(int classes, int* count, RX_Name* names);
RX_API int RX_set_default_dev(const char* name, int class_too);

// Parameters of the next device that is opened. The first value for a name counts.
RX_API int RX_set_dev_param(const char* name, const char* text, double number);
RX_API int RX_get_dev_param(const char* name, const char** text, double* number);

// "device", "unmapped" or the name of a standard colour space.
RX_API int RX_set_render_color_space(const char* name);
RX_API int RX_set_render_hardware(int mode, int first, int second);
RX_API int RX_clear_render_info(void);        // graphics state, matrix and path as after opening
RX_API int RX_render(RX_Gob* gob);            // renders one page
RX_API int RX_only_render(const char* pages); // such as "1,3,5-9"; later lists narrow it
RX_API int RX_compact(void);                  // frees what is only kept for speed

// Is told the percentage of the page that is done, and while scripts, tiles or decoders work is
// told it again at least every 50 ms. 0 as its answer stops the work of this thread with error
// 100001.
typedef int (*RX_Progress)(int percent, const char* page);
RX_API int RX_set_callback(RX_Progress progress);
RX_API void RX_abort_render(void); // both may be called from any thread
RX_API void RX_abort_hard(void);
RX_API int RX_pause(int on);
RX_API const char* RX_status(int detail);

// ---- Raster devices of the client, and pictures in its memory -----------------------------------

// What the client tells of its device when it is opened; the library has filled in the defaults.
typedef struct RX_RasterInfo {
    int height; // rows
    int width;  // pixels
    float x_resolution;
    float y_resolution;
    int glyph_key;         // glyphs made for one value are not used for another
    float colour_quantum;  // the step of one colour component, 1/256
    int antialias_samples; // -1 lets the library choose
    float flatness;        // 0 lets the library choose
    float quality;         // 0 to 100
    float matrix[6];       // millimetres to pixels
    const char* colour_space;
} RX_RasterInfo;

typedef int (*RX_RasterOpen)(RX_RasterInfo* info, void* open_argument, double min_x, double min_y,
                             double max_x, double max_y);
typedef int (*RX_RasterStep)(void);
typedef int (*RX_RasterRow)(const void* pixels); // four bytes a pixel: three colours, opacity
RX_API int RX_register_raster_output_device(const char* name, const char* device_class,
                                            RX_RasterOpen open, RX_RasterStep begin_page,
                                            RX_RasterRow write_row, RX_RasterStep end_page,
                                            RX_RasterStep close);

enum { RX_ALPHA_NONE, RX_ALPHA_STRAIGHT, RX_ALPHA_PREMULTIPLIED };

// A picture in the client's memory, which the device "memory_image" writes and RX_load_image reads.
typedef struct RX_MemoryImage {
    int width;
    int height;
    double x_resolution;
    double y_resolution;
    int channels; // colour channels, opacity not counted
    int bits;     // a sample: 1 to 8, 12 or 16
    int bytes_per_row;
    int alpha;
    const char* colour_space;
    void* rows;
} RX_MemoryImage;

// ---- What the hosting program lends the devices -------------------------------------------------

// A printer and how it is to print. Texts are never null; what the host answers stays valid until
// its next call on this thread.
typedef struct RX_PrinterChoice {
    const char* device;
    const char* driver;
    const char* port;
    const void* mode; // the bytes of a device mode
    int mode_size;    // 0 without one
    int copies;
} RX_PrinterChoice;

// In the printer's dots.
typedef struct RX_PrinterCaps {
    int x_dots_per_inch, y_dots_per_inch;
    int paper_width, paper_height;
    int printable_x, printable_y, printable_width, printable_height;
    const char* technology;
} RX_PrinterCaps;

typedef struct RX_PrinterContext RX_PrinterContext; // the host's own

// Printers that take pages as pixels, for the device "gdi_print". 0 or null is a failure.
typedef struct RX_Printers {
    // Fills in the names that are empty: the default printer, its driver, its port.
    void (*complete_choice)(RX_PrinterChoice* choice);
    // Reads a print-dialog record. An address that a job named must be one that was announced.
    int (*read_dialog)(const void* record, int named_by_job, RX_PrinterChoice* choice);
    int (*show_dialog)(RX_PrinterChoice* choice);

    RX_PrinterContext* (*create_context)(const RX_PrinterChoice* choice, RX_PrinterCaps* caps);
    int (*start_document)(RX_PrinterContext* context, const char* name);
    // What is on the page is turned to the left by so many quarters.
    int (*start_page)(RX_PrinterContext* context, int quarters);
    // Stretches rows of four bytes a pixel to a rectangle of the printable area.
    int (*draw)(RX_PrinterContext* context, int x, int y, int width, int height, const void* pixels,
                int pixels_per_row, int rows);
    int (*end_page)(RX_PrinterContext* context);
    int (*end_document)(RX_PrinterContext* context);
    void (*abort_document)(RX_PrinterContext* context);
    // Why the last step failed, and whether the job was cancelled in the printer's queue.
    const char* (*failure)(RX_PrinterContext* context, int* cancelled);
    void (*delete_context)(RX_PrinterContext* context);
} RX_Printers;

typedef struct RX_LocalPrinter {
    const char* name;
    const char* port;      // "USB001"
    const char* device_id; // as the printer tells it over its cable; may be empty
    int offline;
} RX_LocalPrinter;

typedef struct RX_RawJob RX_RawJob; // the host's own

// Printers that take their own code, for the device "kvx". 0 or null is a failure.
typedef struct RX_RawPrinters {
    int (*describe)(int index, RX_LocalPrinter* printer); // 0 behind the last one
    RX_RawJob* (*start_job)(const char* printer, const char* document_name);
    int (*write)(RX_RawJob* job, const void* bytes, int count);
    int (*end_job)(RX_RawJob* job);
    void (*delete_job)(RX_RawJob* job); // takes it back unless it has ended
    void (*show_message)(const char* text, const char* caption);
} RX_RawPrinters;

// The open argument of the device "win_dev".
typedef struct RX_WindowTarget {
    void* device_context; // as the host's RX_Windows knows it
    int width, height;    // of the window, in pixels
    int area_in_pixels;   // else the image area is in millimetres
    int clip_to_window;   // else the picture is moved to the window's corner
    int force_true_color;
    int transparent;       // what is hardly covered leaves the window as it is
    int draw_rows_at_once; // else the page appears at its end
    int blend;             // what is partly covered is mixed with the next
    unsigned char blend_color[4];

    // Filled in when the device opens.
    float x_resolution, y_resolution; // pixels a millimetre
    int window_height;
    struct {
        float left, bottom, right, top;
    } visible_area; // in millimetres
    struct {
        int left, top, right, bottom;
    } visible_pixels;
    const unsigned int* palette; // 210 colours on a display of 256; else null
} RX_WindowTarget;

typedef struct RX_DisplayCaps {
    double x_resolution, y_resolution; // pixels a millimetre
    int bits_per_pixel;
    int colours;      // 16 on a display that has only those
    int palette_size; // 0 without a palette
} RX_DisplayCaps;

// Rows from the bottom up, each a whole number of 32-bit words. Pixels of 24 bits are blue, green,
// red; those of 16 have 5, 6 and 5 bits from red down; smaller ones are places in `colors`.
typedef struct RX_Bitmap {
    int width, height, bits_per_pixel;
    const unsigned int* colors; // 0x00RRGGBB
    int color_count;
    const unsigned char* bytes;
} RX_Bitmap;

typedef enum RX_Drawing { RX_DRAW_COPY, RX_DRAW_AND, RX_DRAW_OR } RX_Drawing;

// Windows and pictures in memory, for the device "win_dev".
typedef struct RX_Windows {
    void (*describe)(void* device_context, RX_DisplayCaps* caps);
    int (*draw)(void* device_context, int x, int y, const RX_Bitmap* bitmap, RX_Drawing how);
} RX_Windows;

// One table for each kind of thing that devices reach through the host; null where it has none.
typedef struct RX_Host {
    const RX_Printers* printers;
    const RX_RawPrinters* raw_printers;
    const RX_Windows* windows;
} RX_Host;
// For the whole process; `host` and its tables must last. Null takes them away.
RX_API void RX_set_host(const RX_Host* host);

// ---- Jobs and clip-art --------------------------------------------------------------------------

typedef int (*RX_ReadJob)(void* buffer, int item_size, int item_count, void* user); // items read
// Tells whether reading has failed, and why; the room for the text is 255 bytes.
typedef int (*RX_ReadError)(char* text, int size, void* user);
RX_API int RX_parse(RX_ReadJob read, RX_ReadError error, void* user, int several_jobs);
RX_API int RX_parse_file(const char* name, int several_jobs);
// Writes one job file a page and answers how many. 0 stands for the first and the last page.
RX_API int RX_split(const char* name, int first_page, int last_page, const char* prefix,
                    const char* suffix, int with_device, int several_jobs);

enum { RX_ARGUMENT_NONE, RX_ARGUMENT_GOB, RX_ARGUMENT_TEXT, RX_ARGUMENT_NUMBER };

typedef struct RX_ClipartArgument {
    int kind;
    union {
        RX_Gob* gob;
        const char* text;
        double number;
    } value;
} RX_ClipartArgument;

typedef struct RX_ClipartArgumentInfo {
    int kind;
    char* name;
    double min_x, min_y, max_x, max_y;
    int horizontal_placement;
    int vertical_placement;
} RX_ClipartArgumentInfo;

typedef struct RX_ClipartInfo {
    double min_x, min_y, max_x, max_y;
    char* name;
    int file_count;
    char** files;
    int argument_count;
    RX_ClipartArgumentInfo* arguments;
    unsigned char* icon; // 4,096 bytes, or null
} RX_ClipartInfo;

// Is asked when a file of the clip-art is missing; it may change the path, and 1 tries again.
typedef int (*RX_FindFile)(char* path);
RX_API rx_clipart* RX_load_clipart(const char* name, RX_FindFile find);
RX_API RX_Gob* RX_draw_clipart(rx_clipart* clipart, int count, const RX_ClipartArgument* arguments);
RX_API int RX_free_clipart(rx_clipart* clipart);
// `languages` is a list of two-letter codes without separators, the first choice first.
RX_API RX_ClipartInfo* RX_clipart_info(rx_clipart* clipart, const char* languages);
RX_API int RX_free_clipart_info(RX_ClipartInfo* info);

// ---- Pictures -----------------------------------------------------------------------------------

RX_API RX_Gob* RX_image(const char* name);
RX_API RX_Gob* RX_image_cmap(const char* name, RX_Cmap* map); // takes the map
// The record and its rows are not copied: they have to stay as they are while a gob uses them.
RX_API RX_Gob* RX_load_image(const RX_MemoryImage* image);
RX_API RX_Gob* RX_scan(const char* source);
RX_API RX_Gob* RX_scan_cmap(const char* source, RX_Cmap* map); // leaves the map

typedef struct RX_ImageInfo {
    double width_mm;
    double height_mm;
    int width; // pixels
    int height;
    char type[16];
} RX_ImageInfo;
RX_API int RX_image_info(RX_Gob* image, RX_ImageInfo* info);
RX_API int RX_image_file_info(const char* name, RX_ImageInfo* info);

typedef struct RX_Property {
    char* name;
    char* value;
} RX_Property;
typedef RX_Property* RX_PropertyList; // ends with a pair of nulls
// Answer the number of pairs, the last one included.
RX_API int RX_image_properties(RX_Gob* image, RX_PropertyList* list);
RX_API int RX_image_file_properties(const char* name, RX_PropertyList* list);
RX_API int RX_scanner_properties(const char* source, RX_PropertyList* list);
RX_API int RX_free_image_properties(RX_PropertyList list);

RX_API int RX_image_file_types(int* count, RX_Name* names);
RX_API int RX_scanner_names(int* count, RX_Name* names);

// ---- Colour maps --------------------------------------------------------------------------------
// Channels are chosen by bits: 8 the first, 4 the second, 2 the third, 1 the fourth (the opacity of
// colours with three channels).

typedef struct RX_Range {
    float min, max;
} RX_Range;

// Converts one colour; both arrays have four places. Only the first three of the chosen channels
// bring their values, a fourth one is 0. The answer is not used. With null arrays and `release` 1
// the map is gone and the function is not called again.
typedef int (*RX_ConvertColour)(const float* input, float* output, void* user, int release);
typedef double (*RX_Curve)(int channel, double value);

RX_API RX_Cmap* RX_make_cmap(const char* space, RX_ConvertColour convert, void* user,
                             int input_channels, int output_channels);
// The ranges are four, or null for the ranges of a standard space.
RX_API RX_Cmap* RX_make_general_cmap(const char* input_space, const RX_Range* input_ranges,
                                     const char* output_space, const RX_Range* output_ranges,
                                     RX_ConvertColour convert, void* user, int input_channels,
                                     int output_channels, int unused, RX_Curve curve);
RX_API RX_Cmap* RX_make_analytic_cmap(const char* from_space, const char* to_space);
RX_API RX_Cmap* RX_load_cmap(const char* name); // an ICC profile or a colour-conversion file
RX_API RX_Cmap* RX_inc_ref_cmap(RX_Cmap* map);
RX_API int RX_dec_ref_cmap(RX_Cmap* map);

// ---- Filters and tiles --------------------------------------------------------------------------

// Takes the map too. After RX_gc_cspace("CMYK_image_setter") it fails and takes neither.
RX_API RX_Gob* RX_cmap(RX_Gob* gob, RX_Cmap* map, int flag);
// `matrix` has four rows of five: each output channel from the four input channels and an offset.
RX_API RX_Gob* RX_matrix_cmap(RX_Gob* gob, const double* matrix, int flag);

typedef int (*RX_Kernel)(double x, double y, void* user, double* result);
typedef int (*RX_IntegralKernel)(double, double, double, double, double, double, double, void* user,
                                 double* result);

// Kernels follow each other, row by row; null stands for the built-in ones.
RX_API RX_Gob* RX_gradient(RX_Gob* gob, int kernel_count, int kernel_size, const double* kernels,
                           double scale, int channels, int flag);
RX_API RX_Gob* RX_convolve_func(RX_Gob* gob, RX_Kernel kernel, void* user, int integrate,
                                double radius, double total, int channels, int flag);
RX_API RX_Gob* RX_convolve_integral_func(RX_Gob* gob, RX_IntegralKernel kernel, void* user,
                                         double radius, double total, int channels, int flag);
RX_API RX_Gob* RX_convolve_regular_table(RX_Gob* gob, int size, const double* values, int integrate,
                                         double radius, double total, int channels, int flag);
RX_API RX_Gob* RX_convolve_general_table(RX_Gob* gob, int x_count, int y_count,
                                         const double* x_positions, const double* y_positions,
                                         const double* values, int integrate, double radius,
                                         double total, int channels, int flag);
RX_API RX_Gob* RX_unsharp_mask(RX_Gob* gob, int in_device_space, double radius, double amount,
                               double low, double high, int channels, int flag);

// After RX_new_tile everything is drawn for the tile, until RX_render_tile ends it. When no tile
// was begun, RX_render_tile fails and leaves the gob.
RX_API int RX_new_tile(double width, double height);
RX_API tile_image* RX_render_tile(RX_Gob* gob);
RX_API int RX_drop_tile(tile_image* tile);

// ---- Text and fonts -----------------------------------------------------------------------------

typedef uint16_t RX_Unit; // of UTF-16

// A font serves what it has and leaves the rest to the fallback, of which it keeps a reference.
RX_API fh_font* RX_load_font(const char* name, fh_font* fallback);
RX_API fh_font* RX_make_font(int fill_rule, fh_font* base); // an empty one
RX_API int RX_close_font(fh_font* font);
RX_API fh_font* RX_get_std_font(int number); // 0 to 11

typedef struct RX_CharacterMetrics {
    int has_horizontal;
    double x, y, dx, dy; // the origin, and the way to the next character
    int has_vertical;
    double vertical_x, vertical_y, vertical_dx, vertical_dy;
} RX_CharacterMetrics;
// Outlines and metrics have 2,048 units an em. An edge is its start point and then, for each
// segment, two control points and the end point.
RX_API int RX_add_char_to_font(fh_font* font, int code, int edge_count, const int* segments,
                               const double* const* outlines, const RX_CharacterMetrics* metrics);
RX_API int RX_delete_char_from_font(fh_font* font, int code);

typedef struct RX_RawFontInfo { // 80 bytes; lengths in the font's units
    char type[32];
    int ascender, descender, win_ascent, win_descent, line_gap, units_per_em;
    double italic_angle; // degrees
    int underline_position, underline_width, strikeout_position, strikeout_width;
} RX_RawFontInfo;
typedef struct RX_FontInfo { // 144 bytes
    char type[48];
    double ascender, descender; // parts of an em
    RX_RawFontInfo raw;
} RX_FontInfo;
RX_API int RX_font_fill_rule(fh_font* font);
RX_API int RX_font_info(fh_font* font, RX_FontInfo* info);
RX_API int RX_raw_font_info(fh_font* font, RX_RawFontInfo* info);
RX_API int RX_next_char(fh_font* font, int code);
RX_API int RX_char_metrics(int code, double* dx, double* dy);
RX_API int RX_raw_char_metrics(int code, int* metrics); // seven numbers
RX_API int RX_kerning_adjustment(int first, int second, double* dx, double* dy);

// `advances` has one number a character, or is null for those of the font.
RX_API RX_Gob* RX_text(const char* text, const float* advances, int unused, int kerning,
                       int encoding);
RX_API RX_Gob* RX_wtext(const RX_Unit* text, int count, const float* advances, int unused,
                        int kerning);
RX_API RX_Gob* RX_local_text(const char* text);
RX_API RX_Gob* RX_text_path(RX_Gob* text); // leaves the text

// ---- Encodings ----------------------------------------------------------------------------------
// Encodings have numbers up to 34; 0 stands for the local one. A byte length of -1 reaches to the
// text's zero. Counts hold the room and become what was written; RX_from_utf adds one for the zero.
// Without a buffer RX_unicode_from_utf and RX_utf_from_unicode count everything, the others only
// what the room would hold.

RX_API int RX_local_encoding(void);
RX_API const char* RX_string_encoding(int encoding);
RX_API const char* RX_string_local_encoding(void);
RX_API int RX_to_utf(int length, const char* text, int encoding, int* count, char* buffer);
RX_API int RX_utf(const char* text, int length, char* buffer, int* count, int encoding);
RX_API int RX_from_utf(int length, const char* utf, int encoding, int* count, char* buffer);
RX_API int RX_unicode_from_utf(int length, const char* utf, int* count, RX_Unit* buffer);
RX_API int RX_utf_from_unicode(int count, const RX_Unit* text, int* byte_count, char* buffer);

// Between UTF-16 and any encoding, which a type and a code name.
RX_API void ROS_convert_to_UNICODE(const void* text, int max_characters, int length, int type,
                                   int code, int* count, RX_Unit* buffer);
enum { ROS_SKIP_UNMAPPABLE = 900, ROS_SPELL_UNMAPPABLE = 901 }; // else the encoding's substitute
RX_API void ROS_convert_from_UNICODE(const RX_Unit* text, int length, int type, int code,
                                     int unmappable, int* count, void* buffer);

#ifdef __cplusplus
}
#endif

#endif
