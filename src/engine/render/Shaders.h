// The shader programs. All read the same vertices and the same block of frame values. Their differences are
// switched by macros, which Gpu.cpp defines for each program.
//
// Colours are blended without converting them to linear ones. Light is warm, and shade cool and colourful.
// Pictures in the atlas have premultiplied alpha. QUICK computes light per vertex instead of per pixel, for
// machines without a graphics card.
#pragma once

namespace Shaders {

inline constexpr const char* Frame = R"(
layout(std140) uniform Frame {
    mat4 view;          // to the screen
    vec4 eye;           // towards the camera; w: seconds, for what moves by itself
    vec4 sun;           // towards the sun; w: how much of the shadows is seen
    vec4 sunColour;
    vec4 ambient;
    vec4 fog;           // w: 1 over the depth of the fog, from its start to where nothing else is visible
    vec4 tint;          // w: where the fog begins, below the floor
    vec4 shadowPlace;   // from the floor to the shadow picture: scale, then offset
    vec4 slant;         // xy: how far the light moves sideways for each unit down; zw: the screen in pixels
};

// What a surface looks like in the shade and in the sun, and how much it faces the sun.
void Light(vec3 base, vec3 normal, vec4 own, vec2 glossAndRim, out vec3 shade, out vec3 bright, out float day)
{
    day = clamp(dot(normal, sun.xyz) * 0.75 + 0.38, 0.0, 1.0);
    day = day * day * (3.0 - 2.0 * day);
    float up = 0.5 - normal.z * 0.5;
    if (own.w > 0.004) // snow covers surfaces that face up
        base = mix(base, vec3(0.94, 0.98, 1.0), smoothstep(1.0 - own.w * 1.6, 1.25 - own.w * 1.6, -normal.z));
    // Shaded parts keep their own colour, slightly tinted by the sky's.
    shade = base * ambient.rgb * mix(vec3(0.62, 0.60, 0.78), vec3(0.80, 0.78, 0.90), up) + own.rgb;
    bright = base * sunColour.rgb + own.rgb;
    float edge = 1.0 - max(dot(normal, eye.xyz), 0.0);
    vec3 rim = (base * 0.6 + 0.4) * sunColour.rgb * (glossAndRim.y * smoothstep(0.45, 0.95, edge));
    float back = 0.25 + 0.5 * max(normal.y, 0.0);
    shade += rim * back;
    bright += rim * (back + 0.35);
    float mirrored = max(dot(normal, normalize(sun.xyz + eye.xyz)), 0.0);
    mirrored *= mirrored; mirrored *= mirrored; mirrored *= mirrored; mirrored *= mirrored; mirrored *= mirrored;
    bright += glossAndRim.x * mirrored;
}
)";

inline constexpr const char* Vertex = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 colour;
layout(location = 3) in vec4 light;    // of its own; w: snow
layout(location = 4) in vec2 place;    // in the atlas
layout(location = 5) in vec4 extra;    // layer, gloss, rim
layout(location = 6) in vec4 away;     // where the outline goes, and its width

out vec4 vColour;
out vec4 vLight;
out vec3 vPlace;
out vec3 vShadow;   // place in the shadow picture, and depth
#if defined(LIT) || defined(BUBBLE)
out vec3 vNormal;
out vec2 vExtra;
out float vFog;
#endif
#if defined(PATTERN) || defined(WATER)
out vec2 vGround;
#endif

