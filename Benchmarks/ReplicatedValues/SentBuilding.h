#pragma once

#include "UObject/ScriptInterface.h"
#include "UObject/CoreNet.h"
#include "SentBuilding.generated.h"

/** As many members of as many shapes as a building has. */
UCLASS()
class USentBuilding : public UObject
{
	GENERATED_BODY()

public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool IsSupportedForNetworking() const override { return true; }

	UPROPERTY(Replicated)
	FTransform Place;
	UPROPERTY(Replicated)
	TObjectPtr<UObject> Owner;
	UPROPERTY(Replicated)
	TObjectPtr<UClass> Recipe;
	UPROPERTY(Replicated)
	uint8 bIsProducing : 1 = false;
	UPROPERTY(Replicated)
	uint8 bHasPower : 1 = false;
	UPROPERTY(Replicated)
	int32 Level = 0;
	UPROPERTY(Replicated)
	float Progress = 0.f;
	UPROPERTY(Replicated)
	FLinearColor Color;
	UPROPERTY(Replicated)
	FString Label;
	UPROPERTY(Replicated)
	TArray<int32> Amounts;
};

/** The same, compared only after marks. */
UCLASS()
class USentPushBuilding : public USentBuilding
{
	GENERATED_BODY()

public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
};
