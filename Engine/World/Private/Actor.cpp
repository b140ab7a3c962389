#include "GameFramework/Actor.h"

#include "Components/SceneComponent.h"
#include "Engine/GameInstance.h"
#include "Engine/Level.h"
#include "Engine/World.h"
#include "GameFramework/Controller.h"
#include "GameFramework/Info.h"
#include "GameFramework/Pawn.h"
#include "Net/Core/PushModel/PushModel.h"
#include "TimerManager.h"
#include "UObject/ReferenceCollector.h"

AActor::AActor(const FObjectInitializer& initializer) : Super(initializer) {}

AInfo::AInfo(const FObjectInitializer& initializer) : Super(initializer)
{
	bHidden = true;
	bCanBeDamaged = false;
	bActorEnableCollision = false;
}

void AActor::PostSpawnInitialize(const FTransform& transform, const FActorSpawnParameters& parameters)
{
	CreationTime = GetWorld()->GetTimeSeconds();
	Owner = parameters.Owner;
	Instigator = parameters.Instigator;
	SpawnScaleMethod = parameters.TransformScaleMethod;
	bDeferBeginPlay |= parameters.bDeferBeginPlay;
	if (parameters.bRemoteOwned)
	{
		Role = ROLE_SimulatedProxy;
		RemoteRole = ROLE_Authority;
	}
	else
	{
		RemoteRole = bReplicates ? ROLE_SimulatedProxy : ROLE_None;
	}
	if (RootComponent)
	{
		PlaceRoot(transform);
	}
	RegisterAllComponents();
	PostActorCreated();
}

void AActor::PlaceRoot(const FTransform& transform)
{
	FTransform place = transform;
	if (SpawnScaleMethod != ESpawnActorScaleMethod::OverrideRootScale)
	{
		const USceneComponent* const original = Cast<USceneComponent>(RootComponent->GetArchetype());
		place.SetScale3D(transform.GetScale3D() * (original ? original->GetRelativeScale3D() : FVector::OneVector));
	}
	RootComponent->SetWorldTransform(place, false, nullptr, ETeleportType::ResetPhysics);
}

void AActor::FinishSpawning(const FTransform& transform, bool isDefaultTransform)
{
	if (bHasFinishedSpawning || IsPendingKillPending())
	{
		return;
	}
	bHasFinishedSpawning = true;

	UWorld* const world = GetWorld();
	const FTransform spawnTransform = world->TakeDeferredTransform(this, transform);
	if (RootComponent && !isDefaultTransform)
	{
		PlaceRoot(transform);
	}
	const FTransform place = isDefaultTransform ? spawnTransform : transform;
	CreateContentComponents(place);
	RunConstructionScripts(place);

	if (IsPendingKillPending() || !world->InitializesSpawnedActors())
	{
		return;
	}
	InitializeForPlay();
	if (world->HasBegunPlay())
	{
		DispatchBeginPlay();
	}
}

void AActor::RunConstructionScripts(const FTransform& transform)
{
	bRunningUserConstructionScript = true;
	UserConstructionScript();
	OnConstruction(RootComponent ? RootComponent->GetComponentTransform() : transform);
	bRunningUserConstructionScript = false;
}

void AActor::InitializeForPlay()
{
	if (bActorInitialized || IsPendingKillPending())
	{
		return;
	}
	if (bNetStartup)
	{
		// A replicated actor of the map exists on the server and on all clients. Only the server has authority over it.
		const bool isCopy = bReplicates && GetWorld()->IsNetMode(NM_Client);
		Role = isCopy ? ROLE_SimulatedProxy : ROLE_Authority;
		RemoteRole = isCopy ? ROLE_Authority : bReplicates ? ROLE_SimulatedProxy : ROLE_None;
	}
	PreInitializeComponents();
	if (IsPendingKillPending())
	{
		return;
	}
	InitializeComponents();
	bActorInitialized = true;
	PostInitializeComponents();
}

void AActor::PreInitializeComponents() {}

void AActor::PostInitializeComponents() {}

void AActor::DispatchBeginPlay(bool)
{
	if (ActorHasBegunPlay == EActorBeginPlayState::HasNotBegunPlay && !bDeferBeginPlay && !IsPendingKillPending())
	{
		ActorHasBegunPlay = EActorBeginPlayState::BeginningPlay;
		BeginPlay();
		checkf(HasActorBegunPlay() || IsPendingKillPending(), TEXT("%s overrides BeginPlay without calling its parent's"),
			*GetFullName());
		// Raises the events of overlaps that already exist, because the actor may have bound its event handlers only now.
		UpdateOverlaps();
	}
}

void AActor::DeferredBeginPlay()
{
	if (bDeferBeginPlay)
	{
		bDeferBeginPlay = false;
		if (bActorInitialized && GetWorld()->HasBegunPlay())
		{
			DispatchBeginPlay();
		}
	}
}

void AActor::BeginPlay()
{
	if (IsPendingKillPending())
	{
		// An override of BeginPlay has destroyed the actor before it called this function.
		return;
	}
	if (InitialLifeSpan > 0.f)
	{
		SetLifeSpan(InitialLifeSpan);
	}
	RegisterActorTickFunctions(true);
	BeginPlayOfComponents();
	if (!IsPendingKillPending())
	{
		ReceiveBeginPlay();
		// Begins play for components that ReceiveBeginPlay has added.
		BeginPlayOfComponents();
		ActorHasBegunPlay = EActorBeginPlayState::HasBegunPlay;
	}
}

