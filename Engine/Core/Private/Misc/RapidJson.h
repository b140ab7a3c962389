#pragma once

// Includes the JSON reader and writer. Private sources include this header, never the headers of the library. The library adds
// offsets to a null pointer while its stack is empty. That does no harm, but would end every test build, so the check is turned
// off here.

#ifdef __clang__
	#pragma clang attribute push(__attribute__((no_sanitize("pointer-overflow"))), apply_to = function)
#endif

#include <rapidjson/document.h>
#include <rapidjson/error/en.h>
#include <rapidjson/prettywriter.h>
#include <rapidjson/reader.h>

#ifdef __clang__
	#pragma clang attribute pop
#endif
