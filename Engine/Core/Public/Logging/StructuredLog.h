#pragma once

#include "Containers/String.h"
#include "Logging/LogMacros.h"

/** One field of UE_LOGFMT: whatever LexToString can write. */
class FLogField
{
public:
	template <typename T>
	FLogField(const T& value) : Text(LexToString(value))
	{
	}

	const FString Text;
};

namespace UE::Logging
{
	/** Puts the fields in the places {0}, {1} and so on. Braces around anything else stay as they are. */
	ENGINE_API FString FillFields(const TCHAR* pattern, std::initializer_list<FLogField> fields);
}

/** Writes a line whose pattern numbers its fields: UE_LOGFMT(LogNet, Warning, "{0} left after {1} s", name, seconds). */
#define UE_LOGFMT(CategoryName, LineVerbosity, Pattern, ...)                                                                     \
	UE_LOG(CategoryName, LineVerbosity, TEXT("%s"), *::UE::Logging::FillFields(TEXT(Pattern), {__VA_ARGS__}))
