/*
 * Builds matrices for poses and cameras, and inverts them. Poses go through Axes, which turns a
 * quaternion into three directions; these become the columns of a matrix, or the rows of its
 * inverse. ViewMatrix is such an inverse with z flipped, and a projection is meant to be
 * multiplied in front of it. The general Inverse needs no pose and works in double.
 */
#include "engine/math/Matrix4.h"

#include <utility>

namespace engine {
namespace {

// The reciprocal of a tiny number such as 1e-40 overflows to infinity, so it counts as 0 too.
float InverseOrZero(float value) { return value != 0 && std::isfinite(1 / value) ? 1 / value : 0; }

// The directions into which a rotation turns the three axes.
struct Axes {
    // Needs a quaternion of length 1. For 90 degrees about y, y and w are about 0.707, which gives
    // x = (0, 0, -1) and z = (1, 0, 0): forward becomes right.
    explicit Axes(const Quat& q)
        : x{1 - 2 * (q.y * q.y + q.z * q.z), 2 * (q.x * q.y + q.w * q.z), 2 * (q.x * q.z - q.w * q.y)},
          y{2 * (q.x * q.y - q.w * q.z), 1 - 2 * (q.x * q.x + q.z * q.z), 2 * (q.y * q.z + q.w * q.x)},
          z{2 * (q.x * q.z + q.w * q.y), 2 * (q.y * q.z - q.w * q.x), 1 - 2 * (q.x * q.x + q.y * q.y)} {}
    Vec3 x, y, z;
};

}  // namespace

Matrix4 FromPose(const Vec3& position, const Quat& rotation, const Vec3& scale) {
    Axes axes(rotation);
    Vec3 x = axes.x * scale.x, y = axes.y * scale.y, z = axes.z * scale.z;
    return {{x.x, x.y, x.z, 0}, {y.x, y.y, y.z, 0}, {z.x, z.y, z.z, 0}, {position.x, position.y, position.z, 1}};
}

Matrix4 FromPose(const Matrix4& parent, const Vec3& position, const Quat& rotation, const Vec3& scale) {
    Axes axes(rotation);
    // Leaves out the parent's offset, since directions don't move; only the position gets parent.w
    // added.
    auto inParentSpace = [&](const Vec3& direction) {
        return parent.x * direction.x + parent.y * direction.y + parent.z * direction.z;
    };
    return {inParentSpace(axes.x * scale.x), inParentSpace(axes.y * scale.y), inParentSpace(axes.z * scale.z),
            inParentSpace(position) + parent.w};
}

Matrix4 InverseFromPose(const Vec3& position, const Quat& rotation, const Vec3& scale) {
    Axes axes(rotation);
    // A rotation is undone by its transpose, so the axes become rows. With position 5 and scale 2
    // along x, the row is 0.5 and the offset -2.5, which takes 7 to 1.
    Vec3 x = axes.x * InverseOrZero(scale.x), y = axes.y * InverseOrZero(scale.y), z = axes.z * InverseOrZero(scale.z);
    return {{x.x, y.x, z.x, 0},
            {x.y, y.y, z.y, 0},
            {x.z, y.z, z.z, 0},
            {-Dot(x, position), -Dot(y, position), -Dot(z, position), 1}};
}

Matrix4 Inverse(const Matrix4& m) {
    // Gauss-Jordan on the rows of the transposed matrix, each with its row of the result beside it. The inverse of a
    // transposed matrix is the transposed inverse, so rows can stand for columns throughout.
    double rows[4][8] = {{m.x.x, m.x.y, m.x.z, m.x.w, 1, 0, 0, 0},
                         {m.y.x, m.y.y, m.y.z, m.y.w, 0, 1, 0, 0},
                         {m.z.x, m.z.y, m.z.z, m.z.w, 0, 0, 1, 0},
                         {m.w.x, m.w.y, m.w.z, m.w.w, 0, 0, 0, 1}};
    for (int column = 0; column < 4; ++column) {
        // Taking the greatest entry limits rounding errors and gets past a zero on the diagonal,
        // which alone doesn't rule out an inverse.
        int pivot = column;
        for (int row = column + 1; row < 4; ++row) {
            if (std::abs(rows[row][column]) > std::abs(rows[pivot][column])) pivot = row;
        }
        if (rows[pivot][column] == 0) return {{}, {}, {}, {}};
        std::swap(rows[pivot], rows[column]);
        // Computed before the loop, which overwrites the pivot itself.
        double scale = 1 / rows[column][column];
        for (double& value : rows[column]) value *= scale;
        for (int row = 0; row < 4; ++row) {
            double factor = rows[row][column];
            if (row == column || factor == 0) continue;
            for (int i = 0; i < 8; ++i) rows[row][i] -= factor * rows[column][i];
        }
    }
    auto column = [&](int i) {
        return Vec4{float(rows[i][4]), float(rows[i][5]), float(rows[i][6]), float(rows[i][7])};
    };
    return {column(0), column(1), column(2), column(3)};
}

Matrix4 ViewMatrix(const Vec3& position, const Quat& rotation) {
    // The flipped z puts a point 5 ahead of the camera at -5.
    return InverseFromPose(position, rotation, {1, 1, -1});
}

Matrix4 Perspective(float verticalDegrees, float aspect, float near, float far) {
    float zoom = 1 / std::tan(ToRadians(verticalDegrees) / 2);
    float depth = near - far;
    // The -1 copies the distance ahead into w, by which x, y and z are divided later. With near 1
    // and far 3, the third column has -2 and the offset is -3: z = -1 gives -1 / 1 = -1, and z =
    // -3 gives 3 / 3 = 1.
    return {
        {zoom / aspect, 0, 0, 0}, {0, zoom, 0, 0}, {0, 0, (near + far) / depth, -1}, {0, 0, 2 * near * far / depth, 0}};
}

Matrix4 Orthographic(float left, float right, float bottom, float top, float near, float far) {
    float width = right - left, height = top - bottom, depth = far - near;
    // w stays 1, so distance doesn't shrink anything. From left 0 to right 800, x is scaled by 2 /
    // 800 and moved by -1, so 800 lands on 1.
    return {{2 / width, 0, 0, 0},
            {0, 2 / height, 0, 0},
            {0, 0, -2 / depth, 0},
            {-(right + left) / width, -(top + bottom) / height, -(far + near) / depth, 1}};
}

}  // namespace engine
