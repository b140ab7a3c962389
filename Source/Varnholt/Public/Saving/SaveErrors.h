#pragma once

#include "Containers/Set.h"
#include "Saving/ObjectReferenceDisc.h"
#include "UObject/ObjectMacros.h"
#include "SaveErrors.generated.h"

/** Objects, levels and classes that a load did not find. */
USTRUCT()
struct VARNHOLT_API FErrors
{
	GENERATED_BODY()

	TSet<FObjectReferenceDisc> UnknownObjects;
	UPROPERTY()
	TSet<FString> UnknownLevels;
	/** Paths of the classes. */
	UPROPERTY()
	TSet<FString> UnknownClasses;

	bool IsEmpty() const { return UnknownObjects.IsEmpty() && UnknownLevels.IsEmpty() && UnknownClasses.IsEmpty(); }
};

/** Collects levels, classes and objects that were missing while loading, and logs them after each loaded level. Game thread only. */
struct VARNHOLT_API FSaveErrors
{
	static void AddUnknownLevel(const FString& levelName);
	static void AddUnknownClass(const FString& className);
	static void AddUnknownObject(const FObjectReferenceDisc& reference);
	/** Returns true if classes or assets were missing. */
	static bool IsAnyContentUnknown();
	/** Sets the streaming level that is being loaded, for log messages. Null for objects that were spawned at runtime. */
	static void SetCurrentLoadLevel(const ULevel* level);
	static void DumpSaveErrors();
	static void SetSaveErrors(const FErrors& errors, bool unused = false);

	// These functions read an error report from a file. This class never writes the file.

	static FString GetSaveErrorDirectory();
	static FString GetSaveErrorFileName();
	static bool IsAnyErrorsOnDisc();
	static void GetErrorsFromDisc(FErrors& out_errors);

private:
	static FErrors Errors;
	static FString CurrentLevel;
};
