# Layers, tests and benchmarks. Source files are found by pattern, so nobody has to list them.

# The layers that have files already, from the top down: the order in which the linker wants them.
set(LAYERS)

# The folders that an include may begin in: "Platform/…", "Core/…", "Model/…" and the other folders of Source.
set(INCLUDE_FOLDERS ${CMAKE_SOURCE_DIR} ${CMAKE_SOURCE_DIR}/Core/Library ${CMAKE_SOURCE_DIR}/Source
    ${CMAKE_SOURCE_DIR}/build/include)

# The standard headers are compiled once, for the first layer.
function(PrecompileHeaders target)
    if(target STREQUAL "Platform")
        target_precompile_headers(Platform PRIVATE ${CMAKE_SOURCE_DIR}/CMake/Precompiled.h)
    else()
        target_precompile_headers(${target} REUSE_FROM Platform)
    endif()
endfunction()

# AddLayer(name [FOLDERS ...] [WITHOUT ...] [FILES ...] [PACKAGES pkg-config names] [LIBRARIES ...])
function(AddLayer name)
    cmake_parse_arguments(PARSE_ARGV 1 layer "" "" "FOLDERS;WITHOUT;FILES;PACKAGES;LIBRARIES")
    set(sources ${layer_FILES})
    foreach(folder ${layer_FOLDERS})
        file(GLOB_RECURSE found RELATIVE ${CMAKE_SOURCE_DIR} CONFIGURE_DEPENDS ${folder}/*.cpp)
        list(APPEND sources ${found})
    endforeach()
    foreach(folder ${layer_WITHOUT})
        list(FILTER sources EXCLUDE REGEX "^${folder}")
    endforeach()
    if(NOT sources)
        return()
    endif()
    add_library(${name} STATIC ${sources})
    target_include_directories(${name} PUBLIC ${INCLUDE_FOLDERS})
    PrecompileHeaders(${name})
    foreach(package ${layer_PACKAGES})
        pkg_check_modules(${package} REQUIRED IMPORTED_TARGET ${package})
        target_link_libraries(${name} PUBLIC PkgConfig::${package})
    endforeach()
    target_link_libraries(${name} PUBLIC ${layer_LIBRARIES} ${LAYERS})
    set(LAYERS ${name} ${LAYERS} PARENT_SCOPE)
endfunction()

# For each folder of Tests: one program of its *Test.cpp (its helpers come along) and one of its *Benchmark.cpp.
# Scripts named *Test.sh or *Test.py run the finished programs.
function(AddTests)
    include(GoogleTest)
    AddTestHeaders(TestHeaders GTest::gtest_main gtest/gtest.h)
    target_compile_options(TestHeaders PUBLIC -O1) # Tests run as fast as with -O2 and are compiled sooner.
    AddTestHeaders(BenchmarkHeaders benchmark::benchmark_main benchmark/benchmark.h)
    file(GLOB folders CONFIGURE_DEPENDS LIST_DIRECTORIES true ${CMAKE_SOURCE_DIR}/Tests/*)
    foreach(folder ${folders})
        if(NOT IS_DIRECTORY ${folder})
            continue()
        endif()
        cmake_path(GET folder FILENAME name)
        file(GLOB_RECURSE tests CONFIGURE_DEPENDS ${folder}/*.cpp)
        set(benchmarks ${tests})
        list(FILTER tests EXCLUDE REGEX "Benchmark\\.cpp$")
        list(FILTER benchmarks INCLUDE REGEX "Benchmark\\.cpp$")
        if(tests)
            AddTestProgram(${name}Tests TestHeaders ${tests})
            # The tests of the graphics device form a group of their own: ctest -L gx
            gtest_discover_tests(${name}Tests TEST_FILTER -Gx* DISCOVERY_TIMEOUT 60 PROPERTIES TIMEOUT 300)
            gtest_discover_tests(${name}Tests TEST_FILTER Gx* DISCOVERY_TIMEOUT 60 PROPERTIES TIMEOUT 300 LABELS gx)
        endif()
        if(benchmarks)
            AddTestProgram(${name}Benchmarks BenchmarkHeaders ${benchmarks})
        endif()
    endforeach()

    file(GLOB_RECURSE scripts CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/Tests/*Test.sh ${CMAKE_SOURCE_DIR}/Tests/*Test.py)
    foreach(script ${scripts})
        cmake_path(GET script STEM name)
        add_test(NAME ${name} COMMAND ${script} WORKING_DIRECTORY ${CMAKE_BINARY_DIR})
        set_tests_properties(${name} PROPERTIES TIMEOUT 300
            ENVIRONMENT "SOURCE=${CMAKE_SOURCE_DIR};BUILD=${CMAKE_BINARY_DIR};SANITIZERS=${SANITIZERS};\
PYTHONPATH=${CMAKE_SOURCE_DIR}/Tests;PYTHONDONTWRITEBYTECODE=1")
        if(name MATCHES "^Gx")
            set_tests_properties(${name} PROPERTIES LABELS gx)
        endif()
    endforeach()
endfunction()

# What all programs of a test library share: the library, and its header with the standard ones, compiled once.
function(AddTestHeaders name library header)
    file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/Empty.cpp CONTENT "") # CMake compiles headers only beside a source.
    add_library(${name} OBJECT ${CMAKE_BINARY_DIR}/Empty.cpp)
    target_link_libraries(${name} PUBLIC ${library})
    target_compile_options(${name} PUBLIC -pthread) # As the layers are compiled: Pango asks for it.
    target_precompile_headers(${name} PRIVATE ${CMAKE_SOURCE_DIR}/CMake/Precompiled.h <${header}>)
endfunction()

function(AddTestProgram name headers)
    add_executable(${name} ${ARGN})
    target_precompile_headers(${name} REUSE_FROM ${headers})
    target_include_directories(${name} PRIVATE ${CMAKE_SOURCE_DIR}/Tests ${CMAKE_SOURCE_DIR}/Tools)
    set(libraries DemoProjects ${LAYERS})
    if(name MATCHES "^(Platform|Core)") # Whoever works on these waits for no layer above.
        set(libraries ${CMAKE_MATCH_1})
    endif()
    target_link_libraries(${name} PRIVATE ${headers} ${libraries} Assets)
endfunction()
