# Writes OUTPUT: for the row message of SCHEMA, each column's name and how to read and write it. Messages of the lite runtime
# don't know their fields' names, and nobody should have to keep two lists alike.
file(STRINGS ${SCHEMA} lines)
get_filename_component(file ${SCHEMA} NAME_WLE)

set(columns "")
foreach(line IN LISTS lines)
  if(line MATCHES "^message ([A-Za-z_0-9]+)Item {")
    set(row ${CMAKE_MATCH_1}Item)
  elseif(line MATCHES "^  (required|optional) [a-z0-9]+ ([A-Za-z_0-9]+) = ")
    set(name ${CMAKE_MATCH_2})
    string(TOLOWER ${name} accessor)
    if(accessor STREQUAL "int")  # a word of the language
      set(accessor int_)
    endif()
    string(APPEND columns "      {\"${name}\", [](const ${row}& row) { return row.has_${accessor}() ? "
                          "qnCellText(row.${accessor}()) : std::string(); },\n"
                          "       [](${row}& row, const std::string& text) { "
                          "row.set_${accessor}(qnCellValue(text, row.${accessor}())); }},\n")
  endif()
endforeach()

if(NOT row)  # no typed table
  file(WRITE ${OUTPUT} "")
  return()
endif()

file(WRITE ${OUTPUT} "// Made from ${file}.proto.
#pragma once

#include \"Pt/${file}.pb.h\"
#include \"module/PTControl/QNPTColumn.h\"

template <>
struct QNPTColumns<${row}> {
  static constexpr QNPTColumn<${row}> list[] = {
${columns}  };
};
")
