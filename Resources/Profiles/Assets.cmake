# What written pictures say about their colours.
foreach(profile Srgb Bt2020Pq)
    AddAsset(Profiles/${profile}.icc COMMAND ColorProfiles ${profile} ${PACKED}/Profiles/${profile}.icc)
endforeach()
