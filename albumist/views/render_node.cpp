#include "albumist/views/render_node.h"

#include <cmath>

#include "albumist/gob/gob.h"
#include "albumist/screen/bridge/shapes.h"
#include "albumist/views/album_view.h"
#include "albumist/views/animation_manager.h"
#include "albumist/views/nodes.h"
#include "platform/draw/density.h"

namespace {

double PixelCountOf(const GOD_Proxy& proxy) {
    return double(proxy.width()) * proxy.height();
}

} // namespace

bool IM_MakeRenderedImageNode(O_Gob* gob, AV_SelectableItem& item, VWDX_Node& group,
                              std::unique_ptr<AV_GODRenderNode>& picture) {
    const RC_Ptr<O_GodTag> tag = gob ? gob->GetGodTag() : nullptr;
    GOD_Gob* record = tag ? dynamic_cast<GOD_Gob*>(&tag->record()) : nullptr;
    if (!record)
        return std::exchange(picture, nullptr) != nullptr;
    if (picture && &picture->record() == record)
        return picture->SetMatrix(tag->display_matrix());
    picture = std::make_unique<AV_GODRenderNode>(item, group, *record, tag->display_matrix(),
                                                 picture.get());
    return true;
}

AV_GODRenderNode::AV_GODRenderNode(AV_SelectableItem& item, VWDX_Node& group, GOD_Gob& record,
                                   const UT_Matrix& placement, AV_GODRenderNode* predecessor)
    : item_(item), group_(group), record_(&record), placement_(placement) {
    if (predecessor && (predecessor->proxy_ || predecessor->shows_predecessor_)) {
        leaf_ = std::move(predecessor->leaf_);
        shows_predecessor_ = true;
    } else {
        ShowPlaceholder();
    }
    record_->AddClient(*this);
}

AV_GODRenderNode::~AV_GODRenderNode() {
    record_->RemoveClient(*this);
    record_->DetachNode(this);
    HoldProxy(nullptr);
}

bool AV_GODRenderNode::SetMatrix(const UT_Matrix& placement) {
    if (placement.GetElements() == placement_.GetElements())
        return false;
    placement_ = placement;
    asked_for_.reset();
    if (proxy_)
        PlaceImage();
    else
        ShowPlaceholder();
    return true;
}

void AV_GODRenderNode::ForgetPredecessor() {
    if (shows_predecessor_)
        ShowPlaceholder();
}

void AV_GODRenderNode::MovePredecessor(const UT_Matrix& on_page) {
    if (!AV_KeepsShape(on_page))
        return ForgetPredecessor();
    const vwd_matrix matrix = AV_ToRenderer(on_page);
    if (shows_predecessor_)
        VWDX_Check(leaf_.display(), vwd_transform_node(leaf_.display(), leaf_, &matrix));
}

// ---- Asking

void AV_GODRenderNode::RequestPicture(bool on_screen) {
    if (asked_for_ && AV_SameMatrix(*asked_for_, item_.view_matrix()))
        return;
    wanted_ =
        AV_ExactPicture(record_->bounds(), placement_, item_.view_matrix(), platform::GetDensity());
    if (!wanted_) {
        ReleasePicture();
        asked_for_ = item_.view_matrix();
        return;
    }
    asked_for_ = item_.view_matrix();
    const bool is_first = on_screen && item_.view().IsLookedAtFirst();
    const RC_Ptr<GOD_Proxy> best = record_->GetProxy(
        OnProxyReady, this, wanted_->rect, wanted_->pixels.width, wanted_->pixels.height,
        wanted_->rotation, on_screen, is_first ? GOD_first_pictures : GOD_later_pictures);
    rendering_ = !best || !IsExact(*best);
    // A large picture at another angle looks better meanwhile than a small one at the right angle.
    const bool keeps_own =
        rendering_ && proxy_ && (!best || PixelCountOf(*best) < PixelCountOf(*proxy_));
    if (keeps_own)
        PlaceImage();
    else if (best)
        ShowProxy(best);
}

