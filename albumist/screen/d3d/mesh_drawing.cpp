// Meshes go through the context's two buffers, in several loads when they are too large for one.
#include <unordered_map>

#include "albumist/screen/d3d/primitives.h"
#include "albumist/screen/rects.h"
#include "albumist/screen/soft/quad_area.h"

using namespace platform;

namespace {

class MeshLoad {
public:
    explicit MeshLoad(vwd_d3d_context& d3d) : d3d_(d3d) {}

    // A triangle shares its corners with others of the load.
    void AddTriangle(const vwd_triangle& triangle, const vwd_d3d_vertices& corners) {
        MakeRoom(corners.size());
        for (size_t i = 0; i < corners.size(); ++i) {
            const auto [known, is_new] = shared_.try_emplace(triangle.corners[i]);
            indices_.push_back(is_new ? known->second = Add(corners[i]) : known->second);
        }
    }

    void AddPolygon(const vwd_d3d_vertices& polygon) {
        vwd_d3d_vertices list;
        vwd_d3d_append_as_triangles(polygon, list);
        MakeRoom(list.size());
        for (const vwd_d3d_vertex& vertex : list)
            indices_.push_back(Add(vertex));
    }

    void Draw() {
        if (indices_.empty())
            return;
        const vwd_d3d_device& device = d3d_.device;
        Write(d3d_.mesh_vertices, vertices_, &IDirect3DDevice8::CreateVertexBuffer,
              "CreateVertexBuffer");
        Write(d3d_.mesh_indices, indices_, &IDirect3DDevice8::CreateIndexBuffer,
              "CreateIndexBuffer");
        device->SetTextureStageState(D3DTOP_SELECTARG1);
        device->SetVertexShader(D3DFVF_XYZRHW | D3DFVF_DIFFUSE);
        device->SetStreamSource(d3d_.mesh_vertices.buffer, sizeof(vwd_d3d_mesh_vertex));
        device->SetIndices(d3d_.mesh_indices.buffer);
        vwd_d3d_report(d3d_.core, device->ValidateDevice(), "ValidateDevice");
        device->DrawIndexedPrimitive(indices_.size() / 3);
        vertices_.clear();
        indices_.clear();
        shared_.clear();
    }

private:
    void MakeRoom(size_t corners) {
        const D3DCAPS8& caps = d3d_.device.caps();
        if (vertices_.size() + corners > std::min<size_t>(caps.MaxVertexIndex, UINT16_MAX) ||
            indices_.size() + corners > 3 * caps.MaxPrimitiveCount)
            Draw();
    }

    uint16_t Add(const vwd_d3d_vertex& vertex) {
        const vwd_d3d_render_target& target = d3d_.targets.back();
        vertices_.push_back({.x = vertex.x + static_cast<float>(target.offset_x - 0.5),
                             .y = vertex.y + static_cast<float>(target.offset_y - 0.5),
                             .diffuse = vertex.diffuse});
        return static_cast<uint16_t>(vertices_.size() - 1);
    }

    template <typename T, typename Create>
    void Write(vwd_d3d_shared_buffer& shared, const std::vector<T>& values, Create create,
               const char* name) {
        const size_t bytes = values.size() * sizeof(T);
        if (bytes > shared.bytes) {
            const size_t grown = std::max(2 * std::exchange(shared, {}).bytes, bytes);
            vwd_d3d_check(d3d_.core,
                          std::invoke(create, d3d_.device.operator->(), grown, shared.buffer),
                          name);
            shared.bytes = grown;
        }
        std::memcpy(shared.buffer->Lock(), values.data(), bytes);
        shared.buffer->Unlock();
    }

    vwd_d3d_context& d3d_;
    std::vector<vwd_d3d_mesh_vertex> vertices_;
    std::vector<uint16_t> indices_;
    std::unordered_map<int, uint16_t> shared_; // Where the mesh's vertices are in the load.
};

} // namespace

vwd_rect vwd_d3d_mesh::BoxOf(const vwd_triangle& triangle) const {
    const auto place = [&](int corner) {
        return places[static_cast<size_t>(triangle.corners[corner])];
    };
    return vwd_quad_box({place(0), place(1), place(2), place(2)});
}

void vwd_d3d_painter::DrawMesh(const vwd_d3d_mesh& mesh, int dx, int dy, bool reversed) const {
    const vwd_d3d_clip_viewport viewport(d3d_, clip_);
    vwd_d3d_set_composition_mode(d3d_, mode_);
    MeshLoad load(d3d_);
    vwd_d3d_vertices corners(3);
    for (size_t n = 0; n < mesh.triangles.size(); ++n) {
        const vwd_triangle& triangle = mesh.triangles[reversed ? mesh.triangles.size() - 1 - n : n];
        const vwd_rect box = vwd_moved(mesh.BoxOf(triangle), dx, dy);
        if (!vwd_meet(box, clip_))
            continue;
        for (size_t i = 0; i < corners.size(); ++i) {
            const auto index = static_cast<size_t>(triangle.corners[i]);
            corners[i] = {.x = static_cast<float>(mesh.places[index].x + dx),
                          .y = static_cast<float>(mesh.places[index].y + dy),
                          .diffuse = mesh.colours[index]};
        }
        if (vwd_covers(Reach(), box))
            load.AddTriangle(triangle, corners);
        else
            load.AddPolygon(vwd_d3d_clip(corners, Reach()));
    }
    load.Draw();
}
