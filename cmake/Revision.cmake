# Notes of which revision of the sources a build is made, and when that was committed, in a file beside the program: within it,
# each commit would have something compiled anew. Without git there is no such file.
execute_process(
    COMMAND git log -1 "--format={\"scmCommitId\": \"%h\", \"committed\": %ct}"
    WORKING_DIRECTORY ${CMAKE_CURRENT_LIST_DIR}
    RESULT_VARIABLE failure OUTPUT_VARIABLE revision OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
if(failure)
    file(REMOVE ${manifest})
else()
    file(CONFIGURE OUTPUT ${manifest} CONTENT "${revision}\n")
endif()
