#pragma once

#include "CoreTypes.h"
#include "Misc/StringFormat.h"

// Checks of what must hold. They stay in every build, and a failed one is fatal: there is no check that only complains.

enum class EFatalKind : uint8
{
	/** A condition that did not hold. */
	Check,
	/** A log line of verbosity Fatal. */
	Log,
};

/** What is known of a fatal failure. The texts live only as long as the call that gets this. */
struct FFatalReport
{
	EFatalKind Kind;
	/** The condition as it was typed; empty for log lines. */
	const ANSICHAR* Expression;
	/** Never null. */
	const TCHAR* Message;
	const ANSICHAR* File;
	int32 Line;
};

/** Takes a report in the thread that failed. It may throw to unwind; when it returns, the program ends all the same. */
using FFatalHandler = void (*)(const FFatalReport& report);

/** Puts a handler in the place of the default, which prints, flushes the log and aborts. Null brings the default back. Returns
 * the one before. */
ENGINE_API FFatalHandler SetFatalHandler(FFatalHandler handler);

/** Ends the program, or this call by an exception when a handler throws. */
[[noreturn]] ENGINE_API void ReportFatal(const FFatalReport& report);

namespace UE::Assert
{
	[[noreturn]] ENGINE_API void Fail(const ANSICHAR* expression, const ANSICHAR* file, int32 line);
	[[noreturn]] ENGINE_API void FailFormatted(const ANSICHAR* expression, const ANSICHAR* file, int32 line, const TCHAR* format,
		std::initializer_list<FFormatArgument> arguments);

	template <typename... Args>
	[[noreturn]] FORCENOINLINE void Fail(
		const ANSICHAR* expression, const ANSICHAR* file, int32 line, const TCHAR* format, Args... args)
	{
		FailFormatted(expression, file, line, format, {args...});
	}
}

/** Ends the program when the condition is false, and reports it as it is spelt here. */
#define check(...) (LIKELY(!!(__VA_ARGS__)) ? void() : ::UE::Assert::Fail(#__VA_ARGS__, __FILE__, __LINE__))

/** A check with a message in the manner of printf; its arguments are only evaluated when the condition is false. */
#define checkf(Expression, Format, ...)                                                                                          \
	(LIKELY(!!(Expression)) ? void() : ::UE::Assert::Fail(#Expression, __FILE__, __LINE__, Format, ##__VA_ARGS__))

/** Runs the expression in every build, as `check` does here: for conditions that do something. */
#define verify(...) check(__VA_ARGS__)

/** For places that no road leads to. */
#define checkNoEntry() ::UE::Assert::Fail("!\"Enclosing block should never be called\"", __FILE__, __LINE__)

/** For virtual functions that a subclass must bring. */
#define unimplemented() ::UE::Assert::Fail("!\"Unimplemented function called\"", __FILE__, __LINE__)

/** Too dear for play: these look only in builds for tests. The expression must compile in all. */
#ifdef __SANITIZE_ADDRESS__
	#define DO_GUARD_SLOW 1
#elif defined(__has_feature)
	#if __has_feature(address_sanitizer) || __has_feature(thread_sanitizer)
		#define DO_GUARD_SLOW 1
	#endif
#endif
#ifndef DO_GUARD_SLOW
	#define DO_GUARD_SLOW 0
#endif
#define checkSlow(...) (!DO_GUARD_SLOW || LIKELY(!!(__VA_ARGS__)) ? void() : ::UE::Assert::Fail(#__VA_ARGS__, __FILE__, __LINE__))
