# reflect(TARGET FOLDER...): runs the header tool on the headers in the folders, and adds the generated code to the target.
#
# Has to be called after `reflect` of all libraries that the target uses, because their types have to be known.
function(reflect target)
	set(output ${CMAKE_CURRENT_BINARY_DIR}/${target}.reflection)
	get_property(below GLOBAL PROPERTY REFLECTED_LIBRARIES)

	# About ten headers share one generated source file, which halves the compile time.
	list(TRANSFORM ARGN PREPEND ${CMAKE_CURRENT_SOURCE_DIR}/ OUTPUT_VARIABLE folders)
	execute_process(COMMAND grep -rlF --include=*.h .generated.h ${folders} OUTPUT_VARIABLE headers ERROR_QUIET)
	string(REGEX MATCHALL "\n" headers "${headers}")
	list(LENGTH headers count)
	if(count EQUAL 0)
		return()
	endif()
	math(EXPR count "(${count} + 9) / 10")

	set(sources)
	foreach(number RANGE 1 ${count})
		list(APPEND sources ${output}/${target}.${number}.gen.cpp)
	endforeach()
	set(uses)
	foreach(index ${below})
		list(APPEND uses -uses ${index})
	endforeach()
	add_custom_command(
		OUTPUT ${output}/${target}.types ${sources}
		COMMAND HeaderTool ${target} ${output} ${count} ${output}/${target}.d ${uses} ${folders}
		DEPENDS HeaderTool ${below}
		DEPFILE ${output}/${target}.d
		COMMENT "Reflecting ${target}"
		VERBATIM)
	# A separate target without other dependencies. Otherwise the command would wait until all used libraries are linked, and the sources of
	# the target would wait for the command.
	add_custom_target(${target}Types DEPENDS ${output}/${target}.types)
	target_sources(${target} PRIVATE ${sources})
	target_include_directories(${target} PUBLIC ${output})

	get_target_property(type ${target} TYPE)
	if(NOT type STREQUAL EXECUTABLE)
		set_property(GLOBAL APPEND PROPERTY REFLECTED_LIBRARIES ${output}/${target}.types)
	endif()
endfunction()
