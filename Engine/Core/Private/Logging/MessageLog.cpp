#include "Logging/MessageLog.h"

#include "Internationalization/Text.h"
#include "Misc/OutputDeviceRedirector.h"

void FMessageLog::Info(const FText& text)
{
	GLog->Serialize(*text.ToString(), ELogVerbosity::Log, Name);
}

void FMessageLog::Warning(const FText& text)
{
	GLog->Serialize(*text.ToString(), ELogVerbosity::Warning, Name);
}

void FMessageLog::Error(const FText& text)
{
	GLog->Serialize(*text.ToString(), ELogVerbosity::Error, Name);
}
