# Writes the commit's hash and date to the file `manifest`. They aren't compiled into the program, because every commit would then
# trigger a build. Without git, there is no such file.
execute_process(
    COMMAND git log -1 "--format={\"scmCommitId\": \"%h\", \"committed\": %ct}"
    WORKING_DIRECTORY ${CMAKE_CURRENT_LIST_DIR}
    RESULT_VARIABLE failure OUTPUT_VARIABLE revision OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
if(failure)
    file(REMOVE ${manifest})
else()
    file(CONFIGURE OUTPUT ${manifest} CONTENT "${revision}\n")
endif()
