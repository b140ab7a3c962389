#pragma once

/** JSON with one line for each value, indented with tabs. */
template <typename CharType>
struct TPrettyJsonPrintPolicy
{
	static constexpr bool bIsPretty = true;
};
