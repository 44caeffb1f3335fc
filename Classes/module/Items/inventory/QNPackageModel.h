#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"
#include "module/Items/inventory/GridItemData.h"
#include "module/common/panel/Patience.h"
#include "module/model/CCSvrMsg.h"

class QNPTController;
class QNTextReader;
class QNPbDictListController;

// The lists of items that a grid can show. Every grid and query names its list by this number.
enum QNPACKAGETYPE {
  PACKAGE_NPC_SHOP = 0,
  PACKAGE_BAG = 1,
  PACKAGE_DEPOT = 2,
  PACKAGE_MYSTERY_SHOP = 3,
  PACKAGE_FAST_SALE = 4,
  PACKAGE_WEARABLE = 5,  // equipment in the bag that the current master can wear
  PACKAGE_WORN = 6,      // by the current master
  PACKAGE_COMPOUND = 7,
  PACKAGE_COMPOUND_CHOICE = 8,
  PACKAGE_OTHER_PLAYER = 9,  // worn by the one who is shown there
  PACKAGE_BAG_ITEMS = 10,    // the bag without its empty cells, newest first
};

// The slots of equipment, as the column "type" of its table names them. Lists of slots count from 0.
enum QNEQUIPType {
  EQUIP_NONE = 0,
  EQUIP_NECKLACE = 1,
  EQUIP_RING = 2,
  EQUIP_WEAPON = 3,
  EQUIP_COAT = 4,
  EQUIP_TROUSERS = 5,
  EQUIP_SHOES = 6,
};
constexpr int slotIndexOf(QNEQUIPType type) { return type - EQUIP_NECKLACE; }

// One attribute that a piece of equipment gives.
struct EquipValue {
  int attribute = 0;
  uint32_t value = 0;
  uint64_t bonus = 0;  // what its strengthening adds
};

struct ItemCost {
  uint32_t cfgId = 0;
  uint32_t count = 0;
};

// The piece in the bag that the player is being told to put on.
struct CanPutInfo {
  int32_t cellIndex = -1;  // none
  uint64_t uniqueId = 0;
  uint64_t masterId = 0;
  int32_t masterIndex = -1;
  QNEQUIPType slotType = EQUIP_NONE;
  bool improveAfter = false;
};

// All that the role owns as items, as the server last told: the bag, the depot, what the role and its pets (its
// "masters") wear, and the lists in which screens collect items for selling, smelting or feeding to pets. It also
// answers what an item is: its name, icon, quality, price. Kinds of items are numbers of Quen::Msg::EItemType; where
// a table has no row, texts are empty, numbers 0, colours white and rows null.
class QNPackageModel : public engine::Ref {
 public:
  using Cell = engine::Ptr<GridItemData>;
  using Cells = std::vector<Cell>;
  using Row = const QNTextReader*;
  static constexpr size_t kSlots = 6;           // one for each QNEQUIPType
  static constexpr size_t kMasters = 9;         // the role and eight pets
  static constexpr size_t kMostCells = 1000;    // of a package; no server opens more
  static constexpr uint32_t kLevelForGems = 5;  // of strengthening
  static constexpr uint32_t kLevelForUpgrade = 10;
  static constexpr uint32_t kAnyCell = UINT32_MAX;  // the server chooses where a thing goes
  using Slots = std::array<Cell, kSlots>;

  QNPackageModel();  // asks for the bag
  ~QNPackageModel() override;

