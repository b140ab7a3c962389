// Temporary actors for lightweight buildings where players work

#include "Buildables/QPBuildable.h"
#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "DrawDebugHelpers.h"
#include "Engine/World.h"
#include "HAL/IConsoleManager.h"
#include "ProxmeshManager.h"
#include "VarnholtLog.h"

static TAutoConsoleVariable<float> DefaultInstanceConverterRadius(TEXT("QP.Lightweight.DefaultInstanceConverterRadius"), 800.f,
	TEXT("The radius given to each instance converter created by the subsytem for its overlap checks \n"));
static TAutoConsoleVariable<int32> MaxNumTemporarySpawnsPerFrame(TEXT("QP.Lightweight.MaxNumTemporarySpawnsPerFrame"), 16,
	TEXT("The maximum number of new temporary buildables to spawn per frame \n"));
static TAutoConsoleVariable<int32> MaxNumTemporaryDeletionsPerFrame(TEXT("QP.Lightweight.MaxNumTemporaryDeletionsPerFrame"), 4,
	TEXT("The maximum number of new temporary buildables to destroy per frame \n"));
static TAutoConsoleVariable<float> TimeBetweenCullTemporaries(
	TEXT("QP.Lightweight.TimeBetweenCullTemporaries"), 1.f, TEXT("Every X amount of time attempt to remove stale temporaries "));
static TAutoConsoleVariable<int32> ForceDisallowRefreshTemporaries(TEXT("QP.Lightweight.ForceDisallowRefreshTemporaries"), 0,
	TEXT("If true temporary buildables won't be saved from culling even if inside an instigator radius. Used for debugging. \n"));

static TAutoConsoleVariable<int32> DebugDrawInstanceInstigators(
	TEXT("QP.Lightweight.DebugDrawInstanceInstigators"), 0, TEXT("Visualize instance instigators \n"));
static TAutoConsoleVariable<int32> DebugDrawInstanceTemporaries(TEXT("QP.Lightweight.DebugDrawInstanceTemporaries"), 0,
	TEXT("Visualize instances that have been converted to temporaries \n"));

/** Maximum radius of an instance converter, in cm. The search for buildings in a much larger radius would stop the game. */
static constexpr float MaxInstanceConverterRadius = 10000;

// Instigators: near these actors, lightweight buildings are temporarily replaced by actors

AActor* AQPLightweightBuildableSubsystem::AddInstanceConverterInstigator(
	float radius, AActor* instigator, const FTransform& transform)
{
	if (!IsManagementAllowed())
	{
		return nullptr;
	}
	FInstanceConverterInstigator converter;
	converter.OwnsInstigator = !instigator;
	if (!instigator)
	{
		FActorSpawnParameters parameters;
		parameters.SpawnCollisionHandlingOverride = ESpawnActorCollisionHandlingMethod::AlwaysSpawn;
		instigator = GetWorld()->SpawnActor<AActor>(parameters);
		USceneComponent* const root = NewObject<USceneComponent>(instigator);
		instigator->SetRootComponent(root);
		root->RegisterComponent();
		instigator->SetActorTransform(transform);
	}
	const auto isSame = [instigator](const FInstanceConverterInstigator& other) { return other.Instigator == instigator; };
	if (mActiveInstanceConverters.ContainsByPredicate(isSame))
	{
		UE_LOG(LogGame, Warning, TEXT("Adding Instance Converter Instigator with an instigator that already exists %s"),
			*instigator->GetName());
		return instigator;
	}
	converter.Instigator = instigator;
	converter.InfluenceRadius =
		FMath::Min(radius > 0.01f ? radius : DefaultInstanceConverterRadius.GetValueOnGameThread(), MaxInstanceConverterRadius);
	mActiveInstanceConverters.Add(converter);
	return instigator;
}

void AQPLightweightBuildableSubsystem::RemoveInstanceConverterInstigator(AActor* instigator)
{
	const int32 index = mActiveInstanceConverters.IndexOfByPredicate(
		[instigator](const FInstanceConverterInstigator& converter) { return converter.Instigator == instigator; });
	if (!instigator || index == INDEX_NONE)
	{
		return;
	}
	const bool ownsInstigator = mActiveInstanceConverters[index].OwnsInstigator;
	mActiveInstanceConverters.RemoveAt(index);
	if (ownsInstigator)
	{
		instigator->Destroy();
	}
}

