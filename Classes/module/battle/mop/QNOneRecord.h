#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "module/battle/result/CltBattleResult.h"
#include "pb/mop.pb.h"

// What one sweep of a copy has brought.
struct QNOneRecord {
  int32_t count = 0;  // its number within the run
  int32_t yueli = 0;
  int32_t exp = 0;
  int32_t gold = 0;  // copper, in spite of its name
  std::vector<CltBattleResult> awards;

  static std::optional<QNOneRecord> createWithData(const Quen::Msg::MopOneRecord* record) {
    if (!record) return std::nullopt;
    QNOneRecord one{record->count(), record->yueli(), record->exp(), record->gold(), {}};
    for (const auto& award : record->awarditems()) one.awards.push_back(CltBattleResult::create(award));
    return one;
  }
};

// Room for the records of a run. It begins empty, whatever the server has told.
struct QNMopCfg {
  std::vector<QNOneRecord> records;

  static std::optional<QNMopCfg> createWithData(const Quen::Msg::MopRecords* told) {
    return told ? std::optional(QNMopCfg{}) : std::nullopt;
  }
};
