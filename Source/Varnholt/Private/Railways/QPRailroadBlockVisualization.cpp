// Colors the tracks by signal block while players place signals.

#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Player/QPPlayerController.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"

void AQPRailroadSubsystem::EnableBlockVisualization(UObject* requester)
{
	mBlockVisualizationRequesters.AddUnique(requester);
	TickBlockVisualization();
}

void AQPRailroadSubsystem::DisableBlockVisualization(UObject* requester)
{
	mBlockVisualizationRequesters.Remove(requester);
	TickBlockVisualization();
}

void AQPRailroadSubsystem::ToggleBlockVisualizationAlways(bool isOn)
{
	mBlockVisualizationAlways = isOn;
	if (!isOn && mBlockVisualizationRequesters.IsEmpty())
	{
		for (const TWeakObjectPtr<AQPBuildableRailroadTrack>& track : mTracks)
		{
			if (track.IsValid())
			{
				track->StopBlockVisualization();
			}
		}
	}
}

FLinearColor AQPRailroadSubsystem::GetBlockVisualizationColor(int32 blockID) const
{
	return mBlockVisualizationColors.IsEmpty() || blockID < 0
			   ? FLinearColor::White
			   : mBlockVisualizationColors[blockID % mBlockVisualizationColors.Num()];
}

void AQPRailroadSubsystem::TickBlockVisualization()
{
	const AQPPlayerController* const player = UQPBlueprintFunctionLibrary::GetLocalPlayerController(this);
	if (!player)
	{
		return;
	}
	FVector eyes;
	FRotator rotation;
	player->GetPlayerViewPoint(eyes, rotation);
	mBlockVisualizationRequesters.RemoveAll([](const UObject* requester) { return !IsValid(requester); });
	const bool isOn = !mBlockVisualizationRequesters.IsEmpty() || mBlockVisualizationAlways;
	for (const TWeakObjectPtr<AQPBuildableRailroadTrack>& weak : mTracks)
	{
		AQPBuildableRailroadTrack* const track = weak.Get();
		if (!track)
		{
			continue;
		}
		const FVector middle =
			(track->GetConnection(0)->GetConnectorLocation() + track->GetConnection(1)->GetConnectorLocation()) / 2;
		const bool isSeen = isOn && track->CanShowBlockVisualization() &&
							FVector::DistSquared(middle, eyes) < FMath::Square(double(mBlockVisualizationDistance));
		if (isSeen && !track->IsBlockVisualizationActive())
		{
			track->ShowBlockVisualization();
		}
		else if (!isSeen && track->IsBlockVisualizationActive())
		{
			track->StopBlockVisualization();
		}
	}
}