void AQPLightweightBuildableSubsystem::SetInstanceInstigatorLocation(AActor* instigator, const FVector& location)
{
	if (instigator)
	{
		instigator->SetActorLocation(location);
	}
}

// Temporary actors that represent lightweight buildings

AQPBuildable* AQPLightweightBuildableSubsystem::FindTemporaryByBuildableClassAndIndex(
	TSubclassOf<AQPBuildable> buildableClass, int32 index) const
{
	const TArrayView<const FRuntimeBuildableInstanceData> records = GetRecords(buildableClass);
	// Without a temporary actor, the owner is this subsystem, so the cast returns null.
	return records.IsValidIndex(index) && records[index].IsValid() ? Cast<AQPBuildable>(records[index].Handles[0]->GetOwner())
																   : nullptr;
}

AQPBuildable* AQPLightweightBuildableSubsystem::FindOrSpawnBuildableForRuntimeData(
	TSubclassOf<AQPBuildable> buildableClass, int32 index)
{
	const FRuntimeBuildableInstanceData* const record = GetRuntimeDataForBuildableClassAndIndex(buildableClass, index);
	if (!record || !record->IsValid())
	{
		return nullptr;
	}
	if (AQPBuildable* const temporary = FindTemporaryByBuildableClassAndIndex(buildableClass, index))
	{
		return temporary;
	}
	FActorSpawnParameters parameters;
	parameters.Owner = this;
	parameters.bDeferConstruction = true;
	parameters.SpawnCollisionHandlingOverride = ESpawnActorCollisionHandlingMethod::AlwaysSpawn;
	const FTransform transform = record->Transform;
	AQPBuildable* const temporary = CastChecked<AQPBuildable>(GetWorld()->SpawnActor(buildableClass, &transform, parameters));
	temporary->SetIsLightweightTemporary(record->Handles, index);
	record->ConfigureBuilding(*temporary);
	temporary->ForEachComponent<UQPColoredInstanceMeshProxy>(
		false, [](UQPColoredInstanceMeshProxy* mesh) { mesh->SetBlockInstancing(true); });
	mTemporaryBuildables.Add(temporary);
	temporary->FinishSpawning(transform);
	return temporary;
}

void AQPLightweightBuildableSubsystem::SpawnTemporariesNear(const FVector& location, double reach)
{
	SpawnTemporariesIn(FBox(location - FVector(reach), location + FVector(reach)),
		[&](const AQPBuildable&, const FTransform& place)
		{ return FVector::DistSquared(place.GetLocation(), location) <= FMath::Square(reach); });
}

void AQPLightweightBuildableSubsystem::SpawnTemporariesIn(
	const FBox& box, TFunctionRef<bool(const AQPBuildable&, const FTransform&)> isNeeded)
{
	TArray<FLightweightBuildableID> missing;
	ForEachNear(box, box.GetExtent().Size(),
		[&](const FLightweightBuildableID& id, FRuntimeBuildableInstanceData& record)
		{
			if (!Cast<AQPBuildable>(record.Handles[0]->GetOwner()) &&
				isNeeded(*id.BuildableClass->GetDefaultObject<AQPBuildable>(), record.Transform))
			{
				missing.Add(id);
			}
		});
	for (const FLightweightBuildableID& id : missing)
	{
		FindOrSpawnBuildableForRuntimeData(id.BuildableClass, id.RuntimeIndex);
	}
}

void AQPLightweightBuildableSubsystem::RemoveTemporary(AQPBuildable* temporary)
{
	mTemporaryBuildables.RemoveSingleSwap(temporary);
	if (!IsValid(temporary))
	{
		return;
	}
	const int32 index = GetRuntimeDataIndexForBuildable(temporary);
	if (FRuntimeBuildableInstanceData* const record = GetRuntimeDataForBuildableClassAndIndex(temporary->GetClass(), index))
	{
		const bool isAppearing = mActiveBuildEffectToRuntimeData.Contains({temporary->GetClass(), index});
		for (FInstanceHandle* const handle : record->Handles)
		{
			handle->SetOwner(this);
			if (!isAppearing)
			{
				// Shows the instance again, because a preview may have hidden it.
				handle->UnHideInstance(true);
			}
		}
		// Restores the saved colors of the mesh instances, because the player may have previewed other colors on them.
		ShowCustomization(*record);
	}
	temporary->SetIsStaleLightweightTemporary();
	temporary->Destroy();
}

