#include "Buildables/QPBuildableSubsystem.h"

#include "Async/ParallelFor.h"
#include "Buildables/QPBuildable.h"
#include "Conveyors/QPBuildableConveyorBase.h"
#include "Conveyors/QPConveyorLines.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Decor/QPBuildableLightSource.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Environment/QPWorldGridSubsystem.h"
#include "FactoryTick/QPBackgroundThread.h"
#include "Framework/QPGameState.h"
#include "Framework/QPWorldSettings.h"
#include "GameFramework/PlayerController.h"
#include "Pipes/QPBuildablePipeBase.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Settings/QPGameUserSettings.h"

bool GBuildableTickDisabled = false;

AQPBuildableSubsystem::AQPBuildableSubsystem() : mConveyorLines(MakeUnique<FQPConveyorLines>(*this))
{
	bReplicates = false;
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.TickGroup = TG_DuringPhysics;
	SetupOldPalette();
}

AQPBuildableSubsystem::~AQPBuildableSubsystem() = default;

AQPBuildableSubsystem* AQPBuildableSubsystem::Get(const UWorld* world)
{
	const AQPWorldSettings* const settings =
		IsValid(world) && !world->bIsTearingDown ? Cast<AQPWorldSettings>(world->GetWorldSettings()) : nullptr;
	return settings ? settings->GetBuildableSubsystem() : nullptr;
}

AQPBuildableSubsystem* AQPBuildableSubsystem::Get(const UObject* worldContext)
{
	return Get(GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::ReturnNull));
}

void AQPBuildableSubsystem::BeginPlay()
{
	AQPGameState* const gameState = GetWorld()->GetGameState<AQPGameState>();
	if (gameState && HasAuthority())
	{
		gameState->SetupColorSlots_Data(mColorSlots_Data);
	}
	FQPBackgroundThread::InitVarnholtBackgroundThread(GetWorld());
	Super::BeginPlay();
	mFactoryTickFunction.bCanEverTick = true;
	mFactoryTickFunction.bStartWithTickEnabled = true;
	mFactoryTickFunction.TickGroup = TG_DuringPhysics;
	RegisterFactoryTickFunction(true);
	for (FDistanceBasedTickRate& rate : mDistanceBasedTickRate)
	{
		rate.Distance *= rate.Distance;
	}
	if (UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings())
	{
		static const FString option(TEXT("conveyor.UseExperimental"));
		FOptionUpdated listener;
		listener.BindDynamic(this, &AQPBuildableSubsystem::UpdateConveyorRenderType);
		settings->SubscribeToDynamicOptionUpdate(option, listener);
		UpdateConveyorRenderType(option);
	}
	mPreviewSkinsOnBuildablesList.Append(
		{AQPBuildableConveyorBase::StaticClass(), AQPBuildableRailroadTrack::StaticClass(), AQPBuildablePipeBase::StaticClass()});
}

void AQPBuildableSubsystem::EndPlay(const EEndPlayReason::Type reason)
{
	RegisterFactoryTickFunction(false);
	FQPBackgroundThread::Shutdown(GetWorld());
	Super::EndPlay(reason);
}

// Adding and removing buildings

static const AQPPlayerState* FindLocalPlayerState(const UWorld* world)
{
	const APlayerController* const player = world->GetFirstPlayerController();
	return player ? player->GetPlayerState<AQPPlayerState>() : nullptr;
}

/** Updates how high drones have to fly over the building's grid cell. */
static void UpdateWorldGrid(const AQPBuildable* buildable)
{
	AQPWorldGridSubsystem* const grid = buildable->ShouldModifyWorldGrid() ? AQPWorldGridSubsystem::Get(buildable) : nullptr;
	if (grid)
	{
		grid->UpdateCellContainingBuildable(buildable);
	}
}

void AQPBuildableSubsystem::OnDesignerBuildableSpawned(const AQPBuildable* buildable)
{
	RemoveOwnPendingConstructionHologram(buildable->GetNetConstructionID());
}

void AQPBuildableSubsystem::RemoveOwnPendingConstructionHologram(const FNetConstructionID& id)
{
	const AQPPlayerState* const player = id.IsValid() && GetNetMode() == NM_Client ? FindLocalPlayerState(GetWorld()) : nullptr;
	if (player && int8(player->GetSlotNum()) == id.NetPlayerID)
	{
		RemovePendingConstructionHologram(id);
	}
}

void AQPBuildableSubsystem::AddBuildable(AQPBuildable* buildable)
{
	check(buildable);
	if (buildable->mIndexInAll != INDEX_NONE)
	{
		return;
	}
	// Calls this subsystem's BeginPlay early, because it sets the colors that buildings of the map need.
	DispatchBeginPlay();
	RemoveOwnPendingConstructionHologram(buildable->GetNetConstructionID());
	Enter(mBuildables, &AQPBuildable::mIndexInAll, buildable);
	mBuildableOctree.AddElement(buildable);
	UpdateWorldGrid(buildable);
	if (buildable->mFactoryTickFunction.bCanEverTick)
	{
		AddToTickGroup(buildable);
	}
	buildable->mCachedNumFactoryOutputs = buildable->GetNumFactoryOuputConnections();
	if (buildable->mCachedNumFactoryOutputs > 1)
	{
		// One thread has to tick all conveyors that take items from this building, for thread safety.
		buildable->ForEachComponent<UQPFactoryConnectionComponent>(false,
			[this](const UQPFactoryConnectionComponent* connection)
			{
				const UQPFactoryConnectionComponent* const other = connection->GetConnection();
				if (const auto* const conveyor = other ? Cast<AQPBuildableConveyorBase>(other->GetOuterBuildable()) : nullptr)
				{
					mConveyorLines->OnFeederChanged(conveyor);
				}
			});
	}
	if (AQPBuildableLightSource* const light = Cast<AQPBuildableLightSource>(buildable))
	{
		Enter(mLightSources, &AQPBuildableLightSource::mIndexInLights, light);
	}
	if (buildable->DoesAffectOcclusionSystem())
	{
		Enter(mOccluderBuildables, &AQPBuildable::mIndexInOccluders, buildable);
		mOnOccluderBuildingAdded.Broadcast(buildable);
	}
}

