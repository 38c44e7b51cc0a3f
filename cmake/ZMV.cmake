# Functions that add the targets of the suite. By default, a target consists of the sources in its folder. Targets that
# link a library can include the headers in the library's folder.
include_guard()

# A real server provides some libraries that give access to its hardware. If ZMV_HOST_PREFIX is set, the suite is built
# with the headers in <prefix>/include and the libraries in <prefix>/lib. If it is empty, simulated versions of these
# libraries are built instead.
set(ZMV_HOST_PREFIX "" CACHE PATH "The folder with the libraries of a real server, or empty for a simulated server")

add_custom_target(plugins) # builds all plug-ins
set(ZMV_PLUGINS ${PROJECT_BINARY_DIR}/plugins)
file(MAKE_DIRECTORY ${ZMV_PLUGINS})

# The plug-ins for a real server are installed in one folder together with the libraries of the suite. They find these
# libraries relative to their own place, so the folder can be moved.
if(ZMV_HOST_PREFIX)
    set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${ZMV_PLUGINS})
    set(CMAKE_INSTALL_RPATH $ORIGIN ${ZMV_HOST_PREFIX}/lib)
    set(CMAKE_BUILD_WITH_INSTALL_RPATH ON)
endif()

# Adds a shared library: zmv_library(<name> [SOURCES ...] [LINKS ...] [PRIVATE_LINKS ...]). By default, the library
# consists of all sources in the folder. Targets that use the library are also linked with its LINKS, but not with its
# PRIVATE_LINKS.
function(zmv_library name)
    cmake_parse_arguments(arg "" "" "SOURCES;LINKS;PRIVATE_LINKS" ${ARGN})
    if(NOT arg_SOURCES)
        file(GLOB arg_SOURCES CONFIGURE_DEPENDS *.cpp)
    endif()
    add_library(${name} SHARED ${arg_SOURCES})
    target_include_directories(${name} PUBLIC ${CMAKE_CURRENT_SOURCE_DIR})
    target_link_libraries(${name} PUBLIC ${arg_LINKS} PRIVATE ${arg_PRIVATE_LINKS})
    set_property(GLOBAL APPEND PROPERTY ZMV_PLUGIN_FILES lib${name}.so)
endfunction()

# Adds a library that only consists of headers: zmv_headers(<name> [LINKS ...]).
function(zmv_headers name)
    cmake_parse_arguments(arg "" "" "LINKS" ${ARGN})
    add_library(${name} INTERFACE)
    target_include_directories(${name} INTERFACE ${CMAKE_CURRENT_SOURCE_DIR})
    target_link_libraries(${name} INTERFACE ${arg_LINKS})
endfunction()

# Adds a library that a real server provides: zmv_platform_library(<name> [LINKS ...] [PRIVATE_LINKS ...]). The sources
# in the folder are the simulated version. If ZMV_HOST_PREFIX is set, the library of the real server is used instead.
# The plug-ins for a real server are built with copies of the folder's headers, but the classes in the libraries of the
# real server have other private members. Therefore, the headers must not define functions that use private members.
# Don't remove private members that seem to be unused: a plug-in reserves as much memory for an object as the header
# requires, and the library of the real server writes to this memory.
function(zmv_platform_library name)
    if(NOT ZMV_HOST_PREFIX)
        zmv_library(${name} ${ARGN})
        return()
    endif()
    cmake_parse_arguments(arg "" "" "LINKS;PRIVATE_LINKS" ${ARGN})
    find_library(library ${name} PATHS ${ZMV_HOST_PREFIX}/lib REQUIRED NO_DEFAULT_PATH NO_CACHE)
    add_library(${name} INTERFACE)
    target_include_directories(${name} INTERFACE ${ZMV_HOST_PREFIX}/include)
    target_link_libraries(${name} INTERFACE ${library} ${arg_LINKS})
endfunction()

# Hides all symbols of a plug-in except its four entry points. Some object managers load all plug-ins into one process,
# where symbols of the same name would be confused.
function(zmv_export_entry_points name)
    target_link_options(${name} PRIVATE -Wl,--version-script=${PROJECT_SOURCE_DIR}/cmake/plugin.map)
    set_target_properties(${name} PROPERTIES LINK_DEPENDS ${PROJECT_SOURCE_DIR}/cmake/plugin.map)
endfunction()

# Adds a plug-in: zmv_plugin(<name> [TEST] [FOLDERS ...] [LINKS ...]). It consists of the sources in its folder and in
# the subfolders FOLDERS, and of the file entry.cpp, which defines the entry points. With TEST, the plug-in is only used
# by tests and isn't installed. The function zmv_provider_test() refers to a plug-in by the name of its folder.
function(zmv_plugin name)
    cmake_parse_arguments(arg "TEST" "" "FOLDERS;LINKS" ${ARGN})
    list(TRANSFORM arg_FOLDERS APPEND /*.cpp OUTPUT_VARIABLE patterns)
    file(GLOB sources CONFIGURE_DEPENDS *.cpp ${patterns})
    add_library(${name} MODULE ${sources} ${PROJECT_SOURCE_DIR}/common/framework/entry/entry.cpp)
    target_include_directories(${name} PRIVATE . ${arg_FOLDERS})
    target_link_libraries(${name} PRIVATE ZMVCommon ${arg_LINKS})
    zmv_export_entry_points(${name})
    # When the object manager unloads the plug-in, the code stays in memory, because a thread may still be waiting for
    # hardware that hangs.
    target_link_options(${name} PRIVATE -Wl,-z,nodelete)
    cmake_path(GET CMAKE_CURRENT_SOURCE_DIR FILENAME folder)
    set_property(GLOBAL PROPERTY ZMV_PLUGIN_${folder} ${name})
    if(arg_TEST)
        set_target_properties(${name} PROPERTIES LIBRARY_OUTPUT_DIRECTORY ${CMAKE_CURRENT_BINARY_DIR})
        return()
    endif()
    add_dependencies(plugins ${name})
    set_target_properties(${name} PROPERTIES LIBRARY_OUTPUT_DIRECTORY ${ZMV_PLUGINS})
    file(GLOB registrations RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} CONFIGURE_DEPENDS *.classes)
    foreach(file ${registrations})
        configure_file(${file} ${ZMV_PLUGINS}/ COPYONLY)
    endforeach()
    set_property(GLOBAL APPEND PROPERTY ZMV_PLUGIN_FILES lib${name}.so ${registrations})
endfunction()

# Removes plug-ins from the build folder that the suite no longer has. The object manager would still load them.
function(zmv_remove_old_plugins)
    get_property(current_files GLOBAL PROPERTY ZMV_PLUGIN_FILES)
    file(GLOB old_files RELATIVE ${ZMV_PLUGINS} ${ZMV_PLUGINS}/*)
    list(REMOVE_ITEM old_files ${current_files})
    foreach(file ${old_files})
        file(REMOVE ${ZMV_PLUGINS}/${file})
    endforeach()
endfunction()

# Lets "cmake --install" copy the plug-ins and the libraries of the suite. The files are listed one by one, so that the
# installation fails if one of them hasn't been built.
function(zmv_install_plugins)
    get_property(files GLOBAL PROPERTY ZMV_PLUGIN_FILES)
    list(TRANSFORM files PREPEND ${ZMV_PLUGINS}/)
    install(FILES ${files} DESTINATION .)
    # Install the programs again, because install(FILES) doesn't make them executable.
    list(FILTER files EXCLUDE REGEX "\\.(so|classes)$")
    install(PROGRAMS ${files} DESTINATION .)
endfunction()
