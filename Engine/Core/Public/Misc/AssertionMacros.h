#pragma once

#include "CoreTypes.h"
#include "Misc/StringFormat.h"

// Checks of conditions that must hold. They are part of every build, and a failed check is always fatal.

enum class EFatalKind : uint8
{
	/** A condition was false. */
	Check,
	/** A log line had the verbosity Fatal. */
	Log,
};

/** Description of a fatal failure. Its texts are valid only during the call that receives it. */
struct FFatalReport
{
	EFatalKind Kind;
	/** Source text of the failed condition. Empty for EFatalKind::Log. */
	const ANSICHAR* Expression;
	/** Message for the log. Never null. */
	const TCHAR* Message;
	const ANSICHAR* File;
	int32 Line;
};

/** Handles a fatal failure on the thread that failed. May throw an exception. If it returns, the program ends. */
using FFatalHandler = void (*)(const FFatalReport& report);

/**
 * Replaces the default handler, which prints the report, flushes the log and aborts. Null restores the default. Returns the
 * previous handler.
 */
ENGINE_API FFatalHandler SetFatalHandler(FFatalHandler handler);

/** Passes the report to the fatal handler, and then ends the program. Never returns, but the handler may throw an exception. */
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

/** Ends the program if the condition is false. The report contains the source text of the condition. */
#define check(...) (LIKELY(!!(__VA_ARGS__)) ? void() : ::UE::Assert::Fail(#__VA_ARGS__, __FILE__, __LINE__))

/** Like `check`, with a printf-style message. The arguments of the message are evaluated only if the condition is false. */
#define checkf(Expression, Format, ...)                                                                                          \
	(LIKELY(!!(Expression)) ? void() : ::UE::Assert::Fail(#Expression, __FILE__, __LINE__, Format, ##__VA_ARGS__))

/** Same as `check`. The name `verify` tells readers that the expression has side effects. */
#define verify(...) check(__VA_ARGS__)

/** Stops the program with an error. Used in code that must never be reached. */
#define checkNoEntry() ::UE::Assert::Fail("!\"Enclosing block should never be called\"", __FILE__, __LINE__)

/** Stops the program with an error. Used in virtual functions that a subclass has to override. */
#define unimplemented() ::UE::Assert::Fail("!\"Unimplemented function called\"", __FILE__, __LINE__)

/** Slow checks. They run only in builds with a sanitizer, but have to compile in all builds. */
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
