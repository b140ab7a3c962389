// Copies of the buildings for the build effect

#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildEffectActor.h"
#include "Buildables/QPBuildEffectMaterialSwapAssetData.h"
#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Buildables/QPFactoryLegsComponent.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "BuildEffectMeshes.h"
#include "Components/SkeletalMeshComponent.h"
#include "Components/SplineComponent.h"
#include "Components/SplineMeshComponent.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Decor/QPBuildableBeam.h"
#include "Decor/Signs/QPBuildableSignSupport.h"
#include "Engine/SkeletalMesh.h"
#include "Engine/StaticMesh.h"
#include "Engine/World.h"
#include "Materials/MaterialInstanceDynamic.h"
#include "Pipes/QPPipeConnectionComponentBase.h"
#include "ProxmeshInstanceHandle.h"
#include "VarnholtLog.h"

/** Component tags. The build effect ignores meshes with the first two tags, and does not animate meshes with ForceIdle. */
static const FName BuildEffectIgnore = TEXT("BuildEffectIgnore");
static const FName CustomMaterial = TEXT("CustomMaterial");
static const FName ForceIdle = TEXT("ForceIdle");

// Order in which belts and pipes materialize

namespace
{
	const IQPSplineBuildableInterface* AsSpline(const AActor* actor)
	{
		return Cast<IQPSplineBuildableInterface>(actor);
	}

	bool IsPipe(const AActor* actor)
	{
		const IQPSplineBuildableInterface* const spline = AsSpline(actor);
		return spline && Cast<UQPPipeConnectionComponentBase>(spline->GetSplineConnection0());
	}

	/** Returns null if nothing is connected, or if the neighbor is not a pipe. */
	AActor* GetNextPipe(const UQPConnectionComponent* end)
	{
		const UQPPipeConnectionComponentBase* const other =
			static_cast<const UQPPipeConnectionComponentBase*>(end)->GetConnection();
		AActor* const owner = other ? other->GetOwner() : nullptr;
		return IsPipe(owner) ? owner : nullptr;
	}

	AQPBuildableConveyorBelt* GetBeltAt(const UQPFactoryConnectionComponent* end)
	{
		const UQPFactoryConnectionComponent* const other = end->GetConnection();
		return other ? Cast<AQPBuildableConveyorBelt>(other->GetOuterBuildable()) : nullptr;
	}

	/**
	 * Returns the belts at which the build effect starts. Uses the first of these groups that is not empty:
	 * - belts that begin at a machine
	 * - belts with a free start
	 * - belts that continue a belt that is not in `belts`
	 */
	TArray<AActor*> FindFirstBelts(const TArray<AQPBuildableConveyorBelt*>& belts)
	{
		TArray<AActor*> fed;
		TArray<AActor*> unfed;
		TArray<AActor*> continuing;
		for (AQPBuildableConveyorBelt* const belt : belts)
		{
			const UQPFactoryConnectionComponent* const start = belt->GetConnection0();
			AQPBuildableConveyorBelt* const previous = GetBeltAt(start);
			if (!previous)
			{
				(start->IsConnected() ? fed : unfed).Add(belt);
			}
			else if (!belts.Contains(previous))
			{
				continuing.Add(belt);
			}
		}
		return !fed.IsEmpty() ? fed : !unfed.IsEmpty() ? unfed : continuing;
	}

	void OrderBelts(const TArray<AQPBuildableConveyorBelt*>& belts, TArray<AActor*>& out_ordered)
	{
		if (belts.Num() == 1)
		{
			out_ordered.Add(belts[0]);
			return;
		}
		for (AActor* const first : FindFirstBelts(belts))
		{
			// New belts may be connected through older belts, so these are followed, too.
			for (AQPBuildableConveyorBelt* belt = static_cast<AQPBuildableConveyorBelt*>(first);
				 belt && !out_ordered.Contains(belt); belt = GetBeltAt(belt->GetConnection1()))
			{
				if (belts.Contains(belt))
				{
					out_ordered.Add(belt);
				}
			}
		}
	}

