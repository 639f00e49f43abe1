// The photo printer's files. It has three sizes of paper, and three media: plain paper takes four
// inks, photo paper six with five sizes of drop, and the third is for black alone.
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <functional>

#include "tools/printer_data/printer_data.h"

namespace {

void Put(std::string& bytes, uint32_t value, int size) {
    for (int i = 0; i < size; ++i)
        bytes += static_cast<char>(value >> 8 * i);
}

char Byte(double part) {
    return static_cast<char>(std::lround(255 * std::clamp(part, 0.0, 1.0)));
}

// ---- Tables

std::string TableHeader() {
    return "\x7FLUT" + std::string(16, '\0');
}

using Colour = std::vector<double>; // From 0 to 1.

std::string ColourTable(const std::function<Colour(double, double, double)>& convert) {
    constexpr int nodes = 16;
    std::string bytes = TableHeader() + std::string(4, '\0');
    bytes += {nodes, static_cast<char>(convert(0, 0, 0).size()), 1};
    const auto at = [](int node) { return node / (nodes - 1.0); };
    for (int node = 0; node < nodes; ++node)
        bytes += Byte(at(node));
    for (int i = 0; i < nodes * nodes * nodes; ++i)
        for (const double output :
             convert(at(i / nodes / nodes), at(i / nodes % nodes), at(i % nodes)))
            bytes += Byte(output);
    return bytes;
}

// Black takes over from the three colours more and more towards the shadows.
Colour FourInks(double red, double green, double blue) {
    const double grey = 1 - std::max({red, green, blue});
    const double black = grey * grey;
    const auto ink = [&](double light) { return black < 1 ? 1 - light / (1 - black) : 0; };
    return {ink(red) * (1 - black), ink(green) * (1 - black), ink(blue) * (1 - black), black};
}

// The light inks have a third of the strength. They alone make the highlights, and leave again.
Colour SixInks(double red, double green, double blue) {
    Colour inks = FourInks(red, green, blue);
    for (int ink = 0; ink < 2; ++ink) {
        const double light = std::min(3 * inks[ink], 1 - inks[ink]);
        inks[ink] -= light / 3;
        inks.push_back(light);
    }
    return inks;
}

std::string Densities() {
    std::string bytes = TableHeader();
    for (int i = 0; i < 6 * 256; ++i)
        Put(bytes, i % 256 * 16, 2);
    return bytes;
}

// Each ink has the same noise, begun somewhere else.
std::string Matrix(int ink) {
    constexpr int count = noise_side * noise_side;
    std::string bytes = TableHeader();
    for (const int number : {noise_side, noise_side, 1})
        Put(bytes, number, 2);
    for (int i = 0; i < count; ++i) {
        const int x = (i + ink * 23) % noise_side, y = (i / noise_side + ink * 37) % noise_side;
        Put(bytes, BlueNoise()[y * noise_side + x] * 255 * 16 / count, 2);
    }
    return bytes;
}

std::string Curve(const std::function<double(double)>& function) {
    std::string bytes;
    for (int value = 0; value < 256; ++value)
        bytes += Byte(function(value / 255.0));
    return bytes;
}

std::string MatrixName(int ink) {
    return "kvxdot" + std::to_string(ink) + ".lut";
}

// ---- The definition: records of words, some of which refer to others

struct Reference {
    uint32_t to;
};

struct Word {
    Word(int number) : value(static_cast<uint32_t>(number)) {}
    Word(Reference reference) : value(reference.to), refers(true) {}
    uint32_t value;
    bool refers = false;
};

class Image {
public:
    Reference Record(const std::vector<Word>& words) {
        const Reference start = Text("", words.size() * 4);
        Fill(start, words);
        return start;
    }
    Reference Text(const std::string& text) { return Text(text, text.size() + 1); }
    void Fill(Reference record, const std::vector<Word>& words) {
        for (const Word& word : words) {
            std::string bytes;
            Put(bytes, word.value, 4);
            data_.replace(record.to, 4, bytes);
            if (word.refers)
                Put(references_, record.to, 4);
            record.to += 4;
        }
    }

