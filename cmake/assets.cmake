# Pictures and sounds are made from their sources in assets/ by the tools built here.

# Pictures: each family that assets/art/<Family>.pictures lists becomes an atlas in build/assets/atlas/.
file(GLOB atlas_sources CONFIGURE_DEPENDS tools/atlas/*.cpp)
list(FILTER atlas_sources EXCLUDE REGEX "/main.cpp$")
add_library(atlas-parts STATIC ${atlas_sources})
target_include_directories(atlas-parts PUBLIC tools/atlas)
target_link_libraries(atlas-parts PUBLIC PkgConfig::ART_LIBS)
add_executable(atlas tools/atlas/main.cpp)
target_link_libraries(atlas PRIVATE atlas-parts)
add_executable(atlas-tests tools/atlas/tests/AtlasTests.cpp)
target_link_libraries(atlas-tests PRIVATE atlas-parts GTest::gtest GTest::gtest_main)
gtest_discover_tests(atlas-tests TEST_PREFIX atlas. DISCOVERY_TIMEOUT 60)

file(GLOB families CONFIGURE_DEPENDS assets/art/*.pictures)
set(atlas_folder ${CMAKE_BINARY_DIR}/assets/atlas)
set(atlases "")
foreach(family ${families})
    get_filename_component(name ${family} NAME_WE)
    add_custom_command(
        OUTPUT ${atlas_folder}/${name}.json
        COMMAND atlas ${family} ${atlas_folder}
        DEPENDS atlas ${family}
        DEPFILE ${atlas_folder}/${name}.d
        COMMENT "Drawing the pictures of ${name}"
        VERBATIM)
    list(APPEND atlases ${atlas_folder}/${name}.json)
endforeach()
add_custom_target(pictures ALL DEPENDS ${atlases})
