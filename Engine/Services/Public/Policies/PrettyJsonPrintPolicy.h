#pragma once

/** Format for JSON that is easy to read. Each value has its own line, which is indented with tabs. */
template <typename CharType>
struct TPrettyJsonPrintPolicy
{
	static constexpr bool bIsPretty = true;
};
