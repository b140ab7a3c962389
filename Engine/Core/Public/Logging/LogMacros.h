#pragma once

#include "Logging/LogCategory.h"
#include "Misc/StringFormat.h"

#include <initializer_list>

namespace UE::Logging
{
	/** Formats a line and passes it to every output device. Does not return after a fatal line. Called through UE_LOG. */
	ENGINE_API void Write(const FLogCategoryBase& category, ELogVerbosity::Type verbosity, const ANSICHAR* file, int32 line,
		const TCHAR* format, std::initializer_list<FFormatArgument> arguments);
}

/** True if a line of this verbosity would be written. Check this before building expensive text. */
#define UE_LOG_ACTIVE(CategoryName, LineVerbosity)                                                                               \
	((ELogVerbosity::LineVerbosity) <= decltype(CategoryName)::CompileTimeVerbosity &&                                           \
		!(CategoryName).IsSuppressed(ELogVerbosity::LineVerbosity))

/**
 * Writes a formatted line to the log, on any thread: UE_LOG(LogNet, Warning, TEXT("%s left after %d s"), *name, seconds).
 *
 * Lines above the category's compile-time maximum are not compiled.
 */
#define UE_LOG(CategoryName, LineVerbosity, Format, ...)                                                                         \
	do                                                                                                                           \
	{                                                                                                                            \
		if constexpr ((ELogVerbosity::LineVerbosity) <= decltype(CategoryName)::CompileTimeVerbosity)                            \
		{                                                                                                                        \
			if (!(CategoryName).IsSuppressed(ELogVerbosity::LineVerbosity))                                                      \
			{                                                                                                                    \
				::UE::Logging::Write(CategoryName, ELogVerbosity::LineVerbosity, __FILE__, __LINE__, Format, {__VA_ARGS__});     \
			}                                                                                                                    \
		}                                                                                                                        \
	} while (0)

/** Like UE_LOG, but only if the condition is true. Disabled levels do not evaluate the condition. */
#define UE_CLOG(Condition, CategoryName, LineVerbosity, Format, ...)                                                             \
	do                                                                                                                           \
	{                                                                                                                            \
		if (UE_LOG_ACTIVE(CategoryName, LineVerbosity) && (Condition))                                                           \
		{                                                                                                                        \
			UE_LOG(CategoryName, LineVerbosity, Format, ##__VA_ARGS__);                                                          \
		}                                                                                                                        \
	} while (0)

#define LOG_CATEGORY_TYPE(CategoryName, DefaultVerbosity, CompileTimeMaximum)                                                    \
	struct FLogCategory##CategoryName : public FLogCategory<ELogVerbosity::DefaultVerbosity, ELogVerbosity::CompileTimeMaximum>  \
	{                                                                                                                            \
		FLogCategory##CategoryName() : FLogCategory(TEXT(#CategoryName)) {}                                                      \
	}

/** Declares a category in a header. If other libraries use the category, put the library's export macro before this macro. */
#define DECLARE_LOG_CATEGORY_EXTERN(CategoryName, DefaultVerbosity, CompileTimeMaximum)                                          \
	extern LOG_CATEGORY_TYPE(CategoryName, DefaultVerbosity, CompileTimeMaximum) CategoryName

/** Defines a category that is declared in a header. Has to be in exactly one source file. */
#define DEFINE_LOG_CATEGORY(CategoryName) FLogCategory##CategoryName CategoryName

/** Defines a category for a single source file. */
#define DEFINE_LOG_CATEGORY_STATIC(CategoryName, DefaultVerbosity, CompileTimeMaximum)                                           \
	static LOG_CATEGORY_TYPE(CategoryName, DefaultVerbosity, CompileTimeMaximum) CategoryName

ENGINE_API DECLARE_LOG_CATEGORY_EXTERN(LogTemp, Log, All);
ENGINE_API DECLARE_LOG_CATEGORY_EXTERN(LogCore, Log, All);
ENGINE_API DECLARE_LOG_CATEGORY_EXTERN(LogSerialization, Log, All);
ENGINE_API DECLARE_LOG_CATEGORY_EXTERN(LogConfig, Log, All);
ENGINE_API DECLARE_LOG_CATEGORY_EXTERN(LogInput, Log, All);
ENGINE_API DECLARE_LOG_CATEGORY_EXTERN(LogNet, Log, All);
ENGINE_API DECLARE_LOG_CATEGORY_EXTERN(LogOnline, Log, All);
ENGINE_API DECLARE_LOG_CATEGORY_EXTERN(LogJson, Log, All);
ENGINE_API DECLARE_LOG_CATEGORY_EXTERN(LogVehicle, Log, All);
ENGINE_API DECLARE_LOG_CATEGORY_EXTERN(LogDamage, Log, All);
