#include "albumist/settings/printer/data_files.h"

#include "albumist/language/settings.h"
#include "albumist/settings/printer/record.h"
#include "albumist/settings/printer/texts.h"
#include "platform/base/file.h"
#include "platform/base/module.h"

namespace {

ASG_DataFiles data_files;

// What is made of the variable that a file defines.
template <class Contents>
class DataFile {
public:
    using Reader = Contents (*)(const ici::Value&);
    DataFile(const char* name, const char* variable, Reader read)
        : name_(name), variable_(variable), read_(read) {}

    const Contents& Get() {
        if (read_by_->is_null()) {
            contents_ = read_(Load());
            read_by_ = ICI_Hold(Scripting().globals());
        }
        return contents_;
    }
    void Forget() {
        contents_ = {};
        read_by_.reset();
    }

private:
    ici::Value Load() const {
        const std::string folder =
            data_files.folder.empty() ? platform::GetProgramFolder() : data_files.folder;
        std::error_code error;
        const std::optional<std::string> text = platform::ReadFile(folder + name_, error);
        if (!text)
            return {};
        try {
            const ici::Value scope = Scripting().run_data(Scripting().make_text_file(*text, name_));
            return Scripting().fetch(scope, variable_);
        } catch (const ici::Error&) {
            return {};
        }
    }

    const char* name_;
    const char* variable_;
    Reader read_;
    Contents contents_;
    ici::Root read_by_; // NULL again when the interpreter ends, like the values in the contents.
};

ASG_LayoutGroup ReadPerforatedPapers(const ici::Value& descriptions) {
    ASG_LayoutGroup group;
    group.name = ASG_Text(IDS_PERFORATED_PAPER);
    group.layouts = ASG_ReadFixedLayouts(descriptions).value_or(ASG_FixedLayouts());
    group.is_perforated_paper = true;
    return group;
}

std::vector<ASG_PhotoSizeEntry> ReadPhotoSizes(const ici::Value& descriptions) {
    std::vector<ASG_PhotoSizeEntry> sizes;
    for (const ASG_Record description : ASG_Elements(descriptions)) {
        sizes.push_back({ICI_2int(description["identifier"]),
                         description.LocalisedText("name").value_or(""),
                         {ICI_2float(description["size1"]), ICI_2float(description["size2"])},
                         ICI_Hold(description.ToScript())});
    }
    return sizes;
}

DataFile<ASG_LayoutGroup> perforated_papers("perf.ici", "descriptions", ReadPerforatedPapers);
DataFile<std::vector<ASG_PhotoSizeEntry>> photo_sizes("phsz.ici", "descriptions", ReadPhotoSizes);
DataFile<AB_PrinterRules> printer_rules("special_printers.ici", "special_printers",
                                        AB_ReadPrinterRules);

} // namespace

void ASG_SetDataFiles(ASG_DataFiles files) {
    data_files = std::move(files);
    ASG_ForgetDataFiles();
}

const ASG_DataFiles& ASG_GetDataFiles() {
    return data_files;
}

bool ASG_PhotoSizeEntry::operator==(const ASG_PhotoSizeEntry& other) const {
    return identifier == other.identifier && name == other.name && size == other.size &&
           ici::same(description, other.description);
}

const ASG_LayoutGroup& ASG_PerforatedPapers() {
    return perforated_papers.Get();
}

const std::vector<ASG_PhotoSizeEntry>& ASG_PhotoSizes() {
    return photo_sizes.Get();
}

const AB_PrinterRules& ASG_PrinterRules() {
    return printer_rules.Get();
}

void ASG_ForgetDataFiles() {
    perforated_papers.Forget();
    photo_sizes.Forget();
    printer_rules.Forget();
}
