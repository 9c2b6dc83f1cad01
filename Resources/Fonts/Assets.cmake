# The faces come from Debian's fonts-noto-core; the texts beside them tell the languages that they are meant for.
foreach(family NotoSans NotoSansArmenian NotoSansThai)
    foreach(style Regular Bold)
        AddAsset(Fonts/${family}-${style}.ttf COPY /usr/share/fonts/truetype/noto/${family}-${style}.ttf)
    endforeach()
    AddAsset(Fonts/${family}.pb COPY ${RESOURCES}/Fonts/${family}.pb)
endforeach()
