#pragma once

#include "UObject/CoreNet.h"
#include "UObject/ScriptInterface.h"
#include "SentBuilding.generated.h"

/** Has as many replicated members, and of as many types, as a building. */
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

/** Push model variant, whose members are compared only after they were marked dirty. */
UCLASS()
class USentPushBuilding : public USentBuilding
{
	GENERATED_BODY()

public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
};
