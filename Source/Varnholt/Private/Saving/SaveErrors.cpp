#include "Saving/SaveErrors.h"

#include "Engine/Level.h"
#include "JsonObjectConverter.h"
#include "Misc/FileHelper.h"
#include "Misc/Paths.h"
#include "Misc/PlayerTerminal.h"
#include "VarnholtLog.h"

FErrors FSaveErrors::Errors;
FString FSaveErrors::CurrentLevel;

void FSaveErrors::AddUnknownLevel(const FString& levelName)
{
	Errors.UnknownLevels.Add(levelName);
}

void FSaveErrors::AddUnknownClass(const FString& className)
{
	Errors.UnknownClasses.Add(className);
}

void FSaveErrors::AddUnknownObject(const FObjectReferenceDisc& reference)
{
	Errors.UnknownObjects.Add(reference);
	if (reference.IsProbablyClass())
	{
		AddUnknownClass(reference.PathName);
	}
}

bool FSaveErrors::IsAnyContentUnknown()
{
	bool isAny = !Errors.UnknownClasses.IsEmpty();
	for (const FObjectReferenceDisc& reference : Errors.UnknownObjects)
	{
		isAny |= !reference.IsInLevel();
	}
	return isAny;
}

void FSaveErrors::SetCurrentLoadLevel(const ULevel* level)
{
	CurrentLevel = level ? level->GetPathName() : TEXT("Runtime Spawn");
}

void FSaveErrors::DumpSaveErrors()
{
	if (Errors.IsEmpty())
	{
		// This message goes only to the log, because players only need to know about errors.
		const FScopedLogOnly scope;
		UE_LOG(LogSave, Display, TEXT("========= [%s] NO LOAD ERRORS FOUND =D ========="), *CurrentLevel);
	}
	else
	{
		UE_LOG(LogSave, Warning, TEXT("========= [%s] Load error summary ========="), *CurrentLevel);
		const auto list = [](const TCHAR* title, auto& names, auto toString)
		{
			UE_LOG(LogSave, Warning, TEXT("========= %s ========="), title);
			for (const auto& name : names)
			{
				UE_LOG(LogSave, Warning, TEXT("%s"), *toString(name));
			}
			names.Empty();
		};
		const auto asItIs = [](const FString& name) { return name; };
		list(TEXT("Unknown Classes"), Errors.UnknownClasses, asItIs);
		list(TEXT("Unknown Levels"), Errors.UnknownLevels, asItIs);
		list(TEXT("Unknown Objects"), Errors.UnknownObjects,
			[](const FObjectReferenceDisc& reference) { return reference.ToString(); });
	}
	CurrentLevel.Empty();
}

void FSaveErrors::SetSaveErrors(const FErrors& errors, bool)
{
	Errors = errors;
}

FString FSaveErrors::GetSaveErrorDirectory()
{
	return FPaths::ProjectSavedDir() / TEXT("SaveErrors");
}

FString FSaveErrors::GetSaveErrorFileName()
{
	return GetSaveErrorDirectory() / TEXT("Errors.json");
}

bool FSaveErrors::IsAnyErrorsOnDisc()
{
	return FPaths::FileExists(GetSaveErrorFileName());
}

void FSaveErrors::GetErrorsFromDisc(FErrors& out_errors)
{
	FString text;
	if (IsAnyErrorsOnDisc() && FFileHelper::LoadFileToString(text, *GetSaveErrorFileName()))
	{
		FJsonObjectConverter::JsonObjectStringToUStruct(text, &out_errors);
	}
}
