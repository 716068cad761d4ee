#!/bin/sh
# Starts the version that "current" names.
here=$(dirname "$(readlink -f "$0")")
read -r version < "$here/current"
exec "$here/versions/$version/node" "$here/versions/$version/out/main/index.js" "$@"
