# What every room, test and program is compiled with.
add_library(common INTERFACE)
target_include_directories(common INTERFACE src)
target_link_libraries(common INTERFACE PkgConfig::ENGINE_LIBS Threads::Threads gif)

# The rooms: one library a folder of src/, in the order of src/LAYERS. Each brings those of its own floor and below, so
# whoever builds the tests of a room compiles nothing above it. All share the precompiled headers of the engine.
file(STRINGS src/LAYERS floors REGEX "^[a-z]")
set(below common)
foreach(floor ${floors})
    string(REPLACE " " ";" folders "${floor}")
    foreach(room ${folders})
        file(GLOB_RECURSE sources CONFIGURE_DEPENDS src/${room}/*.cpp)
        list(FILTER sources EXCLUDE REGEX "/programs/")
        add_library(${room} STATIC ${sources})
        set(beside ${folders})
        list(REMOVE_ITEM beside ${room})
        target_link_libraries(${room} PUBLIC ${beside} ${below})
        if(room STREQUAL engine)
            target_precompile_headers(engine PRIVATE src/engine/Standard.h)
        else()
            target_precompile_headers(${room} REUSE_FROM engine)
        endif()
    endforeach()
    list(PREPEND below ${folders})
endforeach()
configure_file(cmake/Place.cpp.in Place.cpp @ONLY)
target_sources(engine PRIVATE ${CMAKE_BINARY_DIR}/Place.cpp)
target_link_libraries(server PUBLIC microhttpd pq)

# One test program a folder of tests/.
file(GLOB test_folders CONFIGURE_DEPENDS tests/*)
foreach(folder ${test_folders})
    get_filename_component(room ${folder} NAME)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp)
    if(sources)
        add_executable(${room}-tests ${sources})
        target_include_directories(${room}-tests PRIVATE tests)
        target_precompile_headers(${room}-tests REUSE_FROM engine)
        target_link_libraries(${room}-tests PRIVATE ${room} GTest::gtest GTest::gtest_main)
        # What only PostgreSQL can show runs with the rest there, below.
        gtest_discover_tests(${room}-tests TEST_PREFIX ${room}. TEST_FILTER -OnPostgres.* DISCOVERY_TIMEOUT 60
            WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
        # What the tests of this room need, for ./test -R ROOM.
        add_custom_target(test-${room} DEPENDS ${room}-tests backend pictures sound)
    endif()
endforeach()
# These play with a room above their own.
target_link_libraries(core-tests PRIVATE leveldata)
target_link_libraries(cloud-tests PRIVATE economy)
target_link_libraries(map-tests PRIVATE rewards)
target_link_libraries(modes-tests PRIVATE app)
add_test(NAME layers COMMAND ${CMAKE_SOURCE_DIR}/tools/check-layers.sh ${CMAKE_BINARY_DIR})
add_test(NAME keys COMMAND ${CMAKE_SOURCE_DIR}/tools/check-keys.sh)

# Players' games are tested with the same back end. What the two do together runs once more on the other database.
target_sources(cloud-tests PRIVATE tests/server/Backend.cpp)
target_sources(social-tests PRIVATE tests/server/Backend.cpp tests/cloud/CloudFixture.cpp)
add_dependencies(test-server cloud-tests)
add_test(NAME server.on-postgres COMMAND ${CMAKE_SOURCE_DIR}/tools/with-postgres.sh
    $<TARGET_FILE:server-tests> $<TARGET_FILE:cloud-tests>)
set_tests_properties(server.on-postgres PROPERTIES WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
    ENVIRONMENT "GTEST_FILTER=-BesideTheGame.*:Requests.*"
    COST 10)  # It takes the longest, so it is the first to start.
