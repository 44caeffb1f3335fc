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

# build FOLDER SANITIZER TARGETS…: build/FOLDER, as fast as the machine allows.
build() {
  local folder=build/$1 sanitizer=$2
  shift 2
  # Folders differ in nothing that matters to a compiled file, so what one has built the next takes from the cache.
  export CCACHE_DEPEND=1 CCACHE_BASEDIR=$PWD CCACHE_NOHASHDIR=1 CCACHE_SLOPPINESS=pch_defines,time_macros
  mkdir -p "$folder"
  if [ ! -f "$folder/build.ninja" ]; then
    cmake -S . -B "$folder" -G Ninja -DQUEN_SANITIZE="$sanitizer" ${BUILD_TYPE:+-DCMAKE_BUILD_TYPE=$BUILD_TYPE} \
      > "$folder/cmake.log" 2>&1 || { cat "$folder/cmake.log"; return 1; }
  fi
  echo "Building $folder …"
  if [ -t 1 ]; then
    ninja -C "$folder" "$@"
    return
  fi
  ninja -C "$folder" "$@" > "$folder/ninja.log" 2>&1 || { grep -v '^\[' "$folder/ninja.log" | head -200; return 1; }
}
