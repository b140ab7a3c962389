#include "Logging/LogCategory.h"

#include "Containers/Map.h"
#include "Containers/String.h"
#include "HAL/IConsoleManager.h"
#include "Logging/LogLevels.h"
#include "Logging/LogMacros.h"
#include "Misc/Parse.h"
#include "Misc/ScopeLock.h"
#include "Misc/Suggestion.h"
#include "UObject/NameTypes.h"

DEFINE_LOG_CATEGORY(LogTemp);
DEFINE_LOG_CATEGORY(LogCore);
DEFINE_LOG_CATEGORY(LogSerialization);
DEFINE_LOG_CATEGORY(LogConfig);
DEFINE_LOG_CATEGORY(LogInput);
DEFINE_LOG_CATEGORY(LogNet);
DEFINE_LOG_CATEGORY(LogOnline);
DEFINE_LOG_CATEGORY(LogJson);
DEFINE_LOG_CATEGORY(LogVehicle);
DEFINE_LOG_CATEGORY(LogDamage);

namespace
{
	constexpr const TCHAR* VerbosityNames[] = {TEXT("NoLogging"), TEXT("Fatal"), TEXT("Error"), TEXT("Warning"), TEXT("Display"),
		TEXT("Log"), TEXT("Verbose"), TEXT("VeryVerbose")};
}

const TCHAR* ToString(ELogVerbosity::Type verbosity)
{
	return VerbosityNames[verbosity];
}

bool ParseLogVerbosity(const TCHAR* text, ELogVerbosity::Type& outVerbosity)
{
	if (FCString::Stricmp(text, TEXT("All")) == 0)
	{
		outVerbosity = ELogVerbosity::All;
		return true;
	}
	for (int32 verbosity = ELogVerbosity::NoLogging; verbosity <= ELogVerbosity::All; ++verbosity)
	{
		if (FCString::Stricmp(text, VerbosityNames[verbosity]) == 0)
		{
			outVerbosity = ELogVerbosity::Type(verbosity);
			return true;
		}
	}
	return false;
}

/** All log categories, and the log levels set by users. A level can be set before its category is loaded. */
class FLogCategories
{
public:
	/**
	 * Created on first use. Never destroyed, because categories unregister when their library is unloaded, which may happen after main has
	 * returned.
	 */
	static FLogCategories& Get()
	{
		static FLogCategories& categories = *new FLogCategories;
		return categories;
	}

	void Add(FLogCategoryBase& category)
	{
		FScopeLock lock(&Section);
		category.Next = First;
		First = &category;
		const ELogVerbosity::Type* asked = AskedLevels.Find(category.Name);
		SetLevel(category, asked ? *asked : category.DefaultLevel);
	}

	void Remove(FLogCategoryBase& category)
	{
		FScopeLock lock(&Section);
		FLogCategoryBase** link = &First;
		while (*link != &category)
		{
			link = &(*link)->Next;
		}
		*link = category.Next;
	}

	void SetLevelOf(FLogCategoryBase& category, ELogVerbosity::Type level)
	{
		FScopeLock lock(&Section);
		SetLevel(category, level);
	}

	bool SetLevelByName(const TCHAR* name, ELogVerbosity::Type level)
	{
		FScopeLock lock(&Section);
		AskedLevels.Add(name, level);
		bool found = false;
		for (FLogCategoryBase* category = First; category; category = category->Next)
		{
			if (FCString::Stricmp(category->Name, name) == 0)
			{
				SetLevel(*category, level);
				found = true;
			}
		}
		return found;
	}

	bool IsRequested(const FString& name, ELogVerbosity::Type verbosity)
	{
		FScopeLock lock(&Section);
		const ELogVerbosity::Type* const asked = AskedLevels.Find(name);
		return asked && verbosity <= *asked;
	}

	/** Returns the names that have a log level but no log category. `outKnown` receives all category names. */
	TArray<FString> FindUnknown(TArray<FString>& outKnown)
	{
		FScopeLock lock(&Section);
		for (const FLogCategoryBase* category = First; category; category = category->Next)
		{
			outKnown.Add(category->Name);
		}
		TArray<FString> unknown;
		AskedLevels.GetKeys(unknown);
		unknown.RemoveAll([&](const FString& name) { return outKnown.Contains(name); });
		return unknown;
	}