void main()
{
    vec3 at = position;
    vec4 seen = colour;
#ifdef OUTLINE
    // Moves the point outwards as seen by the camera, and a little nearer, so that the floor doesn't hide it.
    float width = away.w * 0.55;
    at += (away.xyz - eye.xyz * (dot(away.xyz, eye.xyz) - 0.6)) * width;
    seen.rgb *= vec3(0.30, 0.22, 0.32);
#endif
    vec2 ground = (at.xy - slant.xy * at.z) * shadowPlace.xy + shadowPlace.zw;
    vShadow = vec3(ground, at.z);
#ifdef SHADOW
    gl_Position = vec4(ground * 2.0 - 1.0, 0.0, 1.0);
#else
    gl_Position = view * vec4(at, 1.0);
#endif
#if defined(PICTURE) && defined(LIT)
    // Draws a face slightly in front of the body on whose surface it lies.
    gl_Position.z -= 0.0002 * gl_Position.w;
#endif
    vPlace = vec3(place, floor(extra.x * 255.0 + 0.5));
    vLight = light;
    float deep = clamp((at.z - tint.w) * fog.w, 0.0, 1.0);
#if defined(PATTERN)
    vGround = (place - 0.5) * 64.0; // in the body's own frame, so that the pattern moves with it
#elif defined(WATER)
    vGround = at.xy;
#endif

#if defined(QUICK) && defined(LIT)
    // Pixels only mix the two: in the sun, and (in vLight) in the shade.
    vec3 shade, bright;
    float day;
    Light(seen.rgb, normalize(normal), light, extra.yz, shade, bright, day);
    vLight = vec4(mix(shade * tint.rgb, fog.rgb, deep), day);
    seen.rgb = mix(bright * tint.rgb, fog.rgb, deep);
#elif defined(LIT) || defined(BUBBLE)
    vNormal = normal;
    vExtra = extra.yz;
    vFog = deep;
#else
    seen.rgb = mix(seen.rgb * tint.rgb, fog.rgb, deep);
#endif
#if defined(PICTURE) && !defined(LIT)
    // With additive blending (extra.y is 1), the alpha is 0, so that what is behind stays visible.
    seen = vec4(seen.rgb * seen.a, seen.a * (1.0 - extra.y));
#endif
    vColour = seen;
}
)";

inline constexpr const char* Fragment = R"(
in vec4 vColour;
in vec4 vLight;
in vec3 vPlace;
in vec3 vShadow;
#if defined(LIT) || defined(BUBBLE)
in vec3 vNormal;
in vec2 vExtra;
in float vFog;
#endif
#if defined(PATTERN) || defined(WATER)
in vec2 vGround;
#endif

uniform sampler2D shadows;
uniform lowp sampler2DArray atlas;
uniform lowp sampler2D pattern;
uniform vec4 data;
out vec4 pixel;

// For each point of the floor, the shadow picture contains how much of the sunlight is blocked (red), and how high
// above the floor that happens (green). Blue is the shadow of everything, also of floors, for objects below them.
float Sunlight()
{
    vec3 cover = texture(shadows, vShadow.xy).rgb;
    float above = cover.g * 8.0 + (vShadow.z - 0.12) * cover.r;
    float shade = vShadow.z > 0.8 ? cover.b : clamp(above * 3.0, 0.0, cover.r);
    return 1.0 - sun.w * shade;
}