	void OrderPipes(const TArray<AActor*>& pipes, TArray<AActor*>& out_ordered)
	{
		if (pipes.Num() <= 1)
		{
			out_ordered.Append(pipes);
			return;
		}
		const auto select = [&pipes](auto&& isFirst) { return pipes.FilterByPredicate(isFirst); };
		TArray<AActor*> starts = select(
			[](const AActor* pipe)
			{
				const UQPConnectionComponent* const end = AsSpline(pipe)->GetSplineConnection0();
				return static_cast<const UQPPipeConnectionComponentBase*>(end)->IsConnected() && !GetNextPipe(end);
			});
		if (starts.IsEmpty())
		{
			starts = select(
				[](const AActor* pipe)
				{
					const UQPConnectionComponent* const end = AsSpline(pipe)->GetSplineConnection1();
					return !static_cast<const UQPPipeConnectionComponentBase*>(end)->IsConnected();
				});
		}
		if (starts.IsEmpty())
		{
			starts.Add(pipes[0]);
		}
		// New pipes may be connected through older pipes, so these are followed, too.
		TSet<AActor*> seen;
		TArray<AActor*> next;
		for (AActor* const start : starts)
		{
			next.Add(start);
			while (!next.IsEmpty())
			{
				AActor* const pipe = next.Pop();
				bool isKnown = false;
				seen.Add(pipe, &isKnown);
				if (isKnown)
				{
					continue;
				}
				if (pipes.Contains(pipe))
				{
					out_ordered.Add(pipe);
				}
				for (const UQPConnectionComponent* const end :
					{AsSpline(pipe)->GetSplineConnection0(), AsSpline(pipe)->GetSplineConnection1()})
				{
					if (AActor* const neighbour = GetNextPipe(end))
					{
						next.Add(neighbour);
					}
				}
			}
		}
	}

	void SetCustomData(UPrimitiveComponent& copy, TArrayView<const float> data)
	{
		for (int32 index = 0; index < data.Num(); ++index)
		{
			copy.SetCustomPrimitiveDataFloat(index, data[index]);
		}
	}
}

/** Creates copies of one building's meshes for the build effect. */
struct FBuildEffectVisuals
{
	AQPBuildEffectActor& Effect;
	TArrayView<const float> CustomData;
	TArray<UMeshComponent*>& Copies;

	void Finish(UMeshComponent& copy, TArrayView<const TObjectPtr<UMaterialInterface>> materials) const
	{
		copy.SetCollisionEnabled(ECollisionEnabled::NoCollision);
		copy.SetCanEverAffectNavigation(false);
		SetCustomData(copy, CustomData);
		Effect.ResolveMaterial(&copy, materials);
		copy.RegisterComponent();
		Copies.Add(&copy);
	}

	void AddStaticMesh(
		UStaticMesh* mesh, const FTransform& transform, TArrayView<const TObjectPtr<UMaterialInterface>> materials) const
	{
		if (!mesh)
		{
			return;
		}
		UStaticMeshComponent* const copy = NewObject<UStaticMeshComponent>(&Effect);
		copy->SetStaticMesh(mesh);
		copy->SetWorldTransform(transform);
		copy->SetForcedLodModel(1);
		copy->OverrideMaterials = TArray<TObjectPtr<UMaterialInterface>>(materials);
		if (!Effect.mIsBlueprint)
		{
			copy->SetCastShadow(false);
		}
		Finish(*copy, materials);
		Effect.mMeshComponents.Add(copy);
		if (Effect.mIsBlueprint)
		{
			return;
		}
		// The copy has holes while it materializes. A second, hidden copy casts the complete shadow.
		UStaticMeshComponent* const twin = DuplicateObject(copy, &Effect);
		twin->SetCastShadow(true);
		twin->SetCastHiddenShadow(true);
		twin->SetHiddenInGame(true, true);
		twin->SetAffectDistanceFieldLighting(false);
		twin->RegisterComponent();
		Effect.mMeshComponents.Add(twin);
		Effect.mMainMeshes.Add(twin);
		Copies.Add(twin);
	}

	void AddInstances(const TArray<FInstanceData>& instances, const FTransform& building, const FVector& scale) const
	{
		for (const FInstanceData& instance : instances)
		{
			FTransform transform = instance.RelativeTransform * building;
			transform.SetScale3D(instance.RelativeTransform.GetScale3D() * scale);
			AddStaticMesh(instance.Mesh, transform, instance.OverrideMaterials);
		}
	}

	void AddSkeletalMesh(const USkeletalMeshComponent& source) const
	{
		USkeletalMeshComponent* const copy = NewObject<USkeletalMeshComponent>(&Effect);
		copy->SetSkeletalMesh(source.GetSkeletalMeshAsset());
		copy->SetWorldTransform(source.GetComponentTransform());
		copy->SetForcedLOD(1);
		if (!source.ComponentHasTag(ForceIdle))
		{
			copy->SetAnimInstanceClass(source.GetAnimClass());
		}
		Finish(*copy, source.OverrideMaterials);
		Effect.mMeshComponents.Add(copy);
	}

