// The window's programs as text for the graphics card. Materials name them by the `program` of their shader, and can
// set the uniforms that begin with "_".
#pragma once

#include <string_view>

namespace engine::programs {

// The values that all programs share while one camera draws. `Painter::View` has to have the layout of this block.
inline constexpr std::string_view common = R"(
layout(std140) uniform View {
    mat4 toClip;        // from the world
    mat4 fromClip;
    mat4 toShadow;      // from the world into the picture that the sun sees, 0 to 1
    vec4 eye;
    vec4 toSun;         // w: 1 when something throws a shadow
    vec4 sun;
    vec4 ambient;
    vec4 sky;
    vec4 horizon;
    vec4 fogColor;
    vec4 lowFogColor;   // the same near the ground
    vec4 fogRange;      // start, 1 / (end - start); height, 1 / (height - lowest)
};

uniform vec4 _Color = vec4(1);
uniform vec4 _MainTexPlace = vec4(1, 1, 0, 0);  // scale, offset
uniform float _BodyAlpha = 1;

// A little less comes from below.
vec3 LightOf(vec3 normal, float sunlight) { return ambient.rgb * (0.85 + 0.15 * normal.y) + sun.rgb * sunlight; }

vec4 FogAt(float lowness) { return mix(fogColor, lowFogColor, clamp(lowness, 0, 1)); }
)";

// Places the corners of triangles: `poses` has all matrices of a frame, three rows each, and `instances` tells where
// those of each instance begin.
inline constexpr std::string_view vertex = R"(
uniform samplerBuffer poses;
uniform usamplerBuffer instances;
uniform int firstInstance;

layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec2 coordinate;
layout(location = 3) in vec4 color;
layout(location = 4) in uvec4 bones;
layout(location = 5) in vec4 weights;

out vec3 worldPosition;
out vec3 worldNormal;
out vec2 within;  // the surface, from 0 to 1
out vec2 uv;      // where `_MainTex` is seen there
out vec4 tint;
out float sunlight;
out vec3 light;
out vec4 away;  // from the eye, where the fog is 1 deep; w: how low in the air near the ground
out vec4 fog;

void main() {
    uint place = texelFetch(instances, firstInstance + gl_InstanceID).r;
    int first = int(place & 0x7FFFFFFFu);
    // The highest bit: one matrix for the whole body, whatever bones its corners hang on.
    bool unskinned = (place >> 31) != 0u;
    uvec4 bone = unskinned ? uvec4(0u) : bones;
    vec4 pull = unskinned ? vec4(1, 0, 0, 0) : weights;
    vec4 x = vec4(0), y = vec4(0), z = vec4(0);
    do {
        int at = first + int(bone.x) * 3;
        x += texelFetch(poses, at) * pull.x;
        y += texelFetch(poses, at + 1) * pull.x;
        z += texelFetch(poses, at + 2) * pull.x;
        bone = uvec4(bone.yzw, 0u);
        pull = vec4(pull.yzw, 0);
    } while (pull.x > 0);
    vec4 point = vec4(position, 1);
    worldPosition = vec3(dot(x, point), dot(y, point), dot(z, point));
    // Directions across a surface keep their right angle under uneven scales.
    vec3 across = cross(y.xyz, z.xyz);
    worldNormal = vec3(dot(across, normal), dot(cross(z.xyz, x.xyz), normal), dot(cross(x.xyz, y.xyz), normal));
    if (dot(x.xyz, across) < 0) worldNormal = -worldNormal;
    vec3 up = normalize(worldNormal);
    sunlight = max(dot(up, toSun.xyz), 0);
    light = LightOf(up, sunlight);
    within = coordinate;
    uv = coordinate * _MainTexPlace.xy + _MainTexPlace.zw;
    tint = color * _Color;
#ifdef LIT
    tint.rgb *= light;
#ifdef WHOLE
    tint.a *= _BodyAlpha;
#endif
#endif
    away = vec4((worldPosition - eye.xyz) * fogRange.y, (fogRange.z - worldPosition.y) * fogRange.w);
    fog = FogAt(away.w);
    gl_Position = toClip * vec4(worldPosition, 1);
}
)";

// Where the processor draws, a branch that is not taken still costs time. So there are separate programs for materials
// without holes (WHOLE), for scenes without fog (CLEAR_AIR), and for bodies whose light is computed only at their
// corners (LIT).
inline constexpr std::string_view fragment = R"(
in vec3 worldPosition;
in vec3 worldNormal;
in vec2 within;
in vec2 uv;
in vec4 tint;
in float sunlight;
in vec3 light;
in vec4 away;
in vec4 fog;
out vec4 result;

