// Makes the game's resources out of the text sources beside this folder. The build calls it once for each source.

#include <cstdio>

#include "Copies.h"
#include "Pictures.h"
#include "Record.h"
#include "Sounds.h"
#include "Tables.h"

// The first word picks the job, and the number of words, itself included, must fit that job: "copy
// A B" makes three. A known word with a wrong count matches no branch and ends in the usage text,
// as an unknown one does.
int main(int count, char** words) {
  const std::vector<std::string> args(words + 1, words + count);
  const std::string kind = args.empty() ? "" : args[0];
  bool done = false;
  if (kind == "dictionary" && args.size() == 3) {
    done = pack::writeDictionary(args[1], args[2]);
  } else if (kind == "table" && args.size() == 4) {
    done = pack::writeTypedTable(args[1], args[2], args[3]);
  } else if (kind == "properties" && args.size() == 3) {
    done = pack::writePropertyList(args[1], args[2]);
  } else if (kind == "walkmap" && args.size() == 3) {
    done = pack::writeWalkMap(args[1], args[2]);
  } else if (kind == "pictures" && args.size() == 6) {
    done = pack::drawPictures(args[1], args[2], args[3], args[4], args[5]);
  } else if (kind == "sounds" && args.size() == 4) {
    done = pack::playSounds(args[1], args[2], args[3]);
  } else if (kind == "copy" && args.size() == 3) {
    done = pack::copyChecked(args[1], args[2]);
  } else if (kind == "tidy" && args.size() > 3) {
    // The one job with an open end. PACK, STAMP and at least one record must follow the word; with
    // two records the size is 5 and the list gets the last two.
    done = pack::tidyPack(args[1], args[2], {args.begin() + 3, args.end()});
  } else {
    std::fprintf(stderr,
                 "packtool dictionary SOURCE TARGET\n"
                 "packtool table SOURCE SCHEMAS TARGET\n"
                 "packtool properties SOURCE TARGET\n"
                 "packtool walkmap SOURCE TARGET\n"
                 "packtool pictures LIST STYLES FONTS PACK RECORD\n"
                 "packtool sounds LIST PACK RECORD\n"
                 "packtool copy SOURCE TARGET\n"
                 "packtool tidy PACK STAMP RECORDS...\n");
  }
  // A wrong call leaves done false as well, so the build sees 1 for it as for a job that failed.
  return done ? 0 : 1;
}
