#include "Environment/QPWorldGridSubsystem.h"

#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Engine/World.h"
#include "Environment/QPWorldGridSettings.h"
#include "Framework/QPGameState.h"
#include "HAL/IConsoleManager.h"
#include "Map/QPMapFunctionLibrary.h"

#include <atomic>

static TAutoConsoleVariable<float> OverrideHeight(
	TEXT("QPWorldGrid.OverrideHeight"), 0.f, TEXT("Override the world grid cell heights.\n"), ECVF_Scalability);

static constexpr float Unknown = -1;

AQPWorldGridSubsystem* AQPWorldGridSubsystem::Get(const UObject* worldContext)
{
	const AQPGameState* const gameState = AQPGameState::Find(worldContext);
	return gameState ? gameState->GetWorldGridSubsystem() : nullptr;
}

void AQPWorldGridSubsystem::BeginPlay()
{
	Super::BeginPlay();
	UQPMapFunctionLibrary::GetWorldBounds(this, mMin, mMax);
	mNumDivisions = FMath::Max(UQPWorldGridSettings::GetNumWorldGridDivisions(), 1);
	mElevations.Init(Unknown, mNumDivisions * mNumDivisions);
	if (AQPLightweightBuildableSubsystem* const lightweight = AQPLightweightBuildableSubsystem::Get(GetWorld()))
	{
		const auto onChanged = [this, lightweight](const FLightweightBuildableID& id)
		{
			if (id.BuildableClass->GetDefaultObject<AQPBuildable>()->ShouldModifyWorldGrid())
			{
				ForgetCell(lightweight->GetRuntimeDataForBuildableClassAndIndex(id.BuildableClass, id.RuntimeIndex)
							   ->Transform.GetLocation());
			}
		};
		lightweight->mOnBuildableAdded.AddWeakLambda(this, onChanged);
		lightweight->mOnBuildableRemoved.AddWeakLambda(this, onChanged);
	}
}

FVector2D AQPWorldGridSubsystem::GetCellSize() const
{
	return (mMax - mMin) / FMath::Max(mNumDivisions, 1);
}

int32 AQPWorldGridSubsystem::GetCellIndex(const FVector& location) const
{
	const FVector2D place = (FVector2D(location) - mMin) / GetCellSize();
	const bool isInside = place.X >= 0 && place.Y >= 0 && place.X < mNumDivisions && place.Y < mNumDivisions;
	return isInside ? int32(place.Y) * mNumDivisions + int32(place.X) : INDEX_NONE;
}

void AQPWorldGridSubsystem::UpdateCellContainingBuildable(const AQPBuildable* buildable)
{
	ForgetCell(buildable->GetActorLocation());
}

void AQPWorldGridSubsystem::ForgetCell(const FVector& location)
{
	const int32 cell = GetCellIndex(location);
	if (cell != INDEX_NONE)
	{
		mElevations[cell] = Unknown;
	}
}

float AQPWorldGridSubsystem::GetCellElevationFromWorldLocation(const FVector& location) const
{
	const float override = OverrideHeight.GetValueOnAnyThread();
	const int32 cell = GetCellIndex(location);
	if (override > 0 || cell == INDEX_NONE)
	{
		return override > 0 ? override : UQPWorldGridSettings::GetElevationStepSize();
	}
	// Two threads may measure the same square, and find the same.
	const std::atomic_ref<float> known(mElevations[cell]);
	float elevation = known.load(std::memory_order_relaxed);
	if (elevation == Unknown)
	{
		elevation = MeasureElevation(cell);
		known.store(elevation, std::memory_order_relaxed);
	}
	return elevation;
}

float AQPWorldGridSubsystem::MeasureElevation(int32 cell) const
{
	constexpr double highest = 500'000;
	const FVector2D size = GetCellSize();
	const FVector2D corner = mMin + size * FVector2D(cell % mNumDivisions, cell / mNumDivisions);
	const FVector top(corner + size / 2, highest);
	// Machines, too, are of the second type; what moves has types of its own.
	FCollisionObjectQueryParams types(ECC_WorldStatic);
	types.AddObjectTypesToQuery(ECC_WorldDynamic);
	FHitResult hit;
	const bool hasGround = GetWorld()->SweepSingleByObjectType(
		hit, top, top - FVector(0, 0, 2 * highest), FQuat::Identity, types, FCollisionShape::MakeBox(FVector(size / 2, 1)));
	const float step = FMath::Max(UQPWorldGridSettings::GetElevationStepSize(), 1.f);
	const float ground = hasGround ? FMath::Max(float(hit.ImpactPoint.Z), 0.f) : 0.f;
	return (FMath::FloorToFloat(ground / step) + 1) * step;
}
