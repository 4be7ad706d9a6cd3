// Reads meshes from content files: simple bodies put together, or corner by corner. docs/models.md shows them.
#include <algorithm>
#include <cstring>

#include "engine/assets/FieldReader.h"
#include "engine/render/Mesh.h"
#include "engine/text/Format.h"

namespace engine {
namespace {

// The shapeTolerance of the coarsest copy of a mesh, which is shown far away when the player has chosen plain graphics.
constexpr float coarsest = 0.06f;

// Builds one mesh from parsed JSON. Bones are read first, because ReadBone and ReadWeights look
// them up; then each piece appends its corners and triangles to the same lists through ReadShape
// or ReadCorners. What doesn't fit together throws TypeMismatch, in most cases with the line in
// the file. A reader keeps its mesh, so each mesh needs a new one.
class MeshReader {
public:
    // The tolerance has to be set before the first shape is added, since it counts only for later
    // ones.
    MeshReader(const AssetSource& source, float tolerance) : reader_(source) { mesh_->shapeTolerance = tolerance; }

    Ptr<Mesh> Read(const Json& json) {
        mesh_->readable = json.Bool("readable", true);
        if (const Json* bones = json.Find("bones")) {
            // A pose is either an array, the position alone, or an object with position, rotation
            // and scale. It places the bone in the mesh, while fromMesh leads the other way, hence
            // the inverse: for a bone at (0, 1, 0), a corner at (0, 1, 0) lands on (0, 0, 0).
            for (const auto& [name, pose] : bones->Members())
                mesh_->bones.push_back({name, Inverse(pose.Is(Json::Kind::Array) ? FromPose(Read(pose, Vec3()), Quat())
                                                                                 : ReadMatrix(pose))});
        }
        // Corners store the index of a bone in a uint8_t, which ends at 255.
        if (mesh_->bones.size() > 256)
            throw TypeMismatch("this mesh has more than 256 bones, the most that one can have");
        for (const Json& part : json.At("parts").Items()) {
            // A part is the stretch of indexes that its pieces add. If the first part adds 36, it
            // becomes {0, 36}, and the next one starts at 36.
            auto first = static_cast<uint32_t>(mesh_->triangles.size());
            for (const Json& piece : part.Items()) {
                piece.Has("shape") ? ReadShape(piece) : ReadCorners(piece);
            }
            mesh_->parts.push_back({first, static_cast<uint32_t>(mesh_->triangles.size()) - first});
        }
        // The pieces gave each corner bone 0 for want of a better one; without bones that refers
        // to nothing.
        if (mesh_->bones.empty()) mesh_->influences.clear();
        mesh_->Changed();
        return mesh_;
    }

private:
    [[noreturn]] static void ThrowAtLine(const Json& json, const std::string& problem) {
        throw TypeMismatch("line " + std::to_string(json.Line()) + ": " + problem);
    }

    template <class T>
    T Read(const Json& json, const T& present) {
        return FromValue<T>(reader_.ReadValue(json, ValueTypeOf<T>(), ToValue(present)));
    }
    template <class T>
    T ReadMember(const Json& json, const char* name, const T& fallback) {
        const Json* found = json.Find(name);
        return found ? Read(*found, fallback) : fallback;
    }

    Matrix4 ReadMatrix(const Json& json) {
        // The scale may be one number for all directions or an array: 2 gives {2, 2, 2}, and no
        // scale gives {1, 1, 1}.
        const Json* scale = json.Find("scale");
        bool isUniform = scale && !scale->Is(Json::Kind::Array);
        float size = isUniform ? float(scale->Number()) : 1;
        return FromPose(ReadMember(json, "position", Vec3()), ReadMember(json, "rotation", Quat()),
                        isUniform ? Vec3{size, size, size} : ReadMember(json, "scale", Vec3{1, 1, 1}));
    }

