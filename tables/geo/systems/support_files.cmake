# Makes what is derived from coordsys.def: its text for compiling in, and the projection list file.

set(_definition ${CMAKE_CURRENT_LIST_DIR}/coordsys.def)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${_definition})
file(READ ${_definition} _text)
file(CONFIGURE OUTPUT generated/coordsys_def.inc CONTENT "R\"def(@_text@)def\"\n" @ONLY)
target_include_directories(Tabrix PRIVATE ${CMAKE_CURRENT_BINARY_DIR}/generated)
configure_file(${_definition} ${LUMATRA_APPLICATION_FOLDER}/coordsys.def COPYONLY)

set(_list "")
macro(_category name)
  string(APPEND _list "\"--- ${name} ---\"\n")
endmacro()
macro(_member name values)
  string(APPEND _list "\"${name}\", ${values}\n")
endmacro()

# Every datum with a known shift; its name opens its line's comment.
_category("Longitude / Latitude")
_member("Longitude / Latitude" "1, 0")
file(STRINGS ${_definition} _datums REGEX "^datum [^?]*#")
foreach(_line ${_datums})
  string(REGEX MATCH "^datum +([0-9]+)[^#]*# ([^ ]+( [^ ]+)*)" _line "${_line}")
  set(_name_of_${CMAKE_MATCH_1} "${CMAKE_MATCH_2}")
  _member("Longitude / Latitude (${CMAKE_MATCH_2})" "1, ${CMAKE_MATCH_1}")
endforeach()

macro(_utm_zones datum first last with_south)
  _category("Universal Transverse Mercator (${_name_of_${datum}})")
  foreach(_zone RANGE ${first} ${last})
    math(EXPR _meridian "6 * ${_zone} - 183")
    set(_values "8, ${datum}, 7, ${_meridian}, 0, 0.9996, 500000")
    _member("UTM Zone ${_zone}, Northern Hemisphere (${_name_of_${datum}})" "${_values}, 0")
    if(${with_south})
      _member("UTM Zone ${_zone}, Southern Hemisphere (${_name_of_${datum}})" "${_values}, 10000000")
    endif()
  endforeach()
endmacro()
_utm_zones(104 1 60 TRUE)
_utm_zones(62 10 19 FALSE)
_utm_zones(66 7 22 FALSE)
_utm_zones(74 1 23 FALSE)

_category("National grids")
_member("British National Grid" "8, 79, 7, -2, 49, 0.9996012717, 400000, -100000")
_member("Swedish National Grid (RT90)" "8, 112, 7, 15.8082777778, 0, 1, 1500000, 0")
_member("French Lambert Zone II" "3, 1002, 7, 0, 46.8, 45.898918964419, 47.696014502038, 600000, 2200000")

# The first is what whoever chooses the category gets, and most site grids are in metres.
_category("Non-Earth")
foreach(_unit "7:meters" "0:miles" "1:kilometers" "2:inches" "3:feet" "4:yards" "5:millimeters" "6:centimeters"
    "8:US survey feet" "9:nautical miles" "30:links" "31:chains" "32:rods")
  string(REGEX MATCH "([0-9]+):(.*)" _unit "${_unit}")
  _member("Non-Earth (${CMAKE_MATCH_2})" "0, ${CMAKE_MATCH_1}")
endforeach()

file(CONFIGURE OUTPUT ${LUMATRA_APPLICATION_FOLDER}/KESTOVAW.PRJ CONTENT "${_list}" @ONLY NEWLINE_STYLE CRLF)
