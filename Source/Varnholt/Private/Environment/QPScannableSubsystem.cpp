#include "Environment/QPScannableSubsystem.h"

#include "Creatures/QPCreatureSpawner.h"
#include "Engine/PlacedActors.h"
#include "Engine/World.h"
#include "Environment/QPBuildableRadarTower.h"
#include "Environment/QPDropPod.h"
#include "Framework/QPGameState.h"
#include "Items/QPItemDescriptor.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Misc/SecureHash.h"
#include "Saving/QPSaveSession.h"
#include "VarnholtLog.h"

void AQPScannableSubsystem::BeginPlay()
{
	Super::BeginPlay();
	if (!HasAuthority())
	{
		return;
	}
	if (UQPSaveSession* const session = UQPSaveSession::Get(GetWorld()))
	{
		session->mOnLevelPlacedActorDestroyed.BindUObject(this, &AQPScannableSubsystem::OnLevelPlacedActorDestroyed);
	}
	ReadMaps();
	for (AQPBuildableRadarTower* const tower : mRadarTowers)
	{
		tower->ScanForObjects();
	}
}

AQPScannableSubsystem* AQPScannableSubsystem::Get(const UObject* worldContext)
{
	const AQPGameState* const state = AQPGameState::Find(worldContext);
	return state ? state->GetScannableSubsystem() : nullptr;
}

FGuid AQPScannableSubsystem::GetGuidOfPlacedActor(const FSoftObjectPath& actor)
{
	FGuid guid;
	FGuid::Parse(FMD5::HashAnsiString(*UWorld::RemovePIEPrefix(actor.ToString()).ToLower()), guid);
	return guid;
}

void AQPScannableSubsystem::ReadMaps()
{
	const auto read = [this](const UClass* type, const TCHAR* guidMember, TArray<FWorldScannableData>& out_objects)
	{
		ForEachPlacedActor(*GetWorld(), *type,
			[&](const FPlacedActor& actor)
			{
				FWorldScannableData& object = out_objects.AddDefaulted_GetRef();
				object.Actor = TSoftObjectPtr<AActor>(actor.Path);
				object.ActorClass = actor.Class;
				object.ActorLocation = actor.Location;
				if (!actor.ReadMember(guidMember, &object.ActorGuid) || !object.ActorGuid.IsValid())
				{
					object.ActorGuid = GetGuidOfPlacedActor(actor.Path);
				}
			});
	};
	read(AQPItemPickup::StaticClass(), TEXT("mItemPickupGuid"), mAvailableItemPickups);
	read(AQPDropPod::StaticClass(), TEXT("mDropPodGuid"), mAvailableDropPods);
}

bool AQPScannableSubsystem::FindClosestObject(
	TSubclassOf<UQPItemDescriptor> kind, const FVector& from, FScannableActorDetails& out_object) const
{
	const UClass* const classToScanFor = UQPItemDescriptor::GetClassToScanFor(kind);
	const TSubclassOf<UQPScannableDetails> details = UQPItemDescriptor::GetCustomScannableDetails(kind);
	return classToScanFor && (details ? details.GetDefaultObject() : GetDefault<UQPScannableDetails>())
								 ->FindClosestObject(*this, *classToScanFor, from, out_object);
}

void AQPScannableSubsystem::OnLevelPlacedActorDestroyed(AActor* actor)
{
	AQPItemPickup* const pickup = Cast<AQPItemPickup>(actor);
	if (!pickup || pickup->IsA<AQPItemPickup_Spawnable>())
	{
		return;
	}
	const FGuid guid = pickup->GetItemPickupGuid();
	if (!mAvailableItemPickups.ContainsByPredicate([&guid](const FWorldScannableData& known) { return known.ActorGuid == guid; }))
	{
		UE_LOG(LogScannableSubsystem, Error,
			TEXT("AQPScannableSubsystem::OnLevelPlacedActorDestroyed - Found ItemPickup with outdated GUID: \"%s\". "
				 "WorldScannableData may need to be regenerated."),
			*actor->GetName());
		return;
	}
	if (!mDestroyedPickups.Contains(guid))
	{
		for (AQPBuildableRadarTower* const tower : mRadarTowers)
		{
			tower->TryRemovePickup(pickup);
		}
		mDestroyedPickups.Add(guid);
	}
}

void AQPScannableSubsystem::OnDropPodLooted(AQPDropPod* dropPod)
{
	const FGuid guid = dropPod->GetDropPodGuid();
	if (!mLootedDropPods.Contains(guid))
	{
		for (AQPBuildableRadarTower* const tower : mRadarTowers)
		{
			tower->TryRemoveDropPod(dropPod);
		}
		mLootedDropPods.Add(guid);
	}
}

void AQPScannableSubsystem::SetIsCreatureSpawnerScannable(AQPCreatureSpawner* spawner, bool isScannable)
{
	if (mScannableCreatureSpawners.Contains(spawner) == isScannable)
	{
		return;
	}
	for (AQPBuildableRadarTower* const tower : mRadarTowers)
	{
		isScannable ? tower->TryAddCreatureSpawner(spawner) : tower->TryRemoveCreatureSpawner(spawner);
	}
	isScannable ? void(mScannableCreatureSpawners.Add(spawner)) : void(mScannableCreatureSpawners.Remove(spawner));
}