void AActor::RouteEndPlay(const EEndPlayReason::Type reason)
{
	if (ActorHasBegunPlay != EActorBeginPlayState::HasNotBegunPlay && !bRoutingEndPlay)
	{
		bRoutingEndPlay = true;
		EndPlay(reason);
		checkf(ActorHasBegunPlay == EActorBeginPlayState::HasNotBegunPlay,
			TEXT("%s overrides EndPlay without calling its parent's"), *GetFullName());
		bRoutingEndPlay = false;
	}
	else if (bRoutingEndPlay)
	{
		// The actor was destroyed during its own EndPlay. The components have to end play before they are destroyed.
		EndPlayOfComponents(reason);
	}
}

void AActor::EndPlay(const EEndPlayReason::Type reason)
{
	ActorHasBegunPlay = EActorBeginPlayState::HasNotBegunPlay;
	ReceiveEndPlay(reason);
	OnEndPlay.Broadcast(this, reason);
	EndPlayOfComponents(reason);
	RegisterActorTickFunctions(false);
}

bool AActor::Destroy(bool netForce, bool shouldModifyLevel)
{
	UWorld* const world = GetWorld();
	return world && world->DestroyActor(this, netForce, shouldModifyLevel);
}

void AActor::Destroyed()
{
	bDestroyedWasCalled = true;
	RouteEndPlay(EEndPlayReason::Destroyed);
	ReceiveDestroyed();
	OnDestroyed.Broadcast(this);
}

void AActor::SetLifeSpan(float seconds)
{
	if (UWorld* const world = GetWorld())
	{
		world->GetTimerManager().SetTimer(TimerHandle_LifeSpanExpired, this, &AActor::LifeSpanExpired, seconds);
	}
}

float AActor::GetLifeSpan() const
{
	const UWorld* const world = GetWorld();
	return world ? FMath::Max(0.f, world->GetTimerManager().GetTimerRemaining(TimerHandle_LifeSpanExpired)) : 0.f;
}

void AActor::LifeSpanExpired()
{
	Destroy();
}

void AActor::RegisterActorTickFunctions(bool enable)
{
	if (enable)
	{
		PrimaryActorTick.Target = this;
		PrimaryActorTick.RegisterTickFunction(GetLevel());
	}
	else
	{
		PrimaryActorTick.UnRegisterTickFunction();
	}
}

void AActor::TickActor(float deltaTime, ELevelTick, FActorTickFunction&)
{
	Tick(deltaTime);
}

void AActor::Tick(float deltaSeconds)
{
	ReceiveTick(deltaSeconds);
}

void AActor::SetActorTickEnabled(bool enabled)
{
	if (PrimaryActorTick.bCanEverTick && !IsTemplate())
	{
		PrimaryActorTick.SetTickFunctionEnable(enabled);
	}
}

void AActor::AddTickPrerequisiteActor(AActor* actor)
{
	if (actor && actor->PrimaryActorTick.bCanEverTick)
	{
		PrimaryActorTick.AddPrerequisite(actor, actor->PrimaryActorTick);
	}
}

void AActor::RemoveTickPrerequisiteActor(AActor* actor)
{
	if (actor)
	{
		PrimaryActorTick.RemovePrerequisite(actor, actor->PrimaryActorTick);
	}
}

ULevel* AActor::GetLevel() const
{
	return Cast<ULevel>(GetOuter());
}

UWorld* AActor::GetWorld() const
{
	const ULevel* const level = GetLevel();
	return level ? level->OwningWorld.Get() : nullptr;
}

UGameInstance* AActor::GetGameInstance() const
{
	const UWorld* const world = GetWorld();
	return world ? world->GetGameInstance() : nullptr;
}

FTimerManager& AActor::GetWorldTimerManager() const
{
	return GetWorld()->GetTimerManager();
}

bool AActor::IsOwnedBy(const AActor* other) const
{
	const AActor* actor = this;
	while (actor && actor != other)
	{
		actor = actor->Owner;
	}
	return actor != nullptr;
}

void AActor::SetInstigator(APawn* instigator)
{
	Instigator = instigator;
	MARK_PROPERTY_DIRTY_FROM_NAME(AActor, Instigator, this);
}

AController* AActor::GetInstigatorController() const
{
	return Instigator ? Instigator->GetController() : nullptr;
}

float AActor::GetGameTimeSinceCreation() const
{
	const UWorld* const world = GetWorld();
	return world ? float(world->GetTimeSeconds() - CreationTime) : 0.f;
}

void AActor::AddReferencedObjects(UObject* self, FReferenceCollector& collector)
{
	AActor* const actor = static_cast<AActor*>(self);
	collector.AddReferencedArray(actor->OwnedComponents);
	if (actor->ServedActor)
	{
		collector.AddReferencesBehind(actor->ServedActor, actor,
			[](void* holder, FReferenceCollector& later) { static_cast<AActor*>(holder)->AddServedReferences(later); });
	}
	Super::AddReferencedObjects(self, collector);
}
