# How a folder declares what it builds. Sources, tests and benchmarks are found by folder, so a new file edits no list.
#
#   lumatra_library(luTIN LINKS VKGridApi vkSpatial Tabrix geometry)
#   lumatra_program(terrascope WINDOWS OPENGL LINKS gridformat)
#
#   LINKS       libraries that it links, beside luplatform
#   STATIC      a library that its users take in; otherwise it is <name>.so in the application directory
#   WINDOWS     it uses Qt: luplatformui, moc, precompiled headers; such a library is never unloaded
#   OPENGL      its tests need a display with OpenGL and run under Xvfb
#   SOURCES     only these files, for a second library in one folder: declare it first, the other takes the rest
#   LOADS       libraries and programs that it or its tests find at run time: built with the tests, never linked
#   TEST_LINKS  further libraries that only its tests and benchmarks link
#
# Sources are all *.cpp below the folder, but for those in tests/, bench/ and fuzz/ and in folders with a
# CMakeLists.txt of their own. A program's main.cpp stands apart, so that tests can link the rest.
# Every tests/ folder makes one test program, named after its place: tables/geo/tests gives tables_geo_tests.
# Every bench/*.cpp goes into lumatra-bench, and into <name>_bench, which builds nothing else of the house.

# All libraries and programs, without tests.
add_custom_target(application)

# Precompiled headers must be compiled as their users are, so each kind has a target that carries the settings.
function(_lumatra_precompile name)
  cmake_parse_arguments(ARG "" "" "HEADERS;LINKS;OPTIONS" ${ARGN})
  file(CONFIGURE OUTPUT ${name}.cpp CONTENT "")
  add_library(${name} OBJECT EXCLUDE_FROM_ALL ${CMAKE_BINARY_DIR}/${name}.cpp)
  target_link_libraries(${name} PRIVATE ${ARG_LINKS})
  target_compile_options(${name} PRIVATE ${ARG_OPTIONS})
  target_precompile_headers(${name} PRIVATE ${ARG_HEADERS})
endfunction()

# Optimising tests costs more than it gains, the more so with the sanitizers' checks in them.
set(_test_optimising $<IF:$<BOOL:${LUMATRA_SANITIZE}>,-O0,-O1>)

set(_standard_headers <algorithm> <array> <cmath> <functional> <map> <memory> <optional> <random> <span> <string>
  <vector>)
set(_qt_headers <QAction> <QApplication> <QBoxLayout> <QCheckBox> <QComboBox> <QDialog> <QDialogButtonBox>
  <QFormLayout> <QGridLayout> <QGroupBox> <QHeaderView> <QImage> <QKeyEvent> <QLabel> <QLineEdit> <QListWidget> <QMenu>
  <QPainter> <QPointer> <QPushButton> <QRadioButton> <QStackedWidget> <QTableWidget> <QTimer> <QToolButton>)
set(LUMATRA_QT Qt6::Widgets Qt6::PrintSupport Qt6::OpenGLWidgets)
_lumatra_precompile(headers_of_windows HEADERS ${_standard_headers} ${_qt_headers} LINKS ${LUMATRA_QT})
_lumatra_precompile(headers_of_tests HEADERS ${_standard_headers} <gmock/gmock.h>
  LINKS GTest::gmock OPTIONS ${_test_optimising})
_lumatra_precompile(headers_of_window_tests HEADERS ${_standard_headers} ${_qt_headers} <gmock/gmock.h> <QTest>
  LINKS GTest::gmock ${LUMATRA_QT} Qt6::Test OPTIONS ${_test_optimising})

# The files below the current folder that no deeper CMakeLists.txt and no earlier target has taken.
function(_lumatra_own_files result)
  file(GLOB_RECURSE files CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} *.cpp *.c *.h *.qrc */CMakeLists.txt)
  set(inner_lists ${files})
  list(FILTER inner_lists INCLUDE REGEX "/CMakeLists.txt$")
  foreach(inner ${inner_lists})
    get_filename_component(folder ${inner} DIRECTORY)
    list(FILTER files EXCLUDE REGEX "^${folder}/")
  endforeach()
  get_directory_property(taken LUMATRA_TAKEN)
  list(REMOVE_ITEM files ${taken} "")
  set(${result} ${files} PARENT_SCOPE)
endfunction()

