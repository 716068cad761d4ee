#!/bin/sh
# Starts the version that was installed, or a newer one that lies in the user's cache. People and their tools clean
# caches, also by halves: an update counts only while every file is there that its list names.

isNewer() { # compares two versions, each of three numbers
  IFS=.
  set -- $1 $2
  unset IFS
  while [ "$1" -eq "$4" ]; do shift; done # fails after the last number
  [ "$1" -gt "$4" ]
}

isWhole() ( # takes the folder of a version
  cd "$1" && [ -x node ] && list=$(cat files) || exit # some disks are set up to run no programs
  set -f
  IFS='
'
  for file in $list; do [ -s "$file" ] || exit; done
)

isPrivate() { # else another account could have put something there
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