void main()
{
#if defined(SHADOW)
    float isHigh = step(vShadow.z, -0.25);
    pixel = vec4(isHigh, isHigh * -vShadow.z / 8.0, 1.0, 1.0);
#elif defined(WIPE)
    // Its edge is smooth over two pixels. data.w: 1 for a hole, -1 for a disc.
    float away = length(gl_FragCoord.xy - slant.zw * 0.5 - data.xy) - data.z;
    float cover = clamp(away * data.w * 0.5 + 0.5, 0.0, 1.0);
    pixel = vec4(vColour.rgb, 1.0) * (vColour.a * cover);
#elif defined(OUTLINE)
    pixel = vec4(vColour.rgb, 1.0);
#elif defined(LIVE)
    pixel = vColour * vec4(texture(pattern, vPlace.xy).rgb, 1.0);
#elif defined(PICTURE) && !defined(LIT)
    pixel = vColour * texture(atlas, vPlace);
#elif defined(BUBBLE)
    vec3 normal = normalize(vNormal);
    float edge = 1.0 - abs(dot(normal, eye.xyz));
    edge = edge * edge * (2.0 - edge);
    vec4 clear = mix(vColour, vLight, edge);
    clear.a = max(clear.a, 0.8 * smoothstep(0.95, 0.98, dot(normal, normalize(sun.xyz + eye.xyz))));
    clear.rgb += 0.5 * smoothstep(0.93, 0.97, dot(normal, normalize(sun.xyz + eye.xyz)));
    pixel = vec4(clear.rgb * tint.rgb, 1.0) * clear.a;
#elif defined(WATER)
    vec2 wave = texture(pattern, vGround * 0.035 + vec2(eye.w * 0.004, 0.0)).rg;
    vec3 water = mix(vColour.rgb * (0.95 + 0.09 * wave.g), tint.rgb, wave.r * 0.28);
    pixel = vec4(water * mix(vec3(0.72, 0.74, 0.86), vec3(1.0), Sunlight()), 1.0) * vColour.a;
#elif defined(LIT)
#ifdef QUICK
    vec3 seen = mix(vLight.rgb, vColour.rgb, vLight.a * Sunlight());
#else
    vec3 shade, bright;
    float day;
    Light(vColour.rgb, normalize(vNormal), vLight, vExtra, shade, bright, day);
    vec3 seen = mix(mix(shade, bright, day * Sunlight()) * tint.rgb, fog.rgb, vFog);
#endif
#ifdef PATTERN
    seen *= texture(pattern, vGround * data.xy + data.zw).rgb;
#endif
#ifdef SOLID
    pixel = vec4(seen, 1.0);
#else
    pixel = vec4(seen, 1.0) * vColour.a * texture(atlas, vPlace);
#endif
#endif
}
)";

// A triangle that covers the whole picture.
inline constexpr const char* ScreenVertex = R"(
out vec2 place;
void main()
{
    vec2 corner = vec2(float((gl_VertexID << 1) & 2), float(gl_VertexID & 2));
    place = corner;
    gl_Position = vec4(corner * 2.0 - 1.0, 0.0, 1.0);
}
)";

// Blurs the shadows, in one direction at a time.
inline constexpr const char* BlurFragment = R"(
in vec2 place;
uniform sampler2D shadows;
uniform vec4 data; // one step
out vec4 pixel;
void main()
{
#ifdef QUICK
    // Both directions in one pass.
    vec2 other = vec2(data.x, -data.y);
    pixel = (texture(shadows, place + data.xy) + texture(shadows, place - data.xy) +
             texture(shadows, place + other) + texture(shadows, place - other)) * 0.25;
#else
    vec4 sum = texture(shadows, place) * 0.2;
    sum += (texture(shadows, place + data.xy * 1.4) + texture(shadows, place - data.xy * 1.4)) * 0.25;
    pixel = sum + (texture(shadows, place + data.xy * 3.4) + texture(shadows, place - data.xy * 3.4)) * 0.15;
#endif
}
)";

// Copies the shadows of bodies that don't move, which are only drawn when one of these changes.
inline constexpr const char* CopyFragment = R"(
in vec2 place;
uniform sampler2D shadows;
uniform vec4 data; // scale, then offset
out vec4 pixel;
void main()
{
    pixel = texture(shadows, place * data.xy + data.zw);
}
)";

// Changes the picture of the match by a line of code from content. `seen` is the colour of a pixel, and
// `place` its position, 0 to 1 from the lower left.
inline constexpr const char* FilterFragment = R"(
in vec2 place;
uniform sampler2D pattern;
out vec4 pixel;
void main()
{
    vec3 seen = texture(pattern, place).rgb;
    FILTER
    pixel = vec4(seen, 1.0);
}
)";

// The pattern of light on water: a small picture that repeats, drawn again each frame. Red:
// crests, green: depth.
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
    float crest = 1.0 - smoothstep(0.05, 0.30, abs(a - 0.5));
    pixel = vec4(crest * (0.6 + 0.4 * sin(bend.x + t * 0.4)), 0.5 + 0.25 * a, 0.0, 1.0);
}
)";

} // namespace Shaders
