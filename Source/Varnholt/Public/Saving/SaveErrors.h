#pragma once

#include "Containers/Set.h"
#include "Saving/ObjectReferenceDisc.h"
#include "UObject/ObjectMacros.h"
#include "SaveErrors.generated.h"

/** What a load asked for in vain. */
USTRUCT()
struct VARNHOLT_API FErrors
{
	GENERATED_BODY()

	TSet<FObjectReferenceDisc> UnknownObjects;
	UPROPERTY()
	TSet<FString> UnknownLevels;
	/** By their paths. */
	UPROPERTY()
	TSet<FString> UnknownClasses;

	bool IsEmpty() const { return UnknownObjects.IsEmpty() && UnknownLevels.IsEmpty() && UnknownClasses.IsEmpty(); }
};

/** Gathers what the present step of a load does not find, and lists it in the log when the step is through. Game thread. */
struct VARNHOLT_API FSaveErrors
{
	static void AddUnknownLevel(const FString& levelName);
	static void AddUnknownClass(const FString& className);
	static void AddUnknownObject(const FObjectReferenceDisc& reference);
	/** Null for what belongs to no streaming level. */
	static void SetCurrentLoadLevel(const ULevel* level);
	static void DumpSaveErrors();
	static void SetSaveErrors(const FErrors& errors, bool unused = false);

	// A report that somebody has put into this folder. The game writes none.

	static FString GetSaveErrorDirectory();
	static FString GetSaveErrorFileName();
	static bool IsAnyErrorsOnDisc();
	static void GetErrorsFromDisc(FErrors& out_errors);

private:
	static FErrors Errors;
	static FString CurrentLevel;
};
