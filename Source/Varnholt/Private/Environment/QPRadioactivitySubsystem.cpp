#include "Environment/QPRadioactivitySubsystem.h"

#include "Async/ParallelFor.h"
#include "Components/SceneComponent.h"
#include "Environment/QPRadiationSettings.h"
#include "Framework/QPGameState.h"
#include "Items/QPItemDescriptor.h"
#include "QPRadiationField.h"

AQPRadioactivitySubsystem::AQPRadioactivitySubsystem()
{
	PrimaryActorTick.bCanEverTick = true;
	mField = MakeUnique<FQPRadiationField>();
	const UQPRadiationSettings* const settings = GetDefault<UQPRadiationSettings>();
	mMinRadiationThreshold = settings->mMinRadiationThreshold;
	mRadiationFalloffByDistance = settings->mRadiationFalloffByDistance;
	mMinDistanceToSource = settings->mMinDistanceToSource;
	mMaxIntensity = settings->mMaxIntensity;
	mRadiationDamageType = settings->mRadiationDamageType;
}

AQPRadioactivitySubsystem::~AQPRadioactivitySubsystem() = default;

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
	constexpr float SecondsBetweenSearches = 1.f;
	ApplyRequests();
	mTimeSinceLostSources += dt;
	if (mTimeSinceLostSources >= SecondsBetweenSearches)
	{
		mTimeSinceLostSources = 0.f;
		ForgetLostSources(mSources);
		ForgetLostSources(mMovingSources);
	}
	MoveEmitters();
	ExposeActors(dt);
}

void AQPRadioactivitySubsystem::ApplyRequests()
{
	for (FSetEmitterRequest request; mRequests.Dequeue(request);)
	{
		UObject* const owner = request.Owner.Get();
		if (!owner)
		{
			continue;
		}
		if (!request.IsReset)
		{
			SetEmitter(owner, request.AttachRoot.Get(), request.Location, request.ItemClass.Get(), request.Amount, request.ID);
		}
		else if (FRadioactiveSource* const source = FindKnownSource(owner))
		{
			for (FRadioactiveEmitter& emitter : source->Emitters)
			{
				UnfileEmitter(emitter);
			}
			source->Emitters.Reset();
		}
	}
}

void AQPRadioactivitySubsystem::ForgetLostSources(FSources& sources)
{
	for (auto source = sources.CreateIterator(); source; ++source)
	{
		if (!IsValid(source->Key.Get()))
		{
			for (FRadioactiveEmitter& emitter : source->Value.Emitters)
			{
				UnfileEmitter(emitter);
			}
			source.RemoveCurrent();
		}
	}
}

void AQPRadioactivitySubsystem::OnOwnerDestroyed(AActor* destroyedActor)
{
	RemoveEmitters(destroyedActor);
	destroyedActor->ForEachComponent<UActorComponent>(false, [this](UActorComponent* component) { RemoveEmitters(component); });
}

void AQPRadioactivitySubsystem::MoveEmitters()
{
	constexpr int32 BatchSize = 256;
	TArray<TPair<FRadioactiveSource*, int32>> moving;
	int32 count = 0;
	for (auto& [owner, source] : mMovingSources)
	{
		moving.Add({&source, count});
		count += source.Emitters.Num();
	}
	mField->ResetMoving(count);
	ParallelFor(TEXT("Radiation"), moving.Num(), BatchSize,
		[&](int32 index)
		{
			auto [source, place] = moving[index];
			const USceneComponent* const root = source->AttachRoot;
			if (IsValid(root))
			{
				for (FRadioactiveEmitter& emitter : source->Emitters)
				{
					emitter.WorldLocation = root->GetComponentTransform().TransformPosition(emitter.RelativeLocation);
					mField->SetMoving(place++, emitter.WorldLocation, emitter.Decay * float(emitter.Amount));
				}
			}
		});
}

void AQPRadioactivitySubsystem::OnOwnerEndedPlay(AActor* actor, EEndPlayReason::Type)
{
	// Also called if the actor still exists, but its level was hidden. The actor reports its emitters again when it begins play.
	OnOwnerDestroyed(actor);
}

void AQPRadioactivitySubsystem::SetEmitter(UObject* owner, USceneComponent* attachRoot, const FVector& location,
	TSubclassOf<UQPItemDescriptor> itemClass, int32 amount, int32 id)
{
	if (amount == 0 || !itemClass)
	{
		RemoveEmitter(owner, id);
		return;
	}
	PutEmitter(owner, attachRoot, location, UQPItemDescriptor::GetRadioactiveDecay(itemClass), amount, id);
}

