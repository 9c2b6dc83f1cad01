// Lights as the program fills them in; LightRecords.h says what each field is.
struct BeamLight {
    vec3 light;
    uint slot;
    vec3 apex;
    float range;
    vec3 lensCentre;
    float extent;
    vec3 direction;
    float farDistance;
    vec3 side;
    uint cellCount;
    vec3 up;
    uint firstCell;
    vec2 openingSize;
    vec2 framingTurn;
    float halfAngle;
    float halfAngleCosine;
    float angleFactor;
    uint pictureLevels;
    vec4 blades;
    uint hasPicture;
    uint hasProfile;
    uint isCone;
    uint isUneven;
    float openLevel;
    uint isPanel;
    uint picture;
    uint unused;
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
    float arc;
    float tubeLength;
    uint cellCount;
    uint firstCell;
};

const int MaxLights = 128;
const uint NoLight = 0xFFFFFFFFu;
