#include "Pipes/Tubes/QPBuildablePipeHyperJunction.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/SplineComponent.h"
#include "Net/Replication.h"
#include "Pipes/Tubes/QPPipeConnectionComponentHyper.h"
#include "VarnholtLog.h"

void AQPBuildablePipeHyperJunction::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildablePipeHyperJunction, ConnectionInfoList);
}

FQPTubeWay AQPBuildablePipeHyperJunction::GetWay(int32 path) const
{
	return JunctionPaths.IsValidIndex(path)
			   ? FQPTubeWay{JunctionPaths[path].Connection0, JunctionPaths[path].Connection1, JunctionPaths[path].SplineComponent}
			   : FQPTubeWay();
}

FQPTubeWay AQPBuildablePipeHyperJunction::GetWay(const FPipeHyperTravelData& data) const
{
	const FQPPipeHyperJunctionPipeData* const own = data.Cast<FQPPipeHyperJunctionPipeData>();
	return GetWay(own ? own->TravelRouteIndex : INDEX_NONE);
}

// Labels of the exits

TArray<FQPPipeHyperJunctionConnectionInfo> AQPBuildablePipeHyperJunction::GetConnectionInfoList() const
{
	TArray<FQPPipeHyperJunctionConnectionInfo> infos;
	ForEachComponent<UQPPipeConnectionComponentBase>(false,
		[&](UQPPipeConnectionComponentBase* connection)
		{
			const FQPPipeHyperJunctionConnectionInfo* const written = ConnectionInfoList.FindByPredicate(
				[connection](const FQPPipeHyperJunctionConnectionInfo& info) { return info.Connection == connection; });
			FQPPipeHyperJunctionConnectionInfo& info = infos.Add_GetRef(written ? *written : DefaultConnectionInfo);
			if (!written)
			{
				const int32 number = FCString::Atoi(*connection->GetName().Replace(TEXT("Connection"), TEXT("")));
				info.Connection = connection;
				info.ConnectionLabel = FText::Format(DefaultConnectionInfo.ConnectionLabel, number + 1);
			}
		});
	return infos;
}

TArray<FQPPipeHyperJunctionConnectionInfo> AQPBuildablePipeHyperJunction::GetConnectionInfoListForConnection(
	UQPPipeConnectionComponentBase* connectionEnteredThrough) const
{
	const TArray<FQPPipeHyperJunctionConnectionInfo> all = GetConnectionInfoList();
	TArray<FQPPipeHyperJunctionConnectionInfo> reachable;
	for (int32 path = 0; path < JunctionPaths.Num(); ++path)
	{
		const UQPPipeConnectionComponentBase* const exit = GetWay(path).GetOtherEnd(connectionEnteredThrough);
		const FQPPipeHyperJunctionConnectionInfo* const info = all.FindByPredicate(
			[exit](const FQPPipeHyperJunctionConnectionInfo& other) { return exit && other.Connection == exit; });
		if (info)
		{
			reachable.Add(*info);
		}
	}
	return reachable;
}

UQPPipeConnectionComponentBase* AQPBuildablePipeHyperJunction::GetDefaultOutputConnection(
	UQPPipeConnectionComponentBase* connectionEnteredThrough) const
{
	const TArray<FQPPipeHyperJunctionConnectionInfo> exits = GetConnectionInfoListForConnection(connectionEnteredThrough);
	const int32 chosen =
		exits.FindLastByPredicate([](const FQPPipeHyperJunctionConnectionInfo& exit) { return exit.bDefaultRoute; });
	return chosen != INDEX_NONE ? exits[chosen].Connection.Get() : exits.IsEmpty() ? nullptr : exits.Last().Connection.Get();
}

void AQPBuildablePipeHyperJunction::UpdateConnectionInfo(const FQPPipeHyperJunctionConnectionInfo& connectionInfo)
{
	if (!connectionInfo.Connection || connectionInfo.Connection->GetOwner() != this)
	{
		UE_LOG(LogGame, Warning, TEXT("Attempted to add a new connection info to junction with an invalid connection %s!"),
			*GetPathNameSafe(connectionInfo.Connection));
		return;
	}
	const int32 known = ConnectionInfoList.IndexOfByPredicate([&connectionInfo](const FQPPipeHyperJunctionConnectionInfo& info)
		{ return info.Connection == connectionInfo.Connection; });
	FQPPipeHyperJunctionConnectionInfo& info =
		known == INDEX_NONE ? ConnectionInfoList.AddDefaulted_GetRef() : ConnectionInfoList[known];
	info = connectionInfo;
	OnConnectionInfoChanged.Broadcast(info);
	MarkChanged(ConnectionInfoList);
}

