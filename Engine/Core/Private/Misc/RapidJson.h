#pragma once

// The JSON reader and writer, for all private sources: never include its headers directly. It steps from a null pointer where its
// stack is still empty, which does no harm and would end every program that is built for tests.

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
