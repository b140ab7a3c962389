#include "Cheats/QPTestBlueprintFunctionLibrary.h"

#include "Blueprints/QPBlueprintSubsystem.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSpawnStrategy_Spline.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Cheats/QPGameplayTest.h"
#include "Components/PrimitiveComponent.h"
#include "Conveyors/QPBuildableConveyorBase.h"
#include "Conveyors/QPConveyorLines.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/Engine.h"
#include "Environment/QPDecorationTemplate.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Pipes/QPPipeConnectionComponentBase.h"
#include "Power/QPCircuitConnectionComponent.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Splines/QPSplineBuildableInterface.h"
#include "VarnholtLog.h"

static UWorld* FindWorld(const UObject* context)
{
	return GEngine->GetWorldFromContextObject(context, EGetWorldErrorMode::ReturnNull);
}

/** Adds the building to the gameplay test whose event is running, if there is one. */
static void AddToTest(AQPBuildable* buildable)
{
	UQPGameplayTest* const test = UQPGameplayTest::GetCurrentGameplayTest();
	if (!test)
	{
		return;
	}
	test->AddTestActor(buildable);
	if (buildable->GetIsLightweightTemporary())
	{
		// The building's actor was temporary. From now on, only this ID identifies the building.
		test->AddTestRecord({buildable->GetClass(), buildable->GetRuntimeDataIndex()});
	}
}

AQPBuildable* UQPTestBlueprintFunctionLibrary::SpawnBuildableFromClass(TSubclassOf<AQPBuildable> buildableClass,
	const FTransform& transform, UObject* worldContext, UQPBuildableSpawnStrategy* spawnStrategy)
{
	const UWorld* const world = FindWorld(worldContext);
	AQPBuildableSubsystem* const buildables = world ? AQPBuildableSubsystem::Get(world) : nullptr;
	if (!buildables || !buildableClass || buildableClass->HasAnyClassFlags(CLASS_Abstract))
	{
		return nullptr;
	}
	AQPBuildable* const buildable = buildables->BeginSpawnBuildable(buildableClass, transform);
	check(buildable);
	if (spawnStrategy)
	{
		spawnStrategy->PreSpawnBuildable(buildable);
	}
	buildable->FinishSpawning(transform);
	if (spawnStrategy)
	{
		spawnStrategy->PostSpawnBuildable(buildable);
	}
	AddToTest(buildable);
	return buildable;
}

bool UQPTestBlueprintFunctionLibrary::SpawnBlueprintFromDescriptor(UQPBlueprintDescriptor* blueprintDescriptor,
	const FTransform& transform, UObject* worldContext, const TArray<UQPBuildableSpawnStrategy*>& spawnStrategies,
	TArray<AQPBuildable*>& out_buildables)
{
	const UWorld* const world = FindWorld(worldContext);
	AQPBlueprintSubsystem* const blueprints = world ? AQPBlueprintSubsystem::Get(world) : nullptr;
	if (!blueprints || !blueprintDescriptor)
	{
		return false;
	}
	const auto findStrategy = [&spawnStrategies](AQPBuildable* buildable)
	{
		UQPBuildableSpawnStrategy* const* const strategy = spawnStrategies.FindByPredicate(
			[buildable](const UQPBuildableSpawnStrategy* each) { return each && each->IsCompatibleWith(buildable); });
		return strategy ? *strategy : nullptr;
	};
	TArray<AQPBuildable*> spawned;
	blueprints->LoadStoredBlueprint(blueprintDescriptor, transform, spawned, false, nullptr, nullptr,
		[&](AQPBuildable* buildable)
		{
			if (UQPBuildableSpawnStrategy* const strategy = findStrategy(buildable))
			{
				strategy->PreSpawnBuildable(buildable);
			}
		});
	for (AQPBuildable* const buildable : spawned)
	{
		if (UQPBuildableSpawnStrategy* const strategy = findStrategy(buildable))
		{
			strategy->PostSpawnBuildable(buildable);
		}
		AddToTest(buildable);
	}
	out_buildables.Append(spawned);
	return !spawned.IsEmpty();
}

