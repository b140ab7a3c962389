#pragma once

#include "UObject/Object.h"
#include "WaitingScript.generated.h"

/** Continues at a link when IsReady() returns true. */
UCLASS()
class UWaitingScript : public UObject
{
	GENERATED_BODY()
public:
	UFUNCTION()
	void GoOn(int32 linkage) { Done += FString::FromInt(linkage); }
	UFUNCTION()
	bool IsReady() { return bIsReady; }

	/** Links that have run, in their order. */
	FString Done;
	bool bIsReady = false;
};
