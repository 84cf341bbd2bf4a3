# Runs join_messages.cmake on small lists in the current folder.
cmake_minimum_required(VERSION 3.25)

function(join first second)
  file(WRITE first.txt "${first}")
  file(WRITE second.txt "${second}")
  execute_process(COMMAND ${CMAKE_COMMAND} "-DLISTS=first.txt;second.txt" -DOUTPUT=joined.msg
    -P ${CMAKE_CURRENT_FUNCTION_LIST_DIR}/../join_messages.cmake RESULT_VARIABLE failed ERROR_VARIABLE complaint)
  set(failed ${failed} PARENT_SCOPE)
  set(complaint "${complaint}" PARENT_SCOPE)
endfunction()

join("# comment\n0x102 One; [two.\n\n" "0 Three.")
file(READ joined.msg joined)
if(failed OR NOT joined STREQUAL "^^^258 One; [two.\n^^^0 Three.\n")
  message(FATAL_ERROR "Sound lists gave: ${joined}${complaint}")
endif()

string(REPEAT "x" 251 too_long)
foreach(bad "258 The same number in decimal." "No number." "0x1000 Too large." "5 ${too_long}")
  join("0x102 One.\n" "${bad}\n")
  if(NOT failed)
    message(FATAL_ERROR "This line was taken: ${bad}")
  endif()
endforeach()
