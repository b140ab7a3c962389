#include "Misc/OutputDevice.h"

#include "Containers/String.h"
#include "HAL/PlatformTime.h"
#include "Logging/LogBudget.h"
#include "Logging/LogMacros.h"
#include "Math/MathUtility.h"
#include "Misc/AssertionMacros.h"
#include "Misc/OutputDeviceRedirector.h"
#include "Misc/StringBuilder.h"
#include "UObject/NameTypes.h"

FOutputDevice::~FOutputDevice() = default;

void FOutputDevice::Log(const TCHAR* text)
{
	Serialize(text, ELogVerbosity::Log, FName());
}

void FOutputDevice::Log(const FString& text)
{
	Log(*text);
}

void FOutputDevice::Write(
	const FName* category, ELogVerbosity::Type verbosity, const TCHAR* format, std::initializer_list<FFormatArgument> arguments)
{
	TStringBuilder<512> text;
	FormatText(text, format, arguments);
	Serialize(*text, verbosity, category ? *category : FName());
}

static thread_local FLogBudget* LogBudget = nullptr;

FScopedLogBudget::FScopedLogBudget(FLogBudget* budget) : Previous(LogBudget)
{
	LogBudget = budget;
}

FScopedLogBudget::~FScopedLogBudget()
{
	LogBudget = Previous;
}

bool FLogBudget::Spend(double now)
{
	constexpr double LinesPerSecond = 10;
	constexpr double MostAtOnce = 400;
	Lines = FMath::Min(Lines + (now - Time) * LinesPerSecond, MostAtOnce);
	Time = now;
	const bool isEnough = Lines >= 1;
	Lines -= isEnough ? 1 : 0;
	return isEnough;
}

void UE::Logging::Write(const FLogCategoryBase& category, ELogVerbosity::Type verbosity, const ANSICHAR* file, int32 line,
	const TCHAR* format, std::initializer_list<FFormatArgument> arguments)
{
	if (LogBudget && verbosity != ELogVerbosity::Fatal && !LogBudget->Spend(FPlatformTime::Seconds()))
	{
		return;
	}
	TStringBuilder<512> text;
	FormatText(text, format, arguments);
	if (LogBudget && LogBudget->IsSpent())
	{
		text.Append(TEXT(" (more such lines follow and are not shown)"));
	}
	GLog->Serialize(*text, verbosity, category.GetCategoryName());
	if (verbosity == ELogVerbosity::Fatal)
	{
		ReportFatal({EFatalKind::Log, "", *text, file, line});
	}
}