uniform sampler2D _MainTex;
uniform float _Cutoff = 0.5;
uniform bool cutsOut;

vec4 Base() {
    vec4 base = texture(_MainTex, uv) * tint;
#ifndef WHOLE
    if (cutsOut && base.a < _Cutoff) discard;
#endif
    return base;
}

#ifdef CLEAR_AIR
vec3 Fogged(vec3 color) { return color; }
#else
vec3 Fogged(vec3 color) {
#ifndef LIT
    vec4 fog = FogAt(away.w);
#endif
    return mix(color, fog.rgb, clamp(length(away.xyz) - fogRange.x * fogRange.y, 0, 1) * fog.a);
}
#endif
)";

// Bodies in the sun, with a program for each kind of shadow: SHADOWS is 1 for sharp and 2 for soft ones.
inline constexpr std::string_view lit = R"(
uniform bool lightsEachPixel;

#ifdef TORCHES
uniform sampler2D projTex;  // what a camera above sees of them
uniform mat4 TopCameraVP;
vec3 Torches() { return texture(projTex, (TopCameraVP * vec4(worldPosition, 1)).xy * 0.5 + 0.5).rgb; }
#else
vec3 Torches() { return vec3(0); }
#endif

#ifndef SHADOWS
float Sunlight(vec3 normal) { return sunlight; }
#else
uniform sampler2DShadow shadows;

float Sunlight(vec3 normal) {
    float light = lightsEachPixel ? max(dot(normal, toSun.xyz), 0) : sunlight;
    if (toSun.w == 0 || light <= 0) return light;
    vec3 at = (toShadow * vec4(worldPosition + normal * 0.03, 1)).xyz;
    vec2 middle = abs(at.xy - 0.5);
    if (max(middle.x, middle.y) > 0.499 || at.z > 1) return light;
    // Thins out towards the edge of what the sun's picture covers.
    float edge = smoothstep(0.4, 0.499, max(middle.x, middle.y));
#if SHADOWS == 2
    vec2 step = 0.75 / vec2(textureSize(shadows, 0));
    float open = (texture(shadows, at + vec3(step, 0)) + texture(shadows, at - vec3(step, 0)) +
                  texture(shadows, at + vec3(step.x, -step.y, 0)) + texture(shadows, at + vec3(-step.x, step.y, 0))) / 4;
#else
    float open = texture(shadows, at);
#endif
    return light * mix(open, 1, edge);
}
#endif

void main() {
    vec4 base = Base();
    vec3 normal = normalize(gl_FrontFacing ? worldNormal : -worldNormal);
    result = vec4(Fogged(base.rgb * (LightOf(normal, Sunlight(normal)) + Torches())), base.a * _BodyAlpha);
}
)";

inline constexpr std::string_view unlit = R"(
void main() {
    vec4 base = Base();
    result = vec4(Fogged(base.rgb), base.a);
}
)";

struct ProgramSource {
    std::string_view name, fragment, settings = {};
};