    std::string File() const {
        std::string bytes;
        Put(bytes, static_cast<uint32_t>(references_.size() / 4), 4);
        bytes += references_;
        Put(bytes, static_cast<uint32_t>(data_.size()), 4);
        return bytes + data_;
    }

private:
    Reference Text(const std::string& text, size_t room) {
        const size_t start = data_.size();
        data_ += text;
        data_.resize(start + (room + 3) / 4 * 4);
        return {static_cast<uint32_t>(start)};
    }

    std::string data_, references_;
};

struct Mode {
    int quality, dots_per_inch;
    bool diffuses;
    int bits, levels, inks;
};

Reference AddMode(Image& image, const Mode& mode) {
    const int dots = mode.dots_per_inch;
    const Reference colours = image.Text("kvxrgb.lut");
    std::vector<Word> words = {0,
                               0,
                               0,
                               mode.diffuses ? 5 : 0,
                               0,
                               mode.quality,
                               image.Record({dots, dots, dots, dots}),
                               colours,
                               colours,
                               image.Text(mode.inks == 6 ? "kvxink6.lut" : "kvxink4.lut"),
                               image.Text("kvxdens.lut")};
    for (int ink = 0; ink < 10; ++ink)
        words.push_back(ink < 4 ? Word(image.Text(MatrixName(ink))) : Word(0));
    // Three bytes tell the printer how to print, and two more what the dots are.
    const std::string depth = {static_cast<char>(mode.bits), static_cast<char>(mode.levels)};
    const int method = (mode.inks == 1 ? 0x11 : 0x10) | mode.quality << 16 | 2 << 24;
    words.insert(words.end(), {method, image.Text(depth), mode.bits, mode.levels, mode.inks, 0});
    return image.Record(words);
}

// The last mode is the usual one.
std::vector<Word> Medium(Image& image, int id, const std::vector<Mode>& modes) {
    std::vector<Word> list;
    for (const Mode& mode : modes)
        list.push_back(AddMode(image, mode));
    const auto count = static_cast<int>(modes.size());
    const Reference set = image.Record({count, image.Record(list), count - 1, 0, 0, 0});
    return {0, id, 0, image.Record({id, set, 0})};
}

std::string Definition() {
    Image image;
    const Reference head = image.Record(std::vector<Word>(11, 0));
    const Reference papers = image.Record({2100, 2970, image.Text("A4"), 2159, 2794,
                                           image.Text("Letter"), 1000, 1500, image.Text("10x15")});
    std::vector<Word> media;
    for (const std::vector<Word>& medium :
         {Medium(image, 0, {{1, 300, false, 1, 2, 4}, {2, 600, true, 1, 2, 4}}),
          Medium(image, 1, {{2, 300, true, 2, 3, 4}, {4, 600, true, 4, 5, 6}}),
          Medium(image, 2, {{1, 300, false, 1, 2, 1}})})
        media.insert(media.end(), medium.begin(), medium.end());
    image.Fill(head, {0, 0, 0, 0, 0, 0, 0, 3, papers, 3, image.Record(media)});
    return image.File();
}

} // namespace

void AddPhotoPrinter(Files& files) {
    files["kvxprint.dat"] = "# A definition, the number of its models, and their names.\r\n"
                            "kvxphoto.def 1 \"Photo\"\r\n";
    files["kvxphoto.def"] = Definition();
    files["kvxrgb.lut"] = ColourTable([](double red, double green, double blue) {
        return Colour{red, green, blue};
    });
    files["kvxink4.lut"] = ColourTable(FourInks);
    files["kvxink6.lut"] = ColourTable(SixInks);
    files["kvxdens.lut"] = Densities();
    for (int ink = 0; ink < 4; ++ink)
        files[MatrixName(ink)] = Matrix(ink);
    files["normal.tab"] = Curve([](double light) { return 1 - light; });
    files["bright.tab"] = Curve([](double light) { return 1 - std::pow(light, 0.8); });
    for (const int tenths : {10, 14, 18, 22})
        files["gamma" + std::to_string(tenths) + ".tab"] =
            Curve([&](double light) { return std::pow(light, tenths / 14.0); });
}
