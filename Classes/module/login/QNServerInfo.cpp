/*
 * Holds one shared record, made on first request; purging it invalidates pointers handed out
 * before.
 */
#include "module/login/QNServerInfo.h"

#include <memory>

namespace {
std::unique_ptr<QNServerInfo> shared;
}

QNServerInfo* QNServerInfo::ShareServerInfo() {
  if (!shared) shared = std::make_unique<QNServerInfo>();
  return shared.get();
}

void QNServerInfo::purge() { shared.reset(); }
