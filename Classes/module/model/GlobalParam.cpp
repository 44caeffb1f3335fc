/*
 * Fetches a parameter's text with `getGlobalValue` and converts it on every call; nothing is kept
 * here between calls.
 */
#include "module/model/GlobalParam.h"

#include "Hub.h"
#include "module/model/QNCfgQryInterface.h"
#include "module/model/QNTextReader.h"

uint32_t globalParam::number(const std::string& name) { return QNTextReader::toUInt(tables().getGlobalValue(name)); }

int32_t globalParam::signedNumber(const std::string& name) {
  return QNTextReader::toInt(tables().getGlobalValue(name));
}
