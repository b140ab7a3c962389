#include "Online/QPReplicationGraph.h"

#include "Buildables/QPBuildable.h"
#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Conveyors/QPBuildableConveyorLift.h"
#include "Conveyors/QPConveyorChainActor.h"
#include "Decor/Portals/QPBuildablePortalBase.h"
#include "Engine/LevelScriptActor.h"
#include "Engine/NetDriver.h"
#include "Environment/Foliage/QPFoliagePickup.h"
#include "Environment/QPSkySphere.h"
#include "Environment/QPWorldEventActor.h"
#include "Equipment/QPBoomBoxPlayer.h"
#include "Equipment/QPDestructibleActor.h"
#include "Equipment/QPEquipment.h"
#include "Equipment/QPEquipmentChild.h"
#include "GameFramework/PlayerState.h"
#include "Holograms/QPHologram.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Items/QPItemPickup.h"
#include "LevelSequenceActor.h"
#include "Online/QPAdminInterface.h"
#include "Online/QPBundleRepProxy.h"
#include "Online/QPReplicationDependencyActorInterface.h"
#include "Online/QPReplicationGraphNodes.h"
#include "Online/QPStaticReplicatedActor.h"
#include "Pipes/QPBuildablePipeline.h"
#include "Player/QPPlayerController.h"
#include "Progression/QPBuildableSpaceElevator.h"
#include "Progression/QPProjectAssembly.h"
#include "Progression/QPStartingPod.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPTrainReplicationActor.h"
#include "Resources/QPResourceDeposit.h"
#include "UObject/ObjectIterator.h"
#include "VarnholtLog.h"

namespace
{
	/** Cull distance for classes that do not define one, in cm. */
	constexpr float PlainCullDistance = 22360.68f;

	TMap<TSoftClassPtr<AActor>, EClassRepPolicy>& GetCustomClassRepPolicies()
	{
		static TMap<TSoftClassPtr<AActor>, EClassRepPolicy> policies;
		return policies;
	}

	const AActor* GetDefaults(const UClass* type)
	{
		return type->IsChildOf<AActor>() ? type->GetDefaultObject<AActor>() : nullptr;
	}

	bool HasSameRelevancy(const AActor& a, const AActor& b)
	{
		return a.GetIsReplicated() == b.GetIsReplicated() && a.bAlwaysRelevant == b.bAlwaysRelevant &&
			   a.bOnlyRelevantToOwner == b.bOnlyRelevantToOwner && a.bNetUseOwnerRelevancy == b.bNetUseOwnerRelevancy;
	}
}

// Replication policies of classes

void UQPReplicationGraph::RegisterCustomClassRepPolicy(const TSoftClassPtr<AActor>& actorClass, EClassRepPolicy policy)
{
	GetCustomClassRepPolicies().Add(actorClass, policy);
}

