# The metal of trusses.
foreach(kind Color Metalness Roughness NormalGL)
    set(name Textures/AluTruss_Metal009_1K_${kind}.jpg)
    AddAsset(${name} COMMAND BrushedMetal ${kind} ${PACKED}/${name})
endforeach()

# What jets are made of.
foreach(kind Water Fire Gas)
    set(name Textures/${kind}Particle.png)
    AddAsset(${name} COMMAND Particles ${kind} ${PACKED}/${name})
endforeach()
