# The few build rules that all folders share.

# Flags of every target. A method of the game can be replaced while it runs because calls go through the dynamic
# linker's tables; docs/replacing-methods.md explains why these options must stay.
add_library(brawl_flags INTERFACE)
target_compile_features(brawl_flags INTERFACE cxx_std_20)
target_include_directories(brawl_flags INTERFACE ${PROJECT_SOURCE_DIR})
target_compile_options(brawl_flags INTERFACE -Wall -Wextra -Wno-unused-parameter -Wno-missing-field-initializers)

# Code that is part of the game library, or that must share its classes' tables.
add_library(brawl_patchable INTERFACE)
target_link_libraries(brawl_patchable INTERFACE brawl_flags)
target_compile_options(brawl_patchable INTERFACE -fPIC -fsemantic-interposition -fno-plt)

if(BRAWL_SANITIZE)
  # Mostly made from nothing, so the compiler is spared what isn't worth its time: -O2 (twice the time), what the address
  # sanitizer finds as well, and undefined behaviour in tests and generated code, which have the property ONLY_ADDRESSES.
  # For the fuzzers, clang leaves out what gcc doesn't check either, or not across libraries.
  set(undefined "$<$<NOT:$<BOOL:$<TARGET_PROPERTY:ONLY_ADDRESSES>>>:,undefined>")
  target_compile_options(brawl_flags INTERFACE -O1 -fsanitize=address${undefined} -fno-sanitize=null,object-size
                                               -fno-sanitize-recover=undefined -fno-omit-frame-pointer
                                               $<$<CXX_COMPILER_ID:Clang>:-fno-sanitize=vptr,float-cast-overflow>)
  # What lies within a list's memory but beyond its end, and the value of an empty optional, only the library notices.
  target_compile_definitions(brawl_flags INTERFACE _GLIBCXX_ASSERTIONS)
  target_link_options(brawl_flags INTERFACE -fsanitize=address,undefined)
endif()

# brawl_test(NAME SOURCES a.cpp b.cpp LIBRARIES engine game): one test program, found by ctest.
function(brawl_test name)
  cmake_parse_arguments(TEST "" "" "SOURCES;LIBRARIES" ${ARGN})
  add_executable(${name} ${TEST_SOURCES})
  target_link_libraries(${name} PRIVATE brawl_patchable ${TEST_LIBRARIES} test_main)
  target_precompile_headers(${name} REUSE_FROM test_main)
  set_property(TARGET ${name} PROPERTY ONLY_ADDRESSES ON)
  target_compile_options(${name} PRIVATE -Wno-array-bounds -Wno-stringop-overflow)  # false alarms about std::string
  file(RELATIVE_PATH data ${PROJECT_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})  # where the tests run
  target_compile_definitions(${name} PRIVATE TEST_DATA_DIR="${data}")
  brawl_run_test(${name} ${name})
endfunction()

# brawl_run_test(NAME COMMAND...): a command that fails when the test does. The player's own folder, where settings and
# downloads lie, is another one for each test, and empty when they start. Those that take long have their seconds as COST,
# so that they begin first. The limit is for what hangs: a busy machine may take ten times as long as an idle one.
set(BRAWL_TEST_HOME ${PROJECT_BINARY_DIR}/home)
add_test(NAME empty_home COMMAND sh -c [[rm -rf "$0" && mkdir -p "$0"]] ${BRAWL_TEST_HOME})
set_tests_properties(empty_home PROPERTIES FIXTURES_SETUP home)
function(brawl_run_test name)
  add_test(NAME ${name} COMMAND ${ARGN} WORKING_DIRECTORY ${PROJECT_SOURCE_DIR})
  set_tests_properties(${name} PROPERTIES FIXTURES_REQUIRED home TIMEOUT 1800
                       ENVIRONMENT "LANG=C.UTF-8;LANGUAGE=;XDG_DATA_HOME=${BRAWL_TEST_HOME}/${name};XDG_CACHE_HOME=${BRAWL_TEST_HOME}/${name}.cache")
endfunction()

# brawl_bench(NAME SOURCES ... LIBRARIES ...): a measurement that prints ratios; built on request, never timed by a test.
function(brawl_bench name)
  cmake_parse_arguments(BENCH "" "" "SOURCES;LIBRARIES" ${ARGN})
  add_executable(${name} EXCLUDE_FROM_ALL ${BENCH_SOURCES})
  target_link_libraries(${name} PRIVATE brawl_patchable ${BENCH_LIBRARIES})
endfunction()

# brawl_type_tables(TARGET [PATCHABLE] FOLDERS ... [AFTER generated headers...]): gives a library the type tables of its
# headers, one file for each folder that has any. They are written again when a header changed, and compiled again when
# their text did.
function(brawl_type_tables target)
  cmake_parse_arguments(TABLES "PATCHABLE" "" "FOLDERS;AFTER" ${ARGN})
  set(out ${PROJECT_BINARY_DIR}/types/${target})
  foreach(folder ${TABLES_FOLDERS})
    file(GLOB_RECURSE found CONFIGURE_DEPENDS RELATIVE ${PROJECT_SOURCE_DIR} ${PROJECT_SOURCE_DIR}/${folder}/*.h)
    list(APPEND headers ${found})
  endforeach()
  foreach(header ${headers})
    get_filename_component(folder ${header} DIRECTORY)
    string(REPLACE "/" "." folder ${folder})
    list(APPEND tables ${out}/${folder}.cpp)
  endforeach()
  list(REMOVE_DUPLICATES tables)
  list(TRANSFORM headers PREPEND ${PROJECT_SOURCE_DIR}/)
  file(CONFIGURE OUTPUT ${out}/headers.txt CONTENT "${headers}")  # changes also when a header goes
  set(includes $<TARGET_PROPERTY:${target},INCLUDE_DIRECTORIES>)
  add_custom_command(
    OUTPUT ${tables}
    COMMAND ${CMAKE_COMMAND} -E env ASAN_OPTIONS=detect_leaks=0  # libclang leaks a little
            $<TARGET_FILE:typegen> ${PROJECT_SOURCE_DIR} ${out} $<$<BOOL:${TABLES_PATCHABLE}>:--patchable> ${TABLES_FOLDERS}
            -- "$<$<BOOL:${includes}>:-I$<JOIN:${includes},;-I>>"
    DEPENDS typegen ${headers} ${out}/headers.txt ${TABLES_AFTER}
    COMMENT "Reading the headers of ${target}"
    COMMAND_EXPAND_LISTS VERBATIM)
  target_sources(${target} PRIVATE ${tables})
  set(options -O1 -fno-access-control -Wno-invalid-offsetof -fno-sanitize=all)
  set_source_files_properties(${tables} PROPERTIES COMPILE_OPTIONS "${options}" SKIP_PRECOMPILE_HEADERS ON)
endfunction()
