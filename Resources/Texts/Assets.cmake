AddAsset(Texts/English.tvl COPY ${RESOURCES}/Texts/English.tvl)
