# Pictures and sounds are made from their sources in assets/ by the tools built here.

# The tool in tools/FOLDER, and its tests. Further arguments are libraries.
function(add_tool name folder)
    file(GLOB sources CONFIGURE_DEPENDS tools/${folder}/*.cpp)
    list(FILTER sources EXCLUDE REGEX "/main.cpp$")
    add_library(${name}-parts STATIC ${sources})
    target_include_directories(${name}-parts PUBLIC tools/${folder})
    target_link_libraries(${name}-parts PUBLIC ${ARGN})
    add_executable(${name} tools/${folder}/main.cpp)
    target_link_libraries(${name} PRIVATE ${name}-parts)
    file(GLOB tests CONFIGURE_DEPENDS tools/${folder}/tests/*.cpp)
    add_executable(${name}-tests ${tests})
    target_compile_definitions(${name}-tests PRIVATE PROJECT_ROOT="${CMAKE_SOURCE_DIR}")
    target_link_libraries(${name}-tests PRIVATE ${name}-parts GTest::gtest GTest::gtest_main)
    gtest_discover_tests(${name}-tests TEST_PREFIX ${name}. DISCOVERY_TIMEOUT 60)
endfunction()

add_tool(atlas atlas PkgConfig::ART_LIBS)
add_tool(sounds sound PkgConfig::SOUND_LIBS)

# Each family that assets/art/<Family>.pictures lists becomes an atlas in build/assets/atlas/.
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

# Each recipe in assets/sound/ becomes one or more files in build/assets/sound/.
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
