#pragma once

#include "Subsystems/WorldSubsystem.h"
#include "WorldPartition/WorldPartitionRuntimeCellState.h"
#include "WorldPartitionSubsystem.generated.h"

struct IWorldPartitionStreamingSourceProvider;

/** A location for which IsStreamingCompleted checks the cells. */
USTRUCT()
struct FWorldPartitionStreamingQuerySource
{
	GENERATED_BODY()

	FWorldPartitionStreamingQuerySource() = default;
	explicit FWorldPartitionStreamingQuerySource(const FVector& location) : Location(location) {}

	UPROPERTY()
	FVector Location = FVector::ZeroVector;
	/** Distance within which cells are checked, in cm. 0 means the loading range of each grid. */
	UPROPERTY()
	float Radius = 0.f;
	UPROPERTY()
	bool bSpatialQuery = true;
};

/** Tells whether the cells at a location are loaded. In a world without partition, everything counts as loaded. */
UCLASS()
class ENGINE_API UWorldPartitionSubsystem : public UWorldSubsystem
{
	GENERATED_BODY()

public:
	bool IsStreamingCompleted(EWorldPartitionRuntimeCellState queryState,
		const TArray<FWorldPartitionStreamingQuerySource>& querySources, bool exactState) const;
	bool IsAllStreamingCompleted();

	const TArray<IWorldPartitionStreamingSourceProvider*>& GetStreamingSourceProviders() const { return Providers; }

private:
	TArray<IWorldPartitionStreamingSourceProvider*> Providers;
};
