// Shared build effect for everything that was placed with one blueprint. The buildings reach a client one by one, in any order.

#include "Blueprints/QPBlueprintSubsystem.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPBuildEffectActor.h"
#include "Engine/World.h"
#include "GameFramework/Pawn.h"

/** Seconds after which the effect starts even if some buildings are missing */
static constexpr float LongestWait = 10;

int32 AQPBlueprintSubsystem::GetUniqueBlueprintBuildEffectID()
{
	return ++mBlueprintBuildEffectID;
}

FBlueprintBuildEffectData& AQPBlueprintSubsystem::FindOrAddBuildEffect(int32 id)
{
	FBlueprintBuildEffectData* const known =
		mPendingBlueprintBuildEffects.FindByPredicate([id](const FBlueprintBuildEffectData& data) { return data.ID == id; });
	if (known)
	{
		return *known;
	}
	FBlueprintBuildEffectData& added = mPendingBlueprintBuildEffects.AddDefaulted_GetRef();
	added.ID = id;
	return added;
}

void AQPBlueprintSubsystem::Multicast_AddBlueprintBuildEffectData_Implementation(const FBlueprintBuildEffectData& buildEffectData)
{
	FBlueprintBuildEffectData& effect = FindOrAddBuildEffect(buildEffectData.ID);
	effect.Transform = buildEffectData.Transform;
	effect.NumBuildables = buildEffectData.NumBuildables;
	effect.Instigator = buildEffectData.Instigator;
}

void AQPBlueprintSubsystem::NotifyBuildableWithBlueprintBuildIDSet(AQPBuildable* buildable, int32 id)
{
	FindOrAddBuildEffect(id).Buildables.Add(buildable);
}

void AQPBlueprintSubsystem::NotifyRuntimeInstanceWithBlueprintBuildIDSet(int32 id, const FLightweightBuildableID& instance)
{
	FindOrAddBuildEffect(id).LightweightData.Add(instance);
}

void AQPBlueprintSubsystem::TickBuildEffects(float dt)
{
	for (int32 index = mPendingBlueprintBuildEffects.Num() - 1; index >= 0; --index)
	{
		FBlueprintBuildEffectData& effect = mPendingBlueprintBuildEffects[index];
		effect.Age += dt;
		const int32 count = effect.Buildables.Num() + effect.LightweightData.Num();
		if ((effect.NumBuildables > 0 && count >= effect.NumBuildables) || effect.Age > LongestWait)
		{
			StartBuildEffect(effect);
			mPendingBlueprintBuildEffects.RemoveAt(index);
		}
	}
}

void AQPBlueprintSubsystem::StartBuildEffect(const FBlueprintBuildEffectData& data)
{
	AQPBuildEffectActor* effect = AQPBuildableSubsystem::RequestBuildEffectActor(
		this, mDefaultBuildEffectActor, data.Transform, data.Instigator.Get(), true);
	if (!effect)
	{
		// Uses the base class if no Blueprint class defines an effect, because the buildings stay hidden without one.
		effect = GetWorld()->SpawnActor<AQPBuildEffectActor>();
	}
	effect->MarkAsBlueprintBuildEffect();
	for (const TWeakObjectPtr<AQPBuildable>& buildable : data.Buildables)
	{
		if (buildable.IsValid())
		{
			buildable->HandleBlueprintSpawnedBuildEffect(effect);
		}
	}
	for (const FLightweightBuildableID& instance : data.LightweightData)
	{
		effect->AddAbstractDataEntry(instance);
	}
}
