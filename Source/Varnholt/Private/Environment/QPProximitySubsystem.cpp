#include "Environment/QPProximitySubsystem.h"

#include "Components/DecalComponent.h"
#include "Engine/World.h"
#include "Framework/QPSubsystemClasses.h"
#include "GameFramework/Pawn.h"
#include "HAL/PlatformTime.h"
#include "Kismet/GameplayStatics.h"
#include "Map/QPMapArea.h"
#include "Player/QPPlayerController.h"

#include <immintrin.h>

/** One instance for each world of this process. */
static TArray<TWeakObjectPtr<AQPProximitySubsystem>> Instances;

AQPProximitySubsystem::AQPProximitySubsystem()
{
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("RootComponent"));
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.TickInterval = 0.3f;
}

AQPProximitySubsystem* AQPProximitySubsystem::Find(const UWorld* world)
{
	for (const TWeakObjectPtr<AQPProximitySubsystem>& instance : Instances)
	{
		if (instance.IsValid() && instance->GetWorld() == world)
		{
			return instance.Get();
		}
	}
	return nullptr;
}

AQPProximitySubsystem* AQPProximitySubsystem::GetProximitySubsystem(const UObject* World)
{
	UWorld* const world = World ? World->GetWorld() : nullptr;
	if (!world)
	{
		return nullptr;
	}
	AQPProximitySubsystem* const known = Find(world);
	UClass* const type = known ? nullptr : UQPSubsystemClasses::Get()->mProximitySubsystemClass.LoadSynchronous();
	return type ? world->SpawnActor<AQPProximitySubsystem>(type) : known;
}

void AQPProximitySubsystem::PostInitializeComponents()
{
	Super::PostInitializeComponents();
	Instances.RemoveAll([](const TWeakObjectPtr<AQPProximitySubsystem>& instance) { return !instance.IsValid(); });
	Instances.Add(this);
}

void AQPProximitySubsystem::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	Instances.Remove(this);
}

// Density of factory buildings

void AQPProximitySubsystem::StaticRegisterFactoryBuildingToProximitySystem(const AActor* Actor, float Weight)
{
	if (AQPProximitySubsystem* const subsystem = GetProximitySubsystem(Actor))
	{
		subsystem->RegisterFactoryBuildingToProximitySystem(Actor->GetActorLocation(), Weight);
	}
}

void AQPProximitySubsystem::StaticRemoveFactoryBuildingToProximitySystem(const AActor* Actor, float Weight)
{
	// Does not create the subsystem, because it may already be destroyed when the world ends.
	if (AQPProximitySubsystem* const subsystem = Find(Actor->GetWorld()))
	{
		subsystem->RemoveFactoryBuildingToProximitySystem(Actor->GetActorLocation(), Weight);
	}
}

FIntVector AQPProximitySubsystem::LocationToGrid(const FVector& location) const
{
	const double size = FMath::Max(double(mRegionSize), 1.);
	const auto snap = [size](double value) { return int32(FMath::FloorToDouble((value + size / 2) / size) * size); };
	return FIntVector(snap(location.X), snap(location.Y), snap(location.Z));
}

void AQPProximitySubsystem::RegisterFactoryBuildingToProximitySystem(FVector Location, float Weight)
{
	mProximityCells.FindOrAdd(LocationToGrid(Location)).Add({float(Location.X), float(Location.Y), float(Location.Z), Weight});
}

void AQPProximitySubsystem::RemoveFactoryBuildingToProximitySystem(FVector Location, float Weight)
{
	if (TArray<FProximityEntry>* const entries = mProximityCells.Find(LocationToGrid(Location)))
	{
		entries->RemoveSingleSwap({float(Location.X), float(Location.Y), float(Location.Z), Weight});
	}
}