void AQPBuildableSubsystem::RemoveBuildable(AQPBuildable* buildable)
{
	if (GetWorld()->bIsTearingDown)
	{
		return;
	}
	check(buildable);
	mConveyorLines->ForgetFeeder(buildable);
	if (!Leave(mBuildables, &AQPBuildable::mIndexInAll, buildable))
	{
		return;
	}
	mBuildableOctree.RemoveElement(buildable->mIdInOctree);
	UpdateWorldGrid(buildable);
	if (buildable->mFactoryTickFunction.bCanEverTick)
	{
		RemoveFromTickGroup(buildable);
	}
	if (AQPBuildableLightSource* const light = Cast<AQPBuildableLightSource>(buildable))
	{
		Leave(mLightSources, &AQPBuildableLightSource::mIndexInLights, light);
	}
	if (buildable->DoesAffectOcclusionSystem())
	{
		Leave(mOccluderBuildables, &AQPBuildable::mIndexInOccluders, buildable);
		mOnOccluderBuildingRemoved.Broadcast(buildable);
	}
}

void AQPBuildableSubsystem::GetTypedBuildable(TSubclassOf<AQPBuildable> type, TArray<AQPBuildable*>& out_buildables) const
{
	if (type)
	{
		for (AQPBuildable* buildable : mBuildables)
		{
			if (buildable->IsA(type))
			{
				out_buildables.Add(buildable);
			}
		}
	}
}

void AQPBuildableSubsystem::GetNearestBuildables(
	TArray<AQPBuildable*>& out_buildables, const FVector& location, float radius) const
{
	out_buildables.Reserve(out_buildables.Num() + 64);
	mBuildableOctree.FindElementsWithBoundsTest(FBoxCenterAndExtent(location, FVector(radius)),
		[&out_buildables](AQPBuildable* buildable) { out_buildables.Add(buildable); });
}

void AQPBuildableSubsystem::GetOcclusionAffectingBuildebles(
	TArray<AQPBuildable*>& out_buildables, const FVector& location, float radius, bool parallel) const
{
	constexpr int32 SliceCount = 16;
	const int32 sliceSize = FMath::Max((mOccluderBuildables.Num() + SliceCount - 1) / SliceCount, 1);
	TArray<AQPBuildable*> found[SliceCount];
	ParallelFor(
		TEXT("FindOccluders"), SliceCount, 1,
		[&](int32 slice)
		{
			const int32 end = FMath::Min((slice + 1) * sliceSize, mOccluderBuildables.Num());
			for (int32 index = slice * sliceSize; index < end; ++index)
			{
				AQPBuildable* const buildable = mOccluderBuildables[index];
				if (IsValid(buildable) && FVector::Dist2D(buildable->GetCachedBounds().GetCenter(), location) < radius)
				{
					found[slice].Add(buildable);
				}
			}
		},
		parallel ? EParallelForFlags::Unbalanced : EParallelForFlags::ForceSingleThread);
	for (const TArray<AQPBuildable*>& slice : found)
	{
		out_buildables.Append(slice);
	}
}

void AQPBuildableSubsystem::DebugGetFactoryActors(TArray<AActor*>& out_actors) const
{
	out_actors.Append(mBuildables);
	if (mBuildableInstancesActor)
	{
		out_actors.Add(mBuildableInstancesActor);
	}
}

float AQPBuildableSubsystem::GetDistanceSqToBoundingBox(const FVector& point, const AQPBuildable* buildable)
{
	check(buildable);
	FVector origin;
	FVector extent;
	buildable->GetActorBounds(false, origin, extent);
	return float(FBox(origin - extent, origin + extent).ComputeSquaredDistanceToPoint(point));
}

AQPPlayerController* AQPBuildableSubsystem::GetLocalPlayerController() const
{
	for (FConstPlayerControllerIterator it = GetWorld()->GetPlayerControllerIterator(); it; ++it)
	{
		if (APlayerController* const controller = it->Get(); controller && controller->IsLocalController())
		{
			return Cast<AQPPlayerController>(controller);
		}
	}
	return nullptr;
}

bool AQPBuildableSubsystem::IsServerSubSystem() const
{
	const AQPPlayerController* const controller = GetLocalPlayerController();
	return controller && controller->HasAuthority();
}

FBoxCenterAndExtent FQPBuildableOctreeSemantics::GetBoundingBox(const AQPBuildable* buildable)
{
	return IsValid(buildable) ? FBoxCenterAndExtent(buildable->GetCachedBounds())
							  : FBoxCenterAndExtent(FVector::ZeroVector, FVector::ZeroVector);
}

void FQPBuildableOctreeSemantics::SetElementId(AQPBuildable* buildable, FOctreeElementId2 id)
{
	buildable->mIdInOctree = id;
}
