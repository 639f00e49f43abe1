// An installation is two sequences of actions. The first asks the person; at its action
// "ExecuteAction" the second one does the work. Actions with the numbers -1, -2 and -3 follow
// success, giving up and failure.
#include <algorithm>
#include <cstdio>
#include <utility>

#include "platform/base/lock.h"
#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/dialogs/message_box.h"
#include "platform/installer/package_dialog.h"
#include "platform/installer/product.h"

namespace platform::installer {
namespace {

// How a run ends other than by success. Whoever throws it has told the person already.
struct Ending {
    MsiResult result;
};

class Installation {
public:
    explicit Installation(Session& session) : session_(session), product_(std::in_place, session) {}

    MsiResult Run() {
        MsiResult result = Attempt([&] { RunActions("InstallUISequence", 1, INT32_MAX); });
        TakeBack();
        const int last = result == ERROR_SUCCESS ? -1 : result == ERROR_INSTALL_USEREXIT ? -2 : -3;
        for (const char* table : {"InstallExecuteSequence", "InstallUISequence"})
            Attempt([&] { RunActions(table, last, last); });
        return result;
    }

private:
    template <class Work>
    MsiResult Attempt(Work work) {
        try {
            work();
            return ERROR_SUCCESS;
        } catch (const Ending& ending) {
            return ending.result;
        } catch (const std::exception& failure) {
            TakeBack();
            ReportFailure(failure.what(), session_.has_dialogs);
            return ERROR_INSTALL_FAILURE;
        }
    }

    // What was not finished.
    void TakeBack() {
        if (!product_)
            return;
        TakeFilesBack();
        product_.reset();
        if (!stuck_.empty())
            ReportFailure(
                "Some files of your earlier installation could not be put back. Start setup "
                "again to have them there. Now they are here:" +
                    stuck_,
                session_.has_dialogs);
    }

    void TakeFilesBack() {
        for (const std::string& path : product_->TakeBack())
            stuck_ += "\n" + DisplayPath(path);
    }

    void RunActions(const std::string& table, int first, int last) {
        std::vector<Row> actions = session_.database.Query(
            "SELECT `Action`, `Condition`, `Sequence` FROM `" + table + "`");
        std::ranges::sort(actions, {}, [](const Row& row) { return Number(row[2]); });
        for (const Row& row : actions)
            if (Number(row[2]) >= first && Number(row[2]) <= last && session_.Holds(row[1]))
                Do(row[0]);
    }

    void Do(const std::string& action) {
        if (IsPackageDialog(session_, action)) {
            if (session_.has_dialogs && !ShowPackageDialog(session_, action))
                throw Ending{ERROR_INSTALL_USEREXIT};
        } else if (!DoStandardAction(action)) {
            DoCustomAction(action);
        }
    }

    bool DoStandardAction(const std::string& action) {
        static const std::map<std::string, void (Product::*)()> steps = {
            {"FindRelatedProducts", &Product::Find},
            {"InstallFiles", &Product::InstallFiles},
            {"WriteRegistryValues", &Product::WriteRegistryValues},
            {"CreateShortcuts", &Product::CreateShortcuts},
            {"RegisterProduct", &Product::Register},
            {"RemoveFiles", &Product::Remove}};
        const auto step = steps.find(action);
        if (action == "CostFinalize")
            session_.ResolveFolders();
        else if (action == "ExecuteAction")
            Execute();
        else if (step == steps.end())
            return false;
        // A removal cannot be given up: the person's artwork folder is cleared before its files go.
        else if (session_.cancelled && action != "RemoveFiles")
            throw Ending{ERROR_INSTALL_USEREXIT};
        else
            (product_.value().*step->second)();
        return true;
    }

    void Execute() {
        if (std::exchange(executed_, true))
            return;
        const auto work = [&] {
            NamedMutex one_at_a_time("setup");
            // The other one may wait for a program that asks something.
            while (one_at_a_time && !one_at_a_time.LockWithin(std::chrono::milliseconds(100)))
                if (session_.cancelled)
                    throw Ending{ERROR_INSTALL_USEREXIT};
            try {
                RunActions("InstallExecuteSequence", 1, INT32_MAX);
            } catch (...) {
                TakeFilesBack(); // Before the next one begins. Their message comes after that.
                throw;
            }
        };
        session_.has_dialogs ? ShowPackageDialogDuring(session_, "ProgressDlg", work) : work();
    }

    // A custom action sets a property, or is a function of a library that lies beside the package.
    void DoCustomAction(const std::string& action) {
        constexpr int sets_property = 51;
        const std::vector<Row> rows = session_.database.Query(
            "SELECT `Type`, `Source`, `Target` FROM `CustomAction` WHERE `Action` = ?", {action});
        if (rows.empty())
            throw Failure("The package asks for \"" + action +
                          "\", which this installer cannot do.");
        const std::string &source = rows[0][1], &target = rows[0][2];
        if (Number(rows[0][0]) == sets_property)
            return session_.Set(source, session_.Format(target));
        std::error_code error;
        const auto library = IsPlainWord(source)
                                 ? Module::Load(session_.Get("SourceDir") + source + ".dll", error)
                                 : nullptr;
        const auto function = reinterpret_cast<unsigned (*)(MSIHANDLE)>(
            library ? library->Symbol(target.c_str()) : nullptr);
        if (!function)
            throw Failure("A part of the installation is missing: " + source +
                          ". Get a new copy of it.");
        if (function(SessionHandle(session_)) != ERROR_SUCCESS)
            throw Ending{ERROR_INSTALL_FAILURE};
    }

    Session& session_;
    std::optional<Product> product_;
    std::string stuck_; // Old files that could not be put back.
    bool executed_ = false;
};

} // namespace

MsiResult RunInstallation(Session& session) {
    return Installation(session).Run();
}

void ReportFailure(const std::string& text, bool with_dialogs, const char* caption) {
    if (with_dialogs)
        MessageBox(0, text, caption, MB_OK | MB_ICONEXCLAMATION);
    else
        std::fprintf(stderr, "%s\n", text.c_str());
}

} // namespace platform::installer
