#include "Blueprints/QPBlueprintProxy.h"

#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Components/BoxComponent.h"
#include "Engine/World.h"
#include "Framework/CollisionChannels.h"
#include "Net/Replication.h"
#include "VarnholtLog.h"

AQPBlueprintProxy::AQPBlueprintProxy()
{
	bReplicates = true;
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("RootComponent"));
	RootComponent->SetMobility(EComponentMobility::Static);
	mBoundingBox = CreateDefaultSubobject<UBoxComponent>(TEXT("Bounding Box"));
	mBoundingBox->SetupAttachment(RootComponent);
	mBoundingBox->SetMobility(EComponentMobility::Static);
	mBoundingBox->SetHiddenInGame(true, true);
	mBoundingBox->SetCollisionObjectType(BlueprintProxyChannel);
	mBoundingBox->SetCollisionResponseToChannel(ClearanceDetectorChannel, ECR_Overlap);
	mBoundingBox->SetCollisionResponseToChannel(BuildGunChannel, ECR_Block);
}

void AQPBlueprintProxy::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPBlueprintProxy, mBlueprintName, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPBlueprintProxy, mLocalBounds, COND_InitialOnly);
	DOREPLIFETIME(AQPBlueprintProxy, mBuildables);
	DOREPLIFETIME(AQPBlueprintProxy, mLightweightClassAndIndices);
}

AQPBlueprintProxy* AQPBlueprintProxy::Find(AActor* actor)
{
	const AQPBuildable* const buildable = Cast<AQPBuildable>(actor);
	AQPBlueprintProxy* const proxy = buildable ? buildable->GetBlueprintProxy() : Cast<AQPBlueprintProxy>(actor);
	return IsValid(proxy) ? proxy : nullptr;
}

void AQPBlueprintProxy::Setup(const FText& blueprintName, const FBox& localBounds)
{
	mBlueprintName = blueprintName;
	mLocalBounds = localBounds;
}

void AQPBlueprintProxy::BeginPlay()
{
	Super::BeginPlay();
	if (HasAuthority())
	{
		OnRep_LocalBounds();
		OnRep_BlueprintName();
	}
}

// Name and size of the blueprint

UQPBlueprintDescriptor* AQPBlueprintProxy::GetBlueprintDescriptor()
{
	const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	if (blueprints && !blueprints->IsStored(mBlueprintDescriptor))
	{
		mBlueprintDescriptor = blueprints->GetBlueprintDescriptorByName(mBlueprintName.ToString());
	}
	return mBlueprintDescriptor;
}

void AQPBlueprintProxy::OnRep_BlueprintName()
{
	mBlueprintDescriptor = nullptr;
	UE_CLOG(!GetBlueprintDescriptor(), LogFactoryBlueprint, Verbose,
		TEXT("BlueprintProxy was unable to cache BlueprintDescriptor from name: \"%s\""), *mBlueprintName.ToString());
}

FText AQPBlueprintProxy::GetDismantleDisplayName_Implementation(AQPCharacterPlayer*) const
{
	return mBlueprintName;
}

void AQPBlueprintProxy::OnRep_LocalBounds()
{
	mBoundingBox->SetMobility(EComponentMobility::Movable);
	mBoundingBox->SetRelativeLocation(mLocalBounds.GetCenter());
	mBoundingBox->SetBoxExtent(mLocalBounds.GetExtent());
	mBoundingBox->SetMobility(EComponentMobility::Static);
}

// Buildings that belong to the blueprint

int32 AQPBlueprintProxy::FindBuildable(const AQPBuildable* buildable) const
{
	if (!HasAuthority())
	{
		// Only the server fills mPlaces. Clients receive mBuildables by replication.
		return mBuildables.IndexOfByKey(buildable);
	}
	const int32* const place = mPlaces.Find(buildable);
	return place && mBuildables.IsValidIndex(*place) && mBuildables[*place] == buildable ? *place : INDEX_NONE;
}

void AQPBlueprintProxy::RegisterBuildable(AQPBuildable* buildable)
{
	if (FindBuildable(buildable) == INDEX_NONE)
	{
		mPlaces.Add(buildable, mBuildables.Add(buildable));
	}
}

void AQPBlueprintProxy::UnregisterBuildable(AQPBuildable* buildable)
{
	const int32 place = FindBuildable(buildable);
	mPlaces.Remove(buildable);
	if (place != INDEX_NONE)
	{
		mBuildables.RemoveAtSwap(place);
		if (mBuildables.IsValidIndex(place))
		{
			mPlaces.Add(mBuildables[place], place);
		}
	}
	OnMemberLeft();
}

void AQPBlueprintProxy::RegisterLightweightInstance(TSubclassOf<AQPBuildable> buildableClass, int32 index)
{
	FindOrAddLightweightIndiceEntry(buildableClass).Indices.AddUnique(index);
	ForceNetUpdate();
}