    // Without the member the piece follows bone 0. If two bones share a name, the first is taken.
    uint8_t ReadBone(const Json& json) {
        const Json* name = json.Find("bone");
        if (!name) return 0;
        auto found =
            std::ranges::find_if(mesh_->bones, [&](const Mesh::Bone& bone) { return bone.name == name->Text(); });
        if (found == mesh_->bones.end()) ThrowAtLine(*name, "there is no bone " + name->Text());
        return static_cast<uint8_t>(found - mesh_->bones.begin());
    }

    void ReadShape(const Json& json) {
        mesh_->Add(Read(json.At("shape"), Mesh::Shape::None), ReadMatrix(json),
                   ReadMember(json, "color", Color{1, 1, 1, 1}), ReadBone(json));
    }

    // Reads a list of numbers, as many for each corner as T has. Without the member, every corner gets `fallback`.
    template <class T>
    static std::vector<T> ReadRow(const Json& json, const char* name, size_t corners, const T& fallback) {
        const Json* row = json.Find(name);
        if (!row) return std::vector<T>(corners, fallback);
        // T must consist of floats alone, since the numbers are copied straight into it. A Vec3
        // takes 3, so 4 corners need 12 numbers.
        constexpr size_t size = sizeof(T) / sizeof(float);
        const auto& numbers = row->Items();
        if (numbers.size() != corners * size)
            ThrowAtLine(*row,
                        Format("\"{0}\" needs {1} numbers for each corner, but has {2}", name, size, numbers.size()));
        std::vector<float> values;
        for (const Json& number : numbers) values.push_back(float(number.Number()));
        std::vector<T> result(corners);
        if (corners > 0) std::memcpy(static_cast<void*>(result.data()), values.data(), corners * sizeof(T));
        return result;
    }

    // Reads pairs of a bone's index and its weight, and scales the weights so that they add up to
    // 1. [0, 3, 2, 1] gives bone 0 a weight of 0.75 and bone 2 a weight of 0.25; the places left
    // over weigh 0.
    Mesh::Influence ReadWeights(const Json& json) const {
        const auto& items = json.Items();
        if (items.empty() || items.size() > 8 || items.size() % 2 != 0)
            ThrowAtLine(json, "a corner needs one to four bones, each with a weight");
        Mesh::Influence influence{{}, {}};
        float sum = 0;
        for (size_t i = 0; i < items.size(); i += 2) {
            int64_t bone = items[i].Int();
            if (bone < 0 || bone >= int64_t(mesh_->bones.size()))
                ThrowAtLine(json, "there is no bone " + std::to_string(bone));
            influence.bones[i / 2] = static_cast<uint8_t>(bone);
            sum += influence.weights[i / 2] = float(items[i + 1].Number());
        }
        // The sum is the divisor below, so it may not be 0.
        if (sum <= 0) ThrowAtLine(json, "the weights must add up to more than 0");
        for (float& weight : influence.weights) weight /= sum;
        return influence;
    }

