# Writes the names of the language module's texts as variables of a script.
#   cmake -DLANGUAGE=FOLDER -DOUTPUT=FILE -P text_ids.cmake
file(GLOB sources ${LANGUAGE}/*.txt)
set(script "")
foreach(source ${sources})
    file(READ ${source} texts)
    string(REGEX MATCHALL "\nstring +IDS_[A-Z0-9_]+=[0-9]+" names "\n${texts}")
    foreach(name ${names})
        string(REGEX REPLACE "\nstring +" "extern " name ${name})
        string(APPEND script "${name};\n")
    endforeach()
endforeach()
file(WRITE ${OUTPUT} "${script}")