/** Returns the total weight of the buildings within the range, or their number if ignoreWeight is set. */
static float SumWeightsWithin(const TArray<FProximityEntry>& entries, const FVector& location, float range, bool ignoreWeight)
{
	constexpr int32 NumLanes = 4;
	const FVector3f center(location);
	const __m128 squaredRange = _mm_set1_ps(range * range);
	__m128 total = _mm_setzero_ps();
	for (int32 first = 0; first < entries.Num(); first += NumLanes)
	{
		__m128 x = _mm_loadu_ps(&entries[first].X);
		const auto load = [&](int32 index)
		{ return first + index < entries.Num() ? _mm_loadu_ps(&entries[first + index].X) : _mm_setzero_ps(); };
		__m128 y = load(1);
		__m128 z = load(2);
		__m128 weight = load(3);
		_MM_TRANSPOSE4_PS(x, y, z, weight);
		x = _mm_sub_ps(x, _mm_set1_ps(center.X));
		y = _mm_sub_ps(y, _mm_set1_ps(center.Y));
		z = _mm_sub_ps(z, _mm_set1_ps(center.Z));
		const __m128 squared = _mm_add_ps(_mm_add_ps(_mm_mul_ps(x, x), _mm_mul_ps(y, y)), _mm_mul_ps(z, z));
		const __m128 isThere = _mm_cmplt_ps(_mm_setr_ps(0, 1, 2, 3), _mm_set1_ps(float(entries.Num() - first)));
		const __m128 isNear = _mm_and_ps(isThere, _mm_cmplt_ps(squared, squaredRange));
		total = _mm_add_ps(total, _mm_and_ps(isNear, ignoreWeight ? _mm_set1_ps(1.f) : weight));
	}
	return (total[0] + total[1]) + (total[2] + total[3]);
}

bool AQPProximitySubsystem::IsNearBase(
	const FVector& Location, float Range, int32 MinimumRequiredBuildables, bool bIgnoreWeight) const
{
	const double startTime = FPlatformTime::Seconds();
	const double reach = Range + mRegionSize / 2;
	float total = 0.f;
	for (const auto& [cell, entries] : mProximityCells)
	{
		if ((FVector(cell) - Location).GetAbsMax() <= reach)
		{
			total += SumWeightsWithin(entries, Location, Range, bIgnoreWeight);
		}
	}
	UE_LOG(
		LogTemp, Verbose, TEXT("[%f ms]IsNearBase results: %f, %f"), (FPlatformTime::Seconds() - startTime) * 1000, total, Range);
	return FMath::CeilToInt(total) >= MinimumRequiredBuildables;
}

// Local player

void AQPProximitySubsystem::SetupPlayerBinds(AQPPlayerController* playerController)
{
	playerController->MapAreaEntered.AddUniqueDynamic(this, &AQPProximitySubsystem::OnEnteredMapArea);
	playerController->PawnChanged.AddUniqueDynamic(this, &AQPProximitySubsystem::OnPawnChanged);
	if (IsValid(playerController->GetPawn()))
	{
		OnPawnChanged(playerController->GetPawn());
	}
}

void AQPProximitySubsystem::OnPawnChanged_Implementation(APawn* newPawn)
{
	if (newPawn)
	{
		AttachToActor(newPawn, FAttachmentTransformRules::SnapToTargetNotIncludingScale);
	}
}

UParticleSystem* AQPProximitySubsystem::GetParticleSystemFromMapArea(TSubclassOf<UQPMapArea> inArea) const
{
	const FMapAreaParticleCollection* const found = mMapAreaParticleCollection.FindByPredicate(
		[inArea](const FMapAreaParticleCollection& collection) { return collection.Areas.Contains(inArea); });
	return found ? found->Particle.Get() : nullptr;
}

void AQPProximitySubsystem::SpawnPooledDecal(
	UMaterialInterface* material, const FVector& size, const FVector& location, const FRotator& rotation, float lifeSpan)
{
	// Removes decals whose life span has ended
	mPooledDecals.RemoveAll([](const UDecalComponent* decal) { return !IsValid(decal); });
	if (mPooledDecals.Num() < mMaxNumDecals)
	{
		mPooledDecals.Add(UGameplayStatics::SpawnDecalAtLocation(this, material, size, location, rotation, lifeSpan));
		return;
	}
	if (mPooledDecals.IsEmpty())
	{
		return;
	}
	UDecalComponent* const oldest = mPooledDecals[0];
	mPooledDecals.RemoveAt(0);
	mPooledDecals.Add(oldest);
	oldest->SetLifeSpan(lifeSpan);
	oldest->SetDecalMaterial(material);
	oldest->DecalSize = size;
	oldest->SetWorldLocationAndRotation(location, rotation);
}
