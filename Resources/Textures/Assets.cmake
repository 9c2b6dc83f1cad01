# The metal of trusses.
foreach(kind Color Metalness Roughness NormalGL)
    set(name Textures/AluTruss_Metal009_1K_${kind}.jpg)
    AddAsset(${name} COMMAND BrushedMetal ${kind} ${PACKED}/${name})
endforeach()
