file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${RESOURCES}/Gx/Source/*.glsl)
foreach(source ${sources})
    cmake_path(RELATIVE_PATH source BASE_DIRECTORY ${RESOURCES} OUTPUT_VARIABLE item)
    AddAsset(${item} COPY ${source})
endforeach()

# Programs.txt lists the programs; the tool checks them and writes an item for each variant.
set(programs ${CMAKE_CURRENT_BINARY_DIR}/Programs)
add_custom_command(OUTPUT ${programs}/Checked.txt
    COMMAND Shaders ${RESOURCES}/Gx ${programs}/Items ${programs}/Work
    COMMAND ${CMAKE_COMMAND} -E touch ${programs}/Checked.txt
    DEPENDS ${RESOURCES}/Gx/Programs.txt ${sources} COMMENT "Checking the shaders" VERBATIM)
AddAssetFolder(${programs}/Items ${programs}/Checked.txt)

AddAsset(Gx/LDR_LLL1_0.png COMMAND BlueNoise ${PACKED}/Gx/LDR_LLL1_0.png)
AddAsset(Gx/VolumetricNoise.bin COMMAND VolumetricNoise ${PACKED}/Gx/VolumetricNoise.bin)