void AV_GODRenderNode::WithdrawRequest() {
    if (!std::exchange(rendering_, false))
        return;
    record_->DetachNode(this);
    asked_for_.reset();
}

void AV_GODRenderNode::ReleasePicture() {
    WithdrawRequest();
    asked_for_.reset();
    if (proxy_ || shows_predecessor_)
        ShowPlaceholder();
}

bool AV_GODRenderNode::IsExact(const GOD_Proxy& proxy) const {
    return wanted_ && proxy.IsExact(wanted_->rect, wanted_->pixels.width, wanted_->pixels.height,
                                    wanted_->rotation);
}

void AV_GODRenderNode::OnProxyReady(void* node, const RC_Ptr<GOD_Proxy>& proxy) {
    AV_GODRenderNode& self = *static_cast<AV_GODRenderNode*>(node);
    AB_AlbumView& view = self.item_.view();
    ANIM_Lock lock(view);
    const bool exact = self.IsExact(*proxy);
    if (exact) {
        self.rendering_ = false;
        self.record_->DetachNode(node); // No lesser picture is to come after it.
    }
    if (exact || !self.proxy_)
        self.ShowProxy(proxy);
    self.item_.OnPictureArrived();
    view.PictureArrived(self.item_);
    lock.DrawSoon();
}

// The request is not repeated: it would fail again.
void AV_GODRenderNode::OnRenderError(O_RenderRecord&, std::string_view) {
    AB_AlbumView& view = item_.view();
    ANIM_Lock lock(view);
    rendering_ = false;
    ForgetPredecessor();
    item_.OnPictureArrived();
    view.PictureArrived(item_);
    lock.DrawSoon();
}

// ---- Showing

void AV_GODRenderNode::ShowProxy(const RC_Ptr<GOD_Proxy>& proxy) {
    const VWDX_Pixels* pixels = proxy->GetPixels();
    if (pixels && proxy != proxy_) {
        const VWDX_Display& display = group_.display();
        const vwd_matrix anywhere;
        SetLeaf({display, vwd_create_image_node(display, pixels->image(), &anywhere, 0)});
        VWDX_Check(display, vwd_set_image_smoothing(display, leaf_, VWD_RENDER_SMOOTH));
        VWDX_Check(display, vwd_set_image_hint(display, leaf_, VWD_RENDER_HINT));
        HoldProxy(proxy);
    }
    if (proxy_)
        PlaceImage();
}

void AV_GODRenderNode::ShowPlaceholder() {
    constexpr int light = 230, dark = 100;
    const VWDX_Display& display = group_.display();
    const auto [left, right, bottom, top] = record_->bounds();
    const VWDX_Quad corners = {{{left, bottom}, {right, bottom}, {right, top}, {left, top}}};
    SetLeaf({display, VWDX_CreateQuadNode(display, corners, platform::black)});
    VWDX_Check(display, vwd_set_colour_gradient(display, leaf_, light, light, light, left, bottom,
                                                dark, dark, dark, right, top));
    VWDX_SetTransform(leaf_, 0, placement_);
    HoldProxy(nullptr);
}

void AV_GODRenderNode::SetLeaf(VWDX_Node leaf) {
    leaf_ = std::move(leaf);
    shows_predecessor_ = false;
    vwd_node* const only[] = {leaf_};
    SetLayerNodes(group_, only);
}

void AV_GODRenderNode::HoldProxy(RC_Ptr<GOD_Proxy> proxy) {
    if (proxy)
        proxy->AddUser();
    if (proxy_)
        proxy_->RemoveUser();
    proxy_ = std::move(proxy);
}

void AV_GODRenderNode::PlaceImage() {
    const AV_PictureShape shape = {
        proxy_->rect(), {proxy_->width(), proxy_->height()}, proxy_->rotation()};
    const vwd_matrix matrix = AV_ToRenderer(
        AV_PlacePicture(shape, placement_, item_.view_matrix(), platform::GetDensity()));
    VWDX_Check(leaf_.display(), vwd_set_image_placement(leaf_.display(), leaf_, &matrix));
}
