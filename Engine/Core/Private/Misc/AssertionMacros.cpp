#include "Misc/AssertionMacros.h"

#include "Logging/LogMacros.h"
#include "Misc/OutputDeviceRedirector.h"
#include "Misc/StringBuilder.h"
#include "Templates/Atomic.h"
#include "Templates/Utility.h"
#include "UObject/NameTypes.h"

#include <cstdio>
#include <cstdlib>

namespace
{
	TAtomic<FFatalHandler> Handler{nullptr};

	/** Prints the report. Uses only the C library, because other code may not work after the failure. */
	void Print(const FFatalReport& report)
	{
		std::fprintf(stderr, "Fatal: %s%s", report.Expression, *report.Expression && *report.Message ? ": " : "");
		for (const TCHAR* character = report.Message; *character; ++character)
		{
			std::fputc(*character < 128 ? char(*character) : '?', stderr);
		}
		std::fprintf(stderr, " [%s:%d]\n", report.File, report.Line);
	}
}

FFatalHandler SetFatalHandler(FFatalHandler handler)
{
	return Handler.Exchange(handler);
}

void ReportFatal(const FFatalReport& report)
{
	if (const FFatalHandler handler = Handler.Load())
	{
		handler(report);
	}
	static thread_local bool isReporting = false;
	if (Exchange(isReporting, true))
	{
		// A second failure has occurred while the first one was being reported.
		std::abort();
	}
	Print(report);
	if (report.Kind == EFatalKind::Check)
	{
		GLog->CategorizedLogf(LogCore.GetCategoryName(), ELogVerbosity::Fatal, TEXT("Failed: %hs %s [%hs:%d]"), report.Expression,
			report.Message, report.File, report.Line);
	}
	GLog->Flush();
	std::abort();
}

void UE::Assert::Fail(const ANSICHAR* expression, const ANSICHAR* file, int32 line)
{
	ReportFatal({EFatalKind::Check, expression, TEXT(""), file, line});
}

void UE::Assert::FailFormatted(const ANSICHAR* expression, const ANSICHAR* file, int32 line, const TCHAR* format,
	std::initializer_list<FFormatArgument> arguments)
{
	TStringBuilder<1024> message;
	FormatText(message, format, arguments);
	ReportFatal({EFatalKind::Check, expression, message.ToString(), file, line});
}
