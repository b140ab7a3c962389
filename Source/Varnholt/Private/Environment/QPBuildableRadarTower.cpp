#include "Environment/QPBuildableRadarTower.h"

#include "Creatures/QPCreature.h"
#include "Creatures/QPCreatureSpawner.h"
#include "Engine/Level.h"
#include "Engine/World.h"
#include "Environment/QPDropPod.h"
#include "Environment/QPScannableSubsystem.h"
#include "Map/QPActorRepresentationManager.h"
#include "Map/QPRadarTowerRepresentation.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Resources/QPResourceDeposit.h"
#include "Settings/QPScannableSettings.h"

AQPBuildableRadarTower::AQPBuildableRadarTower()
{
	bAlwaysRelevant = true;
	NetDormancy = DORM_Initial;
	NetUpdateFrequency = 1.f;
}

void AQPBuildableRadarTower::BeginPlay()
{
	Super::BeginPlay();
	// A tower inside a blueprint designer does not scan.
	if (!HasAuthority() || GetBlueprintDesigner())
	{
		return;
	}
	if (AQPScannableSubsystem* const scannable = AQPScannableSubsystem::Get(this))
	{
		scannable->RegisterRadarTower(this);
		ScanForObjects();
	}
	if (AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld()))
	{
		unlocks->mOnNewScannableObjectUnlocked.AddUniqueDynamic(this, &AQPBuildableRadarTower::OnNewScannableObjectUnlocked);
	}
	FWorldDelegates::LevelAddedToWorld.AddUObject(this, &AQPBuildableRadarTower::OnLevelAddedToWorld);
	AddAsRepresentation();
	ScanForResources();
}

void AQPBuildableRadarTower::EndPlay(const EEndPlayReason::Type reason)
{
	if (HasAuthority())
	{
		if (AQPScannableSubsystem* const scannable = AQPScannableSubsystem::Get(this))
		{
			scannable->UnRegisterRadarTower(this);
		}
		if (AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld()))
		{
			unlocks->mOnNewScannableObjectUnlocked.RemoveAll(this);
		}
		FWorldDelegates::LevelAddedToWorld.RemoveAll(this);
		if (!GetWorld()->bIsTearingDown)
		{
			ClearScannedResources();
			RemoveAsRepresentation();
		}
	}
	Super::EndPlay(reason);
}

bool AQPBuildableRadarTower::IsLocationWithinRevealRadius(const FVector& location) const
{
	return float(FVector::DistSquared2D(location, GetActorLocation())) <= FMath::Square(mRevealRadius);
}

void AQPBuildableRadarTower::Factory_StartProducing()
{
	Super::Factory_StartProducing();
	ScheduleTaskOnMainThread([this] { OnProducingChanged(); });
}

void AQPBuildableRadarTower::Factory_StopProducing()
{
	Super::Factory_StopProducing();
	ScheduleTaskOnMainThread([this] { OnProducingChanged(); });
}

void AQPBuildableRadarTower::OnProducingChanged()
{
	if (HasActorBegunPlay())
	{
		Factory_IsProducing() ? ScanForResources() : ClearScannedResources();
		UpdateRepresentationValues();
	}
}

void AQPBuildableRadarTower::OnNewScannableObjectUnlocked(TSubclassOf<UQPItemDescriptor>)
{
	ClearScannedResources();
	ScanForObjects();
	ScanForResources();
}

void AQPBuildableRadarTower::OnLevelAddedToWorld(ULevel* level, UWorld* world)
{
	if (world == GetWorld())
	{
		ScanForResources(*level);
	}
}

// Resource nodes

void AQPBuildableRadarTower::ScanForResources()
{
	for (const ULevel* const level : GetWorld()->GetLevels())
	{
		ScanForResources(*level);
	}
}

void AQPBuildableRadarTower::ScanForResources(const ULevel& level)
{
	const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld());
	if (!HasAuthority() || !Factory_IsProducing() || !unlocks)
	{
		return;
	}
	TArray<AQPResourceNodeBase*> found;
	for (AActor* const actor : level.Actors)
	{
		AQPResourceNodeBase* const node = Cast<AQPResourceNodeBase>(actor);
		if (IsValid(node) && !node->IsA<AQPResourceDeposit>() && !mScannedResourceNodes.Contains(node) &&
			unlocks->IsNodeScannable({node->GetResourceClass(), node->GetResourceNodeType()}) &&
			IsLocationWithinRevealRadius(node->GetActorLocation()))
		{
			found.Add(node);
		}
	}
	AddResourceNodes(found);
}

void AQPBuildableRadarTower::AddResourceNodes(const TArray<AQPResourceNodeBase*>& resourceNodes)
{
	// Removes nodes whose level was unloaded.
	mScannedResourceNodes.RemoveAll([](const AQPResourceNodeBase* node) { return !IsValid(node); });
	for (AQPResourceNodeBase* const node : resourceNodes)
	{
		mScannedResourceNodes.Add(node);
		node->ScanResourceNodeScan_Server();
	}
}

void AQPBuildableRadarTower::ClearScannedResources()
{
	for (AQPResourceNodeBase* const node : mScannedResourceNodes)
	{
		if (IsValid(node))
		{
			node->RemoveResourceNodeScan_Server();
		}
	}
	mScannedResourceNodes.Empty();
}

// Scannable objects other than resource nodes

TArray<TSubclassOf<UQPItemDescriptor>> AQPBuildableRadarTower::GetAvailableScannableDescriptors() const
{
	TArray<TSubclassOf<UQPItemDescriptor>> kinds;
	if (const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld()))
	{
		kinds = unlocks->GetScannableObjects(this);
	}
	for (const TSubclassOf<UQPItemDescriptor>& kind : UQPScannableSettings::GetStartingScannableObjects(this))
	{
		kinds.AddUnique(kind);
	}
	return kinds;
}