AQPBuildable* UQPTestBlueprintFunctionLibrary::SpawnSplineBuildable(TSubclassOf<AQPBuildable> buildableClass,
	UQPConnectionComponent* fromConnection, UQPConnectionComponent* toConnection,
	UQPBuildableSpawnStrategy_Spline* customSplineStrategy)
{
	if (!fromConnection || !toConnection || !buildableClass ||
		!buildableClass->ImplementsInterface(UQPSplineBuildableInterface::StaticClass()))
	{
		return nullptr;
	}
	check(fromConnection->GetWorld() == toConnection->GetWorld());
	UQPBuildableSpawnStrategy_Spline* const strategy =
		customSplineStrategy ? customSplineStrategy : NewObject<UQPBuildableSpawnStrategy_Spline>();
	const FTransform transform(fromConnection->GetComponentLocation());
	strategy->mLocalStartTransform = fromConnection->GetComponentTransform().GetRelativeTransform(transform);
	strategy->mLocalEndTransform = toConnection->GetComponentTransform().GetRelativeTransform(transform);
	AQPBuildable* const buildable = SpawnBuildableFromClass(buildableClass, transform, fromConnection, strategy);
	if (const IQPSplineBuildableInterface* const line = Cast<IQPSplineBuildableInterface>(buildable))
	{
		MakeConnectionBetweenComponents(line->GetSplineConnection0(), fromConnection);
		MakeConnectionBetweenComponents(line->GetSplineConnection1(), toConnection);
	}
	return buildable;
}

/**
 * Visits the cells of a grid that is centered at the transform's location, and rotated like the transform. If one spacing is below 0, both
 * are half the size of a cell.
 */
static void VisitGrid(const FTransform& transform, int32 sizeX, int32 sizeY, const FVector2D& cell, const FVector2D& spacing,
	TFunctionRef<void(const FTransform&)> visit)
{
	const FVector2D gap = spacing.X < 0 || spacing.Y < 0 ? cell / 2 : spacing;
	const FVector2D first(-(sizeX * cell.X + (sizeX - 1) * gap.X) / 2, -(sizeY * cell.Y + (sizeY - 1) * gap.Y) / 2);
	for (int32 x = 0; x < sizeX; ++x)
	{
		for (int32 y = 0; y < sizeY; ++y)
		{
			const FVector offset(first.X + x * (cell.X + gap.X), first.Y + y * (cell.Y + gap.Y), 0);
			FTransform place = transform;
			place.AddToTranslation(transform.GetRotation().RotateVector(offset));
			visit(place);
		}
	}
}

bool UQPTestBlueprintFunctionLibrary::SpawnUniformGridOfBuildables(TSubclassOf<AQPBuildable> buildableClass,
	const FTransform& transform, int32 gridSizeX, int32 gridSizeY, UObject* worldContext, TArray<AQPBuildable*>& out_buildables,
	UQPBuildableSpawnStrategy* spawnStrategy, float spacingX, float spacingY)
{
	const double cell = buildableClass ? 2 * EstimateBuildableBounds(transform, buildableClass).GetMax() : 0;
	VisitGrid(transform, gridSizeX, gridSizeY, FVector2D(cell, cell), FVector2D(spacingX, spacingY),
		[&](const FTransform& place)
		{
			if (AQPBuildable* const buildable = SpawnBuildableFromClass(buildableClass, place, worldContext, spawnStrategy))
			{
				out_buildables.Add(buildable);
			}
		});
	return !out_buildables.IsEmpty();
}

bool UQPTestBlueprintFunctionLibrary::SpawnUniformGridOfBlueprints(UQPBlueprintDescriptor* blueprintDescriptor,
	const FTransform& transform, int32 gridSizeX, int32 gridSizeY, UObject* worldContext, TArray<AQPBuildable*>& out_buildables,
	const TArray<UQPBuildableSpawnStrategy*>& spawnStrategies, float spacingX, float spacingY)
{
	const FVector extent = DetermineBlueprintBounds(transform, blueprintDescriptor, worldContext);
	VisitGrid(transform, gridSizeX, gridSizeY, 2 * FVector2D(extent.X, extent.Y), FVector2D(spacingX, spacingY),
		[&](const FTransform& place)
		{ SpawnBlueprintFromDescriptor(blueprintDescriptor, place, worldContext, spawnStrategies, out_buildables); });
	return !out_buildables.IsEmpty();
}

/** Returns false if connection0 is not of type T. Connects nothing if only connection1 is of another type. */
template <typename T, typename Function>
static bool TryToJoin(UQPConnectionComponent* connection0, UQPConnectionComponent* connection1, Function join)
{
	T* const first = Cast<T>(connection0);
	T* const second = Cast<T>(connection1);
	if (first && second)
	{
		join(first, second);
	}
	return first != nullptr;
}

