#pragma once

/** Format for JSON without spaces and line breaks. */
template <typename CharType>
struct TCondensedJsonPrintPolicy
{
	static constexpr bool bIsPretty = false;
};