  // --- requests (QNPackageRequests.cpp). The answer comes as a push of the changed cells and slots.
  void allCellsQry(int packageType);
  void useProps(uint32_t cellIndex, uint64_t masterId);  // also puts equipment on
  void dropItems(int packageType, uint32_t cellIndex, uint32_t count);
  void activeCells(uint32_t lastCellIndex, int packageType);
  void arrangePackage(int packageType);
  void moveItemsBagDepot(int srcPackageType, uint32_t srcCell, uint32_t dstCell, uint32_t count);
  void dragBetweenCells(int packageType, uint32_t srcCell, uint32_t dstCell);
  void saleItems(uint32_t shopId);  // the fast-sale list
  void saleItemsOnTips(uint32_t n, int packageType, uint32_t mask, uint32_t count);
  void takeOffEquip(int equipType, uint64_t masterId);
  // Where each of the four materials lies; a negative cell: not there.
  void upgradeEquip(uint64_t masterId, int equipType, const std::array<int32_t, 4>& bagCells,
                    const std::array<int32_t, 4>& depotCells);
  void improveEquip(uint64_t masterId, int slotIndex);
  void loadGem(uint64_t masterId, int slotIndex, uint32_t socket, uint32_t cellIndex);
  void unloadGem(uint64_t masterId, int slotIndex, uint32_t socket);
  void compoundEquip(uint64_t masterId, int slotIndex);  // from the compound materials
  void compoundEquipByGold(uint64_t masterId, int slotIndex);
  void buyItemsFromNPCShop(uint32_t shopId, int kind, uint32_t cfgId, uint32_t count);
  void mysteryItemListQryRqst(uint32_t shopId, uint32_t isForce);  // 1: new goods
  void buyItemsFromMysteryShop(uint32_t shopId, int kind, uint32_t cfgId, uint32_t position);
  void levelMysteryRqst();  // leaves the mystery shop
  void reqSmelt();          // the smelt list
  void reqAllEquipInfo();
  // A piece that is being put on, replaced, sold or burnt is shown where it was until the server has told. The requests
  // name only the place, where another piece may lie by then: so nobody acts on this one (`PickedItem::find`).
  bool isOnItsWay(const GridItemData& piece) const;

  // --- answers and pushes (QNPackageMessages.cpp)
  bool packageMsgProcess(const CCSvrMsg& message);  // true: screens that show items must be redrawn

  // --- what an item is (QNPackageTables.cpp)
  Row getItemDictById(int kind, uint32_t cfgId) const;
  int32_t getQualityById(int kind, uint32_t cfgId) const;
  int32_t getEquipQualityById(uint32_t cfgId) const;
  static engine::Color3 getColorByQuality(int quality);
  engine::Color3 getColorById(int kind, uint32_t cfgId) const;
  std::string getItemNameById(int kind, uint32_t cfgId) const;
  std::string getItemIconIdDictById(int kind, uint32_t cfgId) const;  // a frame's name
  std::string getItemDescriptionById(uint32_t cfgId, int kind) const;
  std::string getEquipNameById(uint32_t cfgId) const;
  uint32_t getGoldNum(int kind, uint32_t cfgId) const;  // only props have a price in gold
  uint32_t getPropGoldByID(uint32_t cfgId) const;
  uint32_t getEquipGemNum(uint32_t cfgId) const;  // sockets
  std::array<uint32_t, 3> getSocketColors(uint32_t cfgId) const;
  uint32_t getGemColorOfItem(uint32_t propsCfgId) const;  // 0: it is no gem
  Row getGemDictByCfgID(uint32_t gemId) const;
  Row getGemDictByIndexAndType(uint32_t n, int packageType) const;            // of the gem at that place
  void getGemAttr(uint32_t gemId, std::string& name, uint32_t& value) const;  // both stay for an unknown gem
  static std::string getGemAttrStringByType(int attribute);
  static std::string getEquipValue(int attribute);
  static std::string getColorStrByColorId(int color);
  uint32_t getShopItemId(uint32_t shopId, uint32_t i) const;
  Row getShopDictByShopIdAndIndex(int packageType, uint32_t shopId, uint32_t i, int32_t& kind) const;
  std::vector<EquipValue> getFixedValues(uint32_t cfgId) const;
  std::vector<EquipValue> getImprovableValues(uint32_t cfgId, uint32_t improveLevel) const;
  std::vector<ItemCost> getUpgradeMaterials(uint32_t cfgId) const;  // always four; the id 0 is none
  bool hasUpgradeMaterials(uint32_t cfgId) const;                   // it names some, and bag and depot hold all
  // The strengthening that an item has, or would have next.
  Row getImproveDictByUniquedId(int packageType, uint64_t uniqueId, bool next) const;
  Row getImproveDictAfterCompose(int packageType, uint64_t uniqueId, uint32_t cfgIdAfter) const;

