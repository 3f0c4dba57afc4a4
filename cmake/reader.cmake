# The building blocks of the house.
#
# reader_library(NAME LIBRARY ...)
#   makes the static library of src/NAME with its tests (each tests/NAME/*_test.cpp is one program)
#   and its benchmarks (bench/NAME/*.cpp make one program). Its include path holds just a link to
#   its own folder, so that a header of a library that it doesn't link to can't be included.
# reader_module(NAME USER LIBRARY ...)
#   makes the module of src/modules/NAME.cpp, which src/USER loads when it needs it: base/module.h.
# reader_place_module(NAME)
#   puts a module where the program looks for it, in the build folder and where the program is installed.
# reader_qml(NAME Module OTHER ...)
#   puts every QML file of src/NAME, from whatever folder, and its C++ types with QML_ELEMENT into the QML module
#   Reader.Module. Its files see each other; others write `import Reader.Module`, as it does with the other modules.
# reader_check_names()
#   refuses names in views that nothing gives, once all modules with views are there.
# reader_shader(NAME FILE)
#   puts a shader of src/NAME into the program, as :/shaders/FILE.qsb without its folders.
# reader_assets(NAME FOLDER FILE ...)
#   puts files that the build made into the program, as :/assets/FILE.

set(READER_WARNINGS -Wall -Wextra -Wno-unused-parameter -Wno-missing-field-initializers)
if(DEFINED ENV{READER_WERROR})
  # What a newer Qt calls old still works.
  list(APPEND READER_WARNINGS -Werror -Wno-error=deprecated-declarations)
endif()

