# One program for each file in src/*/programs/, named after its file: src/app/programs/game.cpp makes build/bin/game.
file(GLOB programs CONFIGURE_DEPENDS src/*/programs/*.cpp)
foreach(source ${programs})
    get_filename_component(name ${source} NAME_WE)
    add_executable(${name} ${source})
    target_compile_definitions(${name} PRIVATE PROJECT_ROOT="${CMAKE_SOURCE_DIR}" BINARY_ROOT="${CMAKE_BINARY_DIR}")
    target_link_libraries(${name} PRIVATE rooms benchmark::benchmark)
endforeach()
