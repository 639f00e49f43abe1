#include "rxapi11/lr/painter.h"
lr_painter_ptr lr_make_edge_blend(lr_scene& scene, const sur_object&) {
    error_issue(scene.core, 1301099);
    return nullptr;
}
