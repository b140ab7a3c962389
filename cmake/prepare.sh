#!/usr/bin/env bash
# Sourced by `run` and `test`: installs missing packages, then offers `build KIND TARGET...`.
set -euo pipefail
ROOT=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)
cd "$ROOT"

install_missing_packages()
{
	local wanted missing=()
	mapfile -t wanted < <(grep -v '^#' cmake/packages.txt)
	local package
	for package in "${wanted[@]}"; do
		if [ "$(dpkg-query -W -f='${Status}' "$package" 2>/dev/null)" != "install ok installed" ]; then
			missing+=("$package")
		fi
	done
	[ ${#missing[@]} -eq 0 ] && return

	echo "Installing: ${missing[*]}"
	local as_root=()
	[ "$(id -u)" -eq 0 ] || as_root=(sudo)
	"${as_root[@]}" apt-get update -qq
	"${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}"
}

# build KIND TARGET...: configures build/KIND when needed and builds the targets. KIND is test, release or tsan.
build()
{
	local kind=$1
	shift
	# A first build takes minutes, and whoever waits for them wants to see that they pass.
	local quiet=--quiet
	if [ ! -d "build/$kind/bin" ]; then
		echo "Building for the first time: this takes some minutes"
		[ ! -t 1 ] || quiet=
	fi
	# A folder that was copied or moved still builds the sources of the old place.
	if [ ! -f "build/$kind/build.ninja" ] || ! grep -qxF "CMAKE_HOME_DIRECTORY:INTERNAL=$ROOT" "build/$kind/CMakeCache.txt"; then
		cmake --fresh --preset "$kind" >"/tmp/configure-$$.log" || { cat "/tmp/configure-$$.log"; return 1; }
	fi
	ninja -C "build/$kind" $quiet "$@"
}

install_missing_packages
