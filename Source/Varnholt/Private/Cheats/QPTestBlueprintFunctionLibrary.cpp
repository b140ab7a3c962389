#include "Cheats/QPTestBlueprintFunctionLibrary.h"

#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSpawnStrategy_Spline.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Components/PrimitiveComponent.h"
#include "Conveyors/QPBuildableConveyorBase.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/Engine.h"
#include "Environment/QPDecorationTemplate.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Pipes/QPPipeConnectionComponentBase.h"
#include "Power/QPCircuitConnectionComponent.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Splines/QPSplineBuildableInterface.h"
#include "VarnholtLog.h"

AQPBuildable* UQPTestBlueprintFunctionLibrary::SpawnBuildableFromClass(TSubclassOf<AQPBuildable> buildableClass,
	const FTransform& transform, UObject* worldContext, UQPBuildableSpawnStrategy* spawnStrategy)
{
	UWorld* const world = GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::ReturnNull);
	AQPBuildableSubsystem* const buildables = world ? AQPBuildableSubsystem::Get(world) : nullptr;
	if (!buildables || !buildableClass || buildableClass->HasAnyClassFlags(CLASS_Abstract))
	{
		return nullptr;
	}
	AQPBuildable* const buildable = buildables->BeginSpawnBuildable(buildableClass, transform);
	if (spawnStrategy)
	{
		spawnStrategy->PreSpawnBuildable(buildable);
	}
	buildable->FinishSpawning(transform);
	if (spawnStrategy)
	{
		spawnStrategy->PostSpawnBuildable(buildable);
	}
	return buildable;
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

bool UQPTestBlueprintFunctionLibrary::SpawnUniformGridOfBuildables(TSubclassOf<AQPBuildable> buildableClass,
	const FTransform& transform, int32 gridSizeX, int32 gridSizeY, UObject* worldContext, TArray<AQPBuildable*>& out_buildables,
	UQPBuildableSpawnStrategy* spawnStrategy, float spacingX, float spacingY)
{
	const double cell = buildableClass ? 2 * EstimateBuildableBounds(transform, buildableClass).GetMax() : 0;
	const bool isSpaced = spacingX >= 0 && spacingY >= 0;
	const FVector2D spacing = isSpaced ? FVector2D(spacingX, spacingY) : FVector2D(cell / 2, cell / 2);
	const FVector first(
		-(gridSizeX * cell + (gridSizeX - 1) * spacing.X) / 2, -(gridSizeY * cell + (gridSizeY - 1) * spacing.Y) / 2, 0);
	for (int32 x = 0; x < gridSizeX; ++x)
	{
		for (int32 y = 0; y < gridSizeY; ++y)
		{
			const FVector offset = first + FVector(x * (cell + spacing.X), y * (cell + spacing.Y), 0);
			FTransform place = transform;
			place.AddToTranslation(transform.GetRotation().RotateVector(offset));
			if (AQPBuildable* const buildable = SpawnBuildableFromClass(buildableClass, place, worldContext, spawnStrategy))
			{
				out_buildables.Add(buildable);
			}
		}
	}
	return !out_buildables.IsEmpty();
}

/** False when it is for connections of another kind. One without a partner of its kind stays as it is. */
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
	// Conveyors that lie end to end are moved as one line, which looks for its neighbours when they come.
	const auto joinFactories = [&joinPair](UQPFactoryConnectionComponent* first, UQPFactoryConnectionComponent* second)
	{
		AQPBuildableSubsystem* const buildables = AQPBuildableSubsystem::Get(first->GetWorld());
		TArray<AQPBuildableConveyorBase*> conveyors;
		for (const UQPFactoryConnectionComponent* const end : {first, second})
		{
			AQPBuildableConveyorBase* const conveyor = Cast<AQPBuildableConveyorBase>(end->GetOuterBuildable());
			if (conveyor && conveyor->GetConveyorBucketID() != INDEX_NONE && first->GetConnection() != second)
			{
				buildables->RemoveConveyor(conveyor);
				conveyors.Add(conveyor);
			}
		}
		joinPair(first, second);
		for (AQPBuildableConveyorBase* const conveyor : conveyors)
		{
			buildables->AddConveyor(conveyor);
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

/** Adds what actors of the class collide with. */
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
		FTransform place = part->GetRelativeTransform();
		for (FQPComponentParentAttachmentInfo parent = parents.FindRef(part); parent.ParentComponent;
			 parent = parents.FindRef(parent.ParentComponent))
		{
			place *= parent.ParentComponent->GetSocketTransform(parent.AttachToSocketName, RTS_Component) *
					 parent.ParentComponent->GetRelativeTransform();
		}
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
	return bounds.IsValid ? bounds.GetExtent() : FVector::ZeroVector;
}
