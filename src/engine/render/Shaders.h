// The few programs that draw everything. All read the same vertices and the same block of frame values; the
// parts that differ are switched by names that Gpu.cpp defines for each program.
//
// Colours are mixed as the eye sees them: no conversion, warm light, cool and colourful shade.
#pragma once

namespace Shaders {

inline constexpr const char* Frame = R"(
layout(std140) uniform Frame {
    mat4 view;          // to the screen
    vec4 eye;           // towards the camera; w: seconds, for what moves by itself
    vec4 sun;           // towards the sun; w: how much of the shadows is seen
    vec4 sunColour;
    vec4 ambient;
    vec4 fog;           // w: 1 over the depth at which all is fog
    vec4 tint;          // w: where the fog begins, below the floor
    vec4 shadowPlace;   // from the floor to the shadow picture: scale, then offset
    vec4 slant;         // xy: how far the light moves sideways for each unit down; zw: the screen in pixels
};
)";

inline constexpr const char* Vertex = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 normal;   // w: width of the outline
layout(location = 2) in vec4 colour;
layout(location = 3) in vec4 light;    // of its own; w: snow
layout(location = 4) in vec2 place;    // in the atlas
layout(location = 5) in vec4 extra;    // layer, gloss, rim, and what a program likes

out vec4 vColour;
out vec4 vLight;
out vec3 vNormal;
out vec3 vPlace;
out vec3 vWorld;
out vec3 vExtra;
out float vFog;

void main()
{
    vec3 at = position;
#ifdef OUTLINE
    // Wider as the eye sees it, and a little nearer, so that the floor doesn't hide it.
    vec3 aside = normal.xyz - eye.xyz * dot(normal.xyz, eye.xyz);
    float width = normal.w * 0.5;
    at += aside * (width / max(length(aside), 0.2)) + eye.xyz * (width * 0.9);
    vColour = vec4(colour.rgb * vec3(0.30, 0.22, 0.32), colour.a);
#else
    vColour = colour;
#endif
#ifdef SHADOW
    vec2 ground = at.xy - slant.xy * at.z;
    gl_Position = vec4((ground * shadowPlace.xy + shadowPlace.zw) * 2.0 - 1.0, clamp(at.z / 40.0, -1.0, 1.0), 1.0);
#else
    gl_Position = view * vec4(at, 1.0);
#endif
#ifdef OVERLAY
    gl_Position.z -= 0.0002 * gl_Position.w;
#endif
    vLight = light;
    vNormal = normal.xyz;
    vPlace = vec3(place, floor(extra.x * 255.0 + 0.5));
    vWorld = at;
    vExtra = extra.yzw;
    vFog = clamp((at.z - tint.w) * fog.w, 0.0, 1.0);
}
)";

inline constexpr const char* Fragment = R"(
in vec4 vColour;
in vec4 vLight;
in vec3 vNormal;
in vec3 vPlace;
in vec3 vWorld;
in vec3 vExtra;
in float vFog;

uniform sampler2D shadows;
uniform lowp sampler2DArray atlas;
uniform lowp sampler2D pattern;
uniform vec4 data;
out vec4 pixel;

#ifdef LIT
// The shadow picture tells for each point of the floor how much of it is covered from the sun, and (green) how high
// up. Blue is the shadow of all, floors too, for what lies below them.
float Sunlight(vec3 at)
{
    vec2 ground = (at.xy - slant.xy * at.z) * shadowPlace.xy + shadowPlace.zw;
    vec3 cover = texture(shadows, ground).rgb;
    float above = cover.g * 8.0 / max(cover.r, 0.01) + at.z;
    float shade = at.z > 0.8 ? cover.b : cover.r * clamp((above - 0.12) * 3.0, 0.0, 1.0);
    return 1.0 - sun.w * shade;
}

vec3 Lit(vec3 base, vec3 normal)
{
    float facing = dot(normal, sun.xyz);
    float day = clamp(facing * 0.75 + 0.38, 0.0, 1.0);
    day = day * day * (3.0 - 2.0 * day) * Sunlight(vWorld);
    base = mix(base, vec3(0.94, 0.98, 1.0), smoothstep(1.0 - vLight.w * 1.6, 1.25 - vLight.w * 1.6, -normal.z) * step(0.004, vLight.w));
    // Shade keeps its colour and leans to the sky's.
    vec3 shade = base * ambient.rgb * mix(vec3(0.62, 0.60, 0.78), vec3(0.80, 0.78, 0.90), -normal.z * 0.5 + 0.5);
    vec3 bright = base * sunColour.rgb;
    vec3 seen = mix(shade, bright, day);
    float edge = 1.0 - max(dot(normal, eye.xyz), 0.0);
    seen += (base * 0.6 + 0.4) * sunColour.rgb * vExtra.y * smoothstep(0.45, 0.95, edge) * (0.25 + 0.5 * max(normal.y, 0.0) + 0.35 * day);
    vec3 halfway = normalize(sun.xyz + eye.xyz);
    float mirrored = max(dot(normal, halfway), 0.0);
    mirrored *= mirrored; mirrored *= mirrored; mirrored *= mirrored; mirrored *= mirrored; mirrored *= mirrored;
    seen += vExtra.x * mirrored * day;
    return seen + vLight.rgb;
}
#endif