void AQPLightweightBuildableSubsystem::UpdateTemporaries(float dt)
{
	mActiveInstanceConverters.RemoveAll(
		[](const FInstanceConverterInstigator& converter) { return !IsValid(converter.Instigator.Get()); });
	mTimeSinceLastStaleTemporaryCulling += dt;
	const bool isTimeToCull = mTimeSinceLastStaleTemporaryCulling >= TimeBetweenCullTemporaries.GetValueOnGameThread();
	TSet<AQPBuildable*> refreshed;
	TArray<FLightweightBuildableID> missing;
	for (const FInstanceConverterInstigator& converter : mActiveInstanceConverters)
	{
		missing.Reset();
		const FVector center = converter.Instigator->GetActorLocation();
		const FVector extent(converter.InfluenceRadius);
		ForEachNear(FBox(center - extent, center + extent), converter.InfluenceRadius,
			[&](const FLightweightBuildableID& id, FRuntimeBuildableInstanceData& record)
			{
				AQPBuildable* const temporary = Cast<AQPBuildable>(record.Handles[0]->GetOwner());
				if (!temporary)
				{
					missing.Add(id);
				}
				else if (isTimeToCull)
				{
					refreshed.Add(temporary);
				}
			});
		const int32 count = FMath::Min(missing.Num(), MaxNumTemporarySpawnsPerFrame.GetValueOnGameThread());
		for (int32 index = 0; index < count; ++index)
		{
			refreshed.Add(FindOrSpawnBuildableForRuntimeData(missing[index].BuildableClass, missing[index].RuntimeIndex));
		}
	}
	DrawDebug();
	if (isTimeToCull)
	{
		mTimeSinceLastStaleTemporaryCulling = 0;
		if (ForceDisallowRefreshTemporaries.GetValueOnGameThread() != 0)
		{
			refreshed.Empty();
		}
		RemoveStaleTemporaryBuildables(refreshed);
	}
}

void AQPLightweightBuildableSubsystem::RemoveStaleTemporaryBuildables(const TSet<AQPBuildable*>& refreshed)
{
	int32 left = MaxNumTemporaryDeletionsPerFrame.GetValueOnGameThread();
	for (int32 index = mTemporaryBuildables.Num() - 1; index >= 0 && left > 0; --index)
	{
		AQPBuildable* const temporary = mTemporaryBuildables[index];
		const bool isGone = !IsValid(temporary);
		const bool isHovered = !isGone && temporary->GetBlueprintProxy() &&
							   mCurrentlyHoveredBlueprintProxies.Contains(temporary->GetBlueprintProxy());
		if (isGone || !(isHovered || refreshed.Contains(temporary) || temporary->GetBlockCleanupOfTemporary() ||
						  temporary->GetIsDismantled()))
		{
			RemoveTemporary(temporary);
			left -= !isGone;
		}
	}
}

void AQPLightweightBuildableSubsystem::DrawDebug() const
{
	if (DebugDrawInstanceInstigators.GetValueOnGameThread() != 0)
	{
		for (const FInstanceConverterInstigator& converter : mActiveInstanceConverters)
		{
			DrawDebugSphere(GetWorld(), converter.Instigator->GetActorLocation(), converter.InfluenceRadius, 24, FColor::Yellow);
		}
	}
	if (DebugDrawInstanceTemporaries.GetValueOnGameThread() != 0)
	{
		for (const AQPBuildable* const temporary : mTemporaryBuildables)
		{
			const FBox bounds =
				IsValid(temporary) ? temporary->GetInstanceBounds(temporary->GetActorTransform()) : FBox(ForceInit);
			DrawDebugBox(GetWorld(), bounds.GetCenter(), bounds.GetExtent(), FColor::Green);
		}
	}
}
