#pragma once

#include <algorithm>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "module/PTControl/QNPTColumn.h"
#include "module/PTControl/QNPTController.h"
#include "module/model/QNDictionary.h"

// One row of the message `Row`, read through its columns.
template <class Row>
class QNPTItem final : public QNPTDelegateGetCCString {
 public:
  explicit QNPTItem(const Row* row) : row_(row) {}

  std::string getString(std::string_view column) const override {
    for (const QNPTColumn<Row>& one : QNPTColumns<Row>::list) {
      if (one.name == column) return one.read(*row_);
    }
    return {};
  }

 private:
  const Row* row_;
};

// A typed table: the message `Dict` of its file with an index over its rows. `idOf` reads the number of a row.
template <class Dict, auto idOf>
class QNPT final : public QNPTDelegateGetItem {
  using Row = std::remove_cvref_t<decltype(std::declval<Dict>().elements(0))>;

 public:
  bool parse(const std::string& bytes) { return dict_.ParseFromString(bytes); }

  // A row for each dictionary in it. The first column is the row's id; where that is left out, its key is.
  void fill(const QNDictionary& rows) {
    for (unsigned i = 0; i < rows.count(); ++i) {
      const QNDictionary* cells = rows.objectAtIndex(i);
      if (!cells) continue;  // "version"
      Row& row = *dict_.add_elements();
      QNPTColumns<Row>::list[0].write(row, rows.keyAtIndex(i));
      for (const QNPTColumn<Row>& column : QNPTColumns<Row>::list) {
        const std::string text = cells->getString(column.name);
        if (!text.empty()) column.write(row, text);
      }
    }
  }

  void buildIndex() {
    rows_.reserve(static_cast<size_t>(dict_.elements_size()));
    index_.reserve(rows_.capacity());
    for (const Row& row : dict_.elements()) {
      index_.push_back({(row.*idOf)(), static_cast<unsigned>(rows_.size())});
      rows_.emplace_back(&row);
    }
    // Most files are in order already.
    if (!std::is_sorted(index_.begin(), index_.end())) std::sort(index_.begin(), index_.end());
  }

  unsigned count() const override { return static_cast<unsigned>(rows_.size()); }
  const QNPTDelegateGetCCString* objectAtIndex(unsigned index) const override {
    return index < rows_.size() ? &rows_[index] : nullptr;
  }
  uint32_t idAtIndex(unsigned index) const override { return (dict_.elements(static_cast<int>(index)).*idOf)(); }
  const QNPTDelegateGetCCString* objectForId(uint32_t wanted) const override {
    const auto found = std::lower_bound(index_.begin(), index_.end(), Place{wanted, 0});
    return found != index_.end() && found->id == wanted ? &rows_[found->row] : nullptr;
  }

 private:
  struct Place {
    uint32_t id;
    unsigned row;
    friend auto operator<=>(const Place&, const Place&) = default;
  };

  Dict dict_;
  std::vector<QNPTItem<Row>> rows_;
  std::vector<Place> index_;  // by id, then by place in the file
};
