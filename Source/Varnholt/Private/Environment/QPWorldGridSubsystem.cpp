#include "Environment/QPWorldGridSubsystem.h"

#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Engine/World.h"
#include "Environment/QPWorldGridSettings.h"
#include "Framework/QPGameState.h"
#include "HAL/IConsoleManager.h"
#include "Map/QPMapFunctionLibrary.h"
#include "VarnholtLog.h"

#include <atomic>

static TAutoConsoleVariable<float> OverrideHeight(
	TEXT("QPWorldGrid.OverrideHeight"), 0.f, TEXT("Override the world grid cell heights.\n"), ECVF_Scalability);

static TAutoConsoleVariable<int32> DebugWorldGrid(
	TEXT("QPWorldGrid.Debug"), 0, TEXT("Enable / Disable world grid debug information\n"), ECVF_Scalability);

static constexpr float Unknown = -1;

AQPWorldGridSubsystem::AQPWorldGridSubsystem()
{
	PrimaryActorTick.bCanEverTick = true;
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
	for (int32 index = mCells.Num() - 1; index >= 0; --index)
	{
		FQPWorldGridCell& cell = mCells[index];
		const FVector2D place(index % mNumDivisions + 0.5, index / mNumDivisions + 0.5);
		cell.Location = FVector(mMin + GetCellSize() * place, 0);
		cell.Grid = this;
		cell.Elevation = Unknown;
		mCellsToMeasure.Add(index);
	}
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

void AQPWorldGridSubsystem::Tick(float deltaSeconds)
{
	constexpr int32 MaxPerFrame = 8;
	Super::Tick(deltaSeconds);
	// The server measures a few cells in each frame in advance. Clients measure a cell only when FindElevation is called.
	for (int32 count = 0; HasAuthority() && count < MaxPerFrame && !mCellsToMeasure.IsEmpty(); ++count)
	{
		FindElevation(mCells[mCellsToMeasure.Pop()]);
	}
}

FVector2D AQPWorldGridSubsystem::GetCellSize() const
{
	return (mMax - mMin) / FMath::Max(mNumDivisions, 1);
}

const FQPWorldGridCell* AQPWorldGridSubsystem::FindCell(const FVector& location) const
{
	const FVector2D place = (FVector2D(location) - mMin) / GetCellSize();
	const bool isInside = place.X >= 0 && place.Y >= 0 && place.X < mNumDivisions && place.Y < mNumDivisions;
	return isInside ? &mCells[int32(place.Y) * mNumDivisions + int32(place.X)] : nullptr;
}

const FQPWorldGridCell* AQPWorldGridSubsystem::GetClosestCellToWorldLocation(const FVector& location) const
{
	const FVector2D half = GetCellSize() / 2;
	return FindCell(FVector(FMath::Clamp(location.X, mMin.X + half.X, mMax.X - half.X),
		FMath::Clamp(location.Y, mMin.Y + half.Y, mMax.Y - half.Y), 0));
}

TArray<const FQPWorldGridCell*, TInlineAllocator<8>> AQPWorldGridSubsystem::GetCellNeighbours(const FQPWorldGridCell& cell) const
{
	TArray<const FQPWorldGridCell*, TInlineAllocator<8>> neighbours;
	for (const int32 y : {-1, 0, 1})
	{
		for (const int32 x : {-1, 0, 1})
		{
			const FQPWorldGridCell* const other = FindCell(cell.Location + FVector(GetCellSize() * FVector2D(x, y), 0));
			if (other && other != &cell)
			{
				neighbours.Add(other);
			}
		}
	}
	return neighbours;
}

void AQPWorldGridSubsystem::UpdateCellContainingBuildable(const AQPBuildable* buildable)
{
	ForgetCell(buildable->GetActorLocation());
}

void AQPWorldGridSubsystem::ForgetCell(const FVector& location)
{
	const FQPWorldGridCell* const cell = FindCell(location);
	if (cell && cell->Elevation != Unknown)
	{
		cell->Elevation = Unknown;
		mCellsToMeasure.Add(int32(cell - mCells.GetData()));
	}
}

float FQPWorldGridCell::GetElevation() const
{
	const float override = OverrideHeight.GetValueOnAnyThread();
	return override > 0 ? override : Grid->FindElevation(*this);
}

float AQPWorldGridSubsystem::GetCellElevationFromWorldLocation(const FVector& location) const
{
	const float override = OverrideHeight.GetValueOnAnyThread();
	const FQPWorldGridCell* const cell = FindCell(location);
	return override > 0 ? override : cell ? FindElevation(*cell) : UQPWorldGridSettings::GetElevationStepSize();
}

float AQPWorldGridSubsystem::FindElevation(const FQPWorldGridCell& cell) const
{
	// Needs no lock: if two threads measure the same cell at the same time, they get the same result.
	const std::atomic_ref<float> known(cell.Elevation);
	float elevation = known.load(std::memory_order_relaxed);
	if (elevation == Unknown)
	{
		elevation = MeasureElevation(cell);
		known.store(elevation, std::memory_order_relaxed);
	}
	return elevation;
}

/** Returns true if the actor is a building that does not count, because its content has turned off mShouldModifyWorldGrid. */
static bool IsLeftOut(const AActor* actor)
{
	const AQPBuildable* const building = Cast<AQPBuildable>(actor);
	return building && !building->ShouldModifyWorldGrid();
}

float AQPWorldGridSubsystem::MeasureElevation(const FQPWorldGridCell& cell) const
{
	constexpr double highest = 500'000;
	const FVector top = cell.Location + FVector(0, 0, highest);
	// Also finds machines, which have the type WorldDynamic.
	FCollisionObjectQueryParams types(ECC_WorldStatic);
	types.AddObjectTypesToQuery(ECC_WorldDynamic);
	FCollisionQueryParams params;
	FHitResult hit;
	const auto sweep = [&]
	{
		return GetWorld()->SweepSingleByObjectType(hit, top, top - FVector(0, 0, 2 * highest), FQuat::Identity, types,
			FCollisionShape::MakeBox(FVector(GetCellSize() / 2, 1)), params);
	};
	bool hasGround = sweep();
	while (hasGround && IsLeftOut(hit.GetActor()))
	{
		params.AddIgnoredActor(hit.GetActor());
		hasGround = sweep();
	}
	const float step = FMath::Max(UQPWorldGridSettings::GetElevationStepSize(), 1.f);
	const float ground = hasGround ? FMath::Max(float(hit.ImpactPoint.Z), 0.f) : 0.f;
	const float elevation = (FMath::FloorToFloat(ground / step) + 1) * step;
	UE_CLOG(DebugWorldGrid.GetValueOnAnyThread() > 0, LogGame, Log, TEXT("World grid: one flies at %.0f over %s"), elevation,
		*cell.Location.ToString());
	return elevation;
}
