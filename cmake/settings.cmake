# Compiler settings and outside libraries, the same for every folder.

if(NOT CMAKE_BUILD_TYPE)
  set(CMAKE_BUILD_TYPE Release CACHE STRING "Kind of build" FORCE)
endif()

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_C_VISIBILITY_PRESET hidden)
set(CMAKE_CXX_VISIBILITY_PRESET hidden)
set(CMAKE_VISIBILITY_INLINES_HIDDEN ON)
set(CMAKE_BUILD_RPATH_USE_ORIGIN ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_LINK_DEPENDS_NO_SHARED ON)

set(LUMATRA_APPLICATION_FOLDER ${CMAKE_BINARY_DIR}/lumatra)
set(LUMATRA_TEST_FOLDER ${CMAKE_BINARY_DIR}/tests)

include_directories(${CMAKE_SOURCE_DIR})

# Without contraction a result has the same bits on every processor.
add_compile_options(-fPIC -Wall -Wextra -Werror -ffp-contract=off -fno-math-errno -fno-trapping-math)
add_link_options(-Wl,-Bsymbolic)
if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
  # Unique symbols would keep an unloaded engine in memory. -Wrestrict gives false alarms in std::string.
  add_compile_options(-fno-gnu-unique -Wno-restrict)
  # Where g++ 12 pairs two conversions from double to float and back in one vector, it drops their rounding.
  # Loops are vectorised all the same.
  add_compile_options(-fno-tree-slp-vectorize)
  add_link_options(-Wl,-z,defs)
else()
  # The standard library of g++ 12 calls a deprecated function of its own in std::stable_sort.
  add_compile_options(-Wno-deprecated-declarations)
  # To clang a door is open only in the block that says so, which leaves all definitions in sources hidden.
  set(CMAKE_CXX_VISIBILITY_PRESET default)
  # With the times of its sources in it, a precompiled header would never be the same twice, nor anything be cached.
  add_compile_options("SHELL:-Xclang -fno-pch-timestamp")
endif()
# Records are filled with designated initialisers, which leave the other fields at their defaults on purpose.
add_compile_options(-Wno-missing-field-initializers)

# This build is clang's, which compiles it in a third of the time.
if(LUMATRA_SANITIZE)
  add_compile_options(-O1 -g1 -fno-omit-frame-pointer -UNDEBUG -D_GLIBCXX_ASSERTIONS -fsanitize=address,undefined
    -fno-sanitize=null,vptr,alignment,function -fno-sanitize-recover=all
    -fno-sanitize-address-use-odr-indicator -mllvm -asan-use-private-alias)
  add_link_options(-fsanitize=address,undefined)
  if(NOT LUMATRA_FUZZ)
    # As a shared library the run-time also serves programs in C, and tests that stand in for system calls.
    execute_process(COMMAND ${CMAKE_CXX_COMPILER} -print-file-name=libclang_rt.asan-${CMAKE_SYSTEM_PROCESSOR}.so
      OUTPUT_VARIABLE runtime)
    get_filename_component(runtime_folder ${runtime} DIRECTORY)
    add_link_options(-shared-libasan -Wl,-rpath,${runtime_folder})
  endif()
endif()

find_program(LUMATRA_CCACHE ccache)
if(LUMATRA_CCACHE)
  # These settings let several checkouts share one cache, precompiled headers included.
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1
    CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${LUMATRA_CCACHE})
endif()

find_package(Threads REQUIRED)
find_package(GTest REQUIRED)
find_package(Qt6 6.4 REQUIRED COMPONENTS Widgets PrintSupport OpenGL OpenGLWidgets Test)
# Qt's own definitions for tests hold the build's paths, which would spoil the shared cache.
set_target_properties(Qt6::Test PROPERTIES INTERFACE_COMPILE_DEFINITIONS QT_TESTLIB_LIB)
