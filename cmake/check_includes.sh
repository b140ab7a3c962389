#!/usr/bin/env bash
# Checks that sources only include headers of the layers below them. Reports file and line of each violation, and fails if there is one.
cd "$(dirname "${BASH_SOURCE[0]}")/.." || exit 1
failed=0
awk -F: '
	function area(path, parts) { split(path, parts, "/"); return parts[1] "/" parts[2] }
	function fault(from, to, isPrivate)
	{
		if (from == to) return ""
		if (from == "Engine/Core") return "Core stands on nothing"
		if (from == "Engine/Objects" && to != "Engine/Core") return "Objects stands on Core only"
		if (from ~ /^Engine/ && to !~ /^Engine/) return "the engine knows neither module nor plugins"
		if (from ~ /^Plugins/ && to ~ /^Source/) return "plugins do not know the module"
		if (from !~ /^Engine/ && isPrivate) return "it is private to " to
		return ""
	}
	NR == FNR {
		# Name with which other files include the header: Containers/Map.h for Engine/Core/Public/Containers/Map.h
		name = $1
		sub(/^[^\/]*\/[^\/]*\/((Public|Private)\/)?/, "", name)
		owner[name] = area($1)
		hidden[name] = $1 !~ /\/Public\//
		own[area($1), name] = 1
		next
	}
	{
		split($0, quoted, "\"")
		name = quoted[2]
		from = area($1)
		why = name ~ /\.\.\// ? "headers are named from their Public or Private folder" : ""
		if (!why && name in owner && !((from, name) in own)) why = fault(from, owner[name], hidden[name])
		if (why) { print $1 ":" $2 ": " name ": " why; found = 1 }
	}
	END { exit found }
' <(git ls-files -- {Engine,Plugins,Source}/'*.h') <(git grep -nE '^[[:space:]]*#[[:space:]]*include "' -- {Engine,Plugins,Source}/'*.'{h,cpp}) || failed=1

# Pairs of module folders whose headers include each other. New pairs are reported as errors. A pair that no longer exists has to be
# removed from this list.
circles=(
	Buildables/Customization Buildables/FactoryTick Character/Creatures Environment/Equipment Inventory/Items Player/Progression
)
awk '
	# Headers of the module. Others are ignored, because the engine has folders with the same names, for example Framework.
	NR == FNR { own[$0] = 1; next }
	{
		split($0, quoted, "\"")
		split($1, place, "/")
		split(quoted[2], name, "/")
		if (("Source/Varnholt/Public/" quoted[2]) in own) includes[place[4], name[1]] = 1
	}
	END {
		for (pair in includes) {
			split(pair, folder, SUBSEP)
			if (folder[1] < folder[2] && (folder[2], folder[1]) in includes) print folder[1] "/" folder[2]
		}
	}
' <(git ls-files -- 'Source/Varnholt/Public/*.h') <(git grep -E '^[[:space:]]*#[[:space:]]*include "' -- 'Source/Varnholt/Public/*.h') |
	sort | diff <(printf '%s\n' "${circles[@]}" | sort) - |
	sed -nE 's/^> (.*)/\1: these folders of the module newly include each other'"'"'s headers/p
		s/^< (.*)/\1: no longer a circle, take it off the list of check_includes.sh/p' | grep . && failed=1
exit $failed
