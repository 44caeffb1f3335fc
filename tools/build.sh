# Shared by `play` and `check`: what is missing on this machine, and how to build.

# Installs the packages of packages.txt that aren't there, without a question.
install_packages() {
  command -v dpkg-query > /dev/null || return 0
  local wanted missing sudo=
  wanted=$(sed 's/#.*//' packages.txt | xargs)
  missing=$(comm -23 <(printf '%s\n' $wanted | sort) \
    <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' $wanted 2> /dev/null | sed -n 's/^installed //p' | sort -u))
  [ -n "$missing" ] || return 0
  echo "Installing:" $missing
  [ "$(id -u)" = 0 ] || sudo=sudo
  $sudo apt-get update -qq < /dev/null &&
    $sudo env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing \
      < /dev/null > /dev/null
}

# How each folder below build/ is made. The phone's compiler is clang; GCC reads all of the game too.
options_of() {
  case $1 in
    play) echo -DCMAKE_CXX_COMPILER=clang++-19 ;;
    check) echo -DCMAKE_CXX_COMPILER=clang++-19 -DQUEN_SANITIZE=address ;;
    threads) echo -DCMAKE_CXX_COMPILER=g++ -DQUEN_SANITIZE=thread ;;
    bench) echo -DCMAKE_CXX_COMPILER=clang++-19 -DCMAKE_BUILD_TYPE=Release ;;
  esac
}

# Reads the engine and the game as a phone's build would, against libc++. Debian's libraries are built for the other
# standard library, so nothing is linked.
check_with_libcxx() {
  local flags=(-std=c++20 -stdlib=libc++ -I. -IClasses -isystem /usr/lib/jvm/default-java/include
    -isystem /usr/lib/jvm/default-java/include/linux -isystem build/check/Classes/pb/generated
    -isystem build/check/Classes/module/PTControl/Pt/generated $(pkg-config --cflags-only-I sdl2 minizip))
  local header=build/check/libcxx.pch
  echo "Reading all against libc++ …"
  clang++-19 "${flags[@]}" -fpch-instantiate-templates -x c++-header build/check/Classes/pb/generated/pb/msg.pb.h -o $header
  find engine Classes -name '*.cpp' | xargs -P "${JOBS:-$(nproc)}" -n 8 nice clang++-19 "${flags[@]}" -include-pch $header -fsyntax-only
}

# build FOLDER TARGETS…: build/FOLDER, as fast as the machine allows, or with as many JOBS as are set.
build() {
  local folder=build/$1 options
  options=$(options_of "$1")
  shift
  export CCACHE_DEPEND=1 CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
  if [ "$(cat "$folder/options" 2> /dev/null)" != "$options" ]; then
    rm -rf "$folder"
    mkdir -p "$folder"
    cmake -S . -B "$folder" -G Ninja $options > "$folder/cmake.log" 2>&1 || { cat "$folder/cmake.log"; return 1; }
    echo "$options" > "$folder/options"
  fi
  echo "Building $folder …"
  local ninja=(nice ninja -C "$folder" -k 10 ${JOBS:+-j "$JOBS"} "$@")
  if [ -t 1 ]; then
    "${ninja[@]}"
    return
  fi
  "${ninja[@]}" > "$folder/ninja.log" 2>&1 || { grep -v '^\[' "$folder/ninja.log" | head -200; return 1; }
}