  // --- cells. `n` is a place in the list of that package type; with a mask only the cells that fit it count.
  GridItemData* getItemDataByIndexAndType(uint32_t n, int packageType, uint32_t mask) const;
  Row getItemDictByIndexAndType(uint32_t n, int packageType, uint32_t mask) const;  // null for what is being sold
  GridItemData* getItemDataByUniquedIdAndType(uint64_t uniqueId, int packageType) const;
  GridItemData* getItemDataByIdAndType(uint32_t cfgId, int packageType) const;
  uint32_t getItemNums(uint32_t cfgId) const;     // in the first cell of the bag that has any
  uint64_t getItemNumById(uint32_t cfgId) const;  // props in bag and depot together
  int32_t getItemIndexById(uint32_t cfgId, int packageType) const;
  uint64_t getIdByIndex(uint32_t n, int packageType) const;
  uint32_t getImproveLevelByUid(int packageType, uint64_t uniqueId) const;
  void getGemIDsByUniquedId(uint64_t uniqueId, std::array<uint32_t, 3>& cfgIds, std::array<uint32_t, 3>& exp) const;
  bool qryHaveGemByIndex(uint32_t n, int packageType, uint32_t mask) const;
  bool qryTypeHaveGemByIndex(const GridItemData& item, uint64_t masterId) const;  // the piece that it would replace
  uint32_t getPlayerAndOnlinePkg(int propsType) const;                            // the first one in the bag
  uint32_t getShowBagNum(uint32_t mask) const;
  int32_t getIndexByBagDataIndex(int32_t cell) const;  // its place among the occupied cells
  bool bagIsFull(uint32_t n) const;                    // no more than n cells are free
  uint32_t getItemCellsNums(int packageType) const;    // how many cells its grid has

  // --- masters: the role, then its pets (QNPackageMasters.cpp, like the next)
  void setPetIdList();  // as the pet manager knows them; the role becomes the current master
  void setCurrentMasterId(uint64_t id) { currentMasterId_ = id; }
  uint64_t getCurrentMasterId() const { return currentMasterId_; }
  void resetCurrentArryData();  // shows what the current master wears
  uint32_t getJobOf(uint64_t masterId) const;
  const Slots& getCurrentEquip() const { return worn_; }
  int32_t getCurrentEquipPositionById(uint32_t cfgId) const;
  GridItemData* getItemByMasterIDAndEquipType(uint64_t masterId, int slotType) const;  // a QNEQUIPType
  uint32_t getItemCountByMasterId(uint64_t masterId) const;
  const std::vector<uint64_t>& getEquipUniqueIdArray();  // looks again what the current master can wear
  bool getHighQualityEquip(int32_t& masterIndex, int32_t& slot) const;
  bool getMinImproveLevEquip(int32_t& masterIndex, int32_t& slot) const;

  // --- another player, while one looks at what that player and its pets wear
  void initAllOtherPlayerEquipList();
  void setOtherRoleEquip(const Quen::Msg::OthPlyEquipsQryRsp& other);
  void setOtherPlayerEquipByIndex(uint32_t master, const Quen::Msg::OthPetEquipsQryRsp& other);
  const Slots& getOtherPlayerEquipByIndex(uint32_t master);  // shows this one

  // --- cells of the bag chosen for selling (QNPackageLists.cpp, like the next three)
  bool setFastSaleData(uint32_t cell);
  bool isInFastSaleData(uint32_t cell) const;
  GridItemData* getFastSaleDataByIndex(uint32_t cell) const;
  void removeFastSaleDataByIndex(uint32_t cell);
  uint32_t getFastSaleDataNum() const { return static_cast<uint32_t>(fastSale_.size()); }
  void getFastSaleMoneyAndNum(uint64_t& num, uint64_t& money) const;  // adds to both
  void clearFastSaleData() { fastSale_.clear(); }