	void AddBuilding(AQPBuildable& buildable) const
	{
		const FTransform place = buildable.GetActorTransform();
		if (buildable.DoesContainLightweightInstances_Native())
		{
			AddInstances(
				IProxmeshInterface::Execute_GetActorLightweightInstanceData(&buildable), place, buildable.GetInstanceScale());
		}
		buildable.ForEachComponent<UMeshComponent>(false,
			[&](UMeshComponent* mesh)
			{
				if (mesh->ComponentHasTag(BuildEffectIgnore) || mesh->ComponentHasTag(CustomMaterial))
				{
					return;
				}
				const UQPColoredInstanceMeshProxy* const proxy = Cast<UQPColoredInstanceMeshProxy>(mesh);
				const bool isShown = mesh->GetVisibleFlag() && !mesh->bHiddenInGame;
				if (!isShown && !(proxy && !proxy->ShouldBlockInstancing()))
				{
					return;
				}
				if (const UStaticMeshComponent* const staticMesh = Cast<UStaticMeshComponent>(mesh))
				{
					AddStaticMesh(staticMesh->GetStaticMesh(), mesh->GetComponentTransform(), mesh->OverrideMaterials);
				}
				else if (const USkeletalMeshComponent* const skeletal = Cast<USkeletalMeshComponent>(mesh))
				{
					AddSkeletalMesh(*skeletal);
				}
			});
		if (const UQPFactoryLegsComponent* const legs = buildable.FindComponentByClass<UQPFactoryLegsComponent>())
		{
			TArray<FInstanceData> instances;
			legs->CreateLegInstances(instances);
			AddInstances(instances, place, FVector::OneVector);
		}
	}

	void AddSegments(AActor& buildable) const
	{
		const TArray<FInstanceData> instances = IProxmeshInterface::Execute_GetActorLightweightInstanceData(&buildable);
		for (USplineMeshComponent* const segment : CreateSplineSegments(*AsSpline(&buildable), &Effect))
		{
			Finish(*segment,
				instances.IsEmpty() ? TArrayView<const TObjectPtr<UMaterialInterface>>() : instances[0].OverrideMaterials);
			segment->SetScalarParameterValueOnMaterials(TEXT("Index"), float(Effect.mSplineBuildableComponents.Num()));
			Effect.mSplineBuildableComponents.Add(segment);
		}
	}
};

TArray<USplineMeshComponent*> CreateSplineSegments(const IQPSplineBuildableInterface& building, UObject* outer)
{
	const USplineComponent& spline = *building.GetSplineComponent();
	const float length = spline.GetSplineLength();
	const int32 count =
		building.GetMeshLength() > 0 ? FMath::Max(FMath::RoundToInt(length / building.GetMeshLength()) + 1, 1) : 1;
	const float step = length / float(count);
	const auto getLocation = [&](int32 index)
	{ return spline.GetLocationAtDistanceAlongSpline(float(index) * step, ESplineCoordinateSpace::World); };
	const auto getTangent = [&](int32 index)
	{ return spline.GetTangentAtDistanceAlongSpline(float(index) * step, ESplineCoordinateSpace::World).GetSafeNormal() * step; };
	TArray<USplineMeshComponent*> segments;
	for (int32 index = 0; index < count; ++index)
	{
		USplineMeshComponent* const segment = NewObject<USplineMeshComponent>(outer);
		segment->SetMobility(EComponentMobility::Movable);
		segment->SetStaticMesh(building.GetSplineMesh());
		segment->SetStartAndEnd(getLocation(index), getTangent(index), getLocation(index + 1), getTangent(index + 1));
		segment->SetForcedLodModel(1);
		segment->SetCollisionEnabled(ECollisionEnabled::NoCollision);
		segments.Add(segment);
	}
	return segments;
}

