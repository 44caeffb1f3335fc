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
