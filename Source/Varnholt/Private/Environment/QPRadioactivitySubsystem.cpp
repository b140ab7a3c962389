#include "Environment/QPRadioactivitySubsystem.h"

#include "Components/SceneComponent.h"
#include "Framework/QPGameState.h"
#include "Items/QPItemDescriptor.h"

AQPRadioactivitySubsystem::AQPRadioactivitySubsystem()
{
	PrimaryActorTick.bCanEverTick = true;
}

AQPRadioactivitySubsystem* AQPRadioactivitySubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetRadioactivitySubsystem() : nullptr;
}

void AQPRadioactivitySubsystem::Tick(float dt)
{
	Super::Tick(dt);
	for (FSetEmitterRequest request; mRequests.Dequeue(request);)
	{
		if (UObject* const owner = request.Owner.Get())
		{
			SetEmitter(owner, request.AttachRoot.Get(), request.Location, request.ItemClass.Get(), request.Amount, request.ID);
		}
	}
	MoveEmitters();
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
	FRadioactiveSource& source = mSources.FindOrAdd(owner);
	source.AttachRoot = attachRoot;
	const auto hasId = [id](const FRadioactiveEmitter& emitter) { return id != INDEX_NONE && emitter.ID == id; };
	FRadioactiveEmitter* const known = source.Emitters.FindByPredicate(hasId);
	FRadioactiveEmitter& emitter = known ? *known : source.Emitters.AddDefaulted_GetRef();
	emitter.ID = id;
	emitter.Decay = UQPItemDescriptor::GetRadioactiveDecay(itemClass);
	emitter.Amount = amount;
	emitter.RelativeLocation = location;
	emitter.WorldLocation = attachRoot ? attachRoot->GetComponentTransform().TransformPosition(location) : location;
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
