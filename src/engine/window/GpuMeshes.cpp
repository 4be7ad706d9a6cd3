/*
 * Keeps vertex arrays and buffers on the graphics card for meshes and UI pictures, found by
 * address and compared by version. Bind makes a copy's layout current and fills its buffers only
 * if the versions differ, so a change to a mesh or picture shows only once its version has changed
 * too. Meshes are first converted to one interleaved list of corners, whereas pictures are
 * uploaded as they are. Copies stay until DropUnusedCopies finds that nobody else holds the
 * original.
 */
#include "engine/window/GpuMeshes.h"

#include <cstddef>

namespace engine {
namespace {

// The locations of the vertex program's inputs.
enum AttributeLocation : GLuint { position, normal, coordinate, color, bones, weights };

// Bytes are normalized, so that 255 arrives as 1.0. The attribute reads from the buffer bound to
// GL_ARRAY_BUFFER at this call, so that has to be bound before.
void SetAttribute(AttributeLocation location, GLint count, GLenum type, size_t stride, size_t offset) {
    glEnableVertexAttribArray(location);
    glVertexAttribPointer(location, count, type, type == GL_UNSIGNED_BYTE, static_cast<GLsizei>(stride),
                          reinterpret_cast<const void*>(offset));
}

std::array<uint8_t, 4> ToBytes(float a, float b, float c, float d) {
    return {ToByte(a), ToByte(b), ToByte(c), ToByte(d)};
}

template <class T>
void UploadBuffer(GLenum kind, const std::vector<T>& content) {
    glBufferData(kind, static_cast<GLsizeiptr>(content.size() * sizeof(T)), content.data(), GL_DYNAMIC_DRAW);
}

}  // namespace

// These values belong to the OpenGL context, not to a vertex array, so setting them once is
// enough. They apply wherever a layout leaves the attribute disabled.
GpuMeshes::GpuMeshes() {
    // Values for pictures of the UI, whose corners have no normals, bones and weights.
    glVertexAttrib3f(normal, 0, 0, -1);
    glVertexAttribI4ui(bones, 0, 0, 0, 0);
    // The whole weight goes to the first bone.
    glVertexAttrib4f(weights, 1, 0, 0, 0);
}

void GpuMeshes::Bind(Mesh& mesh) {
    Copy& copy = meshes_[&mesh];
    // Comes first because the vertex array stores the attributes and the element buffer that are
    // set below.
    glBindVertexArray(copy.layout.Name());
    // A new copy has version 0, so a mesh needs another version to be uploaded at all.
    if (copy.version == mesh.Version()) return;
    // Needed once for each copy: binding the layout later brings all this back.
    if (!copy.mesh.Stored()) {
        copy.mesh = Ptr<Mesh>(&mesh);
        glBindBuffer(GL_ARRAY_BUFFER, copy.corners.Name());
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, copy.triangles.Name());
        SetAttribute(position, 3, GL_FLOAT, sizeof(Corner), offsetof(Corner, position));
        SetAttribute(normal, 3, GL_FLOAT, sizeof(Corner), offsetof(Corner, normal));
        SetAttribute(coordinate, 2, GL_FLOAT, sizeof(Corner), offsetof(Corner, coordinate));
        SetAttribute(color, 4, GL_UNSIGNED_BYTE, sizeof(Corner), offsetof(Corner, color));
        SetAttribute(weights, 4, GL_UNSIGNED_BYTE, sizeof(Corner), offsetof(Corner, weights));
        glEnableVertexAttribArray(bones);
        // The integer variant keeps indexes whole: bone 3 stays 3, where SetAttribute would make
        // it 3 / 255.
        glVertexAttribIPointer(bones, 4, GL_UNSIGNED_BYTE, sizeof(Corner),
                               reinterpret_cast<const void*>(offsetof(Corner, bones)));
    }
    copy.version = mesh.Version();
    UploadMesh(copy);
}

// Needs the copy's layout to be bound, as in Bind: GL_ELEMENT_ARRAY_BUFFER belongs to it, and the
// triangles would otherwise go to another copy's buffer.
void GpuMeshes::UploadMesh(Copy& copy) {
    const Mesh& mesh = *copy.mesh;
    corners_.resize(mesh.positions.size());
    // The positions set the number of corners; lists that are shorter or empty are filled up, with
    // white for colors and up for normals.
    auto at = [](const auto& list, size_t i, auto fallback) { return i < list.size() ? list[i] : fallback; };
    for (size_t i = 0; i < corners_.size(); ++i) {
        Color tint = at(mesh.colors, i, Color{1, 1, 1, 1});
        const auto& [boneIndexes, boneWeights] = at(mesh.influences, i, Mesh::Influence());
        corners_[i] = {mesh.positions[i],
                       at(mesh.normals, i, Vec3{0, 1, 0}),
                       at(mesh.coordinates, i, Vec2()),
                       ToBytes(tint.r, tint.g, tint.b, tint.a),
                       boneIndexes,
                       ToBytes(boneWeights[0], boneWeights[1], boneWeights[2], boneWeights[3])};
    }
    // Unlike the element buffer, this binding doesn't come with the vertex array.
    glBindBuffer(GL_ARRAY_BUFFER, copy.corners.Name());
    UploadBuffer(GL_ARRAY_BUFFER, corners_);
    UploadBuffer(GL_ELEMENT_ARRAY_BUFFER, mesh.triangles);
}

void GpuMeshes::Bind(const UiPicture& picture) {
    Copy& copy = pictures_[picture.lifetimeToken.get()];
    glBindVertexArray(copy.layout.Name());
    if (copy.version == picture.version) return;
    glBindBuffer(GL_ARRAY_BUFFER, copy.corners.Name());
    // Version 0 means that the layout isn't set up yet. Normals, bones and weights stay disabled,
    // so the constructor's values apply.
    if (copy.version == 0) {
        copy.picture = picture.lifetimeToken;
        using Corner = UiPicture::Corner;
        SetAttribute(position, 3, GL_FLOAT, sizeof(Corner), offsetof(Corner, position));
        SetAttribute(coordinate, 2, GL_FLOAT, sizeof(Corner), offsetof(Corner, uv));
        SetAttribute(color, 4, GL_UNSIGNED_BYTE, sizeof(Corner), offsetof(Corner, color));
    }
    copy.version = picture.version;
    UploadBuffer(GL_ARRAY_BUFFER, picture.corners);
}

void GpuMeshes::DropUnusedCopies() {
    // An owner count of 1 is the copy's own pointer.
    std::erase_if(meshes_,
                  [](const auto& entry) { return !entry.second.mesh || entry.second.mesh->OwnerCount() == 1; });
    std::erase_if(pictures_, [](const auto& entry) { return entry.second.picture.expired(); });
}

}  // namespace engine
