// A kit from anywhere, on the way of every artwork: read, prepared, copied, fitted and written.
#include "albumist/foundation/exception.h"
#include "albumist/gob/frame_gobs.h"

namespace {

void Use(O_ArtGob* artwork) {
    if (!artwork)
        return;
    artwork->PrepareForUse();
    const RC_Ptr<O_Gob> kept = artwork->Clone();
    O_ArtGob& copy = static_cast<O_ArtGob&>(*kept);
    if (auto* frame = dynamic_cast<O_ReshapeableArtGob*>(&copy)) {
        frame->CalcTargetAspect(frame->GetArtworkReshapeBounds(), 1.5);
        frame->ReshapeToTarget({30, 4, -8, 60, 1, 2});
    }
    if (O_PhotoFrameGob* frame = copy.FindPhotoFrame(); frame == &copy)
        frame->InsertUserPhoto(O_GroupGob::Create());
    copy.RecolourToBase({50, -40, 20});
    copy.GetArtworkUsqmx({});
    copy.GenerateScript();
}

void ReadAndUse(std::string text) {
    ici::Interpreter& scripts = Scripting();
    const ici::Value doc = scripts.fetch(scripts.run_data(scripts.make_text_file(text)), "doc");
    const RC_Ptr<O_Gob> tree = O_Gob::FromScript(doc, doc, scripts.make_string("C:\\a.kit"));
    tree->GenerateScript();
    Use(tree->FindPhotoFrame());
    Use(tree->FindPageBorder());
    Use(tree->FindTextFrame());
    Use(tree->FindClipart());
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    StartScripting();
    Scripting().run_text("static fix_moved_path(written_at, now_at, name) { return name; }");
    try {
        ReadAndUse(std::string(data, data + size));
    } catch (const ici::Error&) {
    } catch (const platform::CException&) {
    }
    StopScripting();
    return 0;
}
