#include "albumist/shell/application/photo_supply.h"

#include <cstdio>

#include "albumist/document/album_doc.h"
#include "albumist/foundation/exception.h"
#include "albumist/shell/application/app.h"
#include "albumist/shell/application/supply_interfaces.h"
#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/windows/foreground.h"

using namespace platform;

namespace {

// Each object of these classes holds one.
class SupplyLock {
public:
    SupplyLock() { ++count_; }
    ~SupplyLock() {
        if (--count_ == 0)
            PostThreadMessage(thread_, WM_NULL);
    }
    static bool IsHeld() { return count_ > 0; }

private:
    static inline std::atomic<int> count_ = 0;
    const std::thread::id thread_ = std::this_thread::get_id();
    const ApplicationLock application_;
};

class AB_NewPhoto : public Implements<IAB_NewPhoto> {
    std::string photopath() override { return path_; }
    void set_photopath(const std::string& path) override { path_ = path; }
    std::string caption() override { return caption_; }
    void set_caption(const std::string& text) override { caption_ = text; }
    Date datetime() override { return date_; }
    void set_datetime(Date date) override { date_ = date; }
    int16_t rotation() override { return rotation_; }
    void set_rotation(int16_t degrees) override { rotation_ = degrees; }
    bool istemp() override { return temporary_; }
    void set_istemp(bool temporary) override { temporary_ = temporary; }

    std::string path_;
    std::string caption_;
    Date date_;
    int16_t rotation_ = 0;
    bool temporary_ = false;
};

// By the clock of twelve hours.
std::string DateForCaption(Date date) {
    const CalendarTime time = ToCalendarTime(date);
    char text[80];
    std::snprintf(text, sizeof text, "%04d:%02d:%02d %02d:%02d:%02d", time.year, time.month,
                  time.day, (time.hour + 11) % 12 + 1, time.minute, time.second);
    return text;
}

AB_PhotoToAdd ReadSuppliedPhoto(IAB_NewPhoto& photo) {
    constexpr double no_date = 0.00001;
    constexpr double year_10000 = 2958466;
    AB_PhotoToAdd record = {.path = ProgramPath(photo.photopath()),
                            .caption = photo.caption(),
                            .has_details = true,
                            .rotation = static_cast<double>(photo.rotation())};
    if (const Date date = photo.datetime(); date.days > no_date && date.days < year_10000) {
        record.time_stamp = date.days;
        record.caption += "\n" + DateForCaption(date);
    }
    return record;
}

AB_AlbumDoc& AlbumForSuppliedPhotos() {
    AB_AlbumDoc* document = GetApp().GetAlbumDoc();
    if (!document)
        ThrowAppError("Could not create album");
    return *document;
}

// What the three kinds of supply share.
template <class Interface, AB_App::Mode mode>
class PhotoSupply : public Implements<Interface> {
protected:
    HRESULT Begin(const std::string& source, int16_t) override {
        GetApp().SetSupplySource(source);
        return GetApp().StartInterface(mode) ? S_OK : E_FAIL;
    }

    HRESULT AddPhoto(const std::shared_ptr<IAB_NewPhoto>& photo) override {
        return Guarded([&] {
            if (!photo)
                throw ObjectError(E_POINTER);
            photos_.push_back(ReadSuppliedPhoto(*photo));
        });
    }

    std::string GetLastError() override { return last_error_; }

    HRESULT BringAppToFront() override {
        BringMainWindowToFront();
        return S_OK;
    }

    void HandPhotosOver(std::optional<AB_App::Mode> kind = {}) {
        AlbumForSuppliedPhotos(); // Throws when there is none.
        if (!GetApp().TakePhotos(photos_, kind))
            ThrowAppError("The open album is kept as it is");
        photos_.clear();
    }

    template <class Work>
    HRESULT Guarded(Work work) {
        try {
            work();
            return S_OK;
        } catch (const CMemoryException&) {
            return E_OUTOFMEMORY;
        } catch (const ICI_Exception& error) {
            GetApp().Recover(); // The script may have left the album half changed.
            error.Log();
            return Fail(error.GetErrorMessage());
        } catch (const CException& error) {
            return Fail(error.what());
        } catch (const ObjectError& error) {
            Fail(error.what());
            return error.status() == E_ABORT ? E_ABORT : E_FAIL;
        }
    }

private:
    HRESULT Fail(std::string_view text) {
        constexpr size_t longest = 256;
        last_error_ = text.empty() ? "CException with no message" : CutText(text, longest);
        return E_FAIL;
    }