inline constexpr ProgramSource meshPrograms[] = {
    {"unlit", unlit},
    {"plain", unlit, "#define WHOLE\n#define CLEAR_AIR\n"},  // most pixels of panels
    {"lit", unlit, "#define LIT\n"},
    {"lit whole", unlit, "#define LIT\n#define WHOLE\n"},
    {"lit with shadows", lit, "#define SHADOWS 1\n"},
    {"lit with soft shadows", lit, "#define SHADOWS 2\n"},
    {"lit by torches", lit, "#define TORCHES\n"},
    {"lit by torches with shadows", lit, "#define TORCHES\n#define SHADOWS 1\n"},
    {"lit by torches with soft shadows", lit, "#define TORCHES\n#define SHADOWS 2\n"},
    {"grey", R"(
void main() {
    vec4 base = Base();
    result = vec4(vec3(dot(base.rgb, vec3(0.299, 0.587, 0.114))), base.a);
}
)"},
    // Shows the picture that a camera has drawn over an empty background, as part of a panel. Glows have no alpha of
    // their own there.
    {"picture", R"(
void main() {
    vec4 seen = texture(_MainTex, uv);
    float body = max(max(seen.r, seen.g), max(seen.b, seen.a));
    result = vec4(seen.rgb / max(body, 0.001), body) * tint;
}
)"},
    // Shows a character in shades of grey.
    {"stone", R"(
void main() {
    vec4 base = Base();
    float grey = 0.4 + 0.5 * dot(base.rgb, vec3(0.299, 0.587, 0.114));
    result = vec4(Fogged(grey * light), base.a);
}
)"},
    // Shows the largest circle within the picture.
    {"round", R"(
void main() {
    vec4 base = Base();
    float way = length(within - 0.5) * 2;
    result = vec4(base.rgb, base.a * clamp((1 - way) / fwidth(way), 0, 1));
}
)"},
    // For pictures that scroll, turn or change: tiles of a sheet, a second texture as a mask, a bright glow.
    {"effect", R"(
uniform vec4 _UVTile = vec4(0, 0, 1, 1);       // offset, scale
uniform vec4 _UVParam = vec4(0, 0, 1, 1);      // offset, scale
uniform float _Rotate = 0;                     // degrees
uniform sampler2D _MaskTex;
uniform vec4 _MaskUVParam = vec4(0, 0, 1, 1);  // offset, scale
uniform float _MaskRotate = 0;
uniform float _Brightness = 1;
uniform vec4 _Area = vec4(-1e9, -1e9, 1e9, 1e9);  // in the world: left, bottom, right, top

vec2 RotateUv(vec2 at, float degrees) {
    float angle = radians(degrees), s = sin(angle), c = cos(angle);
    return mat2(c, s, -s, c) * (at - 0.5) + 0.5;
}

void main() {
    if (any(lessThan(worldPosition.xy, _Area.xy)) || any(greaterThan(worldPosition.xy, _Area.zw))) discard;
    vec2 at = RotateUv(within, _Rotate) * _UVParam.zw + _UVParam.xy;
    if (_UVTile.zw != vec2(1)) at = fract(at);
    at = (at * _UVTile.zw + _UVTile.xy) * _MainTexPlace.xy + _MainTexPlace.zw;
    vec2 maskAt = RotateUv(within, _MaskRotate) * _MaskUVParam.zw + _MaskUVParam.xy;
    vec4 mask = texture(_MaskTex, maskAt);
    vec4 base = texture(_MainTex, at) * tint;
    result = vec4(Fogged(base.rgb * _Brightness), base.a * mask.r * mask.a);
}
)"},
    // For the background of a dialog: shows the part of the blurred picture that lies behind it.
    {"backdrop", R"(
uniform sampler2D _blurTexture;
void main() {
    vec4 place = toClip * vec4(worldPosition, 1);
    result = vec4(texture(_blurTexture, place.xy / place.w * 0.5 + 0.5).rgb, 1) * tint;
}
)"},
    // The picture of a projector. `toPicture` leads from the world into the cube that the picture fills.
    {"projector", R"(
uniform mat4 toPicture;

void main() {
    vec4 at = toPicture * vec4(worldPosition, 1);
    if (at.w <= 0 || any(greaterThan(abs(at.xyz), vec3(at.w)))) discard;
    result = texture(_MainTex, (at.xy / at.w * 0.5 + 0.5) * _MainTexPlace.xy + _MainTexPlace.zw) * _Color;
}
)"},
    {"shadow", R"(
void main() {
    Base();
    result = vec4(1);
}
)"},
};

// One triangle over the whole picture, for the sky and for effects on a finished picture.
inline constexpr std::string_view fullScreenVertex = R"(
out vec2 point;
void main() {
    point = vec2(gl_VertexID == 1 ? 3 : -1, gl_VertexID == 2 ? 3 : -1);
    gl_Position = vec4(point, 1, 1);
}
)";
inline constexpr std::string_view pictureFragment = R"(
in vec2 point;
out vec4 result;
uniform sampler2D _MainTex;
vec2 at = point * 0.5 + 0.5;

