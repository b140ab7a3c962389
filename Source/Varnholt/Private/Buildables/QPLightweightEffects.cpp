// Build and dismantle effects of lightweight buildings, and their blueprints

#include "AkGameplayStatics.h"
#include "Blueprints/QPBlueprintProxy.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSparseDataObject.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPBuildEffectActor.h"
#include "Buildables/QPBuildEffectSettings.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Buildables/QPMaterialEffect_Build.h"
#include "Components/StaticMeshComponent.h"
#include "Engine/World.h"
#include "Misc/CoreGlobals.h"
#include "ProxmeshInstanceData.h"
#include "ProxmeshInstanceHandle.h"
#include "Recipes/QPRecipe.h"
#include "Settings/QPFactorySettings.h"

/** Speed of dismantle effects. Only the Blueprint class of the effect uses the value, and defines its unit. */
static constexpr float DismantleEffectSpeed = 300;

static void PlaySoundAt(UAkAudioEvent* sound, const FTransform& place, UWorld* world)
{
	if (sound)
	{
		UAkGameplayStatics::PostEventAtLocation(sound, place.GetLocation(), place.Rotator(), world);
	}
}

static void SetInstancesHidden(const FRuntimeBuildableInstanceData* record, bool isHidden)
{
	if (!record)
	{
		return;
	}
	for (FInstanceHandle* const handle : record->Handles)
	{
		isHidden ? handle->HideInstance(true) : handle->UnHideInstance(true);
	}
}

void AQPLightweightBuildableSubsystem::CreateBuildEffectForRuntimeData(
	const FLightweightBuildableID& id, AActor* instigator, int32 blueprintBuildEffectID)
{
	AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	if (blueprints && blueprintBuildEffectID != INDEX_NONE)
	{
		SetInstancesHidden(GetRuntimeDataForBuildableClassAndIndex(id.BuildableClass, id.RuntimeIndex), true);
		blueprints->NotifyRuntimeInstanceWithBlueprintBuildIDSet(blueprintBuildEffectID, id);
		return;
	}
	if (!instigator)
	{
		return;
	}
	const UQPBuildableSparseDataObject* const sparseData =
		id.BuildableClass->GetDefaultObject<AQPBuildable>()->GetBuildableSparseData();
	const FTransform transform = GetRuntimeDataForBuildableClassAndIndex(id.BuildableClass, id.RuntimeIndex)->Transform;
	AQPBuildEffectActor* const effect = AQPBuildableSubsystem::RequestBuildEffectActor(
		this, sparseData ? sparseData->mSparseBuildEffectActorTemplate : nullptr, transform, instigator);
	if (!effect)
	{
		return;
	}
	if (!effect->HasParticipants())
	{
		// Plays the sound only for the first building of an effect. Otherwise, a row of buildings would play it many times.
		PlaySoundAt(UQPFactorySettings::GetRandomConstructionSound(), transform, GetWorld());
	}
	effect->AddAbstractDataEntry(id);
}

void AQPLightweightBuildableSubsystem::AddBuildEffectForRuntimeData(
	AQPBuildEffectActor* effect, const FLightweightBuildableID& id)
{
	mActiveBuildEffectToRuntimeData.Add(id, effect);
	SetInstancesHidden(GetRuntimeDataForBuildableClassAndIndex(id.BuildableClass, id.RuntimeIndex), true);
}

void AQPLightweightBuildableSubsystem::RemoveBuildEffectForRuntimeData(const FLightweightBuildableID& id)
{
	mActiveBuildEffectToRuntimeData.Remove(id);
	SetInstancesHidden(GetRuntimeDataForBuildableClassAndIndex(id.BuildableClass, id.RuntimeIndex), false);
}

// Dismantle effects. Mesh components show them, because the instances of the building are removed immediately.