void AQPBlueprintProxy::UnregisterLightweightInstance(TSubclassOf<AQPBuildable> buildableClass, int32 index)
{
	FindOrAddLightweightIndiceEntry(buildableClass).Indices.Remove(index);
	OnMemberLeft();
}

void AQPBlueprintProxy::OnMemberLeft()
{
	if (HasAuthority() && mBuildables.IsEmpty() && !HasAnyLightweightInstances())
	{
		Destroy();
	}
	ForceNetUpdate();
}

void AQPBlueprintProxy::AssignBuildables(const TArray<AQPBuildable*>& buildables)
{
	mBuildables.Reset();
	mPlaces.Reset();
	for (AQPBuildable* const buildable : buildables)
	{
		RegisterBuildable(buildable);
		buildable->SetBlueprintProxy(this);
	}
}

int32 AQPBlueprintProxy::CollectBuildables(TArray<AQPBuildable*>& out_buildables) const
{
	out_buildables.Append(mBuildables);
	return mBuildables.Num();
}

bool AQPBlueprintProxy::HasAnyLightweightInstances() const
{
	return mLightweightClassAndIndices.ContainsByPredicate(
		[](const FBuildableClassLightweightIndices& instances) { return !instances.Indices.IsEmpty(); });
}

FBuildableClassLightweightIndices& AQPBlueprintProxy::FindOrAddLightweightIndiceEntry(TSubclassOf<AQPBuildable> buildableClass)
{
	FBuildableClassLightweightIndices* const found = mLightweightClassAndIndices.FindByPredicate(
		[&](const FBuildableClassLightweightIndices& instances) { return instances.BuildableClass == buildableClass; });
	if (found)
	{
		return *found;
	}
	FBuildableClassLightweightIndices& added = mLightweightClassAndIndices.AddDefaulted_GetRef();
	added.BuildableClass = buildableClass;
	return added;
}

void AQPBlueprintProxy::OnRep_LightweightIndices()
{
	if (AQPLightweightBuildableSubsystem* const subsystem = AQPLightweightBuildableSubsystem::Get(GetWorld()))
	{
		subsystem->NotifyInstancesOfBlueprintProxy(this);
	}
}

bool AQPBlueprintProxy::ShouldSave_Implementation() const
{
	return HasAnyLightweightInstances() ||
		   mBuildables.ContainsByPredicate([](const AQPBuildable* buildable) { return IsStillThere(buildable); });
}

bool AQPBlueprintProxy::CanDismantle_Implementation() const
{
	return !mBuildables.ContainsByPredicate(
		[](AQPBuildable* buildable) { return buildable && !IQPDismantleInterface::Execute_CanDismantle(buildable); });
}

void AQPBlueprintProxy::GetChildDismantleActors_Implementation(TArray<AActor*>& out_childDismantleActors) const
{
	for (AQPBuildable* const buildable : mBuildables)
	{
		out_childDismantleActors.AddUnique(buildable);
	}
}

void AQPBlueprintProxy::GetDismantleDependencies_Implementation(TArray<AActor*>& out_dismantleDependencies) const
{
	out_dismantleDependencies.Append(mBuildables);
}

void AQPBlueprintProxy::GetDismantleDisqualifiers_Implementation(
	TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleDisqualifiers, const TArray<AActor*>& allSelectedActors) const
{
	for (AQPBuildable* const buildable : mBuildables)
	{
		if (buildable && IQPDismantleInterface::Execute_SupportsDismantleDisqualifiers(buildable))
		{
			IQPDismantleInterface::Execute_GetDismantleDisqualifiers(buildable, out_dismantleDisqualifiers, allSelectedActors);
		}
	}
}

FVector AQPBlueprintProxy::GetRefundSpawnLocationAndArea_Implementation(const FVector&, float& out_radius) const
{
	const FVector extent = mBoundingBox->GetScaledBoxExtent();
	out_radius = float(FMath::Min(extent.X, extent.Y));
	return GetActorLocation();
}

void AQPBlueprintProxy::StartIsLookedAtForDismantle_Implementation(AQPCharacterPlayer*)
{
	AQPLightweightBuildableSubsystem* const subsystem = AQPLightweightBuildableSubsystem::Get(GetWorld());
	if (subsystem && HasAnyLightweightInstances())
	{
		subsystem->BlueprintProxyHoveredForDismantle(this);
	}
}

void AQPBlueprintProxy::StopIsLookedAtForDismantle_Implementation(AQPCharacterPlayer*)
{
	if (AQPLightweightBuildableSubsystem* const subsystem = AQPLightweightBuildableSubsystem::Get(GetWorld()))
	{
		subsystem->BlueprintProxyStopHoveredForDismantle(this);
	}
}
