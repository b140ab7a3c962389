#pragma once

#include "CoreMinimal.h"
#include "WorldPartition/WorldPartitionRuntimeCellState.h"

/** A location around which a partitioned world is loaded. */
struct FWorldPartitionStreamingSource
{
	FName Name;
	FVector Location = FVector::ZeroVector;
	FRotator Rotation = FRotator::ZeroRotator;
	EStreamingSourceTargetState TargetState = EStreamingSourceTargetState::Activated;
	/** Distance within which cells are loaded, in cm. 0 means the loading range of each grid. */
	float Radius = 0.f;
	bool bBlockOnSlowLoading = false;
};

/** An object that provides streaming sources, such as each player controller. */
struct ENGINE_API IWorldPartitionStreamingSourceProvider
{
	virtual ~IWorldPartitionStreamingSourceProvider() = default;

	virtual bool GetStreamingSource(FWorldPartitionStreamingSource& outSource) const = 0;
	virtual bool GetStreamingSources(TArray<FWorldPartitionStreamingSource>& outSources) const
	{
		FWorldPartitionStreamingSource source;
		const bool found = GetStreamingSource(source);
		if (found)
		{
			outSources.Add(source);
		}
		return found;
	}
};
