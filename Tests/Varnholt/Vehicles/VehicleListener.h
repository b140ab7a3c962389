#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "VehicleListener.generated.h"

/** Records the events of a vehicle: "Begin 1", "End 1", "At once 1", "Landed". */
UCLASS()
class UVehicleListener : public UObject
{
	GENERATED_BODY()
public:
	UFUNCTION()
	void OnBegin(int32 gear) { Heard.Add(FString::Printf(TEXT("Begin %d"), gear)); }
	UFUNCTION()
	void OnEnd(int32 gear) { Heard.Add(FString::Printf(TEXT("End %d"), gear)); }
	UFUNCTION()
	void OnImmediate(int32 gear) { Heard.Add(FString::Printf(TEXT("At once %d"), gear)); }
	UFUNCTION()
	void OnLanded() { Heard.Add(TEXT("Landed")); }

	TArray<FString> Heard;
};