    void ReadCorners(const Json& json) {
        Mesh& mesh = *mesh_;
        // The division rounds down, and ReadRow catches a remainder: 10 numbers make 3 corners,
        // which need 9, so it throws.
        const size_t first = mesh.positions.size(), corners = json.At("positions").Items().size() / 3;
        auto append = [](auto& to, const auto& from) { to.insert(to.end(), from.begin(), from.end()); };
        append(mesh.positions, ReadRow(json, "positions", corners, Vec3()));
        // Missing normals become zero, the start from which ComputeNormals adds up.
        append(mesh.normals, ReadRow(json, "normals", corners, Vec3()));
        append(mesh.coordinates, ReadRow(json, "coordinates", corners, Vec2()));
        append(mesh.colors, ReadRow(json, "colors", corners, Color{1, 1, 1, 1}));

        const Json& triangles = json.At("triangles");
        if (triangles.Items().size() % 3 != 0)
            ThrowAtLine(triangles, Format("\"triangles\" needs 3 corners for each triangle, but has {0}",
                                          triangles.Items().size()));
        for (const Json& corner : triangles.Items()) {
            if (corner.Int() < 0 || corner.Int() >= int64_t(corners))
                ThrowAtLine(corner, "there is no corner " + std::to_string(corner.Int()));
            // The file counts corners from the start of the piece, the mesh from its own start.
            // After 8 earlier corners, corner 2 becomes 10.
            mesh.triangles.push_back(static_cast<uint32_t>(first + corner.Int()));
        }
        // Has to follow the loop above, as it reads the new triangles. The first argument is the
        // place where the indexes of this piece begin.
        if (!json.Has("normals")) ComputeNormals(mesh.triangles.size() - triangles.Items().size(), first);

        if (const Json* weights = json.Find("weights")) {
            if (weights->Items().size() != corners)
                ThrowAtLine(*weights, Format("\"weights\" has {0} lists, but there are {1} corners",
                                             weights->Items().size(), corners));
            for (const Json& corner : weights->Items()) mesh.influences.push_back(ReadWeights(corner));
        } else {
            // Only the new corners get this entry, which ties them wholly to one bone; those of
            // earlier pieces keep theirs.
            mesh.influences.resize(first + corners, {{ReadBone(json)}, {1, 0, 0, 0}});
        }
    }

    // Turns each corner's normal the way that its triangles face on average; larger triangles count more.
    void ComputeNormals(size_t firstTriangle, size_t firstCorner) {
        Mesh& mesh = *mesh_;
        for (size_t i = firstTriangle; i < mesh.triangles.size(); i += 3) {
            const uint32_t* corner = &mesh.triangles[i];
            const Vec3& a = mesh.positions[corner[0]];
            // The length of the cross product is twice the area of the triangle, which gives
            // larger ones more weight. Corners (0, 0, 0), (0, 0, 1) and (1, 0, 0) give (0, 1, 0),
            // so clockwise triangles face the viewer.
            Vec3 facing = Cross(mesh.positions[corner[1]] - a, mesh.positions[corner[2]] - a);
            for (size_t k = 0; k < 3; ++k) mesh.normals[corner[k]] += facing;
        }
        for (size_t i = firstCorner; i < mesh.normals.size(); ++i) {
            float length = Length(mesh.normals[i]);
            // The normal of a corner without triangles, or whose triangles cancel each other out,
            // stays zero instead of being divided by zero.
            if (length > 0) mesh.normals[i] /= length;
        }
    }

    FieldReader reader_;
    Ptr<Mesh> mesh_ = New<Mesh>();
};

// Reads the same JSON again with tolerances of 0.025 and 0.06 and hangs each rougher mesh on the
// one before: the result leads to the coarse mesh, and that to the coarsest.
Ptr<Asset> ReadMesh(const AssetSource& source) {
    Json json = Json::ParseContentFile(source.bytes);
    auto mesh = MeshReader(source, Mesh::fineTolerance).Read(json);
    Mesh* last = mesh.Get();
    for (float tolerance : {Mesh::coarseTolerance, coarsest}) {
        auto coarser = MeshReader(source, tolerance).Read(json);
        // As many triangles as before means that the greater tolerance has saved nothing, so the
        // chain ends here. A mesh given corner by corner has no coarser one for this reason.
        if (coarser->triangles.size() == last->triangles.size()) break;
        // `last` is a plain pointer. The chain that starts at `mesh` holds on to the copy when
        // `coarser` goes out of scope.
        last->coarser = coarser;
        last = coarser.Get();
    }
    return mesh;
}

}  // namespace

// The reader may run on any thread. Each call works on its own JSON and its own meshes, and has to
// stay that way; the shared meshes of OfShape are not for use here.
void Mesh::AddReaders(AssetReaders& readers) { readers.Add(".mesh", ReadMesh, AssetReaders::ReaderThread::AnyThread); }

}  // namespace engine
