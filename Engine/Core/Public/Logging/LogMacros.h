#pragma once

#include "Logging/LogCategory.h"
#include "Misc/StringFormat.h"

#include <initializer_list>

namespace UE::Logging
{
	/** Formats a line and hands it to every output device. A fatal line does not return. Called through UE_LOG. */
	ENGINE_API void Write(const FLogCategoryBase& category, ELogVerbosity::Type verbosity, const ANSICHAR* file, int32 line,
		const TCHAR* format, std::initializer_list<FFormatArgument> arguments);
}

/** Whether a line of this verbosity would be written: ask before building costly text. */
#define UE_LOG_ACTIVE(CategoryName, LineVerbosity)                                                                               \
	((ELogVerbosity::LineVerbosity) <= decltype(CategoryName)::CompileTimeVerbosity &&                                           \
		!(CategoryName).IsSuppressed(ELogVerbosity::LineVerbosity))

/**
 * Writes a line in the manner of printf, from any thread: UE_LOG(LogNet, Warning, TEXT("%s left after %d s"), *name, seconds).
 *
 * Lines beyond the category's compile-time maximum are not in the program at all.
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

/** The same behind a condition that is asked only when the line would be written. */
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

/** For headers: a category that several files write to. Put the export mark of the library in front when others need it. */
#define DECLARE_LOG_CATEGORY_EXTERN(CategoryName, DefaultVerbosity, CompileTimeMaximum)                                          \
	extern LOG_CATEGORY_TYPE(CategoryName, DefaultVerbosity, CompileTimeMaximum) CategoryName

/** For one source file: the body of a category declared in a header. */
#define DEFINE_LOG_CATEGORY(CategoryName) FLogCategory##CategoryName CategoryName

/** A category of one source file. */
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
