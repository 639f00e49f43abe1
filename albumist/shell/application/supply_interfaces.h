// How other programs hand photos to this one. They make an "Albumist.ABSupplyPhotos", call Begin,
// pass one "Albumist.ABNewPhoto" for each photo to AddPhoto, and call End, which puts them into the
// album. After a failure GetLastError says why.
//
// "Albumist.ABIndexSupplyPhotos" does the same for a contact sheet. "Albumist.ABSupplyPhotosV2" is
// offered by the instance that a person has started, and can open an album too.
#pragma once

#include "platform/objects/create.h"

struct IAB_NewPhoto : virtual platform::Object {
    static constexpr platform::Guid id{"{6F367ED7-67E4-11D2-A24A-0060979C8AB8}"};
    using I = IAB_NewPhoto;

    virtual std::string photopath() { return Call<&I::photopath>(); }
    virtual void set_photopath(const std::string& path) { Call<&I::set_photopath>(path); }
    virtual std::string caption() { return Call<&I::caption>(); }
    virtual void set_caption(const std::string& text) { Call<&I::set_caption>(text); }
    virtual platform::Date datetime() { return Call<&I::datetime>(); }
    virtual void set_datetime(platform::Date date) { Call<&I::set_datetime>(date); }
    virtual int16_t rotation() { return Call<&I::rotation>(); }
    virtual void set_rotation(int16_t degrees) { Call<&I::set_rotation>(degrees); }
    virtual bool istemp() { return Call<&I::istemp>(); }
    virtual void set_istemp(bool temporary) { Call<&I::set_istemp>(temporary); }

    using Members = platform::MemberList<platform::Property<&I::photopath, &I::set_photopath>,
                                         platform::Property<&I::caption, &I::set_caption>,
                                         platform::Property<&I::datetime, &I::set_datetime>,
                                         platform::Property<&I::rotation, &I::set_rotation>,
                                         platform::Property<&I::istemp, &I::set_istemp>>;
};

struct IAB_SupplyPhotos : virtual platform::Object {
    static constexpr platform::Guid id{"{6F367EDA-67E4-11D2-A24A-0060979C8AB8}"};
    using I = IAB_SupplyPhotos;

    virtual platform::HRESULT Begin(const std::string& source, int16_t num_photos) {
        return Call<&I::Begin>(source, num_photos);
    }
    virtual platform::HRESULT AddPhoto(const std::shared_ptr<IAB_NewPhoto>& photo) {
        return Call<&I::AddPhoto>(photo);
    }
    virtual platform::HRESULT End(bool was_aborted, const std::string& abort_message) {
        return Call<&I::End>(was_aborted, abort_message);
    }
    virtual std::string GetLastError() { return Call<&I::GetLastError>(); }
    virtual platform::HRESULT BringAppToFront() { return Call<&I::BringAppToFront>(); }

    using Members =
        platform::Methods<&I::Begin, &I::AddPhoto, &I::End, &I::GetLastError, &I::BringAppToFront>;
};

// Its members have other numbers than those of the first version.
struct IAB_SupplyPhotosV2 : virtual platform::Object {
    static constexpr platform::Guid id{"{E66200C0-60CA-11D7-AFFF-0050DACF11B0}"};
    using V2 = IAB_SupplyPhotosV2;

    virtual platform::HRESULT Begin(const std::string& source, int16_t num_photos) {
        return Call<&V2::Begin>(source, num_photos);
    }
    virtual platform::HRESULT AddPhoto(const std::shared_ptr<IAB_NewPhoto>& photo) {
        return Call<&V2::AddPhoto>(photo);
    }
    virtual platform::HRESULT OpenAlbum(const std::string& path) {
        return Call<&V2::OpenAlbum>(path);
    }
    // S_FALSE: a dialog is open, so no other album can be. The photos wait for the next End.
    virtual platform::HRESULT End(bool was_aborted, const std::string& abort_message) {
        return Call<&V2::End>(was_aborted, abort_message);
    }
    virtual std::string GetLastError() { return Call<&V2::GetLastError>(); }
    virtual platform::HRESULT BringAppToFront() { return Call<&V2::BringAppToFront>(); }
    // What the caller got from GetForegroundPermission, for the next BringAppToFront.
    virtual platform::HRESULT AllowToFront(const std::string& permission) {
        return Call<&V2::AllowToFront>(permission);
    }

    using Members = platform::Methods<&V2::Begin, &V2::AddPhoto, &V2::OpenAlbum, &V2::End,
                                      &V2::GetLastError, &V2::BringAppToFront, &V2::AllowToFront>;
};

constexpr platform::Guid new_photo_class{"{6F367ED8-67E4-11D2-A24A-0060979C8AB8}"};
constexpr platform::Guid supply_photos_class{"{6F367EDB-67E4-11D2-A24A-0060979C8AB8}"};
constexpr platform::Guid index_supply_photos_class{"{860F3E90-4E7A-11D5-886A-00105A5B9D8F}"};
constexpr platform::Guid supply_photos_v2_class{"{16974310-631D-11D7-B000-0050DACF11B0}"};
constexpr platform::Guid album_document_class{"{FEDCFFC1-BEC4-11D1-93B9-0060979C8AB8}"};