void UQPReplicationGraph::InitGlobalActorClassSettings()
{
	Super::InitGlobalActorClassSettings();
	DestructInfoMaxDistance = 45000.f;
	DestructInfoMaxDistanceSquared = FMath::Square(DestructInfoMaxDistance);

	const struct
	{
		UClass* Class;
		EClassRepPolicy Policy;
	} table[] = {
		{AInfo::StaticClass(), CRP_RelevantAllConnections},
		{AQPBuildableSpaceElevator::StaticClass(), CRP_RelevantAllConnections},
		{AQPWorldEventActor::StaticClass(), CRP_RelevantAllConnections},
		// A portal shows data of the portal that it is linked to, which may be far away from the player.
		{AQPBuildablePortalBase::StaticClass(), CRP_RelevantAllConnections},
		{AQPProjectAssembly::StaticClass(), CRP_RelevantAllConnections},
		{AQPSkySphere::StaticClass(), CRP_RelevantAllConnections},
		{AQPResourceNodeBase::StaticClass(), CRP_RelevantAllConnections},
		{AQPHologram::StaticClass(), CRP_ConditionalRelevant},
		{AQPAdminInterface::StaticClass(), CRP_ConditionalRelevant},
		{AQPBundleRepProxy::StaticClass(), CRP_ConditionalRelevant},
		{AQPStartingPod::StaticClass(), CRP_ConditionalRelevant},
		{AQPBuildable::StaticClass(), CRP_Spatialize_Static},
		{AQPStaticReplicatedActor::StaticClass(), CRP_Spatialize_Static},
		{AQPDestructibleActor::StaticClass(), CRP_Spatialize_Static},
		{AQPConveyorChainActor::StaticClass(), CRP_Spatialize_Static},
		{AQPBuildableConveyorBelt::StaticClass(), CRP_Spatialize_Static},
		{AQPBuildableConveyorLift::StaticClass(), CRP_Spatialize_Static},
		{AQPResourceDeposit::StaticClass(), CRP_Spatialize_Static},
		{AQPBuildablePipeline::StaticClass(), CRP_Spatialize_ConveyorFrequency},
		{APawn::StaticClass(), CRP_Spatialize_Prioritized},
		{AQPBoomBoxPlayer::StaticClass(), CRP_Spatialize_Dynamic},
		// Replicated by the player's connection, or together with the actor to which they belong.
		{AQPPlayerController::StaticClass(), CRP_NotRouted},
		{APlayerState::StaticClass(), CRP_NotRouted},
		{AQPEquipment::StaticClass(), CRP_NotRouted},
		{AQPEquipmentChild::StaticClass(), CRP_NotRouted},
		{AQPFoliagePickup::StaticClass(), CRP_NotRouted},
		{AQPRailroadVehicle::StaticClass(), CRP_NotRouted},
		// Not needed on clients.
		{ALevelScriptActor::StaticClass(), CRP_NotRouted},
		{ALevelSequenceActor::StaticClass(), CRP_NotRouted},
		{AReplicationGraphDebugActor::StaticClass(), CRP_NotRouted},
	};
	for (const auto& [actorClass, policy] : table)
	{
		mClassRepNodePolicies.Set(actorClass, policy);
	}
	for (const auto& [softClass, policy] : GetCustomClassRepPolicies())
	{
		const UClass* const actorClass = softClass.Get();
		if (actorClass && actorClass->IsChildOf<AActor>())
		{
			mClassRepNodePolicies.Set(actorClass, policy);
		}
	}
	InitClassSettings(InitPoliciesByDefaults());

	AQPTrainReplicationActor::OnTrainReplicationActorAdded.AddUObject(this, &UQPReplicationGraph::OnTrainReplicationActorAdded);
	AQPTrainReplicationActor::OnTrainReplicationActorRemoved.AddUObject(
		this, &UQPReplicationGraph::OnTrainReplicationActorRemoved);
	AQPConveyorChainActor::OnMiddleMoved.AddUObject(this, &UQPReplicationGraph::OnConveyorChainMoved);
	AQPLocomotive::OnPossessedBy.AddUObject(this, &UQPReplicationGraph::OnLocomotivePossessedBy);
	AQPLocomotive::OnUnPossessed.AddUObject(this, &UQPReplicationGraph::OnLocomotiveUnPossessed);
	AQPCharacterPlayer::OnPersistentEquipmentActivated.AddUObject(this, &UQPReplicationGraph::AddPersistentDependencyActor);
	AQPCharacterPlayer::OnEquipmentEquipped.AddUObject(this, &UQPReplicationGraph::OnCharacterPlayerEquip);
	AQPCharacterPlayer::OnEquipmentUnequipped.AddUObject(this, &UQPReplicationGraph::OnCharacterPlayerUnequip);
	AQPCharacterPlayer::OnFoliagePickupSpawned.AddUObject(this, &UQPReplicationGraph::OnCharacterPlayerFoliagePickupSpawned);
	AQPPlayerController::StaticOnControlledPawnChanged.AddUObject(this, &UQPReplicationGraph::OnPlayerControllerPawnChanged);
}

TArray<UClass*> UQPReplicationGraph::InitPoliciesByDefaults()
{
	TArray<UClass*> replicated;
	for (TObjectIterator<UClass> type; type; ++type)
	{
		const AActor* const defaults = GetDefaults(*type);
		const FString name = type->GetName();
		if (!defaults || !defaults->GetIsReplicated() || name.StartsWith(TEXT("SKEL_")) || name.StartsWith(TEXT("REINST_")))
		{
			continue;
		}
		replicated.Add(*type);
		if (mClassRepNodePolicies.Contains(*type, false))
		{
			continue;
		}
		// Content classes whose native parent is AQPBuildable or AQPStaticReplicatedActor are always treated as static, whatever their own
		// replication settings say.
		const UClass* native = *type;
		while (!native->IsNative() && native->GetSuperClass())
		{
			native = native->GetSuperClass();
		}
		const bool isContent = native != *type;
		if (isContent && (native == AQPStaticReplicatedActor::StaticClass() || native == AQPBuildable::StaticClass()))
		{
			mClassRepNodePolicies.Set(*type, CRP_Spatialize_Static);
			continue;
		}
		const AActor* const parent = GetDefaults(type->GetSuperClass());
		if (parent && HasSameRelevancy(*defaults, *parent))
		{
			continue;
		}
		if (!defaults->bAlwaysRelevant && !defaults->bOnlyRelevantToOwner && !defaults->bNetUseOwnerRelevancy)
		{
			mClassRepNodePolicies.Set(
				*type, defaults->NetDormancy > DORM_Awake ? CRP_Spatialize_Dormancy : CRP_Spatialize_Dynamic);
		}
		else if (defaults->bAlwaysRelevant && !defaults->bOnlyRelevantToOwner)
		{
			mClassRepNodePolicies.Set(*type, CRP_RelevantAllConnections);
		}
	}
	return replicated;
}

