#!/bin/sh
# Builds the search engine anew: ../clucene.generated.js and .wasm. Only a change of what lies here needs it.
# Needs emcc 3.1 (Debian: emscripten, node-acorn), patch and make.
#
# Two builds may differ in 16 bytes: clang 14 closes one try block in either of two ways.
set -e
cd "$(dirname "$0")"
export NODE_PATH="${NODE_PATH:-/usr/share/nodejs}"
out="${OUT:-$(mktemp -d)}"
tar xf clucene-core_2.3.3.4+dfsg.orig.tar.xz -C "$out"
source="$out/clucene-core-2.3.3.4+dfsg"
patch -s -d "$source" -p1 < single-thread.patch
flags="-O3 -fwasm-exceptions -w"
make -s -j"$(nproc)" SRC="$source/src" OUT="$out" FLAGS="$flags"
em++ $flags "$out"/*.o "$out/libclucene.a" -o "$out/clucene.generated.js" \
  -sMODULARIZE=1 -sEXPORT_ES6=1 -sENVIRONMENT=web,worker -sFILESYSTEM=0 \
  -sALLOW_MEMORY_GROWTH=1 -sMAXIMUM_MEMORY=2GB \
  -sEXPORTED_FUNCTIONS=_malloc,_free -sEXPORTED_RUNTIME_METHODS=UTF8ToString
cp "$out/clucene.generated.js" "$out/clucene.generated.wasm" ..
