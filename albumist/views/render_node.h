// The picture of an item. It asks the background renderer for exactly the pixels that a graphic
// object covers, shows the best there is meanwhile, and a grey shape while there is nothing.
#pragma once

#include <memory>

#include "albumist/gob/render/record.h"
#include "albumist/screen/bridge/node.h"
#include "albumist/views/picture_geometry.h"

class AV_SelectableItem;

class AV_GODRenderNode : private GOD_GobClient {
public:
    // It is the only child of `group`, which counts in page units. A picture that its predecessor
    // has stays where it is until there is a new one.
    AV_GODRenderNode(AV_SelectableItem& item, VWDX_Node& group, GOD_Gob& record,
                     const UT_Matrix& placement, AV_GODRenderNode* predecessor);
    ~AV_GODRenderNode() override;
    AV_GODRenderNode(const AV_GODRenderNode&) = delete;

    const GOD_Gob& record() const { return *record_; }
    const GOD_Proxy* proxy() const { return proxy_.get(); } // The one that it shows.
    bool IsRendering() const { return rendering_; }
    bool IsAwaited() const { return rendering_ && !proxy_; }

    bool SetMatrix(const UT_Matrix& placement); // False when that is the one it has.
    // The predecessor's picture goes along, unless it would be distorted.
    void MovePredecessor(const UT_Matrix& on_page);
    void RequestPicture(bool on_screen); // Does nothing when nothing has moved since the last time.
    void WithdrawRequest();
    void ReleasePicture();

private:
    static void OnProxyReady(void* node, const RC_Ptr<GOD_Proxy>& proxy);
    void OnRenderError(O_RenderRecord&, std::string_view) override;
    void ForgetPredecessor();
    bool IsExact(const GOD_Proxy& proxy) const;
    void ShowProxy(const RC_Ptr<GOD_Proxy>& proxy);
    void ShowPlaceholder();
    void SetLeaf(VWDX_Node leaf);
    void HoldProxy(RC_Ptr<GOD_Proxy> proxy);
    void PlaceImage();

    AV_SelectableItem& item_;
    VWDX_Node& group_;
    const RC_Ptr<GOD_Gob> record_;
    UT_Matrix placement_;
    VWDX_Node leaf_;
    bool shows_predecessor_ = false;
    RC_Ptr<GOD_Proxy> proxy_;
    std::optional<UT_Matrix> asked_for_; // The view matrix of the last request, while that holds.
    std::optional<AV_PictureShape> wanted_;
    bool rendering_ = false;
};

// Brings the picture of an item in step with its graphic object, or with none. True when it has
// moved or is another one.
bool IM_MakeRenderedImageNode(O_Gob* gob, AV_SelectableItem& item, VWDX_Node& group,
                              std::unique_ptr<AV_GODRenderNode>& picture);