void AQPRadioactivitySubsystem::SetEmitter(
	UObject* owner, USceneComponent* attachRoot, const FVector& location, float decay, int32 id)
{
	if (decay < mMinRadiationThreshold)
	{
		RemoveEmitter(owner, id);
		return;
	}
	PutEmitter(owner, attachRoot, location, decay, 1, id);
}

static bool CanMove(const USceneComponent* root)
{
	return root && root->GetMobility() == EComponentMobility::Movable;
}

FRadioactiveSource* AQPRadioactivitySubsystem::FindKnownSource(UObject* owner)
{
	FRadioactiveSource* const source = mSources.Find(owner);
	return source ? source : mMovingSources.Find(owner);
}

const FRadioactiveSource* AQPRadioactivitySubsystem::FindSource(UObject* owner) const
{
	const FRadioactiveSource* const source = mSources.Find(owner);
	return source ? source : mMovingSources.Find(owner);
}

FRadioactiveSource& AQPRadioactivitySubsystem::FindOrAddSource(UObject* owner, USceneComponent* attachRoot)
{
	const bool canMove = CanMove(attachRoot);
	FSources& sources = canMove ? mMovingSources : mSources;
	FRadioactiveSource* source = sources.Find(owner);
	if (!source)
	{
		source = &sources.Add(owner);
		if (FRadioactiveSource before; (canMove ? mSources : mMovingSources).RemoveAndCopyValue(owner, before))
		{
			source->Emitters = MoveTemp(before.Emitters);
			for (FRadioactiveEmitter& emitter : source->Emitters)
			{
				canMove ? UnfileEmitter(emitter) : FileEmitter(emitter);
			}
		}
		AActor* const actor = Cast<AActor>(owner) ? Cast<AActor>(owner) : owner->GetTypedOuter<AActor>();
		if (actor)
		{
			actor->OnDestroyed.AddUniqueDynamic(this, &AQPRadioactivitySubsystem::OnOwnerDestroyed);
			actor->OnEndPlay.AddUniqueDynamic(this, &AQPRadioactivitySubsystem::OnOwnerEndedPlay);
		}
	}
	source->AttachRoot = attachRoot;
	return *source;
}

void AQPRadioactivitySubsystem::PutEmitter(
	UObject* owner, USceneComponent* attachRoot, const FVector& location, float decay, int32 amount, int32 id)
{
	FRadioactiveSource& source = FindOrAddSource(owner, attachRoot);
	const auto hasId = [id](const FRadioactiveEmitter& emitter) { return id != INDEX_NONE && emitter.ID == id; };
	FRadioactiveEmitter* const known = source.Emitters.FindByPredicate(hasId);
	FRadioactiveEmitter& emitter = known ? *known : source.Emitters.AddDefaulted_GetRef();
	emitter.ID = id;
	emitter.Decay = decay;
	emitter.Amount = amount;
	emitter.RelativeLocation = location;
	emitter.WorldLocation = attachRoot ? attachRoot->GetComponentTransform().TransformPosition(location) : location;
	if (!CanMove(attachRoot))
	{
		FileEmitter(emitter);
	}
}

void AQPRadioactivitySubsystem::FileEmitter(FRadioactiveEmitter& emitter)
{
	FQPRadiationField::FPlace place{emitter.Cell, emitter.Slot};
	mField->Set(place, emitter.WorldLocation, emitter.Decay * float(emitter.Amount));
	emitter.Cell = place.Cell;
	emitter.Slot = place.Slot;
}

void AQPRadioactivitySubsystem::UnfileEmitter(FRadioactiveEmitter& emitter)
{
	FQPRadiationField::FPlace place{emitter.Cell, emitter.Slot};
	mField->Remove(place);
	emitter.Cell = emitter.Slot = INDEX_NONE;
}

void AQPRadioactivitySubsystem::RemoveEmitter(UObject* owner, int32 id)
{
	FRadioactiveSource* const source = id == INDEX_NONE ? nullptr : FindKnownSource(owner);
	const int32 index =
		source ? source->Emitters.IndexOfByPredicate([id](const FRadioactiveEmitter& emitter) { return emitter.ID == id; })
			   : INDEX_NONE;
	if (index != INDEX_NONE)
	{
		UnfileEmitter(source->Emitters[index]);
		source->Emitters.RemoveAtSwap(index);
	}
}

void AQPRadioactivitySubsystem::RemoveEmitters(UObject* owner)
{
	if (FRadioactiveSource* const source = FindKnownSource(owner))
	{
		for (FRadioactiveEmitter& emitter : source->Emitters)
		{
			UnfileEmitter(emitter);
		}
		mSources.Remove(owner);
		mMovingSources.Remove(owner);
	}
}

void AQPRadioactivitySubsystem::ResetEmitters(UObject* owner)
{
	mRequests.Enqueue({.Owner = owner, .IsReset = true});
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