EClassRepPolicy UQPReplicationGraph::GetMappingPolicy(UClass* actorClass)
{
	if (const EClassRepPolicy* const policy = mClassRepNodePolicies.Get(actorClass))
	{
		return *policy;
	}
	UE_LOG(LogFactoryReplicationGraph, Warning,
		TEXT("Actor Class '%s' does not have an explicit class replication policy set, falling back to CRP_ConditionalRelevant!"),
		*actorClass->GetPathName());
	mClassRepNodePolicies.Set(actorClass, CRP_ConditionalRelevant);
	return CRP_ConditionalRelevant;
}

// Update rate, cull distance and priority of each class. A cull distance that is set here replaces NetCullDistanceSquared of the class.

void UQPReplicationGraph::InitClassSettings(const TArray<UClass*>& replicatedClasses)
{
	const int32 tickRate = NetDriver->NetServerMaxTickRate;
	TArray<UClass*> known;
	const auto set = [&](UClass* actorClass, const FClassReplicationInfo& info)
	{
		GlobalActorReplicationInfoMap.SetClassInfo(actorClass, info);
		known.Add(actorClass);
	};
	const struct
	{
		UClass* Class;
		float CullDistance;
	} spatialized[] = {
		{AQPTrainReplicationActorShort::StaticClass(), 96000.f},
		{AQPTrainReplicationActorMedium::StaticClass(), 112000.f},
		{AQPTrainReplicationActorLong::StaticClass(), 128000.f},
		{AQPTrainReplicationActorVeryLong::StaticClass(), 240000.f},
		{AQPBuildableConveyorBelt::StaticClass(), 80000.f},
		{AQPBuildableConveyorLift::StaticClass(), 80000.f},
		{AQPItemPickup::StaticClass(), 45000.f},
	};
	for (const auto& [actorClass, cullDistance] : spatialized)
	{
		FClassReplicationInfo info;
		InitClassReplicationInfo(info, actorClass, true, tickRate);
		info.DistancePriorityScale = 1.f;
		info.ReplicationPeriodFrame = actorClass == AQPItemPickup::StaticClass() ? 8 : 1;
		info.SetCullDistance(cullDistance);
		set(actorClass, info);
	}
	FClassReplicationInfo pipeline;
	InitClassReplicationInfo(pipeline, AQPBuildablePipeline::StaticClass(), true, tickRate);
	set(AQPBuildablePipeline::StaticClass(), pipeline);

	FClassReplicationInfo pawn;
	pawn.SetCullDistance(40000.f);
	set(APawn::StaticClass(), pawn);

	// Each net pass sends only some of the player states. The timeout 0 means that clients never remove the others.
	FClassReplicationInfo playerState;
	playerState.DistancePriorityScale = 0.f;
	playerState.ActorChannelFrameTimeout = 0;
	set(APlayerState::StaticClass(), playerState);

	const struct
	{
		UClass* Class;
		float CullDistance;
	} chains[] = {
		{AQPConveyorChainActor::StaticClass(), 20000.f},
		{AQPConveyorChainActor_RepSizeMedium::StaticClass(), 50000.f},
		{AQPConveyorChainActor_RepSizeLarge::StaticClass(), 100000.f},
		{AQPConveyorChainActor_RepSizeHuge::StaticClass(), 300000.f},
		// Not culled by distance, because the middle of such a chain can be very far from a player at its end.
		{AQPConveyorChainActor_RepSizeNoCull::StaticClass(), 0.f},
	};
	for (const auto& [actorClass, cullDistance] : chains)
	{
		FClassReplicationInfo info;
		info.StarvationPriorityScale = 2.f;
		info.SetCullDistance(cullDistance);
		set(actorClass, info);
	}

	UReplicationGraphNode_ActorListFrequencyBuckets::DefaultSettings.NumBuckets = int32(mNumFrequencyBuckets);
	for (UClass* const actorClass : replicatedClasses)
	{
		if (known.ContainsByPredicate([actorClass](const UClass* parent) { return actorClass->IsChildOf(parent); }))
		{
			continue;
		}
		const EClassRepPolicy* const policy = mClassRepNodePolicies.Get(actorClass);
		FClassReplicationInfo info;
		InitClassReplicationInfo(info, actorClass, policy && IsSpatialized(*policy), tickRate);
		GlobalActorReplicationInfoMap.SetClassInfo(actorClass, info);
	}
}

