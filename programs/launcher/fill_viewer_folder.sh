#!/usr/bin/env bash
# Usage: fill_viewer_folder.sh BIN
# Lays into BIN/viewer all that a package carries: the viewer, its libraries without symbols, Qt, the
# decoders and its part of the skin. Only what has changed is copied.
set -euo pipefail
bin=$1 here=$(cd "$(dirname "$0")" && pwd)
to=$bin/viewer
plugins=$(dirname "$(find /usr/lib -path '*/qt6/plugins/platforms/libqxcb.so' -print -quit)")
declare -A wanted

put() { # FILE NAME
    wanted[$2]=1
    [ "$to/$2" -nt "$1" ] && return
    mkdir -p "$(dirname "$to/$2")"
    if head -c 4 "$1" | grep -q ELF; then
        strip -o "$to/$2" "$1"
    elif [[ $2 == res/lang/* ]]; then # without the texts of the setup console, most of the file
        iconv -f UTF-16 "$1" | sed '/<string_table id="SETUP/,/<\/string_table>/d' | iconv -t UTF-16 >"$to/$2"
    else
        cp "$1" "$to/$2"
    fi
    touch "$to/$2"
}

put "$bin/znkroviewer" znkroviewer
put "$bin/zndelfile.exe" zndelfile.exe
put "$bin/libznpictures.so" libznpictures.so
put "$bin/libznsound.so" libznsound.so
for plugin in xcb offscreen; do put "$plugins/libq$plugin.so" "platforms/libq$plugin.so"; done
for decoder in "$bin"/codec/*.dec; do put "$decoder" "codec/${decoder##*/}"; done
for part in znresprofile_std_vwr.xml styles.xml pictures.xml drawings.xml dialogs.xml viewer.xml; do
    put "$bin/res/$part" "res/$part"
done
while read -r part; do put "$bin/res/$part" "res/$part"; done < <(cd "$bin/res" && find img kro lang -type f)
printf '[Paths]\nPlugins=.\n' > "$to/qt.conf"
wanted[qt.conf]=1

while read -r name path; do
    grep -qxF "$name" "$here/pc_libraries.txt" && continue
    if [[ $name == libicudata.so.* ]]; then
        wanted[$name]=1
        [ "$to/$name" -nt "$here/empty_icudata.c" ] ||
            cc -shared -fPIC -nostdlib -s -Wl,-soname,"$name" -DENTRY="icudt${name##*.}_dat" \
                -o "$to/$name" "$here/empty_icudata.c"
    else
        put "$path" "$name"
    fi
done < <(ldd "$bin/znkroviewer" "$bin/libznpictures.so" "$bin/libznsound.so" "$plugins"/libq{xcb,offscreen}.so \
             "$bin"/codec/*.dec | awk '$2 == "=>" && $3 ~ "/" { print $1, $3 }' | sort -u)

# Removes what an earlier build, or a viewer that was started here, has left.
while read -r old; do [ -n "${wanted[$old]:-}" ] || rm "$to/$old"; done \
    < <(cd "$to" && find . -type f -printf '%P\n')
