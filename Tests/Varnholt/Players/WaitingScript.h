#pragma once

#include "UObject/Object.h"
#include "WaitingScript.generated.h"

/** Goes on when what it waits for is there. */
UCLASS()
class UWaitingScript : public UObject
{
	GENERATED_BODY()
public:
	UFUNCTION()
	void GoOn(int32 linkage) { Done += FString::FromInt(linkage); }
	UFUNCTION()
	bool IsReady() { return bIsReady; }

	/** The links that were taken, in their order. */
	FString Done;
	bool bIsReady = false;
};