void UQPReplicationGraph::InitClassReplicationInfo(
	FClassReplicationInfo& info, UClass* actorClass, bool spatialize, int32 serverMaxTickRate) const
{
	const AActor* const defaults = GetDefaults(actorClass);
	if (!defaults)
	{
		return;
	}
	if (spatialize)
	{
		info.SetCullDistanceSquared(defaults->NetCullDistanceSquared);
		if (!(info.GetCullDistance() > 0.f))
		{
			info.SetCullDistance(PlainCullDistance);
		}
	}
	info.DistancePriorityScale = 0.01f;
	const float frequency = FMath::Max(defaults->NetUpdateFrequency, 0.01f);
	info.ReplicationPeriodFrame = uint32(FMath::Max(FMath::FloorToInt(float(serverMaxTickRate) / frequency + 0.5f), 1));
	UE_LOG(LogTemp, Display, TEXT("Class: %s | ClassInfo: %s"), *actorClass->GetName(), *info.BuildDebugStringDelta());
}

// Nodes of the graph

UReplicationGraphNode_GridSpatialization2D* UQPReplicationGraph::AddGrid()
{
	UReplicationGraphNode_GridSpatialization2D* const grid = CreateNewNode<UReplicationGraphNode_GridSpatialization2D>();
	grid->CellSize = mGridCellSize;
	grid->SpatialBias = mGridSpatialBias;
	AddGlobalGraphNode(grid);
	return grid;
}

void UQPReplicationGraph::InitGlobalGraphNodes()
{
	SetActorDiscoveryBudget(20);
	mGridNode = AddGrid();
	mPrioritizedGridNode = AddGrid();
	mPrioritizedGridNode->CreateCellNodeOverride = [](UReplicationGraphNode_GridSpatialization2D* parent)
	{
		UReplicationGraphNode_GridCell* const cell = parent->CreateChildNode<UReplicationGraphNode_GridCell>();
		cell->DynamicNode = cell->CreateChildNode<UReplicationGraphNode_DynamicSpatialFrequency>();
		return cell;
	};
	mConveyorFrequencyNode = AddGrid();

	mAlwaysRelevantNode = CreateNewNode<UQPReplicationGraphNode_AlwaysRelevantWithDormancy>();
	AddGlobalGraphNode(mAlwaysRelevantNode);
	mConditionalRelevancyNode = CreateNewNode<UQPReplicationGraphNode_ConditionallyAlwaysRelevant>();
	AddGlobalGraphNode(mConditionalRelevancyNode);
	mPlayerStateNode = CreateNewNode<UQPReplicationGraphNode_PlayerStateFrequencyLimiter>();
	AddGlobalGraphNode(mPlayerStateNode);
}

void UQPReplicationGraph::InitConnectionGraphNodes(UNetReplicationGraphConnection* connectionManager)
{
	using FNode = UQPReplicationGraphNode_AlwaysRelevant_ForConnection;
	Super::InitConnectionGraphNodes(connectionManager);
	FNode* const node = CreateNewNode<FNode>();
	connectionManager->OnClientVisibleLevelNameAdd.AddUObject(node, &FNode::OnLevelVisibilityAdd);
	connectionManager->OnClientVisibleLevelNameRemove.AddUObject(node, &FNode::OnLevelVisibilityRemove);
	AddConnectionGraphNode(node, connectionManager);
}

