languages: "hy_Armn"
