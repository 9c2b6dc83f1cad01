foreach(text About.html English.tvl)
    AddAsset(Texts/${text} COPY ${RESOURCES}/Texts/${text})
endforeach()
