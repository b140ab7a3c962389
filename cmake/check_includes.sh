#!/usr/bin/env bash
# Sources include only what stands below them. Names file and line where one does not, and fails then.
cd "$(dirname "${BASH_SOURCE[0]}")/.." || exit 1
awk -F: '
	# Engine/Core/Public/Containers/Map.h is known as Containers/Map.h.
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
' <(git ls-files -- {Engine,Plugins,Source}/'*.h') <(git grep -nE '^[[:space:]]*#[[:space:]]*include "' -- {Engine,Plugins,Source}/'*.'{h,cpp})