	void ResetLevels()
	{
		FScopeLock lock(&Section);
		AskedLevels.Empty();
		for (FLogCategoryBase* category = First; category; category = category->Next)
		{
			SetLevel(*category, category->DefaultLevel);
		}
	}

	void ShowEverything(bool show)
	{
		FScopeLock lock(&Section);
		ShowingEverything += show ? 1 : -1;
		for (FLogCategoryBase* category = First; category; category = category->Next)
		{
			SetLevel(*category, category->Level);
		}
	}

private:
	void SetLevel(FLogCategoryBase& category, ELogVerbosity::Type level)
	{
		// The level is never below Fatal, because fatal lines must always be written.
		category.Level = level < ELogVerbosity::Fatal ? ELogVerbosity::Fatal
						 : level > category.Maximum   ? category.Maximum
													  : level;
		const ELogVerbosity::Type verbosity = ShowingEverything ? category.Maximum : category.Level;
		__atomic_store_n(&category.Verbosity, verbosity, __ATOMIC_RELAXED);
	}

	FCriticalSection Section;
	FLogCategoryBase* First = nullptr;
	TMap<FString, ELogVerbosity::Type> AskedLevels;
	int32 ShowingEverything = 0;
};

FLogCategoryBase::FLogCategoryBase(const TCHAR* name, ELogVerbosity::Type defaultLevel, ELogVerbosity::Type maximum)
	: Name(name), DefaultLevel(defaultLevel), Maximum(maximum)
{
	FLogCategories::Get().Add(*this);
}

FLogCategoryBase::~FLogCategoryBase()
{
	FLogCategories::Get().Remove(*this);
}

FName FLogCategoryBase::GetCategoryName() const
{
	return FName(Name);
}

void FLogCategoryBase::SetVerbosity(ELogVerbosity::Type verbosity)
{
	FLogCategories::Get().SetLevelOf(*this, verbosity);
}

bool UE::Logging::SetVerbosity(const TCHAR* category, ELogVerbosity::Type verbosity)
{
	return FLogCategories::Get().SetLevelByName(category, verbosity);
}

bool UE::Logging::IsRequested(const FName& category, ELogVerbosity::Type verbosity)
{
	return FLogCategories::Get().IsRequested(category.ToString(), verbosity);
}

void UE::Logging::ApplyLevels(const TCHAR* levels)
{
	TArray<FString> entries;
	FString(levels).ParseIntoArray(entries, TEXT(","));
	for (const FString& entry : entries)
	{
		TArray<FString> words;
		entry.ParseIntoArrayWS(words);
		ELogVerbosity::Type verbosity;
		if (words.Num() == 2 && ParseLogVerbosity(*words[1], verbosity))
		{
			SetVerbosity(*words[0], verbosity);
		}
		else if (words.Num() > 0)
		{
			UE_LOG(LogCore, Warning,
				TEXT("\"%s\" is not a log level. Write a category and a verbosity, for example LogNet Verbose"),
				*entry.TrimStartAndEnd());
		}
	}
}

void UE::Logging::ReportUnknownCategories()
{
	TArray<FString> known;
	for (const FString& name : FLogCategories::Get().FindUnknown(known))
	{
		UE_LOG(LogCore, Warning, TEXT("There is no log category %s%s"), *name, *SuggestName(name, known));
	}
}

void UE::Logging::ResetLevels()
{
	FLogCategories::Get().ResetLevels();
}

void UE::Logging::ShowEverything(bool show)
{
	FLogCategories::Get().ShowEverything(show);
}

static FAutoConsoleCommand SetLogLevel(TEXT("Log"),
	TEXT("Changes how much a log category shows, for example \"Log LogNet Verbose\"."),
	FConsoleCommandWithArgsDelegate::CreateLambda(
		[](const TArray<FString>& arguments)
		{
			UE::Logging::ApplyLevels(*FString::Join(arguments, TEXT(" ")));
			UE::Logging::ReportUnknownCategories();
		}));
