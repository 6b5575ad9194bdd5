# Build settings and functions that all folders use.

# Compiler options of all targets.
add_library(brawl_flags INTERFACE)
target_compile_features(brawl_flags INTERFACE cxx_std_20)
target_include_directories(brawl_flags INTERFACE ${PROJECT_SOURCE_DIR})
target_compile_options(brawl_flags INTERFACE -Wall -Wextra -Wno-unused-parameter -Wno-missing-field-initializers)

# Compiler options of the game library and everything that uses its classes. They make calls go through the tables of the
# dynamic linker, so that patches can replace methods while the game runs. docs/replacing-methods.md explains them.
add_library(brawl_patchable INTERFACE)
target_link_libraries(brawl_patchable INTERFACE brawl_flags)
target_compile_options(brawl_patchable INTERFACE -fPIC -fsemantic-interposition -fno-plt)

if(BRAWL_SANITIZE)
  # This build mostly starts from scratch, so these options save compile time:
  # - -O1, because -O2 takes twice as long
  # - no "null" and "object-size" checks, because the address sanitizer finds the same errors
  # - tests and generated code (property ONLY_ADDRESSES) are compiled without the undefined behavior sanitizer
  # Clang, which builds the fuzzers, also skips two checks that gcc doesn't have or that fail across libraries.
  set(undefined "$<$<NOT:$<BOOL:$<TARGET_PROPERTY:ONLY_ADDRESSES>>>:,undefined>")
  target_compile_options(brawl_flags INTERFACE -O1 -fsanitize=address${undefined} -fno-sanitize=null,object-size
                                               -fno-sanitize-recover=undefined -fno-omit-frame-pointer
                                               $<$<CXX_COMPILER_ID:Clang>:-fno-sanitize=vptr,float-cast-overflow>)
  # Enables checks of the standard library for errors that the sanitizers can't see: access to a vector's unused capacity,
  # and to the value of an empty optional.
  target_compile_definitions(brawl_flags INTERFACE _GLIBCXX_ASSERTIONS)
  target_link_options(brawl_flags INTERFACE -fsanitize=address,undefined)
endif()

# brawl_test(NAME SOURCES a.cpp b.cpp LIBRARIES engine game): builds a test program and adds it to ctest.
function(brawl_test name)
  cmake_parse_arguments(TEST "" "" "SOURCES;LIBRARIES" ${ARGN})
  add_executable(${name} ${TEST_SOURCES})
  target_link_libraries(${name} PRIVATE brawl_patchable ${TEST_LIBRARIES} test_main)
  target_precompile_headers(${name} REUSE_FROM test_main)
  set_property(TARGET ${name} PROPERTY ONLY_ADDRESSES ON)
  target_compile_options(${name} PRIVATE -Wno-array-bounds -Wno-stringop-overflow)  # false alarms about std::string
  file(RELATIVE_PATH data ${PROJECT_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})  # relative to the folder in which the tests run
  target_compile_definitions(${name} PRIVATE TEST_DATA_DIR="${data}")
  brawl_run_test(${name} ${name})
endfunction()

# brawl_run_test(NAME COMMAND...): adds a command to ctest. The test fails if the command returns an error.
# - Each test has its own folder for the player's settings and downloads, which is empty at the start.
# - Slow tests have the property COST, their duration in seconds, so that ctest starts them first.
# - TIMEOUT is only for tests that hang. It is high, because tests take up to ten times as long on a busy computer.
set(BRAWL_TEST_HOME ${PROJECT_BINARY_DIR}/home)
add_test(NAME empty_home COMMAND sh -c [[rm -rf "$0" && mkdir -p "$0"]] ${BRAWL_TEST_HOME})
set_tests_properties(empty_home PROPERTIES FIXTURES_SETUP home)
function(brawl_run_test name)
  add_test(NAME ${name} COMMAND ${ARGN} WORKING_DIRECTORY ${PROJECT_SOURCE_DIR})
  set_tests_properties(${name} PROPERTIES FIXTURES_REQUIRED home TIMEOUT 1800
                       ENVIRONMENT "LANG=C.UTF-8;LANGUAGE=;XDG_DATA_HOME=${BRAWL_TEST_HOME}/${name};XDG_CACHE_HOME=${BRAWL_TEST_HOME}/${name}.cache")
endfunction()

# brawl_bench(NAME SOURCES ... LIBRARIES ...): adds a benchmark. It is only built on request, and no test runs it.
function(brawl_bench name)
  cmake_parse_arguments(BENCH "" "" "SOURCES;LIBRARIES" ${ARGN})
  add_executable(${name} EXCLUDE_FROM_ALL ${BENCH_SOURCES})
  target_link_libraries(${name} PRIVATE brawl_patchable ${BENCH_LIBRARIES})
endfunction()

# brawl_type_tables(TARGET [PATCHABLE] FOLDERS ... [AFTER generated headers...]): generates the type tables of a library from
# its headers, and adds them to its sources. Each subsystem, such as game/fighter, gets one file. PATCHABLE also generates the
# code by which patches replace methods. Headers after AFTER must exist before the tables can be generated.
function(brawl_type_tables target)
  cmake_parse_arguments(TABLES "PATCHABLE" "" "FOLDERS;AFTER" ${ARGN})
  set(out ${PROJECT_BINARY_DIR}/types/${target})
  foreach(folder ${TABLES_FOLDERS})
    file(GLOB_RECURSE found CONFIGURE_DEPENDS RELATIVE ${PROJECT_SOURCE_DIR} ${PROJECT_SOURCE_DIR}/${folder}/*.h)
    list(APPEND headers ${found})
  endforeach()
  foreach(header ${headers})
    string(REGEX REPLACE "^([^/]+(/[^/]+)?)/.*" "\\1" subsystem ${header})
    string(REPLACE "/" "." subsystem ${subsystem})
    list(APPEND tables ${out}/${subsystem}.cpp)
  endforeach()
  list(REMOVE_DUPLICATES tables)
  list(TRANSFORM headers PREPEND ${PROJECT_SOURCE_DIR}/)
  file(CONFIGURE OUTPUT ${out}/headers.txt CONTENT "${headers}")  # changes also when a header is deleted, so that the tables are updated
  set(includes $<TARGET_PROPERTY:${target},INCLUDE_DIRECTORIES>)
  add_custom_command(
    OUTPUT ${tables}
    COMMAND ${CMAKE_COMMAND} -E env ASAN_OPTIONS=detect_leaks=0  # libclang has small memory leaks
            $<TARGET_FILE:typegen> ${PROJECT_SOURCE_DIR} ${out} $<$<BOOL:${TABLES_PATCHABLE}>:--patchable> ${TABLES_FOLDERS}
            -- "$<$<BOOL:${includes}>:-I$<JOIN:${includes},;-I>>"
    DEPENDS typegen ${headers} ${out}/headers.txt ${TABLES_AFTER}
    COMMENT "Generating the type tables of ${target}"
    COMMAND_EXPAND_LISTS VERBATIM)
  # This target lets the tables be generated immediately. Otherwise, CMake generates them, and compiles the library, only
  # after all libraries that it uses are linked.
  add_custom_target(${target}_types DEPENDS ${tables})
  target_sources(${target} PRIVATE ${tables})
  set(options -O1 -fno-access-control -Wno-invalid-offsetof -fno-sanitize=all)
  set_source_files_properties(${tables} PROPERTIES COMPILE_OPTIONS "${options}" SKIP_PRECOMPILE_HEADERS ON)
endfunction()
