# One program for each file in src/*/programs/, named after its file: src/app/programs/game.cpp makes build/bin/game. It
# uses the room that it lies in, and those below.
file(GLOB programs CONFIGURE_DEPENDS src/*/programs/*.cpp)
foreach(source ${programs})
    get_filename_component(name ${source} NAME_WE)
    add_executable(${name} ${source})
    target_precompile_headers(${name} REUSE_FROM engine)
    string(REGEX REPLACE ".*/src/([a-z]+)/programs/.*" "\\1" room ${source})
    target_link_libraries(${name} PRIVATE ${room} benchmark::benchmark)
endforeach()

# Not for its figures: only that it still runs.
add_test(NAME app.bench COMMAND bench briefly --benchmark_min_time=0.01)
add_dependencies(test-app bench)

# The driver's tests play it.
add_dependencies(test-engine showcase)

# The scripts that play the real game, tests/ROOM/*.drive, are tests too.
file(GLOB scripts CONFIGURE_DEPENDS tests/*/*.drive)
foreach(script ${scripts})
    cmake_path(GET script PARENT_PATH folder)
    cmake_path(GET folder FILENAME room)
    cmake_path(GET script STEM name)
    add_test(NAME ${room}.${name} COMMAND drive ${script} WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
    add_dependencies(test-${room} drive)
endforeach()
