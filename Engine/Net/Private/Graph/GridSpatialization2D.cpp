#include "Engine/World.h"
#include "ReplicationGraph.h"

UReplicationGraphNode* UReplicationGraphNode_GridCell::GetDynamicNode()
{
	if (!DynamicNode)
	{
		DynamicNode = CreateChildNode<UReplicationGraphNode_ActorListFrequencyBuckets>();
	}
	return DynamicNode;
}

UReplicationGraphNode_DormancyNode* UReplicationGraphNode_GridCell::GetDormancyNode()
{
	if (!DormancyNode)
	{
		DormancyNode = CreateChildNode<UReplicationGraphNode_DormancyNode>();
	}
	return DormancyNode;
}

void UReplicationGraphNode_GridCell::AddStaticActor(
	const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo)
{
	if (globalInfo.bWantsToBeDormant && !bKeepAllStaticActors)
	{
		GetDormancyNode()->AddDormantActor(actorInfo, globalInfo);
		return;
	}
	NotifyAddNetworkActor(actorInfo);
	if (bKeepAllStaticActors)
	{
		OnStaticActorPutIntoCell(actorInfo);
	}
}

void UReplicationGraphNode_GridCell::RemoveStaticActor(const FNewReplicatedActorInfo& actorInfo, bool wasDormant)
{
	if (wasDormant && !bKeepAllStaticActors)
	{
		GetDormancyNode()->NotifyRemoveNetworkActor(actorInfo);
		return;
	}
	NotifyRemoveNetworkActor(actorInfo);
	if (bKeepAllStaticActors)
	{
		OnStaticActorRemovedFromCell(actorInfo);
	}
}

void UReplicationGraphNode_GridCell::AddDynamicActor(const FNewReplicatedActorInfo& actorInfo)
{
	GetDynamicNode()->NotifyAddNetworkActor(actorInfo);
}

void UReplicationGraphNode_GridCell::RemoveDynamicActor(const FNewReplicatedActorInfo& actorInfo)
{
	GetDynamicNode()->NotifyRemoveNetworkActor(actorInfo);
}

void UReplicationGraphNode_GridCell::GatherActorListsForConnection(const FConnectionGatherActorListParameters& params)
{
	Super::GatherActorListsForConnection(params);
	// The base function gathers only from the nodes in AllChildNodes. DynamicNode is not among them if it was assigned directly.
	if (DynamicNode && !AllChildNodes.Contains(DynamicNode))
	{
		DynamicNode->GatherActorListsForConnection(params);
	}
}

UReplicationGraphNode_GridSpatialization2D::UReplicationGraphNode_GridSpatialization2D()
{
	bRequiresPrepareForReplicationCall = true;
}

FIntPoint UReplicationGraphNode_GridSpatialization2D::FindCell(const FVector& location) const
{
	return {int32(FMath::FloorToInt((location.X - SpatialBias.X) / CellSize)),
		int32(FMath::FloorToInt((location.Y - SpatialBias.Y) / CellSize))};
}

auto UReplicationGraphNode_GridSpatialization2D::FindCells(const AActor& actor, float cullDistance) const -> FCells
{
	const FVector reach(cullDistance, cullDistance, 0);
	FCells cells{FindCell(actor.GetActorLocation() - reach), FindCell(actor.GetActorLocation() + reach)};
	for (const UClass* type : ClassRebuildDenyList)
	{
		if (actor.IsA(type))
		{
			cells.First = {FMath::Max(cells.First.X, 0), FMath::Max(cells.First.Y, 0)};
			cells.Last = {FMath::Max(cells.Last.X, 0), FMath::Max(cells.Last.Y, 0)};
		}
	}
	return cells;
}

UReplicationGraphNode_GridCell* UReplicationGraphNode_GridSpatialization2D::GetCell(FIntPoint place)
{
	UReplicationGraphNode_GridCell*& cell = Cells.FindOrAdd(place);
	if (!cell)
	{
		cell = CreateCellNodeOverride ? CreateCellNodeOverride(this) : CreateChildNode<UReplicationGraphNode_GridCell>();
		AllChildNodes.AddUnique(cell);
		cell->CellCoordinates = FVector2D(place.X, place.Y);
	}
	return cell;
}

void UReplicationGraphNode_GridSpatialization2D::AddActor_Static(
	const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo)
{
	Add(actorInfo, globalInfo, true, false);
}

void UReplicationGraphNode_GridSpatialization2D::AddActor_Dynamic(
	const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo)
{
	Add(actorInfo, globalInfo, false, false);
}

void UReplicationGraphNode_GridSpatialization2D::AddActor_Dormancy(
	const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo)
{
	Add(actorInfo, globalInfo, globalInfo.bWantsToBeDormant, true);
}

