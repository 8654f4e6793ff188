#!/bin/sh
# Halcyr @VERSION@ as one file. What follows these lines is unpacked once, where only this user can write.
fail() {
  echo "$1" >&2
  # During an update the window tells it.
  [ -t 2 ] || [ -n "$HALCYR_UNPACK_ONLY" ] ||
    zenity --error --no-markup --title=Halcyr --text="$1" 2>/dev/null || kdialog --error "$1" 2>/dev/null
  exit 1
}

file=$(readlink -f "$0")
cache=${XDG_CACHE_HOME:-$HOME/.cache}/halcyr
app=$cache/@ID@

if [ ! -e "$app/package.json" ]; then
  (
    umask 077
    mkdir -p "$cache" && [ -O "$cache" ] && chmod 700 "$cache" || exit 1
    part=$(mktemp -d "$cache/unpacking-XXXXXXXX") || exit 1
    trap 'rm -rf "$part"' EXIT
    trap 'exit 1' HUP INT TERM
    tail -c +@OFFSET@ "$file" | tar -xzf - -C "$part" 2>/dev/null || exit 1
    # Another start may have been faster.
    mv -T "$part" "$app" 2>/dev/null || [ -e "$app/package.json" ]
  ) || fail "Halcyr could not be unpacked to $cache. It needs about 250 MB there."
  # Should the power fail soon, nothing may stand there half-written; nobody waits for it.
  (sync -f "$app" >/dev/null 2>&1 &)
fi
[ -z "$HALCYR_UNPACK_ONLY" ] || exit 0

# Started by `sh`, as a downloaded file may be. The menu and the sign-in page start it by itself.
[ -x "$file" ] || chmod u+x "$file" 2>/dev/null
export APPIMAGE="$file"
exec "$app/node" "$app/host/main.cjs" "$@"
