#pragma once

#include "Curves/RichCurve.h"
#include "Engine/DataTable.h"
#include "Subsystems/GameInstanceSubsystem.h"
#include "Subsystems/WorldSubsystem.h"
#include "LifeSubsystems.generated.h"

USTRUCT()
struct FPriceRow : public FTableRowBase
{
	GENERATED_BODY()

	UPROPERTY()
	int32 Price = 1;
	UPROPERTY()
	TObjectPtr<UObject> Shop;
	UPROPERTY()
	FCompressedRichCurve Trend;
};

/** Depends on the second subsystem, whose name comes later in the alphabet. */
UCLASS()
class UFirstSubsystem : public UGameInstanceSubsystem
{
	GENERATED_BODY()

public:
	void Initialize(FSubsystemCollectionBase& collection) override;
	void Deinitialize() override;
};

UCLASS()
class USecondSubsystem : public UGameInstanceSubsystem
{
	GENERATED_BODY()

public:
	void Initialize(FSubsystemCollectionBase& collection) override;
	void Deinitialize() override;
};

/** Exists only if a test asks for it. */
UCLASS()
class UClockSubsystem : public UTickableWorldSubsystem
{
	GENERATED_BODY()

public:
	bool ShouldCreateSubsystem(UObject* outer) const override { return IsWanted && Super::ShouldCreateSubsystem(outer); }
	void OnWorldBeginPlay(UWorld& world) override;
	void Deinitialize() override;
	void Tick(float deltaTime) override { Time += deltaTime; }
	TStatId GetStatId() const override { return TStatId(); }

	static bool IsWanted;
	float Time = 0.f;
};

/** Ticks in the frames of every world, as long as it exists. */
UCLASS()
class UTickingObject : public UObject, public FTickableGameObject
{
	GENERATED_BODY()

public:
	void Tick(float) override { ++NumTicks; }
	ETickableTickType GetTickableTickType() const override
	{
		return IsTemplate() ? ETickableTickType::Never : ETickableTickType::Always;
	}
	TStatId GetStatId() const override { return TStatId(); }

	static int32 NumTicks;
};
