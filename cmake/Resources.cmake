# albumist_resources(NAME SOURCES ... [OUTPUT FILE] [LIBRARY TARGET])
# Builds the resource container NAME.res beside the programs, from text sources (tools/resources). The
# target NAME_resources stands for it; a program that needs it adds it with add_dependencies.
# Whoever links the LIBRARY gets the container built, and for each source FOLDER/NAME.txt the header
# "FOLDER/NAME.h" with its names as constants.
function(albumist_resources name)
    cmake_parse_arguments(ARG "" "OUTPUT;LIBRARY" "SOURCES" ${ARGN})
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
    if(ARG_LIBRARY)
        albumist_resource_names(${ARG_LIBRARY} ${sources})
        add_dependencies(${ARG_LIBRARY} ${name}_resources)
    endif()
endfunction()

function(albumist_resource_names library)
    file(RELATIVE_PATH room ${CMAKE_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
    set(folder ${CMAKE_BINARY_DIR}/generated/${room})
    set(headers)
    foreach(source ${ARGN})
        get_filename_component(name ${source} NAME_WE)
        list(APPEND headers ${folder}/${name}.h)
    endforeach()
    set(stamp ${CMAKE_CURRENT_BINARY_DIR}/${library}.stamp)
    add_custom_command(
        OUTPUT ${stamp}
        BYPRODUCTS ${headers}
        COMMAND compile_resources --headers ${folder} ${ARGN}
        COMMAND ${CMAKE_COMMAND} -E touch ${stamp}
        DEPENDS compile_resources ${ARGN}
        COMMENT "Writing the names of ${room}"
        VERBATIM)
    add_custom_target(${library}_names DEPENDS ${stamp})
    add_library(${library} INTERFACE)
    target_include_directories(${library} INTERFACE ${CMAKE_BINARY_DIR}/generated)
    add_dependencies(${library} ${library}_names)
endfunction()
