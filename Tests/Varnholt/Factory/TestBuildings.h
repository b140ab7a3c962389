#pragma once

#include "Conveyors/QPBuildableConveyorBase.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "GameFramework/GameMode.h"
#include "Templates/Atomic.h"
#include "TestBuildings.generated.h"

UCLASS()
class AFactoryGameMode : public AGameMode
{
	GENERATED_BODY()
public:
	AFactoryGameMode();
};

/** Works on a number of its own, so that every tick leaves its trace. */
UCLASS()
class ATestMachine : public AQPBuildable
{
	GENERATED_BODY()
public:
	ATestMachine() { mFactoryTickFunction.bCanEverTick = true; }
	void Factory_Tick(float dt) override;

	TArray<float> Steps;
	int32 LastSteps = 0;
	uint64 Number = 0;
};

UCLASS()
class ATestBelt : public AQPBuildableConveyorBase
{
	GENERATED_BODY()
public:
	ATestBelt()
	{
		mConnection0->SetDirection(EFactoryConnectionDirection::FCD_INPUT);
		mConnection1->SetDirection(EFactoryConnectionDirection::FCD_OUTPUT);
		mSpeed = 600;
		SetLength(500);
	}
};

/** Feeds two lines without end. */
UCLASS()
class ATestRefinery : public AQPBuildable
{
	GENERATED_BODY()
public:
	ATestRefinery();
	bool Factory_GrabOutput_Implementation(UQPFactoryConnectionComponent* connection, FInventoryItem& out_item,
		float& out_OffsetBeyond, TSubclassOf<UQPItemDescriptor> type) override;

	TAtomic<bool> IsAsked = false;
	TAtomic<int32> NumGiven = 0;
	TAtomic<const UQPFactoryConnectionComponent*> LastAsked = nullptr;
	/** Two workers came at once. */
	TAtomic<bool> HaveMet = false;
	UPROPERTY()
	TObjectPtr<UQPFactoryConnectionComponent> Outputs[2];
};

/** Has its items in a list of its own, and gives them itself. */
UCLASS()
class ATestDispenser : public AQPBuildable
{
	GENERATED_BODY()
public:
	ATestDispenser();
	bool Factory_GrabOutput_Implementation(UQPFactoryConnectionComponent* connection, FInventoryItem& out_item,
		float& out_OffsetBeyond, TSubclassOf<UQPItemDescriptor> type) override;
	bool Factory_PeekOutput_Implementation(const UQPFactoryConnectionComponent* connection, TArray<FInventoryItem>& out_items,
		TSubclassOf<UQPItemDescriptor> type) const override;

	UPROPERTY()
	TObjectPtr<UQPFactoryConnectionComponent> Output;
	TArray<FInventoryItem> Items;
};