void AQPBuildableRadarTower::ScanForObjects()
{
	mScanClasses.Empty();
	mScanClassToDescriptor.Empty();
	mFoundObjectCounts.Empty();
	for (const TSubclassOf<UQPItemDescriptor>& kind : GetAvailableScannableDescriptors())
	{
		const UClass* const scanClass = UQPItemDescriptor::GetClassToScanFor(kind);
		if (scanClass && !mScanClassToDescriptor.Contains(scanClass))
		{
			mScanClasses.Add(scanClass);
			mScanClassToDescriptor.Add(scanClass, kind);
		}
	}
	if (const AQPScannableSubsystem* const scannable = AQPScannableSubsystem::Get(this))
	{
		for (const FWorldScannableData& pickup : scannable->GetAvailableItemPickups())
		{
			if (scannable->DoesPickupExist(pickup.ActorGuid) && IsLocationWithinRevealRadius(pickup.ActorLocation))
			{
				CountPlacedActor(pickup.ActorClass, 1);
			}
		}
		for (const FWorldScannableData& pod : scannable->GetAvailableDropPods())
		{
			if (!scannable->HasDropPodBeenLooted(pod.ActorGuid) && IsLocationWithinRevealRadius(pod.ActorLocation))
			{
				CountPlacedActor(pod.ActorClass, 1);
			}
		}
		for (const AQPCreatureSpawner* const spawner : scannable->GetScannableCreatureSpawners())
		{
			if (IsLocationWithinRevealRadius(spawner->GetActorLocation()))
			{
				CountCreature(spawner->GetCreatureToSpawn(), 1);
			}
		}
	}
	UpdateRepresentationValues();
}

void AQPBuildableRadarTower::TryAddCreatureSpawner(AQPCreatureSpawner* creatureSpawner)
{
	if (IsLocationWithinRevealRadius(creatureSpawner->GetActorLocation()) &&
		CountCreature(creatureSpawner->GetCreatureToSpawn(), 1))
	{
		UpdateRepresentationValues();
	}
}

void AQPBuildableRadarTower::TryRemoveCreatureSpawner(AQPCreatureSpawner* creatureSpawner)
{
	if (IsLocationWithinRevealRadius(creatureSpawner->GetActorLocation()) &&
		CountCreature(creatureSpawner->GetCreatureToSpawn(), -1))
	{
		UpdateRepresentationValues();
	}
}

void AQPBuildableRadarTower::TryRemoveDropPod(AQPDropPod* dropPod)
{
	TryRemovePickup(dropPod);
}

void AQPBuildableRadarTower::TryRemovePickup(AActor* pickup)
{
	if (IsLocationWithinRevealRadius(pickup->GetActorLocation()) && CountPlacedActor(pickup->GetClass(), -1))
	{
		UpdateRepresentationValues();
	}
}

bool AQPBuildableRadarTower::CountPlacedActor(const UClass* actorClass, int32 change)
{
	bool isCounted = false;
	for (const UClass* const scanClass : mScanClasses)
	{
		if (actorClass && actorClass->IsChildOf(scanClass))
		{
			Count(scanClass, change);
			isCounted = true;
		}
	}
	return isCounted;
}

bool AQPBuildableRadarTower::CountCreature(const UClass* creatureClass, int32 change)
{
	const UClass* const* scanClass = mScanClasses.FindByPredicate([=](const UClass* type) { return type == creatureClass; });
	if (!scanClass && creatureClass)
	{
		scanClass = mScanClasses.FindByPredicate([=](const UClass* type) { return creatureClass->IsChildOf(type); });
	}
	if (scanClass)
	{
		Count(*scanClass, change);
	}
	return scanClass != nullptr;
}

void AQPBuildableRadarTower::Count(const UClass* scanClass, int32 change)
{
	const TSubclassOf<UQPItemDescriptor>& kind = mScanClassToDescriptor[scanClass];
	int32& count = mFoundObjectCounts.FindOrAdd(kind, 0);
	count += change;
	if (count <= 0)
	{
		mFoundObjectCounts.Remove(kind);
	}
}

// Map marker

void AQPBuildableRadarTower::UpdateRepresentationValues()
{
	if (HasAuthority() && IsValid(mRadarTowerRepresentation.Get()))
	{
		mRadarTowerRepresentation->UpdateScannedActors(
			Factory_IsProducing() ? mFoundObjectCounts : TMap<TSubclassOf<UQPItemDescriptor>, int32>());
		UpdateRepresentation();
	}
}

bool AQPBuildableRadarTower::AddAsRepresentation()
{
	AQPActorRepresentationManager* const manager = HasAuthority() ? AQPActorRepresentationManager::Get(this) : nullptr;
	if (!manager)
	{
		return false;
	}
	mRadarTowerRepresentation = Cast<UQPRadarTowerRepresentation>(
		manager->CreateAndAddNewRepresentation(this, false, UQPRadarTowerRepresentation::StaticClass()));
	UpdateRepresentationValues();
	return mRadarTowerRepresentation != nullptr;
}

UQPRadarTowerRepresentation* AQPBuildableRadarTower::FindRadarTowerRepresentation()
{
	if (!HasAuthority() && !IsValid(mRadarTowerRepresentation.Get()))
	{
		const AQPActorRepresentationManager* const manager = AQPActorRepresentationManager::Get(this);
		mRadarTowerRepresentation = manager ? Cast<UQPRadarTowerRepresentation>(manager->FindActorRepresentation(this)) : nullptr;
	}
	return mRadarTowerRepresentation;
}
