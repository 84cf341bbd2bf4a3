# Joins lists of sentences into the message file: cmake "-DLISTS=a/messages.txt;b/messages.txt" -DOUTPUT=file -P this
# A line of a list is a message number (decimal or 0x...), a blank and a sentence; "#" begins a comment line.
cmake_minimum_required(VERSION 3.25)

set(highest_number 4095)
set(longest_sentence 250) # with its line end it fits the 256 bytes that callers give
set(messages "")

foreach(list ${LISTS})
  file(READ ${list} rest)
  # Line by line off the text, since a CMake list would break at semicolons and brackets.
  while(rest MATCHES "^[\r\n]*([^\r\n]+)(.*)$")
    set(line "${CMAKE_MATCH_1}")
    set(rest "${CMAKE_MATCH_2}")
    if(line MATCHES "^ *(#|$)")
      continue()
    elseif(NOT line MATCHES "^(0x[0-9A-Fa-f]+|[0-9]+) +([^ ].*)$")
      message(FATAL_ERROR "${list}: not a number and a sentence: ${line}")
    endif()
    set(given ${CMAKE_MATCH_1})
    set(sentence "${CMAKE_MATCH_2}")
    math(EXPR number ${given})
    string(LENGTH "${sentence}" length)

    if(DEFINED home_of_${number})
      message(FATAL_ERROR "Message ${given} is given twice: in ${home_of_${number}} and in ${list}")
    elseif(number GREATER highest_number)
      message(FATAL_ERROR "${list}: ${given} is no message number, which has 12 bits")
    elseif(length GREATER longest_sentence)
      message(FATAL_ERROR "${list}: the sentence of ${given} is longer than ${longest_sentence} bytes")
    endif()
    set(home_of_${number} ${list})
    string(APPEND messages "^^^${number} ${sentence}\n")
  endwhile()
endforeach()

file(WRITE ${OUTPUT} "${messages}")
