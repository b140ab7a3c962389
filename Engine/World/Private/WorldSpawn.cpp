#include "Components/SceneComponent.h"
#include "Engine/Level.h"
#include "Engine/NetDriver.h"
#include "Engine/World.h"
#include "EngineLogs.h"
#include "GameFramework/Actor.h"
#include "TimerManager.h"

bool UWorld::PickSpawnName(FName& name, const ULevel* level, const UClass* type, FActorSpawnParameters::ESpawnActorNameMode mode)
{
	if (!IsValid(StaticFindObjectFast(nullptr, level, name)))
	{
		return true;
	}
	if (mode == FActorSpawnParameters::ESpawnActorNameMode::Requested)
	{
		name = MakeUniqueObjectName(level, type, name);
		return true;
	}
	checkf(mode != FActorSpawnParameters::ESpawnActorNameMode::Required_Fatal,
		TEXT("An actor of class %s cannot be named %s: %s has that name."), *type->GetName(), *name.ToString(),
		*StaticFindObjectFast(nullptr, level, name)->GetFullName());
	UE_CLOG(mode == FActorSpawnParameters::ESpawnActorNameMode::Required_ErrorAndReturnNull, LogSpawn, Error,
		TEXT("No %s spawned: the name %s is taken"), *type->GetName(), *name.ToString());
	return false;
}

AActor* UWorld::SpawnActor(UClass* type, const FTransform* transform, const FActorSpawnParameters& parameters)
{
	const bool canSpawn = type && type->IsChildOf(AActor::StaticClass()) &&
						  !type->HasAnyClassFlags(CLASS_Abstract | CLASS_Deprecated) && !bIsTearingDown;
	if (!canSpawn)
	{
		UE_LOG(LogSpawn, Warning, TEXT("No actor spawned: %s"),
			!type            ? TEXT("no class given")
			: bIsTearingDown ? TEXT("the world ends")
							 : *(type->GetPathName() + TEXT(" is no class of actors that can be spawned")));
		return nullptr;
	}
	ULevel* const level = parameters.OverrideLevel ? parameters.OverrideLevel : PersistentLevel.Get();
	FName name = parameters.Name.IsNone() ? level->MakeActorName(type) : parameters.Name;
	if (!PickSpawnName(name, level, type, parameters.NameMode))
	{
		return nullptr;
	}

	FTransform place = transform ? *transform : FTransform::Identity;
	const AActor* const defaults = parameters.Template ? parameters.Template : type->GetDefaultObject<AActor>();
	const ESpawnActorCollisionHandlingMethod handling =
		parameters.bNoFail ? ESpawnActorCollisionHandlingMethod::AlwaysSpawn
		: parameters.SpawnCollisionHandlingOverride != ESpawnActorCollisionHandlingMethod::Undefined
			? parameters.SpawnCollisionHandlingOverride
			: defaults->SpawnCollisionHandlingMethod;
	if (handling > ESpawnActorCollisionHandlingMethod::AlwaysSpawn && !FitSpawnPlace(defaults, place, handling))
	{
		UE_LOG(LogSpawn, Log, TEXT("No %s spawned: its place is taken"), *type->GetName());
		return nullptr;
	}

	AActor* const actor = NewObject<AActor>(level, type, name, parameters.ObjectFlags, parameters.Template);
	level->AddActor(actor);
	if (parameters.CustomPreSpawnInitalization)
	{
		parameters.CustomPreSpawnInitalization(actor);
	}
	actor->PostSpawnInitialize(place, parameters);
	if (NetDriver)
	{
		NetDriver->AddNetworkActor(actor);
	}
	OnActorSpawned.Broadcast(actor);
	if (actor->IsPendingKillPending())
	{
		return nullptr;
	}
	if (!parameters.bDeferConstruction)
	{
		actor->FinishSpawning(place, true);
		return actor->IsPendingKillPending() ? nullptr : actor;
	}
	if (!actor->RootComponent)
	{
		DeferredTransforms.Add(actor, place);
	}
	return actor;
}

AActor* UWorld::SpawnActor(
	UClass* type, const FVector* location, const FRotator* rotation, const FActorSpawnParameters& parameters)
{
	const FTransform transform(rotation ? *rotation : FRotator::ZeroRotator, location ? *location : FVector::ZeroVector);
	return SpawnActor(type, &transform, parameters);
}

bool UWorld::FitSpawnPlace(const AActor* defaults, FTransform& place, ESpawnActorCollisionHandlingMethod handling)
{
	const FRotator rotation = place.Rotator();
	if (handling == ESpawnActorCollisionHandlingMethod::DontSpawnIfColliding)
	{
		return !EncroachingBlockingGeometry(defaults, place.GetLocation(), rotation);
	}
	FVector location = place.GetLocation();
	if (FindTeleportSpot(defaults, location, rotation))
	{
		place.SetLocation(location);
		return true;
	}
	return handling == ESpawnActorCollisionHandlingMethod::AdjustIfPossibleButAlwaysSpawn;
}

FTransform UWorld::TakeDeferredTransform(const AActor* actor, const FTransform& byDefault)
{
	FTransform transform = byDefault;
	DeferredTransforms.RemoveAndCopyValue(actor, transform);
	return transform;
}

FDelegateHandle UWorld::AddOnActorSpawnedHandler(const FOnActorSpawnedDelegate& handler) const
{
	return OnActorSpawned.Add(handler);
}

void UWorld::RemoveOnActorSpawnedHandler(FDelegateHandle handle) const
{
	OnActorSpawned.Remove(handle);
}

bool UWorld::DestroyActor(AActor* actor, bool netForce, bool)
{
	if (!IsValid(actor) || actor->bActorIsBeingDestroyed)
	{
		return false;
	}
	// A client may only destroy actors that it spawned itself or that the server has torn off.
	if (!actor->HasAuthority() && !netForce && IsNetMode(NM_Client))
	{
		return false;
	}
	actor->bActorIsBeingDestroyed = true;
	actor->Destroyed();
	checkf(actor->bDestroyedWasCalled, TEXT("%s overrides Destroyed without calling its parent's"), *actor->GetFullName());

	TArray<AActor*> attached;
	actor->GetAttachedActors(attached);
	for (AActor* other : attached)
	{
		other->DetachFromActor(FDetachmentTransformRules::KeepWorldTransform);
	}
	if (NetDriver)
	{
		NetDriver->NotifyActorDestroyed(actor);
	}
	actor->UnregisterAllComponents();
	actor->DestroyComponents();
	if (actor->TimerHandle_LifeSpanExpired.IsValid())
	{
		TimerManager->ClearTimer(actor->TimerHandle_LifeSpanExpired);
	}
	DeferredTransforms.Remove(actor);
	actor->GetLevel()->RemoveActor(actor);
	actor->MarkAsGarbage();
	return true;
}
