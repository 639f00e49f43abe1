// Effect files are XML that is read a line at a time: after each line the reader shows the last
// start tag in it, and whoever reads an element pulls lines until that has ended. So every start
// tag stands on a line of its own.
//
// An element is described once, as a table from its attributes' names to the members that hold
// them. Reader and writer share that table.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

struct XML_ParserStruct;

enum class LFX_Notation {
    usual, // Three decimals for a real.
    one_decimal,
    six_digits,
    with_l, // A whole number and the letter l.
};

struct LFX_Attribute {
    std::string_view name;
    std::variant<double*, int*, bool*, uint32_t*, std::string*> member;
    LFX_Notation notation = LFX_Notation::usual;
    // For an int that is written as a word. A word or number that is not there counts as the first.
    std::span<const std::string_view> words = {};
};

struct LFX_Element {
    std::string_view name;
    std::vector<LFX_Attribute> attributes = {};
};

// Lines of text, with or without their line breaks, in pieces of at most 255 bytes.
class LFX_LineSource {
public:
    explicit LFX_LineSource(std::span<const std::string> lines);
    static LFX_LineSource FromText(std::string_view text);

    std::string_view ReadLine(); // Empty at the end.
    bool ReadChar(char& character);
    bool AtEnd() const { return line_ == lines_.size(); }

private:
    std::vector<std::string> lines_;
    size_t line_ = 0;
    size_t column_ = 0;
};

class LFX_XmlReader {
public:
    explicit LFX_XmlReader(LFX_LineSource source);
    LFX_XmlReader(const LFX_XmlReader&) = delete;

    // Feeds the next piece while the element that was started at this depth is open; 0 stands for
    // the whole file. False also after an error in the XML, which it raises.
    bool NextIn(int depth);
    bool failed() const { return failed_; }
    int depth() const { return depth_; } // How many elements are open.
    LFX_LineSource& source() { return source_; }

    // The last start tag of the piece. Names have no case.
    bool Is(std::string_view name) const;
    int tag_depth() const { return tag_depth_; }
    bool Has(std::string_view attribute) const;
    // If the tag is this element's, stores the attributes that it has. What is no number is 0.
    bool Read(const LFX_Element& element) const;

    // The same for an element with defaults, to which it returns first.
    template <class Parameters>
    bool ReadAnew(Parameters& parameters) const {
        Parameters fresh;
        if (!Read(fresh.Element()))
            return false;
        parameters = std::move(fresh);
        return true;
    }

    // Reads on from the start of "effectparams", and calls `read_child` for each line after the
    // start of the module's own element. True when that and all the required children were there.
    bool ReadEffect(std::string_view effect, std::vector<std::string_view> required,
                    const std::function<void()>& read_child);

private:
    struct FreeParser {
        void operator()(XML_ParserStruct* parser) const;
    };
    static void OnStart(void* reader, const char* name, const char** attributes);
    static void OnEnd(void* reader, const char* name);
    void Fail(std::string_view reason);

    LFX_LineSource source_;
    std::unique_ptr<XML_ParserStruct, FreeParser> parser_;
    std::string name_;
    std::vector<std::pair<std::string, std::string>> attributes_;
    int tag_depth_ = 0;
    int depth_ = 0;
    size_t bytes_fed_ = 0;
    bool ended_ = false;
    bool failed_ = false;
};

class LFX_XmlWriter {
public:
    void Open(const LFX_Element& element);
    // Opens the "effectparams" element that holds a module's parameters.
    void OpenParameters(int index, std::string effect, std::string type);
    void Close(int elements = 1);
    void Empty(const LFX_Element& element, std::string_view end = "/>");
    // Takes a copy, because a table points at members that can be set.
    template <class Parameters>
    void Write(Parameters parameters) {
        Empty(parameters.Element());
    }
    void Line(std::string_view line);
    // For a part of the file whose indentation differs from its depth.
    void ShiftIndent(int levels) { indent_ += levels; }

    const std::string& text() const { return text_; }

private:
    std::string text_;
    std::vector<std::string_view> open_;
    int indent_ = 0;
};
