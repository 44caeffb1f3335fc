/*
 * Keeps the entries in a linked list, which gives the order, and a hash index from each key to its
 * list position, which gives the lookup. List iterators stay valid while other entries come and
 * go, so the index can store them. Every change has to reach both.
 */
#pragma once

#include <cstddef>
#include <list>
#include <unordered_map>
#include <utility>

namespace engine {

// A map that is walked in the order of insertion. Setting an existing key keeps its place.
template <class K, class V>
class OrderedMap {
  using Items = std::list<std::pair<const K, V>>;

 public:
  using iterator = typename Items::iterator;
  using const_iterator = typename Items::const_iterator;

  OrderedMap() = default;
  // Built anew by insertion: a copied index would still point into the other map's list.
  OrderedMap(const OrderedMap& other) {
    for (const auto& [key, value] : other.items_) set(key, value);
  }
  OrderedMap(OrderedMap&& other) noexcept = default;
  // The argument is already a copy or a moved map, and swapped iterators follow their items.
  OrderedMap& operator=(OrderedMap other) noexcept {
    items_.swap(other.items_);
    index_.swap(other.index_);
    return *this;
  }

  V& operator[](const K& key) {
    // A missing key is added at the end with a default value, so use find to look without adding.
    if (const auto found = index_.find(key); found != index_.end()) return found->second->second;
    const auto item =
        items_.emplace(items_.end(), std::piecewise_construct, std::forward_as_tuple(key), std::forward_as_tuple());
    index_.emplace(key, item);
    return item->second;
  }
  void set(const K& key, V value) { (*this)[key] = std::move(value); }
  V* find(const K& key) {
    const auto found = index_.find(key);
    return found == index_.end() ? nullptr : &found->second->second;
  }
  const V* find(const K& key) const { return const_cast<OrderedMap*>(this)->find(key); }
  bool contains(const K& key) const { return index_.contains(key); }
  bool erase(const K& key) {
    const auto found = index_.find(key);
    if (found == index_.end()) return false;
    items_.erase(found->second);
    index_.erase(found);
    return true;
  }
  iterator erase(iterator at) {
    // The index goes first, as the key dies with the item.
    index_.erase(at->first);
    return items_.erase(at);
  }
  void clear() {
    items_.clear();
    index_.clear();
  }
  size_t size() const { return items_.size(); }
  bool empty() const { return items_.empty(); }

  iterator begin() { return items_.begin(); }
  iterator end() { return items_.end(); }
  const_iterator begin() const { return items_.begin(); }
  const_iterator end() const { return items_.end(); }

 private:
  Items items_;
  std::unordered_map<K, iterator> index_;
};

}  // namespace engine