// `reach` in pixels of the picture.
vec4 Softened(vec2 reach) {
    vec2 step = reach / vec2(textureSize(_MainTex, 0));
    return texture(_MainTex, at) * 0.4 + (texture(_MainTex, at + step) + texture(_MainTex, at - step)) * 0.2 +
           (texture(_MainTex, at + 2 * step) + texture(_MainTex, at - 2 * step)) * 0.1;
}
)";
inline constexpr ProgramSource picturePrograms[] = {
    {"copy", "void main() { result = texture(_MainTex, at); }"},
    {"tint", R"(
uniform vec4 _BlendColor = vec4(1);
void main() { result = texture(_MainTex, at) * vec4(_BlendColor.rgb, 1); }
)"},
    // Lays the picture over what was there before, more strongly with a greater `_AccumOrig`.
    {"trail", R"(
uniform float _AccumOrig = 1;
void main() { result = vec4(texture(_MainTex, at).rgb, _AccumOrig); }
)"},
    // Red and green say which way the picture behind is bent; half of each leaves it straight.
    {"bend", R"(
uniform sampler2D _DistortTex;
void main() {
    vec4 bend = texture(_DistortTex, at);
    result = texture(_MainTex, at + (bend.rg - 0.5 * bend.a) * 0.03);
}
)"},
    {"soften upwards", R"(
uniform vec4 _Parameter;
void main() { result = Softened(vec2(0, _Parameter.x)); }
)"},
    {"soften sideways", R"(
uniform vec4 _Parameter;
void main() { result = Softened(vec2(_Parameter.x, 0)); }
)"},
    // Writes the depth of each pixel as three bytes.
    {"depth", R"(
uniform sampler2D _CameraDepthTexture;
void main() {
    vec3 parts = fract(min(texture(_CameraDepthTexture, at).r, 0.9999999) * vec3(1, 255, 65025));
    result = vec4(parts - parts.yzz * vec3(1, 1, 0) / 255, 1);
}
)"},
    // Characters who have a picture of their own are laid over everything; or, with the second program, they are shown
    // as a plain shape where something hides them.
    {"show through", R"(
uniform sampler2D _ColorTex;
uniform vec4 _BlendColor;
void main() {
    vec4 who = texture(_ColorTex, at);
    vec4 seen = texture(_MainTex, at);
    result = vec4(mix(seen.rgb, who.rgb * mix(vec3(1), _BlendColor.rgb, 0.3), who.a), seen.a);
}
)"},
    {"show behind", R"(
uniform sampler2D _ColorTex;
uniform sampler2D _MainDepthTex;
uniform sampler2D _CameraDepthTexture;
uniform vec4 _BlendColor;
void main() {
    vec4 seen = texture(_MainTex, at);
    float before = dot(texture(_MainDepthTex, at).rgb, 1 / vec3(1, 255, 65025));
    // The picture in _ColorTex is finer than this one, so that the edges of the characters in it are smooth.
    vec2 quarter = 0.25 / vec2(textureSize(_MainTex, 0));
    vec3 sum = vec3(0);
    for (int i = 0; i < 4; ++i) {
        vec2 place = at + quarter * vec2(i % 2 * 2 - 1, i / 2 * 2 - 1);
        vec4 who = texture(_ColorTex, place);
        // The ground at their soles and the grass around them hide nobody: that takes a twentieth of the way to them.
        bool hidden = 1 - before > 1.05 * (1 - texture(_CameraDepthTexture, place).r);
        sum += mix(seen.rgb, hidden ? _BlendColor.rgb : who.rgb, hidden ? who.a * _BlendColor.a : who.a);
    }
    result = vec4(sum / 4, seen.a);
}
)"},
    {"radial blur", R"(
uniform float _BlurStrength = 2.2;
uniform float _BlurWidth = 1;
uniform vec4 _Center = vec4(0.5, 0.5, 0, 0);

void main() {
    const float steps[10] = float[](-0.08, -0.05, -0.03, -0.02, -0.01, 0.01, 0.02, 0.03, 0.05, 0.08);
    vec2 way = _Center.xy - at;
    float far = length(way);
    vec4 sharp = texture(_MainTex, at), blurred = sharp;
    for (int i = 0; i < 10; ++i) blurred += texture(_MainTex, at + way / max(far, 1e-4) * steps[i] * _BlurWidth);
    result = mix(sharp, blurred / 11, clamp(far * _BlurStrength, 0, 1));
}
)"},
};

inline constexpr std::string_view skyFragment = R"(
in vec2 point;
out vec4 result;
void main() {
    vec4 near = fromClip * vec4(point, -1, 1), far = fromClip * vec4(point, 1, 1);
    vec3 way = normalize(far.xyz / far.w - near.xyz / near.w);
    result = vec4(mix(horizon.rgb, sky.rgb, smoothstep(0, 0.5, way.y)), 1);
}
)";

}  // namespace engine::programs
