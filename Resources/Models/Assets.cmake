# Drawn by hand.
foreach(name LaserTestCard PowerBolt)
    AddAsset(Models/${name}.obj COPY ${RESOURCES}/Models/${name}.obj)
endforeach()

# Computed.
foreach(name Sphere SimpleSphereIco)
    AddAsset(Models/${name}.obj COMMAND Models ${name} ${PACKED}/Models/${name}.obj)
endforeach()
foreach(part HeadBase HeadEyes HeadLips HeadHairShort HeadHairLong HeadMoustache HeadBeard HandOpenRight
        HandClosedLeft ShoePlainRight ShoePlainRightFoot ShoePlainRightHeel ShoeHighHeelRight ShoeHighHeelRightFoot
        HeadFeatures)
    AddAsset(Models/Actor${part}.tvr COMMAND Models Actor${part} ${PACKED}/Models/Actor${part}.tvr)
endforeach()
