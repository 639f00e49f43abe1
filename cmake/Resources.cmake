# albumist_resources(NAME SOURCES ... [OUTPUT FILE])
# Builds the resource container NAME.res beside the programs, from text sources (tools/resources). The
# target NAME_resources stands for it; a program that needs it adds it with add_dependencies.
function(albumist_resources name)
    cmake_parse_arguments(ARG "" "OUTPUT" "SOURCES" ${ARGN})
    if(NOT ARG_OUTPUT)
        set(ARG_OUTPUT ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/${name}.res)
    endif()
    set(sources)
    foreach(source ${ARG_SOURCES})
        get_filename_component(source ${source} ABSOLUTE)
        list(APPEND sources ${source})
    endforeach()
    set(dependencies ${CMAKE_CURRENT_BINARY_DIR}/${name}.res.d)
    add_custom_command(
        OUTPUT ${ARG_OUTPUT}
        COMMAND compile_resources ${ARG_OUTPUT} --depfile ${dependencies} ${sources}
        DEPENDS compile_resources ${sources}
        DEPFILE ${dependencies}
        COMMENT "Building resources ${name}.res"
        VERBATIM)
    add_custom_target(${name}_resources ALL DEPENDS ${ARG_OUTPUT})
endfunction()
