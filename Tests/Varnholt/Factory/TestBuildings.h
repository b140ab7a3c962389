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

/** Calculates a new Number from the last one in each tick, so that a missing or additional tick changes the result. */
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

/** Provides an unlimited number of items for two conveyor lines. */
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
	/** True if two worker threads were in this building at the same time. */
	TAtomic<bool> HaveMet = false;
	UPROPERTY()
	TObjectPtr<UQPFactoryConnectionComponent> Outputs[2];
};

/** Keeps its items in its own list, and overrides the functions that hand them out. */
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