void UQPReplicationGraph::ResetGameWorldState()
{
	mAlwaysRelevantStreamingLevelActors.Empty();
	for (const auto* const managers : {&Connections, &PendingConnections})
	{
		for (const UNetReplicationGraphConnection* const manager : *managers)
		{
			for (UReplicationGraphNode* const node : manager->GetConnectionGraphNodes())
			{
				if (auto* const own = Cast<UQPReplicationGraphNode_AlwaysRelevant_ForConnection>(node))
				{
					own->ResetWorldGameWorldState();
				}
			}
		}
	}
}

// Adding and removing actors

void UQPReplicationGraph::AddNetworkActor(AActor* actor)
{
	Super::AddNetworkActor(actor);
	if (AQPCharacterPlayer* const character = Cast<AQPCharacterPlayer>(actor))
	{
		character->RegisterPersistentEquipmentReplicationDependencies();
	}
}

void UQPReplicationGraph::RouteAddNetworkActorToNodes(
	const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo)
{
	const EClassRepPolicy policy = GetMappingPolicy(actorInfo.Class);
	if (actorInfo.Class->IsChildOf<APlayerState>())
	{
		mPlayerStateNode->NotifyAddNetworkActor(actorInfo);
	}
	UE_CLOG(actorInfo.Actor->GetName().StartsWith(TEXT("Char_Player")), LogNet, Display, TEXT("%s ClassRepPolicy = %d"),
		*actorInfo.Actor->GetName(), int32(policy));
	switch (policy)
	{
	case CRP_NotRouted:
		break;
	case CRP_RelevantAllConnections:
		if (actorInfo.StreamingLevelName.IsNone())
		{
			mAlwaysRelevantNode->AddActor(actorInfo, globalInfo);
		}
		else
		{
			mAlwaysRelevantStreamingLevelActors.FindOrAdd(actorInfo.StreamingLevelName).ConditionalAdd(actorInfo.Actor);
		}
		break;
	case CRP_ConditionalRelevant:
		mConditionalRelevancyNode->NotifyAddNetworkActor(actorInfo);
		break;
	case CRP_Spatialize_Static:
		mGridNode->AddActor_Static(actorInfo, globalInfo);
		break;
	case CRP_Spatialize_Dynamic:
		mGridNode->AddActor_Dynamic(actorInfo, globalInfo);
		break;
	case CRP_Spatialize_Dormancy:
		mGridNode->AddActor_Dormancy(actorInfo, globalInfo);
		break;
	case CRP_Spatialize_Prioritized:
		mPrioritizedGridNode->AddActor_Dynamic(actorInfo, globalInfo);
		break;
	case CRP_Spatialize_ConveyorFrequency:
		mConveyorFrequencyNode->AddActor_Static(actorInfo, globalInfo);
		break;
	}
}

void UQPReplicationGraph::RouteRemoveNetworkActorToNodes(const FNewReplicatedActorInfo& actorInfo)
{
	if (actorInfo.Class->IsChildOf<APlayerState>())
	{
		mPlayerStateNode->NotifyRemoveNetworkActor(actorInfo);
	}
	switch (GetMappingPolicy(actorInfo.Class))
	{
	case CRP_NotRouted:
		break;
	case CRP_RelevantAllConnections:
		if (actorInfo.StreamingLevelName.IsNone())
		{
			mAlwaysRelevantNode->RemoveActor(actorInfo);
		}
		else
		{
			mAlwaysRelevantStreamingLevelActors.FindOrAdd(actorInfo.StreamingLevelName).RemoveFast(actorInfo.Actor);
		}
		break;
	case CRP_ConditionalRelevant:
		mConditionalRelevancyNode->NotifyRemoveNetworkActor(actorInfo);
		break;
	case CRP_Spatialize_Static:
		mGridNode->RemoveActor_Static(actorInfo);
		break;
	case CRP_Spatialize_Dynamic:
		mGridNode->RemoveActor_Dynamic(actorInfo);
		break;
	case CRP_Spatialize_Dormancy:
		mGridNode->RemoveActor_Dormancy(actorInfo);
		break;
	case CRP_Spatialize_Prioritized:
		mPrioritizedGridNode->RemoveActor_Dynamic(actorInfo);
		break;
	case CRP_Spatialize_ConveyorFrequency:
		mConveyorFrequencyNode->RemoveActor_Static(actorInfo);
		break;
	}
}

