# Runs the message compiler on all .msg files of `folder` when one of them or the compiler has changed. Gives the
# sources it writes in `sources`; their headers stand below `output`.
find_package(Python3 3.10 REQUIRED COMPONENTS Interpreter)

function(client_messages folder output sources)
  file(GLOB messages CONFIGURE_DEPENDS ${folder}/*.msg)
  file(GLOB compiler CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tools/msgc/*.py)
  set(made ${output}/net/NetMsgDef.h ${output}/net/MsgInfos.cpp)
  foreach(file ${messages})
    get_filename_component(name ${file} NAME_WE)
    list(APPEND made ${output}/net/msg/${name}.h ${output}/net/msg/${name}.cpp)
  endforeach()
  add_custom_command(OUTPUT ${made}
                     COMMAND Python3::Interpreter ${CMAKE_SOURCE_DIR}/tools/msgc/msgc.py ${output} ${messages}
                     DEPENDS ${messages} ${compiler} COMMENT "Messages")
  set(${sources} ${made} PARENT_SCOPE)
endfunction()