void main()
{
    vec4 base = vColour;
#if defined(SHADOW)
    float isHigh = step(vWorld.z, -0.25);
    pixel = vec4(isHigh, isHigh * -vWorld.z / 8.0, 1.0, 1.0);
    return;
#elif defined(WIPE)
    // The hole's edge is smooth over two pixels; outside the range of the screen nothing is left or all is.
    float away = length(gl_FragCoord.xy - slant.zw * 0.5 - data.xy) - data.z;
    float cover = clamp(away * 0.5 + 0.5, 0.0, 1.0);
#ifdef INVERSE
    cover = 1.0 - cover;
#endif
    pixel = vec4(base.rgb, 1.0) * (base.a * cover);
    return;
#elif defined(OCCLUDED)
    pixel = vec4(base.rgb, 1.0) * base.a;
    return;
#endif

#ifdef PICTURE
    base *= texture(atlas, vPlace, -vExtra.z * 8.0);
#endif
#ifdef PATTERN
    base.rgb *= texture(pattern, vWorld.xy * data.xy).rgb;
#endif

#if defined(BUBBLE)
    vec3 normal = normalize(vNormal);
    float edge = 1.0 - abs(dot(normal, eye.xyz));
    edge = edge * edge * (2.0 - edge);
    base = mix(base, vec4(vLight.rgb, vLight.a), edge);
    base.rgb += 0.5 * smoothstep(0.93, 0.97, dot(normal, normalize(sun.xyz + eye.xyz)));
#elif defined(WATER)
    vec2 wave = texture(pattern, vWorld.xy * 0.045 + vec2(eye.w * 0.004, 0.0)).rg;
    base.rgb = mix(base.rgb * (0.93 + 0.13 * wave.g), vec3(1.0), wave.r * 0.45) + vLight.rgb;
#ifdef LIT
    base.rgb *= mix(vec3(0.72, 0.74, 0.86), vec3(1.0), Sunlight(vWorld));
#endif
#elif defined(LIT)
    base.rgb = Lit(base.rgb, normalize(vNormal));
#endif

    base.rgb = mix(base.rgb * tint.rgb, fog.rgb, vFog);
#ifdef SOLID
    pixel = vec4(base.rgb, 1.0);
#elif defined(PICTURE) && !defined(LIT)
    // Light that is added covers nothing.
    pixel = vec4(base.rgb * base.a, base.a * (1.0 - vExtra.x));
#else
    pixel = vec4(base.rgb * base.a, base.a);
#endif
}
)";

// One triangle over the whole picture.
inline constexpr const char* ScreenVertex = R"(
out vec2 place;
void main()
{
    vec2 corner = vec2(float((gl_VertexID << 1) & 2), float(gl_VertexID & 2));
    place = corner;
    gl_Position = vec4(corner * 2.0 - 1.0, 0.0, 1.0);
}
)";
// Softens the shadows, one way at a time.
inline constexpr const char* BlurFragment = R"(
in vec2 place;
uniform sampler2D shadows;
uniform vec4 data; // one step
out vec4 pixel;
void main()
{
    vec3 sum = texture(shadows, place).rgb * 0.2;
    sum += (texture(shadows, place + data.xy * 1.4).rgb + texture(shadows, place - data.xy * 1.4).rgb) * 0.25;
    sum += (texture(shadows, place + data.xy * 3.4).rgb + texture(shadows, place - data.xy * 3.4).rgb) * 0.15;
    pixel = vec4(sum, 1.0);
}
)";

// The water's net of light: a small picture that repeats, made anew each frame. Red: crests, green: depth.
inline constexpr const char* WavesFragment = R"(
in vec2 place;
uniform vec4 data; // x: seconds
out vec4 pixel;
void main()
{
    const float round = 6.2831853;
    vec2 p = place * round;
    float t = data.x;
    vec2 bend = p + 0.55 * vec2(sin(p.y * 2.0 + t * 0.7) + 0.5 * sin(p.y * 3.0 - t * 0.5),
                                cos(p.x * 2.0 - t * 0.6) + 0.5 * cos(p.x * 3.0 + t * 0.4));
    float a = sin(bend.x * 2.0 + bend.y) + sin(bend.y * 3.0 - bend.x + t * 0.3) + 0.6 * sin(bend.x * 3.0 + bend.y * 2.0);
    float crest = smoothstep(0.30, 0.05, abs(a - 0.5));
    pixel = vec4(crest * (0.6 + 0.4 * sin(bend.x + t * 0.4)), 0.5 + 0.25 * a, 0.0, 1.0);
}
)";

} // namespace Shaders
