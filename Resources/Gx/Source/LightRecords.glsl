// Lights as the program fills them in; LightRecords.h says what each field is.
struct BeamLight {
    vec3 light;
    uint slot;
    vec3 apex;
    float range;
    vec3 lensCentre;
    float apexOffset;
    vec3 direction;
    float farDistance;
    vec3 side;
    uint cellCount;
    vec3 up;
    uint firstCell;
    vec2 openingSize;
    float extent;
    float area;
    float halfAngle;
    float halfAngleCosine;
    float angleFactor;
    float spread;
    vec4 blades;
    uint framingMode;
    float typeScale;
    float focus;
    uint pictureLevels;
    uint hasPicture;
    uint hasProfile;
    uint hasOneColor;
    uint isRound;
    uint isCone;
    uint isUneven;
    uvec2 unused;
    mat4 toPicture;
    mat4 toShadowMap;
    vec4 planes[6];
};

struct OmniLight {
    vec3 light;
    uint slot;
    vec3 position;
    float range;
    vec3 axis;
    float radius;
    vec3 front;
    float nearDistance;
    float arc;
    float tubeLength;
    uint cellCount;
    uint firstCell;
};

const int MaxLights = 128;
const uint NoLight = 0xFFFFFFFFu;
