#pragma once

#include "CoreMinimal.h"
#include "WorldPartition/WorldPartitionRuntimeCellState.h"

/** A place around which a partitioned world has to be there. */
struct FWorldPartitionStreamingSource
{
	FName Name;
	FVector Location = FVector::ZeroVector;
	FRotator Rotation = FRotator::ZeroRotator;
	EStreamingSourceTargetState TargetState = EStreamingSourceTargetState::Activated;
	/** 0 = each grid's own range. */
	float Radius = 0.f;
	bool bBlockOnSlowLoading = false;
};

/** Something that names such places: every player controller is one. */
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
