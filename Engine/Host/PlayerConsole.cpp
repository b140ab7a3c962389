#include "PlayerConsole.h"

#include "Logging/LogLevels.h"
#include "Logging/LogOutputs.h"
#include "Misc/CoreGlobals.h"
#include "UObject/NameTypes.h"

FPlayerConsole::FPlayerConsole()
{
	UE::Logging::StartOutputs(this);
}

FPlayerConsole::~FPlayerConsole()
{
	GLog->RemoveOutputDevice(this);
}

void FPlayerConsole::Serialize(const TCHAR* text, ELogVerbosity::Type verbosity, const FName& category)
{
	const bool isAnswer = category.IsNone();
	const bool isRoutine = verbosity > ELogVerbosity::Display && !UE::Logging::IsRequested(category, verbosity);
	if (!isAnswer && (isRoutine || FScopedLogOnly::IsActive()))
	{
		return;
	}
	if (verbosity <= ELogVerbosity::Error)
	{
		Terminal.Print(TEXT("Error"), text, FTerminal::EMark::Error);
	}
	else if (verbosity == ELogVerbosity::Warning)
	{
		Terminal.Print(TEXT("!"), text, FTerminal::EMark::Warning);
	}
	else
	{
		Terminal.Print(FString(), text);
	}
}
