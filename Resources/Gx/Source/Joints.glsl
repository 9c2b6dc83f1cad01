// Bends bodies. Each joint has the four columns of its matrix, one after another.
uniform samplerBuffer vt6;

vec3 Bend(vec3 position, uvec4 joints, vec4 weights) {
    vec3 bent = vec3(0);
    for (int i = 0; i < 4; ++i) {
        int column = int(joints[i]) * 4;
        mat4 joint = mat4(texelFetch(vt6, column), texelFetch(vt6, column + 1), texelFetch(vt6, column + 2),
                          texelFetch(vt6, column + 3));
        bent += weights[i] * (joint * vec4(position, 1)).xyz;
    }
    return bent;
}
