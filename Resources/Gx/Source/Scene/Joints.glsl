// Bends bodies. Each joint has two matrices, column after column: one for points, then one for normals.
uniform samplerBuffer vt6_joints;

// `kind` is 0 for the matrix of points, 1 for that of normals.
mat4 GetJointMatrix(uvec4 joints, vec4 weights, int kind) {
    mat4 sum = mat4(0);
    for (int i = 0; i < 4; ++i) {
        int column = int(joints[i]) * 8 + kind * 4;
        sum += weights[i] * mat4(texelFetch(vt6_joints, column), texelFetch(vt6_joints, column + 1),
                                 texelFetch(vt6_joints, column + 2), texelFetch(vt6_joints, column + 3));
    }
    return sum;
}

vec3 Bend(vec3 position, uvec4 joints, vec4 weights) {
    return (GetJointMatrix(joints, weights, 0) * vec4(position, 1)).xyz;
}
