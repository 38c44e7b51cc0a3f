# One folder, one target: the folder's sources, its headers for whoever links it.
include_guard()

# Only the headers of a library of the platform count, so a real host's library can take a stand-in's place: with
# ZMV_HOST_PREFIX set, <prefix>/include and <prefix>/lib/lib<name>.so are used and the stand-in is not built.
set(ZMV_HOST_PREFIX "" CACHE PATH "Where the host's own libraries are installed; empty: build the stand-ins")

add_custom_target(plugins) # all of them
set(ZMV_PLUGINS ${PROJECT_BINARY_DIR}/plugins)
file(MAKE_DIRECTORY ${ZMV_PLUGINS})

# For a real host the plug-ins' libraries stand beside them, in a folder that may be moved.
if(ZMV_HOST_PREFIX)
    set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${ZMV_PLUGINS})
    set(CMAKE_INSTALL_RPATH $ORIGIN ${ZMV_HOST_PREFIX}/lib)
    set(CMAKE_BUILD_WITH_INSTALL_RPATH ON)
endif()

function(_zmv_add name type)
    cmake_parse_arguments(arg "" "" "SOURCES;LINKS;PRIVATE_LINKS" ${ARGN})
    if(NOT arg_SOURCES)
        file(GLOB arg_SOURCES CONFIGURE_DEPENDS *.cpp)
    endif()
    add_library(${name} ${type} ${arg_SOURCES})
    target_include_directories(${name} PUBLIC ${CMAKE_CURRENT_SOURCE_DIR})
    target_link_libraries(${name} PUBLIC ${arg_LINKS} PRIVATE ${arg_PRIVATE_LINKS})
    set_property(GLOBAL APPEND PROPERTY ZMV_PLUGIN_FILES lib${name}.so)
endfunction()

# zmv_library(<name> [SOURCES ...] [LINKS ...] [PRIVATE_LINKS ...]): a shared library of the system, made of all sources
# of the folder unless they are given.
function(zmv_library name)
    _zmv_add(${name} SHARED ${ARGN})
endfunction()

# zmv_headers(<name> [LINKS ...]): a folder of headers only.
function(zmv_headers name)
    cmake_parse_arguments(arg "" "" "LINKS" ${ARGN})
    add_library(${name} INTERFACE)
    target_include_directories(${name} INTERFACE ${CMAKE_CURRENT_SOURCE_DIR})
    target_link_libraries(${name} INTERFACE ${arg_LINKS})
endfunction()

# zmv_platform_library(<name> [LINKS ...] [PRIVATE_LINKS ...]): a library that a real host brings along.
function(zmv_platform_library name)
    if(NOT ZMV_HOST_PREFIX)
        _zmv_add(${name} SHARED ${ARGN})
        return()
    endif()
    cmake_parse_arguments(arg "" "" "LINKS;PRIVATE_LINKS" ${ARGN})
    find_library(library ${name} PATHS ${ZMV_HOST_PREFIX}/lib REQUIRED NO_DEFAULT_PATH NO_CACHE)
    add_library(${name} INTERFACE)
    target_include_directories(${name} INTERFACE ${ZMV_HOST_PREFIX}/include)
    target_link_libraries(${name} INTERFACE ${library} ${arg_LINKS})
endfunction()

# All plug-ins live in one process, so nothing but the four entry points may be visible of each.
function(zmv_export_entry_points name)
    target_link_options(${name} PRIVATE -Wl,--version-script=${PROJECT_SOURCE_DIR}/cmake/plugin.map)
    set_target_properties(${name} PROPERTIES LINK_DEPENDS ${PROJECT_SOURCE_DIR}/cmake/plugin.map)
endfunction()

# zmv_plugin(<name> [TEST] [FOLDERS ...] [LINKS ...]): a provider plug-in, with its sources in these folders, too. It
# carries the common entry code and exports the four entry points. One of the tests is no part of the product. Tests name
# either by its folder.
function(zmv_plugin name)
    cmake_parse_arguments(arg "TEST" "" "FOLDERS;LINKS" ${ARGN})
    list(TRANSFORM arg_FOLDERS APPEND /*.cpp OUTPUT_VARIABLE patterns)
    file(GLOB sources CONFIGURE_DEPENDS *.cpp ${patterns})
    add_library(${name} MODULE ${sources} ${PROJECT_SOURCE_DIR}/common/framework/entry/entry.cpp)
    target_include_directories(${name} PRIVATE . ${arg_FOLDERS})
    target_link_libraries(${name} PRIVATE ZMVCommon ${arg_LINKS})
    zmv_export_entry_points(${name})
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

# What removed providers left among the plug-ins would still be loaded.
function(zmv_remove_old_plugins)
    get_property(present GLOBAL PROPERTY ZMV_PLUGIN_FILES)
    file(GLOB old RELATIVE ${ZMV_PLUGINS} ${ZMV_PLUGINS}/*)
    list(REMOVE_ITEM old ${present})
    foreach(file ${old})
        file(REMOVE ${ZMV_PLUGINS}/${file})
    endforeach()
endfunction()

# One by one: a build that isn't complete can't be installed.
function(zmv_install_plugins)
    get_property(files GLOBAL PROPERTY ZMV_PLUGIN_FILES)
    list(TRANSFORM files PREPEND ${ZMV_PLUGINS}/)
    install(FILES ${files} DESTINATION .)
    list(FILTER files EXCLUDE REGEX "\\.(so|classes)$")
    install(PROGRAMS ${files} DESTINATION .) # again, with their run bits
endfunction()
