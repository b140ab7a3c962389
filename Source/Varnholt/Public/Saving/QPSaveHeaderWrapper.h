#pragma once

#include "Saving/QPSaveManagerInterface.h"
#include "QPSaveHeaderWrapper.generated.h"

/** A save as an object, for UI lists. */
UCLASS()
class VARNHOLT_API UQPSaveHeaderWrapper : public UObject
{
	GENERATED_BODY()
public:
	UPROPERTY(BlueprintReadOnly)
	FSaveHeader SaveHeader;
};

/** Object that contains a session and its saves. Used by lists in the UI. */
UCLASS()
class VARNHOLT_API UQPSessionSaveStructWrapper : public UObject
{
	GENERATED_BODY()
public:
	UPROPERTY(BlueprintReadOnly)
	FSessionSaveStruct SessionSaveStruct;
};
