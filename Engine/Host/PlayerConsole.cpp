#include "PlayerConsole.h"

#include "Logging/LogOutputs.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/CoreGlobals.h"

FPlayerConsole::FPlayerConsole()
{
	TArray<FString> names;
	GConfig->GetArray(TEXT("Host"), TEXT("PlayerLog"), names, GEngineIni);
	for (const FString& name : names)
	{
		Categories.Add(FName(*name));
	}
	const FString file = UE::Logging::StartOutputs(this);
	if (!file.IsEmpty())
	{
		Terminal.Print(TEXT("Log"), TEXT("Everything else is in ") + file);
	}
}

FPlayerConsole::~FPlayerConsole()
{
	GLog->RemoveOutputDevice(this);
}

void FPlayerConsole::Serialize(const TCHAR* text, ELogVerbosity::Type verbosity, const FName& category)
{
	const bool isForPlayers = category.IsNone() || Categories.Contains(category);
	if (verbosity <= ELogVerbosity::Error)
	{
		Terminal.Print(TEXT("Error"), text, FTerminal::EMark::Error);
	}
	else if (isForPlayers && !FScopedLogOnly::IsActive())
	{
		const bool isWarning = verbosity == ELogVerbosity::Warning;
		Terminal.Print(isWarning ? TEXT("!") : TEXT(""), text, isWarning ? FTerminal::EMark::Warning : FTerminal::EMark::None);
	}
}