void UReplicationGraphNode_GridSpatialization2D::Add(
	const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo, bool isStatic, bool sleepsInPlace)
{
	FPlaced& placed = PlacedActors.Add(actorInfo.Actor, {.bIsStatic = isStatic, .bSleepsInPlace = sleepsInPlace});
	placed.CullDistance = globalInfo.Settings.GetCullDistance();
	PutIntoCells(actorInfo, globalInfo, placed);
	globalInfo.Events.DormancyChange.AddUObject(this, &UReplicationGraphNode_GridSpatialization2D::OnDormancyChange);
}

void UReplicationGraphNode_GridSpatialization2D::Remove(const FNewReplicatedActorInfo& actorInfo)
{
	FPlaced placed;
	if (!PlacedActors.RemoveAndCopyValue(actorInfo.Actor, placed))
	{
		UE_LOG(LogNet, Warning, TEXT("%s does not have %s"), *GetFullName(), *GetNameSafe(actorInfo.Actor));
		return;
	}
	TakeOutOfCells(actorInfo, placed);
	if (FGlobalActorReplicationInfo* const info = GetGraph()->GlobalActorReplicationInfoMap.Find(actorInfo.Actor))
	{
		info->Events.DormancyChange.RemoveAll(this);
	}
}

void UReplicationGraphNode_GridSpatialization2D::PutIntoCells(
	const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo, FPlaced& placed)
{
	placed.Cells = FindCells(*actorInfo.Actor, placed.CullDistance);
	placed.bIsDormant = globalInfo.bWantsToBeDormant;
	for (int32 x = placed.Cells.First.X; x <= placed.Cells.Last.X; ++x)
	{
		for (int32 y = placed.Cells.First.Y; y <= placed.Cells.Last.Y; ++y)
		{
			UReplicationGraphNode_GridCell* const cell = GetCell({x, y});
			placed.bIsStatic ? cell->AddStaticActor(actorInfo, globalInfo) : cell->AddDynamicActor(actorInfo);
		}
	}
	if (!placed.bIsStatic)
	{
		DynamicActors.Add(actorInfo.Actor);
	}
}

void UReplicationGraphNode_GridSpatialization2D::TakeOutOfCells(const FNewReplicatedActorInfo& actorInfo, const FPlaced& placed)
{
	for (int32 x = placed.Cells.First.X; x <= placed.Cells.Last.X; ++x)
	{
		for (int32 y = placed.Cells.First.Y; y <= placed.Cells.Last.Y; ++y)
		{
			UReplicationGraphNode_GridCell* const cell = GetCell({x, y});
			placed.bIsStatic ? cell->RemoveStaticActor(actorInfo, placed.bIsDormant) : cell->RemoveDynamicActor(actorInfo);
		}
	}
	if (!placed.bIsStatic)
	{
		DynamicActors.RemoveSingleSwap(actorInfo.Actor, false);
	}
}

void UReplicationGraphNode_GridSpatialization2D::OnDormancyChange(
	FActorRepListType actor, FGlobalActorReplicationInfo& globalInfo, ENetDormancy, ENetDormancy)
{
	FPlaced* const placed = PlacedActors.Find(actor);
	if (placed && placed->bIsDormant != globalInfo.bWantsToBeDormant && (placed->bIsStatic || placed->bSleepsInPlace))
	{
		const FNewReplicatedActorInfo actorInfo(actor);
		TakeOutOfCells(actorInfo, *placed);
		placed->bIsStatic = !placed->bSleepsInPlace || globalInfo.bWantsToBeDormant;
		PutIntoCells(actorInfo, globalInfo, *placed);
	}
}

void UReplicationGraphNode_GridSpatialization2D::NotifyResetAllNetworkActors()
{
	PlacedActors.Empty();
	DynamicActors.Empty();
	Super::NotifyResetAllNetworkActors();
}

void UReplicationGraphNode_GridSpatialization2D::PrepareForReplication()
{
	for (int32 index = DynamicActors.Num() - 1; index >= 0; --index)
	{
		const FActorRepListType actor = DynamicActors[index];
		FPlaced& placed = PlacedActors.FindChecked(actor);
		if (FindCells(*actor, placed.CullDistance) != placed.Cells)
		{
			const FNewReplicatedActorInfo actorInfo(actor);
			TakeOutOfCells(actorInfo, placed);
			PutIntoCells(actorInfo, GetGraph()->GlobalActorReplicationInfoMap.Get(actor), placed);
		}
	}
}

void UReplicationGraphNode_GridSpatialization2D::GatherActorListsForConnection(const FConnectionGatherActorListParameters& params)
{
	TArray<UReplicationGraphNode_GridCell*, TInlineAllocator<2>> asked;
	for (const FNetViewer& viewer : params.Viewers)
	{
		UReplicationGraphNode_GridCell** const cell = Cells.Find(FindCell(viewer.ViewLocation));
		if (cell && !asked.Contains(*cell))
		{
			asked.Add(*cell);
			(*cell)->GatherActorListsForConnection(params);
		}
	}
}
