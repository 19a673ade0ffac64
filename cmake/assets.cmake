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

# Sounds: each recipe in assets/sound/ becomes one or more WAV files in build/assets/sound/.
add_library(sound-parts STATIC tools/sound/Recipe.cpp tools/sound/Synthesizer.cpp)
target_include_directories(sound-parts PUBLIC tools/sound)
add_executable(sounds tools/sound/main.cpp)
target_link_libraries(sounds PRIVATE sound-parts)
add_executable(sounds-tests tools/sound/tests/SoundsTests.cpp)
target_link_libraries(sounds-tests PRIVATE sound-parts GTest::gtest GTest::gtest_main)
target_compile_definitions(sounds-tests PRIVATE RECIPES="${CMAKE_SOURCE_DIR}/assets/sound")
gtest_discover_tests(sounds-tests TEST_PREFIX sounds. DISCOVERY_TIMEOUT 60)

file(GLOB recipes CONFIGURE_DEPENDS assets/sound/*.recipe)
set(sound_folder ${CMAKE_BINARY_DIR}/assets/sound)
set(rendered "")
foreach(recipe ${recipes})
    get_filename_component(name ${recipe} NAME_WE)
    add_custom_command(
        OUTPUT ${sound_folder}/${name}.done
        COMMAND sounds ${recipe} ${sound_folder}
        COMMAND ${CMAKE_COMMAND} -E touch ${sound_folder}/${name}.done
        DEPENDS sounds ${recipe}
        COMMENT "Playing the recipe ${name}"
        VERBATIM)
    list(APPEND rendered ${sound_folder}/${name}.done)
endforeach()
add_custom_target(sound ALL DEPENDS ${rendered})