void AQPBuildablePipeHyperJunction::OnRep_ConnectionInfoList()
{
	for (const FQPPipeHyperJunctionConnectionInfo& info : ConnectionInfoList)
	{
		OnConnectionInfoChanged.Broadcast(info);
	}
}

// Trips of players through the junction

TArray<TPair<UQPPipeConnectionComponentBase*, float>> AQPBuildablePipeHyperJunction::GetPossibleConnectionsToTransitionThrough(
	AQPCharacterPlayer*, UQPPipeConnectionComponentBase* enteredThrough)
{
	TArray<TPair<UQPPipeConnectionComponentBase*, float>> exits;
	for (int32 path = 0; path < JunctionPaths.Num(); ++path)
	{
		const FQPTubeWay way = GetWay(path);
		if (UQPPipeConnectionComponentBase* const exit = way.GetOtherEnd(enteredThrough))
		{
			exits.Emplace(exit, way.GetLength());
		}
	}
	return exits;
}

EPipeHyperEnterResult AQPBuildablePipeHyperJunction::OnPipeEnterReal(AQPCharacterPlayer* player,
	UQPPipeConnectionComponentBase* enteredThrough, FPipeHyperTravelData& out_data, const FPipeHyperTravelData& hint)
{
	const FQPPipeHyperJunctionPipeData* const found = hint.Cast<FQPPipeHyperJunctionPipeData>();
	if (player && player->GetLocalRole() == ROLE_SimulatedProxy && found)
	{
		out_data.InitializeAs<FQPPipeHyperJunctionPipeData>(FQPPipeHyperJunctionPipeData(*found));
		return EPipeHyperEnterResult::PHER_Enter;
	}
	UQPPipeConnectionComponentBase* exit =
		player ? player->GetHyperTubeJunctionOutputConnectionFromHistory(enteredThrough) : nullptr;
	// The chosen exit may come from an earlier trip, and belong to another junction.
	exit = exit && exit->GetOwner() == this ? exit : GetDefaultOutputConnection(enteredThrough);
	for (int32 path = JunctionPaths.Num() - 1; path >= 0; --path)
	{
		if (exit && GetWay(path).GetOtherEnd(enteredThrough) == exit)
		{
			out_data.InitializeAs<FQPPipeHyperJunctionPipeData>().TravelRouteIndex = path;
			return EPipeHyperEnterResult::PHER_Enter;
		}
	}
	UE_LOG(LogGame, Warning, TEXT("Junction %s does not have a valid path from connection %s to connection %s"), *GetPathName(),
		*GetNameSafe(enteredThrough), *GetNameSafe(exit));
	return EPipeHyperEnterResult::PHER_Bounce;
}

float AQPBuildablePipeHyperJunction::GetLengthAlongPipe(AQPCharacterPlayer*, const FPipeHyperTravelData& data)
{
	return GetWay(data).GetLength();
}

void AQPBuildablePipeHyperJunction::GetLocationAndRotationAlongPipe(
	AQPCharacterPlayer*, const FPipeHyperTravelData& data, float distance, FVector& out_location, FVector& out_direction)
{
	GetWay(data).GetPlace(distance, out_location, out_direction);
}

bool AQPBuildablePipeHyperJunction::FindDistanceClosestToWorldLocation(
	AQPCharacterPlayer*, const FVector& location, const FVector&, FPipeHyperTravelData& out_data, float& out_distance)
{
	double nearest = TNumericLimits<double>::Max();
	for (int32 path = 0; path < JunctionPaths.Num(); ++path)
	{
		const USplineComponent* const course = JunctionPaths[path].SplineComponent;
		const float distance = course->FindDistanceClosestToWorldLocation(location);
		const double away =
			FVector::Dist(location, course->GetLocationAtDistanceAlongSpline(distance, ESplineCoordinateSpace::World));
		if (away <= nearest)
		{
			nearest = away;
			out_distance = distance;
			out_data.InitializeAs<FQPPipeHyperJunctionPipeData>().TravelRouteIndex = path;
		}
	}
	return !JunctionPaths.IsEmpty();
}

UQPPipeConnectionComponentBase* AQPBuildablePipeHyperJunction::GetConnectionToTransitThrough(
	AQPCharacterPlayer*, const FPipeHyperTravelData& data, float distance, float&)
{
	return GetWay(data).GetEndAt(distance);
}