  // --- items chosen for smelting, with the chosen count
  bool addItemDataToSmeltData(const GridItemData& item, uint32_t& count);  // one more, if there is one
  bool checkIsInSmeltDataByIndex(const GridItemData* item, uint32_t& count) const;
  bool hasSmeltData() const { return !smelt_.empty(); }
  uint64_t getSmeltPoints() const;
  void clearSmeltData() { smelt_.clear(); }

  // --- pet eggs: one entry for each egg, not for each cell
  void resetOptimizeEgg();
  const Cells& usePetEgg(uint64_t cfgId);  // chooses one; answers all that are chosen
  size_t getEegCount(uint32_t cfgId);      // chooses all of this kind
  void clearSelectEggArray() { chosenEggs_.clear(); }
  void selectPetEgg(uint32_t i, int mode);  // mode 0: the egg i, 1: the first one
  const Cells& getOwnedEggs() const { return eggs_; }

  // --- the mystery shop's goods
  static constexpr const char* kMysteryGoodsCame = "QNMSG_MYSTERY_GOODS";
  static constexpr const char* kMysteryGoodsBought = "QNMSG_MYSTERY_BOUGHT";
  uint32_t getMysteryRefreshHour() const { return mysteryRefreshHour_; }  // of the day: new ones come then
  uint32_t getMysteryRefreshCost() const { return mysteryRefreshCost_; }  // in gold, for new ones at once
  uint32_t getMysteryItemId(uint32_t i) const;
  uint32_t getMysteryItemNumId(uint32_t i) const;  // how many one gets
  GridItemData* getMysteryItemData(uint32_t i) const;
  void clearMysteryItemsData() { mystery_.clear(); }

  // --- making one piece of equipment from several (QNPackageCompound.cpp); no screen offers it yet
  void setQualityEquipArray();
  void getQualityEquipBagArray(int32_t position);
  void setQualityEquipByIndex(uint32_t i);
  void clearQualityEquipData();
  uint32_t getQualityEquipNum() const { return static_cast<uint32_t>(compound_.size()); }
  const Cells& getQualityEquipArray() const { return compound_; }
  uint32_t getCanComposeProgress() const;
  uint32_t getComposeLeveByQuilityId(uint32_t cfgId) const;
  uint32_t getNextComposeLeveByQuilityId(uint32_t cfgId) const;
  uint32_t getCurrentComposeLevelByID(uint64_t uniqueId) const;
  uint32_t getEquipNumsInBag() const;
  uint32_t getEquipIdAfterCompose(uint32_t cfgId) const;
  uint32_t getEquipIdAfterUpdate(uint32_t cfgId) const;

  // --- telling the player what new items are good for (QNPackageHints.cpp)
  void GuideEquipCanPut();  // offers one of the new pieces, unless an offer is open
  void putOnFirstEquip();   // that one
  void clearCanPutInfo() { canPut_ = {}; }
  CanPutInfo getCanPutInfo() const { return canPut_; }
  void GuideEquipCanUpgrade(const GridItemData& gained);
  // A worn piece that this material helps to upgrade; `ordinal` counts its master's occupied slots.
  GridItemData* getCanUpgradeEquip(uint32_t materialCfgId, int32_t& master, int32_t& ordinal) const;
  // Fully strengthened, far below the level of its master, and the materials are there.
  bool isDueForUpgrade(const ItemInCell& piece, uint32_t masterLevel) const;
  void keepGuidePetUpStar(const GridItemData& egg);
  bool GemCanInsert(uint32_t gemCfgId, int32_t& master, int32_t& slot, int32_t& socket) const;
  void forGemInsterGuide();  // the guide to gems needs shoes with a socket
  void findLibao();          // opens a gift package that is due

  // --- what the HUD asks
  Cells gainedItems;  // cells that have just received something; the HUD shows them and empties the list
  bool getIsImprove() const { return isImproving_; }
  void setIsImprove(bool improving) { isImproving_ = improving; }

 private:
  // A piece that a request is to take out of the bag, until the server has answered.
  struct Departure {
    Cell cell;
    uint64_t uniqueId;  // what lay there
    int msgId;
    PendingRequest answer;
  };