function(_lumatra_add_tests owner files)
  list(FILTER files INCLUDE REGEX "(^|/)tests/[^/]+\\.(cpp|c)$")
  list(TRANSFORM files REPLACE "[^/]+$" "" OUTPUT_VARIABLE folders)
  list(REMOVE_DUPLICATES folders)
  foreach(folder ${folders})
    set(sources ${files})
    list(FILTER sources INCLUDE REGEX "^${folder}")
    file(RELATIVE_PATH place ${CMAKE_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR}/${folder})
    string(REGEX REPLACE "/$" "" place ${place})
    string(REPLACE "/" "_" name ${place})

    add_executable(${name} ${sources})
    set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${LUMATRA_TEST_FOLDER})
    target_compile_options(${name} PRIVATE ${_test_optimising})
    target_link_libraries(${name} PRIVATE test_harness ${owner} ${ARG_TEST_LINKS})
    list(FILTER sources INCLUDE REGEX "\\.c$")
    set_source_files_properties(${sources} PROPERTIES SKIP_PRECOMPILE_HEADERS ON)
    if(ARG_WINDOWS)
      target_link_libraries(${name} PRIVATE Qt6::Test)
      target_precompile_headers(${name} REUSE_FROM headers_of_window_tests)
    else()
      target_precompile_headers(${name} REUSE_FROM headers_of_tests)
    endif()
    if(ARG_LOADS)
      cmake_language(EVAL CODE
        "cmake_language(DEFER DIRECTORY [[${CMAKE_SOURCE_DIR}]] CALL _lumatra_build_with ${name} ${ARG_LOADS})")
    endif()

    if(ARG_OPENGL)
      add_test(NAME ${name} COMMAND ${CMAKE_SOURCE_DIR}/scripts/with-display $<TARGET_FILE:${name}>)
    else()
      add_test(NAME ${name} COMMAND ${name})
    endif()
    set_tests_properties(${name} PROPERTIES
      TIMEOUT 900 ENVIRONMENT "LUMATRA_SOURCE=${CMAKE_SOURCE_DIR};QT_QPA_PLATFORM=offscreen")
  endforeach()
endfunction()

# Runs when all folders are read, since what is loaded may stand further up the house.
function(_lumatra_build_with target)
  add_dependencies(${target} ${ARGN})
endfunction()

function(_lumatra_add_workloads owner files)
  list(FILTER files INCLUDE REGEX "(^|/)bench/[^/]+\\.cpp$")
  if(NOT files)
    return()
  endif()
  add_library(${owner}_workloads OBJECT ${files})
  target_link_libraries(${owner}_workloads PUBLIC ${owner} ${ARG_TEST_LINKS})
  target_link_libraries(lumatra-bench PRIVATE ${owner}_workloads)
  add_executable(${owner}_bench EXCLUDE_FROM_ALL)
  target_link_libraries(${owner}_bench PRIVATE ${owner}_workloads bench_harness)
  set_target_properties(${owner}_bench PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${LUMATRA_APPLICATION_FOLDER})
endfunction()

function(lumatra_library name)
  cmake_parse_arguments(ARG "STATIC;WINDOWS;OPENGL" "" "LINKS;SOURCES;LOADS;TEST_LINKS" ${ARGN})
  if(ARG_SOURCES)
    set(files ${ARG_SOURCES})
    set_property(DIRECTORY APPEND PROPERTY LUMATRA_TAKEN ${files})
  else()
    _lumatra_own_files(files)
  endif()
  set(sources ${files})
  list(FILTER sources EXCLUDE REGEX "(^|/)(tests|bench|fuzz)/")

  if(ARG_STATIC)
    add_library(${name} STATIC ${sources})
  else()
    add_library(${name} SHARED ${sources})
    set_target_properties(${name} PROPERTIES
      PREFIX "" DEFINE_SYMBOL "" LIBRARY_OUTPUT_DIRECTORY ${LUMATRA_APPLICATION_FOLDER})
    add_dependencies(application ${name})
  endif()
  target_link_libraries(${name} PUBLIC ${ARG_LINKS})
  if(NOT name STREQUAL "luplatform")
    target_link_libraries(${name} PUBLIC luplatform)
  endif()

  if(ARG_WINDOWS)
    target_link_libraries(${name} PUBLIC ${LUMATRA_QT})
    if(NOT name STREQUAL "luplatformui")
      target_link_libraries(${name} PUBLIC luplatformui)
    endif()
    target_link_options(${name} PRIVATE -Wl,-z,nodelete)
    target_precompile_headers(${name} REUSE_FROM headers_of_windows)
    set_target_properties(${name} PROPERTIES AUTOMOC ON AUTORCC ON)
  endif()

  _lumatra_add_tests(${name} "${files}")
  _lumatra_add_workloads(${name} "${files}")
endfunction()

# The program <name> is main.cpp over the static library <name>_body, which holds all else and has the tests.
function(lumatra_program name)
  set_property(DIRECTORY APPEND PROPERTY LUMATRA_TAKEN main.cpp)
  lumatra_library(${name}_body STATIC ${ARGN} LOADS ${name})
  add_executable(${name} main.cpp)
  target_link_libraries(${name} PRIVATE ${name}_body)
  set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${LUMATRA_APPLICATION_FOLDER})
  add_dependencies(application ${name})
endfunction()

# A small library that only tests load: lumatra_test_module(fake_handler tests/modules/fake_handler.cpp).
# It lies in the folder "modules" beside the test programs. Name it under LOADS.
function(lumatra_test_module name)
  add_library(${name} SHARED ${ARGN})
  target_link_libraries(${name} PRIVATE luplatform)
  set_target_properties(${name} PROPERTIES PREFIX "" LIBRARY_OUTPUT_DIRECTORY ${LUMATRA_TEST_FOLDER}/modules)
endfunction()
