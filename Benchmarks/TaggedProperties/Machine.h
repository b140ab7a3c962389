#pragma once

#include "Containers/String.h"
#include "Math/Vector.h"
#include "Serialization/Archive.h"
#include "UObject/ObjectGlobals.h"
#include "Machine.generated.h"

USTRUCT()
struct FSavedStack
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	int32 Item = 7;
	UPROPERTY(SaveGame)
	int32 Count = 50;
};

/** The data of a saved building. */
UCLASS()
class UMachine : public UObject
{
	GENERATED_BODY()
public:
	UPROPERTY(SaveGame)
	float Potential = 1;
	UPROPERTY(SaveGame)
	float Progress = 0.25f;
	UPROPERTY(SaveGame)
	bool bPaused = false;
	UPROPERTY(SaveGame)
	int32 Recipe = 12;
	UPROPERTY(SaveGame)
	double Time = 123.5;
	UPROPERTY(SaveGame)
	FVector Place = FVector(1, 2, 3);
	UPROPERTY(SaveGame)
	FString Label = TEXT("Press at the river");
	UPROPERTY(SaveGame)
	TArray<FSavedStack> Stacks;
	UPROPERTY(SaveGame)
	TArray<int32> Order;
	UPROPERTY(SaveGame)
	TObjectPtr<UObject> Friend;

	UMachine()
	{
		Stacks.SetNum(8);
		Order = {1, 2, 3, 4};
	}
};
