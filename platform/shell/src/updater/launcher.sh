#!/bin/sh
# Starts the version that was installed, or a newer one from the user's cache. A version in the cache only counts while
# all files of its list exist, since people and their tools clear caches, sometimes only in part.

isNewer() { # compares two versions like 1.2.3
  IFS=.
  set -- $1 $2
  unset IFS
  while [ "$1" -eq "$4" ]; do shift; done # fails after the last number
  [ "$1" -gt "$4" ]
}

isWhole() ( # checks the folder of a version
  cd "$1" && [ -x node ] && list=$(cat files) || exit # no programs run on some disks
  set -f
  IFS='
'
  for file in $list; do [ -s "$file" ] || exit; done
)

isPrivate() { # checks that no other account can write to a folder
  [ -O "$1" ] && case $(ls -ld "$1/") in drwx------*) ;; *) false ;; esac
}

launcher=$(readlink -f "$0")
here=${launcher%/*}
cache=${HOME:+$HOME/.cache}
case $XDG_CACHE_HOME in /*) cache=${XDG_CACHE_HOME%/} ;; esac
[ -d /System/Library ] && cache=${HOME:+$HOME/Library/Caches} # macOS
updates=${cache:+$cache/${launcher##*/}}

if [ "$here" -ef "$updates" ]; then # an AppImage has unpacked itself there
  launcher=$APPIMAGE
  version=$VORN_IMAGE_VERSION
else
  read -r version < "$here/current"
fi
dir=$here/versions/$version

for update in "$updates"/versions/*; do
  [ -s "$update/files" ] && isNewer "${update##*/}" "${dir##*/}" || continue
  if isPrivate "$updates" && isWhole "$update"; then dir=$update; fi
done 2> /dev/null

export VORN_LAUNCHER="$launcher" VORN_UPDATES_DIR="$updates"
exec "$dir/node" "$dir/out/main/index.js" "$@"
