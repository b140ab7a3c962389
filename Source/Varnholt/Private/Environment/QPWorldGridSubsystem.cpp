#include "Environment/QPWorldGridSubsystem.h"

#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Engine/World.h"
#include "Environment/QPWorldGridSettings.h"
#include "Framework/QPGameState.h"
#include "HAL/IConsoleManager.h"
#include "Map/QPMapFunctionLibrary.h"

static TAutoConsoleVariable<float> OverrideHeight(
	TEXT("QPWorldGrid.OverrideHeight"), 0.f, TEXT("Override the world grid cell heights.\n"), ECVF_Scalability);

float FQPWorldGridCell::GetElevation() const
{
	const float override = OverrideHeight.GetValueOnAnyThread();
	return override > 0 ? override : Elevation;
}

AQPWorldGridSubsystem::AQPWorldGridSubsystem()
{
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.bStartWithTickEnabled = false;
}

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
	mCells.SetNum(mNumDivisions * mNumDivisions);
	for (int32 cell = 0; cell < mCells.Num(); ++cell)
	{
		const FVector2D place(cell % mNumDivisions + 0.5, cell / mNumDivisions + 0.5);
		mCells[cell] = {FVector(mMin + GetCellSize() * place, 0), UQPWorldGridSettings::GetElevationStepSize()};
		mChangedCells.Add(cell);
	}
	if (AQPLightweightBuildableSubsystem* const lightweight = AQPLightweightBuildableSubsystem::Get(GetWorld()))
	{
		const auto onChanged = [this, lightweight](const FLightweightBuildableID& id)
		{
			if (id.BuildableClass->GetDefaultObject<AQPBuildable>()->ShouldModifyWorldGrid())
			{
				MeasureLater(lightweight->GetRuntimeDataForBuildableClassAndIndex(id.BuildableClass, id.RuntimeIndex)
								 ->Transform.GetLocation());
			}
		};
		lightweight->mOnBuildableAdded.AddWeakLambda(this, onChanged);
		lightweight->mOnBuildableRemoved.AddWeakLambda(this, onChanged);
	}
}

void AQPWorldGridSubsystem::Tick(float deltaSeconds)
{
	constexpr int32 CellsPerFrame = 4;
	Super::Tick(deltaSeconds);
	// All of them before the first flight, which would otherwise meet whatever was loaded.
	const bool isNew = mChangedCells.Num() == mCells.Num();
	MeasureCells(isNew ? 0 : FMath::Max(mChangedCells.Num() - CellsPerFrame, 0));
}

FVector2D AQPWorldGridSubsystem::GetCellSize() const
{
	return (mMax - mMin) / FMath::Max(mNumDivisions, 1);
}

int32 AQPWorldGridSubsystem::FindCell(const FVector& location) const
{
	const FVector2D place = (FVector2D(location) - mMin) / GetCellSize();
	const bool isInside = place.X >= 0 && place.Y >= 0 && place.X < mNumDivisions && place.Y < mNumDivisions;
	return isInside ? int32(place.Y) * mNumDivisions + int32(place.X) : INDEX_NONE;
}

const FQPWorldGridCell* AQPWorldGridSubsystem::GetClosestCellToWorldLocation(const FVector& location) const
{
	const int32 cell = FindCell(location);
	return cell == INDEX_NONE ? nullptr : &mCells[cell];
}

void AQPWorldGridSubsystem::GetCellNeighbours(const FQPWorldGridCell& cell, TArray<const FQPWorldGridCell*>& out_neighbours) const
{
	const int32 column = GetCellIndex(cell) % mNumDivisions;
	const int32 row = GetCellIndex(cell) / mNumDivisions;
	for (int32 y = FMath::Max(row - 1, 0); y <= FMath::Min(row + 1, mNumDivisions - 1); ++y)
	{
		for (int32 x = FMath::Max(column - 1, 0); x <= FMath::Min(column + 1, mNumDivisions - 1); ++x)
		{
			if (x != column || y != row)
			{
				out_neighbours.Add(&mCells[y * mNumDivisions + x]);
			}
		}
	}
}

float AQPWorldGridSubsystem::GetCellElevationFromWorldLocation(const FVector& location) const
{
	const FQPWorldGridCell* const cell = GetClosestCellToWorldLocation(location);
	return cell ? cell->GetElevation() : FQPWorldGridCell{{}, UQPWorldGridSettings::GetElevationStepSize()}.GetElevation();
}

// What has changed.

void AQPWorldGridSubsystem::UpdateCellContainingBuildable(const AQPBuildable* buildable)
{
	MeasureLater(buildable->GetActorLocation());
}

void AQPWorldGridSubsystem::MeasureLater(const FVector& location)
{
	const int32 cell = FindCell(location);
	if (cell != INDEX_NONE)
	{
		mChangedCells.AddUnique(cell);
	}
}

void AQPWorldGridSubsystem::MeasureCells(int32 numLeft)
{
	while (mChangedCells.Num() > numLeft)
	{
		FQPWorldGridCell& cell = mCells[mChangedCells.Pop()];
		cell.Elevation = MeasureElevation(cell);
	}
}

float AQPWorldGridSubsystem::MeasureElevation(const FQPWorldGridCell& cell) const
{
	constexpr double highest = 500'000;
	const FVector top = cell.Location + FVector(0, 0, highest);
	// Machines, too, are of the second type; what moves has types of its own.
	FCollisionObjectQueryParams types(ECC_WorldStatic);
	types.AddObjectTypesToQuery(ECC_WorldDynamic);
	FHitResult hit;
	const bool hasGround = GetWorld()->SweepSingleByObjectType(hit, top, top - FVector(0, 0, 2 * highest), FQuat::Identity, types,
		FCollisionShape::MakeBox(FVector(GetCellSize() / 2, 1)));
	const float step = FMath::Max(UQPWorldGridSettings::GetElevationStepSize(), 1.f);
	const float ground = hasGround ? FMath::Max(float(hit.ImpactPoint.Z), 0.f) : 0.f;
	return (FMath::FloorToFloat(ground / step) + 1) * step;
}
