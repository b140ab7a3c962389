#include "Environment/QPRadioactivitySubsystem.h"

#include "Components/SceneComponent.h"
#include "Environment/QPRadiationSettings.h"
#include "Framework/QPGameState.h"
#include "Items/QPItemDescriptor.h"

AQPRadioactivitySubsystem::AQPRadioactivitySubsystem()
{
	PrimaryActorTick.bCanEverTick = true;
	const UQPRadiationSettings* const settings = GetDefault<UQPRadiationSettings>();
	mMinRadiationThreshold = settings->mMinRadiationThreshold;
	mRadiationFalloffByDistance = settings->mRadiationFalloffByDistance;
	mMinDistanceToSource = settings->mMinDistanceToSource;
	mMaxIntensity = settings->mMaxIntensity;
	mRadiationDamageType = settings->mRadiationDamageType;
}

AQPRadioactivitySubsystem* AQPRadioactivitySubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetRadioactivitySubsystem() : nullptr;
}

void AQPRadioactivitySubsystem::Tick(float dt)
{
	Super::Tick(dt);
	if (!HasAuthority())
	{
		return;
	}
	for (FSetEmitterRequest request; mRequests.Dequeue(request);)
	{
		if (UObject* const owner = request.Owner.Get())
		{
			SetEmitter(owner, request.AttachRoot.Get(), request.Location, request.ItemClass.Get(), request.Amount, request.ID);
		}
	}
	MoveEmitters();
	ExposeActors(dt);
}

void AQPRadioactivitySubsystem::MoveEmitters()
{
	for (auto source = mSources.CreateIterator(); source; ++source)
	{
		if (!IsValid(source->Key.Get()))
		{
			source.RemoveCurrent();
			continue;
		}
		const USceneComponent* const root = source->Value.AttachRoot;
		if (root && root->GetMobility() == EComponentMobility::Movable)
		{
			for (FRadioactiveEmitter& emitter : source->Value.Emitters)
			{
				emitter.WorldLocation = root->GetComponentTransform().TransformPosition(emitter.RelativeLocation);
			}
		}
	}
}

void AQPRadioactivitySubsystem::SetEmitter(UObject* owner, USceneComponent* attachRoot, const FVector& location,
	TSubclassOf<UQPItemDescriptor> itemClass, int32 amount, int32 id)
{
	if (amount == 0 || !itemClass)
	{
		RemoveEmitter(owner, id);
		return;
	}
	FRadioactiveEmitter& emitter = FindOrAddEmitter(owner, attachRoot, location, id);
	emitter.Decay = UQPItemDescriptor::GetRadioactiveDecay(itemClass);
	emitter.Amount = amount;
}

void AQPRadioactivitySubsystem::SetEmitter(
	UObject* owner, USceneComponent* attachRoot, const FVector& location, float decay, int32 id)
{
	if (decay < mMinRadiationThreshold)
	{
		RemoveEmitter(owner, id);
		return;
	}
	FRadioactiveEmitter& emitter = FindOrAddEmitter(owner, attachRoot, location, id);
	emitter.Decay = decay;
	emitter.Amount = 1;
}

FRadioactiveEmitter& AQPRadioactivitySubsystem::FindOrAddEmitter(
	UObject* owner, USceneComponent* attachRoot, const FVector& location, int32 id)
{
	FRadioactiveSource& source = mSources.FindOrAdd(owner);
	source.AttachRoot = attachRoot;
	const auto hasId = [id](const FRadioactiveEmitter& emitter) { return id != INDEX_NONE && emitter.ID == id; };
	FRadioactiveEmitter* const known = source.Emitters.FindByPredicate(hasId);
	FRadioactiveEmitter& emitter = known ? *known : source.Emitters.AddDefaulted_GetRef();
	emitter.ID = id;
	emitter.RelativeLocation = location;
	emitter.WorldLocation = attachRoot ? attachRoot->GetComponentTransform().TransformPosition(location) : location;
	return emitter;
}

void AQPRadioactivitySubsystem::ResetEmitters(UObject* owner)
{
	if (FRadioactiveSource* const source = mSources.Find(owner))
	{
		source->Emitters.Reset();
	}
}

void AQPRadioactivitySubsystem::RemoveEmitter(UObject* owner, int32 id)
{
	FRadioactiveSource* const source = id == INDEX_NONE ? nullptr : mSources.Find(owner);
	const int32 index =
		source ? source->Emitters.IndexOfByPredicate([id](const FRadioactiveEmitter& emitter) { return emitter.ID == id; })
			   : INDEX_NONE;
	if (index != INDEX_NONE)
	{
		source->Emitters.RemoveAtSwap(index);
	}
}

void AQPRadioactivitySubsystem::SetEmitter_Threadsafe(UObject* owner, USceneComponent* attachRoot, const FVector& location,
	TSubclassOf<UQPItemDescriptor> itemClass, int32 amount, int32 id)
{
	mRequests.Enqueue({owner, attachRoot, location, itemClass.Get(), amount, id});
}

void AQPRadioactivitySubsystem::RemoveEmitter_Threadsafe(UObject* owner, int32 id)
{
	mRequests.Enqueue({.Owner = owner, .ID = id});
}

void AQPRadioactivitySubsystem::SetEmitterArray_Threadsafe(UObject* owner, USceneComponent* attachRoot,
	const TArray<FVector>& locations, const TArray<TSubclassOf<UQPItemDescriptor>>& itemClasses, int32 amount, int32 id)
{
	for (int32 index = 0; index < FMath::Min(locations.Num(), itemClasses.Num()); ++index)
	{
		SetEmitter_Threadsafe(owner, attachRoot, locations[index], itemClasses[index], amount, id);
	}
}

void AQPRadioactivitySubsystem::SetEmitter_Blueprint(
	UObject* sourceObject, USceneComponent* attachRoot, FVector attachLocation, float decay)
{
	SetEmitter(sourceObject, attachRoot, attachLocation, decay, INDEX_NONE);
}

void AQPRadioactivitySubsystem::SetEmitterByID_Blueprint(
	UObject* sourceObject, USceneComponent* attachRoot, FVector attachLocation, float decay, int32 UID)
{
	SetEmitter(sourceObject, attachRoot, attachLocation, decay, UID);
}
