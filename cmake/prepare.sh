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
	# The timeout (in seconds) lets apt-get install wait while the system installs updates.
	if ! "${as_root[@]}" sh -c 'apt-get update -qq
		export DEBIAN_FRONTEND=noninteractive
		apt-get install -o DPkg::Lock::Timeout=600 -y -qq --no-install-recommends --no-remove "$@"' - "${missing[@]}"; then
		echo "Packages are missing. Install them as root, then try again: apt-get install ${missing[*]}"
		exit 1
	fi
}

# quietly COMMAND...: runs the command, and shows its output only if it fails.
quietly()
{
	local output
	output=$("$@") || { printf '%s\n' "$output"; return 1; }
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
	# Two programs cannot build in the same folder. This happens if a host and a guest start in two terminals.
	local lock
	exec {lock}>> "build/$preset/lock"
	if ! flock -n "$lock"; then
		echo "Waiting, because another terminal is building the project"
		flock "$lock" || true # some disks do not support locks
	fi
	# Everything is built again, mostly from the compiler cache, if one of these has changed:
	# - the path of the project folder, because the build folder contains it
	# - the versions of packages. Their files keep old dates, so Ninja would go on with objects for the libraries of an older Debian.
	local basis
	basis=$ROOT$'\n'$(dpkg-query -W $(grep -v '^#' cmake/packages.txt) 2>/dev/null || true)
	if [ "$basis" != "$(cat "build/$preset/basis" 2>/dev/null)" ]; then
		find "build/$preset" \( -name '*.o' -o -name '*.built' -o -name build.ninja \) -delete
		echo "$basis" > "build/$preset/basis"
	fi
	# Building takes minutes at first, after an interruption and after an update, so it shows its progress in a terminal.
	local targets=$* ninja=(quietly ninja --quiet)
	local built=build/$preset/${targets:0:200}.built
	if [ ! -f "$built" ] || [ -n "$(find CMake* cmake Content/Scripts Engine Plugins Source Tests -newer "$built" -print -quit)" ]; then
		echo "Building: this can take some minutes"
		[ ! -t 1 ] || ninja=(ninja)
	fi
	[ -f "build/$preset/build.ninja" ] || quietly cmake --fresh --preset "$preset"
	# Packages keep the old dates of their headers, so Ninja does not notice that precompiled headers are out of date.
	if [ -n "$(find /var/lib/dpkg/info -name '*-dev*.list' -newer "build/$preset/.ninja_log" -print -quit 2>/dev/null)" ]; then
		find "build/$preset" -name '*.pch' -delete
	fi
	"${ninja[@]}" -C "build/$preset" "$@"
	touch "$built"
	exec {lock}>&- # the game must not keep the lock
}

install_missing_packages