void UQPReplicationGraph::OnConveyorChainMoved(AQPConveyorChainActor* chain)
{
	// A new chain has no entry in GlobalActorReplicationInfoMap yet.
	if (FGlobalActorReplicationInfo* const info = IsInOwnWorld(chain) ? GlobalActorReplicationInfoMap.Find(chain) : nullptr)
	{
		const FNewReplicatedActorInfo actorInfo(chain);
		RouteRemoveNetworkActorToNodes(actorInfo);
		RouteAddNetworkActorToNodes(actorInfo, *info);
	}
}

// Actors that are replicated together with another actor

void UQPReplicationGraph::OnCharacterPlayerEquip(AQPCharacterPlayer* character, AQPEquipment* equipment)
{
	if (IsInOwnWorld(character) && equipment)
	{
		GlobalActorReplicationInfoMap.AddDependentActor(character, equipment);
		GlobalActorReplicationInfoMap.AddDependentActor(character, equipment->GetChildEquipment());
	}
}

void UQPReplicationGraph::OnCharacterPlayerUnequip(AQPCharacterPlayer* character, AQPEquipment* equipment)
{
	if (!IsInOwnWorld(character) || !equipment || mPersistentDependencyClasses.Contains(equipment->GetClass()))
	{
		return;
	}
	TArray<UQPInventoryComponentEquipment*> slots;
	character->GetComponents(slots);
	const auto holdsIt = [equipment](const UQPInventoryComponentEquipment* slot)
	{ return slot->GetEquipmentInSlot() == equipment; };
	if (!slots.ContainsByPredicate(holdsIt))
	{
		GlobalActorReplicationInfoMap.RemoveDependentActor(character, equipment);
		GlobalActorReplicationInfoMap.RemoveDependentActor(character, equipment->GetChildEquipment());
	}
}

void UQPReplicationGraph::AddPersistentDependencyActor(
	AQPCharacterPlayer* character, IQPReplicationDependencyActorInterface* dependency)
{
	if (IsInOwnWorld(character))
	{
		AActor* const actor = CastChecked<AActor>(dependency->_getUObject());
		GlobalActorReplicationInfoMap.AddDependentActor(character, actor);
		mPersistentDependencyClasses.Add(actor->GetClass());
	}
}

void UQPReplicationGraph::OnCharacterPlayerFoliagePickupSpawned(AQPCharacterPlayer* character, AQPFoliagePickup* foliagePickup)
{
	if (IsInOwnWorld(character))
	{
		GlobalActorReplicationInfoMap.AddDependentActor(character, foliagePickup);
	}
}

void UQPReplicationGraph::OnPlayerControllerPawnChanged(AQPPlayerController* controller, APawn* oldPawn, APawn* newPawn)
{
	if (IsInOwnWorld(controller) && oldPawn != newPawn)
	{
		GlobalActorReplicationInfoMap.RemoveDependentActor(controller, oldPawn);
		GlobalActorReplicationInfoMap.AddDependentActor(controller, newPawn);
	}
}

void UQPReplicationGraph::OnLocomotivePossessedBy(AQPLocomotive* locomotive, AController* controller)
{
	check(locomotive && controller);
	if (IsInOwnWorld(locomotive))
	{
		GlobalActorReplicationInfoMap.AddDependentActor(controller, locomotive);
	}
}

void UQPReplicationGraph::OnLocomotiveUnPossessed(AQPLocomotive* locomotive, AController* controller)
{
	check(locomotive && controller);
	if (IsInOwnWorld(locomotive))
	{
		GlobalActorReplicationInfoMap.RemoveDependentActor(controller, locomotive);
	}
}

void UQPReplicationGraph::OnTrainReplicationActorAdded(AQPTrainReplicationActor* replicationActor)
{
	check(replicationActor);
	if (!IsInOwnWorld(replicationActor))
	{
		return;
	}
	const auto& vehicles = replicationActor->GetVehicles();
	for (AQPRailroadVehicle* const vehicle : vehicles)
	{
		UE_CLOG(!IsValid(vehicle), LogRailroad, Log,
			TEXT("OnTrainReplicationActorAdded, found invalid actor for replication in new train of length %i."), vehicles.Num());
		GlobalActorReplicationInfoMap.AddDependentActor(replicationActor, vehicle);
	}
}

void UQPReplicationGraph::OnTrainReplicationActorRemoved(AQPTrainReplicationActor* replicationActor)
{
	check(replicationActor);
	if (IsInOwnWorld(replicationActor))
	{
		for (AQPRailroadVehicle* const vehicle : replicationActor->GetVehicles())
		{
			GlobalActorReplicationInfoMap.RemoveDependentActor(replicationActor, vehicle);
		}
	}
}