function(reader_library name)
  set(target reader_${name})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${name}/*.cpp ${CMAKE_SOURCE_DIR}/src/${name}/*.h)
  if(NOT sources)
    add_library(${target} INTERFACE)
    set(kind INTERFACE)
  else()
    add_library(${target} STATIC ${sources})
    set(kind PUBLIC)
    target_compile_options(${target} PRIVATE ${READER_WARNINGS} -Xclang -fno-pch-timestamp)
    if(name STREQUAL "base")
      target_precompile_headers(${target} PRIVATE <pch.h>)
    else()
      target_precompile_headers(${target} REUSE_FROM reader_base)
    endif()
    # Otherwise a new header alone doesn't have moc run again.
    set(headers ${sources})
    list(FILTER headers INCLUDE REGEX "\\.h$")
    set_target_properties(${target} PROPERTIES AUTOGEN_TARGET_DEPENDS "${headers}")
  endif()

  # By a name without a path, so that every checkout's is the same.
  file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/include/pch)
  file(CREATE_LINK ${CMAKE_SOURCE_DIR}/src/pch.h ${CMAKE_BINARY_DIR}/include/pch/pch.h SYMBOLIC)
  set(include ${CMAKE_BINARY_DIR}/include/${name})
  file(MAKE_DIRECTORY ${include})
  file(CREATE_LINK ${CMAKE_SOURCE_DIR}/src/${name} ${include}/${name} SYMBOLIC)
  target_include_directories(${target} ${kind} ${include} ${CMAKE_BINARY_DIR}/include/pch)

  foreach(library ${ARGN})
    if(TARGET reader_${library})
      target_link_libraries(${target} ${kind} reader_${library})
    else()
      target_link_libraries(${target} ${kind} ${library})
    endif()
  endforeach()

  if(NOT READER_TESTS)
    return()
  endif()
  file(GLOB tests CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${name}/*_test.cpp)
  foreach(test ${tests})
    get_filename_component(program ${test} NAME_WE)
    reader_test(${name} ${program} ${test})
  endforeach()

  file(GLOB benchmarks CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/bench/${name}/*.cpp)
  if(benchmarks)
    add_executable(bench_${name} ${benchmarks})
    target_link_libraries(bench_${name} PRIVATE ${target} benchmark::benchmark_main Qt6::Test)
    target_include_directories(bench_${name} PRIVATE ${CMAKE_SOURCE_DIR}/tests)
    target_compile_options(bench_${name} PRIVATE ${READER_WARNINGS})
    set_target_properties(bench_${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bench)
  endif()
endfunction()

function(reader_module name user)
  add_library(${name} MODULE ${CMAKE_SOURCE_DIR}/src/modules/${name}.cpp)
  target_include_directories(${name} PRIVATE ${CMAKE_BINARY_DIR}/include/${user})
  target_link_libraries(${name} PRIVATE ${ARGN})
  target_compile_options(${name} PRIVATE ${READER_WARNINGS})
  reader_place_module(${name})
  add_dependencies(reader_${user} ${name})
endfunction()

function(reader_place_module name)
  set_target_properties(${name} PROPERTIES PREFIX "" LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/lib/reader)
  install(TARGETS ${name} LIBRARY DESTINATION lib/reader)
endfunction()

function(reader_qml library module)
  set(target reader_${library})
  set(folder ${CMAKE_BINARY_DIR}/qml/Reader/${module})
  file(GLOB_RECURSE views CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${library}/*.qml)
  foreach(view ${views})
    get_filename_component(name ${view} NAME)
    set_source_files_properties(${view} PROPERTIES QT_RESOURCE_ALIAS ${name})
    list(APPEND copies ${folder}/${name})
  endforeach()
  # Compiled with the program, so that a start neither reads nor checks any.
  set_target_properties(${target} PROPERTIES QT_QMLCACHEGEN_ARGUMENTS --only-bytecode)
  qt_add_qml_module(${target} URI Reader.${module} VERSION 1.0 RESOURCE_PREFIX /qml NO_PLUGIN NO_LINT
    DEPENDENCIES QtQuick ${ARGN} OUTPUT_DIRECTORY ${folder} QML_FILES ${views})
  get_target_property(sources ${target} SOURCES)
  # Qt makes a small file of each view: those of a folder are compiled as one, in a tenth of the time.
  foreach(source ${sources})
    if(source MATCHES "([^/]+)/[^/]+_qml\\.cpp$")
      set_source_files_properties(${source} PROPERTIES UNITY_GROUP ${CMAKE_MATCH_1})
    endif()
  endforeach()
  set_target_properties(${target} PROPERTIES UNITY_BUILD ON UNITY_BUILD_MODE GROUP)
  # The code that registers the types names their headers without folders.
  list(FILTER sources INCLUDE REGEX "^/.*\\.h$")
  list(TRANSFORM sources REPLACE "/[^/]*$" "" OUTPUT_VARIABLE folders)
  list(REMOVE_DUPLICATES folders)
  target_include_directories(${target} PRIVATE ${folders})

  # Where Qt has put the views together, with what it found about the types. What the modules above have may change, too.
  set(checkable ${READER_CHECKABLE} ${copies} ${folder}/${target}.qmltypes)
  set(READER_CHECKABLE ${checkable} PARENT_SCOPE)
  set(checked ${CMAKE_BINARY_DIR}/qml/${module}.checked)
  add_custom_command(OUTPUT ${checked} VERBATIM
    COMMAND ${CMAKE_SOURCE_DIR}/tools/lint $<TARGET_FILE:Qt6::qmllint> ${folder}
    COMMAND ${CMAKE_COMMAND} -E touch ${checked}
    DEPENDS ${CMAKE_SOURCE_DIR}/tools/lint ${checkable})
  add_custom_target(${library}_views ALL DEPENDS ${checked})
endfunction()

function(reader_check_names)
  set(checked ${CMAKE_BINARY_DIR}/qml/names.checked)
  add_custom_command(OUTPUT ${checked} VERBATIM
    COMMAND ${CMAKE_SOURCE_DIR}/tools/names $<TARGET_FILE:Qt6::qmllint> ${CMAKE_BINARY_DIR}/qml
    COMMAND ${CMAKE_COMMAND} -E touch ${checked}
    DEPENDS ${CMAKE_SOURCE_DIR}/tools/names ${READER_CHECKABLE})
  add_custom_target(names_in_views ALL DEPENDS ${checked})
endfunction()

function(reader_assets library folder)
  list(TRANSFORM ARGN PREPEND ${folder}/ OUTPUT_VARIABLE files)
  set_source_files_properties(${files} PROPERTIES GENERATED TRUE)
  qt_add_resources(reader_${library} ${library}_assets PREFIX /assets BASE ${folder} FILES ${files} OPTIONS --no-compress)
  add_dependencies(reader_${library} npm_assets)
endfunction()

function(reader_shader library file)
  find_program(QSB qsb HINTS /usr/lib/qt6/bin REQUIRED)
  get_filename_component(name ${file} NAME)
  set(baked ${CMAKE_BINARY_DIR}/shaders/${name}.qsb)
  file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/shaders)
  add_custom_command(OUTPUT ${baked} DEPENDS ${CMAKE_SOURCE_DIR}/src/${library}/${file}
    COMMAND ${QSB} --glsl 100es,120,150 --hlsl 50 --msl 12 -o ${baked} ${CMAKE_SOURCE_DIR}/src/${library}/${file})
  qt_add_resources(reader_${library} ${library}_shaders PREFIX /shaders BASE ${CMAKE_BINARY_DIR}/shaders FILES ${baked})
endfunction()

function(reader_test library program source)
  set(target ${library}_${program})
  add_executable(${target} ${source})
  target_link_libraries(${target} PRIVATE reader_${library} Qt6::Test)
  target_include_directories(${target} PRIVATE ${CMAKE_SOURCE_DIR}/tests)
  # -fPIC as the libraries have it, whose precompiled header it takes.
  target_compile_options(${target} PRIVATE ${READER_WARNINGS} -Xclang -fno-pch-timestamp -fPIC
    "SHELL:-include support/patience.h")
  target_precompile_headers(${target} REUSE_FROM reader_base)
  # In a header, so that only the tests that need it differ between checkouts.
  file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/include/tests/source_dir.h
    CONTENT "#define READER_SOURCE_DIR \"${CMAKE_SOURCE_DIR}\"\n")
  target_include_directories(${target} PRIVATE ${CMAKE_BINARY_DIR}/include/tests)
  set_target_properties(${target} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tests)
  # Tests never touch the user's own folders, and find nothing of the run before.
  set(home ${CMAKE_BINARY_DIR}/tests/home/${target})
  add_test(NAME ${library}/${program} COMMAND sh -c "rm -rf '${home}' && exec '$<TARGET_FILE:${target}>'")
  # Only what hangs meets the time limit, however busy the machine is. Qt's own, of five minutes for a function, may count those
  # before it, too.
  set_tests_properties(${library}/${program} PROPERTIES
    TIMEOUT 1200
    ENVIRONMENT "HOME=${home};XDG_CONFIG_HOME=${home}/.config;XDG_DATA_HOME=${home}/.local/share;XDG_CACHE_HOME=${home}/.cache;QT_QPA_PLATFORM=offscreen;LC_ALL=C.UTF-8;QTEST_FUNCTION_TIMEOUT=1200000;UBSAN_OPTIONS=print_stacktrace=1;ASAN_OPTIONS=detect_leaks=0")
endfunction()