    std::vector<AB_PhotoToAdd> photos_;
    std::string last_error_;
};

template <AB_App::Mode mode>
class FirstVersionSupply : public PhotoSupply<IAB_SupplyPhotos, mode> {
    HRESULT End(bool, const std::string&) override {
        return this->Guarded([&] { this->HandPhotosOver(mode); });
    }
};
using AB_SupplyPhotos = FirstVersionSupply<AB_App::Mode::normal>;
using AB_IndexSupplyPhotos = FirstVersionSupply<AB_App::Mode::index>;

class AB_SupplyPhotosV2 : public PhotoSupply<IAB_SupplyPhotosV2, AB_App::Mode::normal> {
    HRESULT OpenAlbum(const std::string& path) override {
        album_path_ = ProgramPath(path);
        return S_OK;
    }

    HRESULT End(bool, const std::string&) override {
        const CWnd* main_window = GetApp().GetMainWindow();
        if (!album_path_.empty() && main_window && !IsWindowEnabled(*main_window))
            return S_FALSE;
        return Guarded([&] {
            AlbumForSuppliedPhotos(); // A program that is ending opens nothing any more.
            // The photos are for the named album and no other.
            if (!album_path_.empty() && !GetApp().OpenDocumentFile(album_path_))
                throw ObjectError(E_ABORT, "The album was not opened");
            album_path_.clear();
            HandPhotosOver();
        });
    }

    HRESULT AllowToFront(const std::string& permission) override {
        AllowSetForegroundWindow(permission);
        return S_OK;
    }

    std::string album_path_;
};

std::vector<ClassEntry> AutomationClasses() {
    return {
        {new_photo_class, "Albumist photo", "Albumist.ABNewPhoto"},
        {supply_photos_class, "Photos for Albumist", "Albumist.ABSupplyPhotos"},
        {index_supply_photos_class, "Photos for a contact sheet", "Albumist.ABIndexSupplyPhotos"},
        {supply_photos_v2_class, "Photos for the open album", "Albumist.ABSupplyPhotosV2"},
        {album_document_class, "Albumist album", "Albumist.Document"}};
}

template <class T>
void OfferSupplyClass(const Guid& id, OfferedClasses& offered) {
    offered.push_back(std::make_unique<ClassRegistration>(id, MakeFactory<T, SupplyLock>()));
}

ObjectRef OpenAlbumObject() {
    GetApp().StartInterface(AB_App::Mode::normal);
    return AlbumForSuppliedPhotos().GetAutomationObject();
}

} // namespace

void RegisterAutomationClasses() {
    for (const ClassEntry& entry : AutomationClasses()) {
        std::error_code error;
        if (!RegisterServer(entry, ServerKind::program, GetModuleFileName(), error))
            ThrowWin32Error(entry.prog_id.c_str(), error);
    }
}

void UnregisterAutomationClasses() {
    for (const ClassEntry& entry : AutomationClasses())
        UnregisterServer(entry);
}

OfferedClasses OfferClassesOfRunningInstance() {
    OfferedClasses offered;
    OfferSupplyClass<AB_NewPhoto>(new_photo_class, offered);
    OfferSupplyClass<AB_SupplyPhotosV2>(supply_photos_v2_class, offered);
    return offered;
}

OfferedClasses OfferClassesForClients() {
    OfferedClasses offered;
    OfferSupplyClass<AB_NewPhoto>(new_photo_class, offered);
    OfferSupplyClass<AB_IndexSupplyPhotos>(index_supply_photos_class, offered);
    OfferSupplyClass<AB_SupplyPhotos>(supply_photos_class, offered);
    offered.push_back(std::make_unique<ClassRegistration>(album_document_class, OpenAlbumObject));
    return offered;
}

void WaitForSupplyObjects() {
    for (Message message; SupplyLock::IsHeld();)
        if (GetMessage(message))
            DispatchMessage(message);
}

void BringMainWindowToFront() {
    const CWnd* main_window = GetApp().GetMainWindow();
    if (!main_window)
        return;
    if (IsIconic(*main_window))
        ShowWindow(*main_window, SW_RESTORE);
    SetForegroundWindow(*main_window);
}
