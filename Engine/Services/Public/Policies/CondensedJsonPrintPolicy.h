#pragma once

/** JSON without any blanks. */
template <typename CharType>
struct TCondensedJsonPrintPolicy
{
	static constexpr bool bIsPretty = false;
};