void UQPTestBlueprintFunctionLibrary::MakeConnectionBetweenComponents(
	UQPConnectionComponent* connection0, UQPConnectionComponent* connection1)
{
	const auto joinPair = [](auto* first, auto* second)
	{
		if (first->GetConnection() != second)
		{
			first->ClearConnection();
			second->ClearConnection();
			first->SetConnection(second);
		}
	};
	// Connected conveyors move as one line. They look for their neighbors when they are added, so they have to be added again.
	const auto joinFactories = [&joinPair](UQPFactoryConnectionComponent* first, UQPFactoryConnectionComponent* second)
	{
		AQPBuildableSubsystem* const buildables = AQPBuildableSubsystem::Get(first->GetWorld());
		TArray<AQPBuildableConveyorBase*> conveyors;
		for (const UQPFactoryConnectionComponent* const end : {first, second})
		{
			AQPBuildableConveyorBase* const conveyor = Cast<AQPBuildableConveyorBase>(end->GetOuterBuildable());
			if (conveyor && conveyor->GetConveyorBucketID() != INDEX_NONE && first->GetConnection() != second)
			{
				buildables->GetConveyorLines().RemoveConveyor(conveyor);
				conveyors.Add(conveyor);
			}
		}
		joinPair(first, second);
		for (AQPBuildableConveyorBase* const conveyor : conveyors)
		{
			buildables->GetConveyorLines().AddConveyor(conveyor);
		}
	};
	const bool isKnown = !connection0 || TryToJoin<UQPFactoryConnectionComponent>(connection0, connection1, joinFactories) ||
						 TryToJoin<UQPPipeConnectionComponentBase>(connection0, connection1, joinPair) ||
						 TryToJoin<UQPRailroadTrackConnectionComponent>(
							 connection0, connection1, [](auto* first, auto* second) { first->AddConnection(second); }) ||
						 TryToJoin<UQPCircuitConnectionComponent>(
							 connection0, connection1, [](auto* first, auto* second) { first->AddHiddenConnection(second); });
	if (!isKnown)
	{
		UE_LOG(LogGame, Error,
			TEXT("Called QPTestBlueprintFunctionLibrary::MakeConnectionBetween with unsupported connection type '%s'"),
			*connection0->GetClass()->GetPathName());
	}
}

/** Adds the bounds of all components of this class that have collision. */
static void AddCollision(FBox& bounds, const FTransform& origin, const TSubclassOf<AActor>& type)
{
	TArray<UActorComponent*> components;
	TMap<USceneComponent*, FQPComponentParentAttachmentInfo> parents;
	UQPBlueprintFunctionLibrary::GetAllComponentsInClass(type, UPrimitiveComponent::StaticClass(), components, parents);
	for (UActorComponent* const component : components)
	{
		USceneComponent* part = CastChecked<USceneComponent>(component);
		if (!part->IsCollisionEnabled())
		{
			continue;
		}
		const FTransform place = UQPBlueprintFunctionLibrary::GetTransformInActors(type, part);
		bounds += part->CalcBounds(place * origin).GetBox();
	}
}

FVector UQPTestBlueprintFunctionLibrary::EstimateBuildableBounds(
	const FTransform& originTransform, TSubclassOf<AQPBuildable> buildableClass)
{
	check(buildableClass);
	FBox bounds(ForceInit);
	AddCollision(bounds, originTransform, buildableClass);
	AddCollision(bounds, originTransform, buildableClass.GetDefaultObject()->GetDecorationTemplate());
	// Floors and walls have no components with collision, so the bounds of their mesh instances are used.
	return (bounds.IsValid ? bounds : buildableClass.GetDefaultObject()->GetInstanceBounds(originTransform)).GetExtent();
}

FVector UQPTestBlueprintFunctionLibrary::DetermineBlueprintBounds(
	const FTransform& originTransform, UQPBlueprintDescriptor* blueprintDescriptor, UObject* worldContext)
{
	const UWorld* const world = FindWorld(worldContext);
	AQPBlueprintSubsystem* const blueprints = world ? AQPBlueprintSubsystem::Get(world) : nullptr;
	TArray<AQPBuildable*> buildables;
	if (blueprints && blueprintDescriptor)
	{
		blueprints->LoadStoredBlueprint(blueprintDescriptor, originTransform, buildables, true);
	}
	FBox bounds(ForceInit);
	for (AQPBuildable* const buildable : buildables)
	{
		buildable->CreateDecoratorSignificantComponents(nullptr);
		const FBox own = buildable->GetComponentsBoundingBox();
		// Floors and walls have no components with collision, so the bounds of their mesh instances are used.
		bounds += own.IsValid ? own : buildable->GetInstanceBounds(buildable->GetActorTransform());
	}
	return bounds.IsValid ? bounds.GetExtent() : FVector::ZeroVector;
}