  static GridItemData* at(const auto& cells, size_t n) { return n < cells.size() ? cells[n].get() : nullptr; }
  static Slots emptySlots();
  const Slots* findMaster(uint64_t id) const;  // null unless it is the role or one of its pets
  Slots* findWorn(uint64_t masterId);
  void sendAway(GridItemData* piece, int msgId);  // by that request
  bool isForSale(const GridItemData& cell) const;
  GridItemData* find(uint32_t n, int packageType, uint32_t mask, bool withRow) const;
  template <class Match>
  GridItemData* findOccupied(int packageType, Match match) const;  // empty slots of equipment count as occupied
  GridItemData* findByUniqueId(uint64_t uniqueId, int packageType) const;
  Row getImproveRow(uint32_t cfgId, uint32_t level) const;
  uint32_t getCompoundPoint(int quality) const;
  QNEQUIPType slotTypeOf(uint32_t cfgId) const;
  bool canWear(const ItemInCell& item, uint32_t job, uint32_t level) const;
  bool wear(Slots& slots, const Quen::Msg::EquipDetail& equip) const;

  bool isBenched(uint64_t masterId) const;
  void offerRefusedEquip();
  int32_t findWearer(const GridItemData& piece, bool intoEmptySlot) const;  // the master's index, or -1
  Cell findBestLike(Cell piece, uint64_t masterId) const;
  void hintAtGains(const Cells& gained);
  bool hintAtProps(const GridItemData& gained);
  void hintAtMaterial(const GridItemData& material);
  bool hintAtEgg(const GridItemData& egg);
  void hintAtGem(const GridItemData& gem);
  void hintAtPlenty();

  void takeAllCells(const Quen::Msg::AllCellsQryRsp& answer);
  void forgetBagLists();
  void takeNewCells(const Quen::Msg::ActivateCellsRsp& answer);
  void takeOrder(const Quen::Msg::ArrangePackageRsp& answer);
  void processAllUpdateCells(const Quen::Msg::CellsUpdateNotify& update);
  void updateShowBagData(const Cell& changed, bool isGain);
  bool takeCell(Cells& cells, const Quen::Msg::PackageCell& update);
  void takeEquip(const Quen::Msg::EquipUpdateNotify& update);
  void takeAllEquips(const Quen::Msg::AllBodyEquipsQryRsp& answer);
  void takeMysteryGoods(const Quen::Msg::MysteryItemListQryRsp& answer);
  void takeMysteryPurchase(uint32_t cfgId);

  engine::Ptr<QNPTController> propsTable_;
  engine::Ptr<QNPbDictListController> shopTable_;
  engine::Ptr<QNPbDictListController> compoundPointTable_;

  Cells bag_, depot_;              // by cell index
  std::vector<int32_t> occupied_;  // cells of the bag that hold something, newest first
  std::vector<uint64_t> masterIds_;
  // By master. The server may tell what a pet wears before it tells of the pet.
  std::unordered_map<uint64_t, Slots> wornBy_;
  Slots worn_;  // the current master's own cells
  uint64_t currentMasterId_ = 0;
  std::vector<uint64_t> wearable_;
  std::array<Slots, kMasters> otherMasters_;
  Slots otherShown_;

  Cells fastSale_, smelt_, mystery_;
  Cells newEquips_;  // cells of the bag, oldest first: they may be worth putting on
  CanPutInfo canPut_;
  uint64_t puttingOn_ = 0;  // a piece from `newEquips_`, until the server has answered
  std::vector<Departure> departures_;
  std::vector<uint32_t> mysteryOrders_;  // places of the goods whose purchase is unanswered, newest first
  uint32_t mysteryRefreshHour_ = 0;
  uint32_t mysteryRefreshCost_ = 0;
  Cells eggs_, chosenEggs_;
  Cells compound_, compoundChoice_;
  int32_t compoundPosition_ = -1;
  bool equipChangePending_ = false;  // a request is on its way that may change what somebody wears
  bool isImproving_ = false;
};
