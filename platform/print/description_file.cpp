#include "platform/print/description_file.h"

#include <algorithm>
#include <utility>

#include "platform/base/locale.h"
#include "platform/base/number.h"

namespace platform {
namespace {

constexpr double longest_paper = 3276; // What a device mode can hold.
constexpr int finest_resolution = 4800;

std::string_view WithoutBlanks(std::string_view text) {
    constexpr std::string_view blanks = " \t\r";
    text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
    return text.substr(0, text.find_last_not_of(blanks) + 1);
}

// The value of a line, taken from the left. What is missing or out of range spoils it.
class LineValue {
public:
    explicit LineValue(std::string_view text) : rest_(WithoutBlanks(text)) {}

    bool more() const { return !spoiled_ && !rest_.empty(); }
    bool understood() const { return !spoiled_ && rest_.empty(); }

    double Number(double least, double most) {
        size_t used = 0;
        const auto number = ReadNumber(rest_, &used);
        if (!number || !(*number >= least && *number <= most)) {
            spoiled_ = true;
            return least;
        }
        rest_ = WithoutBlanks(rest_.substr(used));
        return *number;
    }
    int Whole(int least = 0, int most = 32767) { return static_cast<int>(Number(least, most)); }
    int16_t Code() { return static_cast<int16_t>(Whole(1)); }
    PaperExtent Extent() { return {Number(1, longest_paper), Number(1, longest_paper)}; }

    // Takes the word if it is the next one.
    bool Take(std::string_view word) {
        if (rest_.substr(0, rest_.find(' ')) != word)
            return false;
        rest_ = WithoutBlanks(rest_.substr(word.size()));
        return true;
    }
    bool Yes() { return !Take("no") && Take("yes"); }
    std::string Text() { return std::string(std::exchange(rest_, {})); }
    void Require(bool holds) { spoiled_ |= !holds; }

private:
    std::string_view rest_;
    bool spoiled_ = false;
};

class DescriptionReader {
public:
    explicit DescriptionReader(DescriptionFile& file) : file_(file), printer_(file.description) {}

    bool ReadLine(std::string_view key, LineValue value) {
        return (ReadIdentity(key, value) || ReadPapers(key, value) || ReadAbilities(key, value) ||
                ReadExtension(key, value) || ReadFaults(key, value)) &&
               value.understood();
    }

private:
    // Each answers whether it knows the key.
    bool ReadIdentity(std::string_view key, LineValue& value) {
        if (key == "driver")
            file_.info.driver = value.Text();
        else if (key == "port")
            file_.info.port = value.Text();
        else if (key == "device_id")
            printer_.device_id = value.Text();
        else if (key == "default")
            file_.is_default = value.Yes();
        else if (key == "folder")
            file_.folder = value.Text();
        else if (key == "opens_files")
            file_.opens_files = value.Yes();
        else
            return false;
        return true;
    }

    bool ReadPapers(std::string_view key, LineValue& value) {
        const auto margin = [&] { return value.Number(0, longest_paper); };
        if (key == "margins") {
            margins_ = {margin(), margin(), margin(), margin()};
        } else if (key == "paper") {
            PrinterPaper paper = {value.Code(), "", value.Extent(), margins_};
            paper.borderless = value.Take("borderless");
            paper.name = value.Text();
            value.Require(!std::ranges::count(printer_.papers, paper.code, &PrinterPaper::code));
            printer_.papers.push_back(std::move(paper));
        } else if (key == "custom_papers") {
            printer_.custom_papers = {value.Extent(), value.Extent(), margins_};
        } else if (key == "default_paper") {
            const int16_t metric = value.Code();
            const int16_t in_inches = value.more() ? value.Code() : metric;
            printer_.defaults.dmPaperSize = GetUserLocale().us_measures ? in_inches : metric;
        } else {
            return false;
        }
        return true;
    }

    bool ReadAbilities(std::string_view key, LineValue& value) {
        if (key == "resolutions") {
            printer_.resolutions.clear();
            while (value.more())
                printer_.resolutions.push_back(value.Whole(1, finest_resolution));
        } else if (key == "copies") {
            printer_.max_copies = value.Whole(1);
        } else if (key == "duplex") {
            printer_.duplex = value.Yes();
        } else if (key == "lossless") {
            printer_.lossless = value.Yes();
        } else if (key == "turns_pages_upright") {
            printer_.turns_pages_upright = value.Yes();
        } else {
            return false;
        }
        return true;
    }

    bool ReadExtension(std::string_view key, LineValue& value) {
        if (key == "extension") {
            printer_.has_extension = value.Yes();
        } else if (key == "cartridge") {
            printer_.cartridges.push_back(ReadChoice(value));
        } else if (key == "media_type") {
            printer_.media_types.push_back(ReadChoice(value));
        } else if (key == "tray") {
            printer_.paper_sources.push_back(ReadChoice(value));
        } else if (key == "quality") {
            printer_.qualities.push_back(
                {value.Whole(quality_high, quality_draft), value.Whole(1, finest_resolution)});
        } else if (key == "overprint") {
            for (double& distance : printer_.overprint)
                distance = value.Number(0, 20);
        } else if (key == "items") {
            while (value.more())
                printer_.options.insert(value.Whole());
        } else {
            return false;
        }
        return true;
    }

    bool ReadFaults(std::string_view key, LineValue& value) {
        PrinterFaults& faults = printer_.faults;
        if (key == "refuses") {
            if (value.Take("paper"))
                faults.papers.insert(value.Code());
            if (value.Take("item"))
                faults.items.insert(value.Whole());
            faults.landscape |= value.Take("landscape");
            faults.copies |= value.Take("copies");
            faults.jobs |= value.Take("jobs");
        } else if (key == "vanishes") {
            faults.vanishes_when_used |= value.Take("when_used");
            if (value.Take("after_pages"))
                faults.vanishes_after_pages = value.Whole();
        } else {
            return false;
        }
        return true;
    }

    static PrinterChoice ReadChoice(LineValue& value) {
        PrinterChoice choice;
        choice.id = value.Whole();
        choice.borderless = value.Take("borderless");
        choice.name = value.Text();
        return choice;
    }

    DescriptionFile& file_;
    PrinterDescription& printer_;
    PaperMargins margins_; // Of the papers that follow.
};

} // namespace

std::optional<DescriptionFile> ReadDescriptionFile(std::string_view printer_name,
                                                   std::string_view text) {
    DescriptionFile file;
    file.info = {std::string(printer_name), std::string(file_port), std::string(printer_name)};
    DescriptionReader reader(file);
    while (!text.empty()) {
        const size_t end = std::min(text.find('\n'), text.size());
        const std::string_view line = WithoutBlanks(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
        if (line.empty() || line.starts_with('#'))
            continue;
        const size_t sign = line.find('=');
        if (sign == std::string_view::npos ||
            !reader.ReadLine(WithoutBlanks(line.substr(0, sign)), LineValue(line.substr(sign + 1))))
            return std::nullopt;
    }
    if (file.description.papers.empty() || file.description.resolutions.empty())
        return std::nullopt;
    file.description.Complete(printer_name);
    return file;
}

} // namespace platform
