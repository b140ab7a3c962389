#pragma once

/** A line for each value, indented by tabs. */
template <typename CharType>
struct TPrettyJsonPrintPolicy
{
	static constexpr bool bIsPretty = true;
};
