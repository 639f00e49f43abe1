#include "albumist/shell/application/hand_over.h"

#include <algorithm>
#include <optional>

#include "albumist/language/application.h"
#include "albumist/shell/application/supply_interfaces.h"
#include "platform/classes/dialog_object.h"
#include "platform/objects/class_table.h"
#include "platform/windows/foreground.h"

using namespace platform;

namespace {

void RequireSuccess(HRESULT status) {
    if (!Succeeded(status))
        throw ObjectError(status);
}

// The program that is registered for the class must not be started: it would wait for this start.
template <class Interface>
std::shared_ptr<Interface> CreateInRunningInstance(const Guid& class_id) {
    for (const RunningServer& server : FindRunningServers(class_id))
        RemoveAbandonedServer(server);
    if (FindRunningServers(class_id).empty())
        throw ObjectError(REGDB_E_CLASSNOTREG);
    ObjectRef object;
    RequireSuccess(CreateObject(class_id, object));
    return Dispatch<Interface>(object);
}

void QueueInRunningInstance(IAB_SupplyPhotosV2& supply, const std::string& album,
                            std::span<const std::string> photos) {
    const auto count = static_cast<int16_t>(std::min<size_t>(photos.size(), INT16_MAX));
    RequireSuccess(supply.Begin("as image target", count));
    if (!album.empty())
        RequireSuccess(supply.OpenAlbum(album));
    for (const std::string& path : photos) {
        const auto photo = CreateInRunningInstance<IAB_NewPhoto>(new_photo_class);
        photo->set_photopath(path);
        RequireSuccess(supply.AddPhoto(photo));
    }
}

} // namespace

WaitingSign::WaitingSign()
    : dialog_([ended = ended_.get_future().share()]() -> std::unique_ptr<CDialog> {
          if (ended.wait_for(std::chrono::seconds(3)) == std::future_status::ready)
              return nullptr;
          // At the top, where it hides no question that the other one may have for the person.
          Rect place = GetWorkArea();
          place.bottom = place.top + place.height() / 4;
          return MakeDialogThatStays(IDD_WAITING_FOR_OTHER, place);
      }) {}

WaitingSign::~WaitingSign() {
    ended_.set_value();
}

HandOver ForwardToRunningInstance(const std::string& album, std::span<const std::string> photos) {
    std::optional<WaitingSign> sign(std::in_place);
    const CallTimeLimit patience(std::chrono::seconds(30));
    try {
        const auto supply = CreateInRunningInstance<IAB_SupplyPhotosV2>(supply_photos_v2_class);
        QueueInRunningInstance(*supply, album, photos);
        supply->AllowToFront(GetForegroundPermission());
        supply->BringAppToFront();

        // The other instance may ask whether to save its album. It has all that it needs by then,
        // so this one need not wait for the person, and keep other starts waiting. Nor may its sign
        // hide the question.
        sign.reset();
        const CallTimeLimit shorter(std::chrono::seconds(10));
        const HRESULT status = supply->End(false, "");
        if (status == S_FALSE)
            return HandOver::dialog_open;
        // Given up: the person was asked or told there.
        const bool done = status == S_OK || status == RPC_E_TIMEOUT || status == E_ABORT;
        return done ? HandOver::done : HandOver::failed;
    } catch (const ObjectError&) {
        return HandOver::failed;
    }
}