void AQPLightweightBuildableSubsystem::CreateDismantleEffectForRuntimeData(const FLightweightBuildableID& id)
{
	UClass* const type = UQPBuildEffectSettings::Get()->mDefaultDismantleEffect.LoadSynchronous();
	if (!type)
	{
		return;
	}
	const FRuntimeBuildableInstanceData& record = *GetRuntimeDataForBuildableClassAndIndex(id.BuildableClass, id.RuntimeIndex);
	if (Exchange(mLastDismantleSoundFrame, GFrameCounter) != GFrameCounter)
	{
		PlaySoundAt(UQPFactorySettings::GetRandomDismantleSound(), record.Transform, GetWorld());
	}
	if (!mBuildEffectComponentActor)
	{
		mBuildEffectComponentActor = GetWorld()->SpawnActor<AActor>();
		USceneComponent* const root = NewObject<USceneComponent>(mBuildEffectComponentActor);
		mBuildEffectComponentActor->SetRootComponent(root);
		root->RegisterComponent();
	}
	TArray<UMeshComponent*> meshes;
	const TArray<FInstanceData> instances =
		id.BuildableClass->GetDefaultObject<AQPBuildable>()->GetLightweightInstanceData()->GetInstanceData();
	for (int32 index = 0; index < instances.Num(); ++index)
	{
		UStaticMeshComponent* const mesh = instances[index].CreateStaticMeshComponent(mBuildEffectComponentActor);
		mesh->SetWorldTransform(instances[index].RelativeTransform * record.Transform);
		mesh->SetCollisionEnabled(ECollisionEnabled::NoCollision);
		mesh->SetCanEverAffectNavigation(false);
		mesh->RegisterComponent();
		meshes.Add(mesh);
	}

	UQPMaterialEffect_Build* const effect = NewObject<UQPMaterialEffect_Build>(this, type);
	effect->SetCost(UQPRecipe::GetIngredients(record.BuiltWithRecipe));
	effect->SetUsingInstanceData();
	effect->SetTransform(record.Transform);
	effect->SetSpeed(DismantleEffectSpeed);
	effect->SetMeshes(meshes);
	effect->mOnEffectEndedWithComponent.BindUObject(this, &AQPLightweightBuildableSubsystem::OnDismantleEffectFinished);
	effect->RegisterComponent();
}

void AQPLightweightBuildableSubsystem::OnDismantleEffectFinished(UQPMaterialEffectComponent* effect)
{
	for (UMeshComponent* const mesh : effect->GetMeshes())
	{
		mesh->DestroyComponent();
	}
}

void AQPLightweightBuildableSubsystem::BlueprintProxyHoveredForDismantle(AQPBlueprintProxy* blueprintProxy)
{
	mCurrentlyHoveredBlueprintProxies.AddUnique(blueprintProxy);
	for (const FBuildableClassLightweightIndices& instances : blueprintProxy->GetLightweightClassAndIndices())
	{
		for (const int32 index : instances.Indices)
		{
			// Has no effect on buildings that have not been replicated yet.
			FindOrSpawnBuildableForRuntimeData(instances.BuildableClass, index);
		}
	}
}

void AQPLightweightBuildableSubsystem::BlueprintProxyStopHoveredForDismantle(AQPBlueprintProxy* blueprintProxy)
{
	mCurrentlyHoveredBlueprintProxies.Remove(blueprintProxy);
}

void AQPLightweightBuildableSubsystem::NotifyInstancesOfBlueprintProxy(AQPBlueprintProxy* blueprintProxy)
{
	mPendingBlueprintProxyAssignments.AddUnique(blueprintProxy);
	LinkBlueprintsToArrivedBuildings();
}

void AQPLightweightBuildableSubsystem::LinkBlueprintsToArrivedBuildings()
{
	mPendingBlueprintProxyAssignments.RemoveAll(
		[this](const TWeakObjectPtr<AQPBlueprintProxy>& proxy) { return !proxy.IsValid() || LinkToBlueprint(*proxy); });
}

bool AQPLightweightBuildableSubsystem::LinkToBlueprint(AQPBlueprintProxy& blueprintProxy)
{
	bool isComplete = true;
	for (const FBuildableClassLightweightIndices& instances : blueprintProxy.GetLightweightClassAndIndices())
	{
		for (const int32 index : instances.Indices)
		{
			FRuntimeBuildableInstanceData* const record =
				GetRuntimeDataForBuildableClassAndIndex(instances.BuildableClass, index);
			if (record && record->IsValid())
			{
				record->BlueprintProxy = &blueprintProxy;
				// If a player aims at this building, its temporary actor also has to refer to the blueprint.
				if (AQPBuildable* const temporary = FindTemporaryByBuildableClassAndIndex(instances.BuildableClass, index))
				{
					temporary->SetBlueprintProxy(&blueprintProxy);
					blueprintProxy.RegisterBuildable(temporary);
				}
			}
			else
			{
				isComplete &= record && record->IsRemoved;
			}
		}
	}
	return isComplete;
}
