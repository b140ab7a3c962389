#pragma once

// Includes the JSON reader and writer. Private source files have to include this header instead of the library's own headers. The library
// adds offsets to a null pointer while its stack is empty. This does no harm, but the sanitizer of test builds would end the program. So
// this check is disabled here.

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