void AQPBuildEffectActor::CreateVisuals()
{
	TArray<AActor*> pipes;
	TArray<AQPBuildableConveyorBelt*> belts;
	TArray<AQPBuildable*> others;
	for (const TWeakObjectPtr<AActor>& actor : mActors)
	{
		// The building may have been dismantled since this effect was spawned. Then its own meshes show how it disappears.
		if (!IQPDismantleInterface::IsStillThere(actor.Get()))
		{
			continue;
		}
		if (AQPBuildableConveyorBelt* const belt = Cast<AQPBuildableConveyorBelt>(actor.Get()))
		{
			belts.Add(belt);
		}
		else if (IsPipe(actor.Get()))
		{
			pipes.Add(actor.Get());
		}
		else if (AQPBuildable* const buildable = Cast<AQPBuildable>(actor.Get()))
		{
			others.Add(buildable);
		}
	}
	const auto copy = [this](AQPBuildable& buildable) {
		return FBuildEffectVisuals{*this, buildable.GetCustomizationData_Native().Data, mActorComponents.FindOrAdd(&buildable)};
	};

	TArray<AActor*> ordered;
	OrderBelts(belts, ordered);
	OrderPipes(pipes, ordered);
	for (AActor* const actor : ordered)
	{
		copy(*CastChecked<AQPBuildable>(actor)).AddSegments(*actor);
		USplineComponent* const source = AsSpline(actor)->GetSplineComponent();
		USplineComponent* const spline = DuplicateObject(source, this);
		spline->SetMobility(EComponentMobility::Movable);
		spline->SetupAttachment(RootComponent);
		spline->RegisterComponent();
		spline->SetWorldTransform(source->GetComponentTransform());
		mOrganizedSplines.Add(spline);
	}
	for (USplineMeshComponent* const segment : mSplineBuildableComponents)
	{
		segment->SetScalarParameterValueOnMaterials(TEXT("NumInstances"), float(mSplineBuildableComponents.Num()));
	}

	AQPLightweightBuildableSubsystem* const lightweight = AQPLightweightBuildableSubsystem::Get(GetWorld());
	for (const FLightweightBuildableID& id : mAbstractDataEntries)
	{
		const FRuntimeBuildableInstanceData& record =
			*lightweight->GetRuntimeDataForBuildableClassAndIndex(id.BuildableClass, id.RuntimeIndex);
		const FBuildEffectVisuals visuals{*this, record.Handles[0]->GetCustomData(), mAbstractDataComponents.FindOrAdd(id)};
		visuals.AddInstances(id.BuildableClass->GetDefaultObject<AQPBuildable>()->GetLightweightInstanceData()->GetInstanceData(),
			record.Transform, record.Transform.GetScale3D());
	}
	for (AQPBuildable* const buildable : others)
	{
		copy(*buildable).AddBuilding(*buildable);
	}
	mBounds = GetComponentsBoundingBox(true);
}

/** Returns the material that replaces `material` during a build effect, or null. Also searches the parent materials. */
static UMaterialInterface* FindEffectMaterial(const UMaterialInterface* material)
{
	for (; material; material = material->GetParent())
	{
		if (const auto* const swap = material->GetAssetUserData<UQPBuildEffectMaterialSwapAssetData>())
		{
			return swap->mBuildEffect;
		}
	}
	return nullptr;
}

void AQPBuildEffectActor::ResolveMaterial(UMeshComponent* component, TArrayView<const TObjectPtr<UMaterialInterface>> materials)
{
	const UStaticMeshComponent* const staticMesh = Cast<UStaticMeshComponent>(component);
	const USkeletalMeshComponent* const skeletal = Cast<USkeletalMeshComponent>(component);
	const UObject* const mesh = staticMesh ? static_cast<const UObject*>(staticMesh->GetStaticMesh())
								: skeletal ? static_cast<const UObject*>(skeletal->GetSkeletalMeshAsset())
										   : nullptr;
	const int32 sections = !mesh        ? 0
						   : staticMesh ? staticMesh->GetStaticMesh()->GetNumSections(0)
										: skeletal->GetSkeletalMeshAsset()->GetNumSections();
	for (int32 slot = 0; slot < FMath::Min(component->GetNumMaterials(), sections); ++slot)
	{
		UMaterialInterface* const given = materials.IsValidIndex(slot) ? materials[slot].Get() : nullptr;
		UMaterialInterface* const material = given ? given : component->GetMaterial(slot);
		if (material && material == mDecalMaterial)
		{
			component->SetMaterial(slot, mDecalBuildEffectMaterial);
		}
		else if (material && material == mMaskedColorDecalMaterial)
		{
			component->SetMaterial(slot, mMaskedColorDecalEffectMaterial);
		}
		else if (const auto* const swap = material ? material->GetAssetUserData<UQPBuildEffectMaterialSwapAssetData>() : nullptr)
		{
			component->SetMaterial(slot, swap->mBuildEffect);
		}
		else if (UMaterialInterface* const effect = FindEffectMaterial(material))
		{
			UMaterialInstanceDynamic* const instance = UMaterialInstanceDynamic::Create(effect, this);
			instance->CopyParameterOverrides(Cast<UMaterialInstance>(material));
			component->SetMaterial(slot, instance);
		}
		else
		{
			UE_LOG(LogGame, Error, TEXT("[BuildEffect] Failed to find remap material on %s, %s using fallback!"),
				*component->GetName(), *mesh->GetName());
			component->SetMaterial(slot, mBuildEffectFallback);
		}
	}
}
