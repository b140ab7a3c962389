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
		Terminal.Print(TEXT("Log"), TEXT("The complete log is in ") + file);
	}
}

FPlayerConsole::~FPlayerConsole()
{
	GLog->RemoveOutputDevice(this);
}

void FPlayerConsole::Serialize(const TCHAR* text, ELogVerbosity::Type verbosity, const FName& category)
{
	if (!category.IsNone() && FScopedLogOnly::IsActive())
	{
		return;
	}
	if (verbosity <= ELogVerbosity::Error)
	{
		Terminal.Print(TEXT("Error"), text, FTerminal::EMark::Error);
	}
	else if (category.IsNone() || Categories.Contains(category))
	{
		const bool isWarning = verbosity == ELogVerbosity::Warning;
		Terminal.Print(isWarning ? TEXT("!") : TEXT(""), text, isWarning ? FTerminal::EMark::Warning : FTerminal::EMark::None);
	}
}
