#!/usr/bin/env bash
# Sourced by `run` and `test`. Installs missing packages and defines the function `build`.
set -euo pipefail
ROOT=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)
cd "$ROOT"

if [ "$(uname -m)" != x86_64 ]; then
	echo "The game needs an x86-64 processor. This computer has another one: $(uname -m)"
	exit 1
fi

install_missing_packages()
{
	local packages missing=()
	while read -r packages; do
		if ! grep -qx installed <(dpkg-query -W -f='${db:Status-Status}\n' $packages 2>/dev/null); then
			missing+=("${packages%% *}")
		fi
	done < <(grep -v '^#' cmake/packages.txt)
	[ ${#missing[@]} -eq 0 ] && return

	echo "Installing: ${missing[*]}"
	local as_root=()
	[ "$(id -u)" -eq 0 ] || as_root=(sudo)
	# apt-get update fails if any repository of the system is faulty, even if no package is needed from there.
	if ! "${as_root[@]}" sh -c 'apt-get update -qq
		DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends --no-remove "$@"' - "${missing[@]}"; then
		echo "Packages are missing. Install them as root, then try again: apt-get install ${missing[*]}"
		exit 1
	fi
}

# build PRESET TARGET...: builds the targets in build/PRESET, and configures that folder first if necessary.
build()
{
	local preset=$1
	shift
	if ! mkdir -p "build/$preset" || [ ! -w "build/$preset" ]; then
		echo "Cannot build in $ROOT/build: no write permission. Use the account that owns this folder."
		exit 1
	fi
	# The compiler cache is usually in the home folder. Accounts of services may have none.
	[ -w ~ ] || export CCACHE_DIR=${CCACHE_DIR:-$ROOT/build/ccache}
	# The first build takes minutes, so it shows its progress in a terminal.
	local quiet=--quiet
	if [ ! -d "build/$preset/bin" ]; then
		echo "Building for the first time: this takes some minutes"
		[ ! -t 1 ] || quiet=
	fi
	# Also configures again if the project folder was copied or moved, because the build folder contains its absolute path.
	if [ ! -f "build/$preset/build.ninja" ] || ! grep -qxF "CMAKE_HOME_DIRECTORY:INTERNAL=$ROOT" "build/$preset/CMakeCache.txt"; then
		local output
		output=$(cmake --fresh --preset "$preset") || { printf '%s\n' "$output"; return 1; }
	fi
	# Packages keep the old dates of their headers, so Ninja does not notice that precompiled headers are out of date.
	if [ -n "$(find /var/lib/dpkg/info -name '*-dev*.list' -newer "build/$preset/.ninja_log" -print -quit 2>/dev/null)" ]; then
		find "build/$preset" -name '*.pch' -delete
	fi
	ninja -C "build/$preset" $quiet "$@"
}

install_missing_packages
