#include "Components/ActorComponent.h"

#include "Engine/Level.h"
#include "Engine/World.h"
#include "EngineLogs.h"
#include "GameFramework/Actor.h"
#include "Net/Core/PushModel/PushModel.h"

UActorComponent::UActorComponent(const FObjectInitializer& initializer) : Super(initializer)
{
	// Adds the component to its owner at construction, so that the owner's list keeps the order of creation.
	OwnerPrivate = GetTypedOuter<AActor>();
	if (OwnerPrivate)
	{
		OwnerPrivate->AddOwnedComponent(this);
	}
}

UWorld* UActorComponent::GetWorld() const
{
	return WorldPrivate ? WorldPrivate : OwnerPrivate ? OwnerPrivate->GetWorld() : Super::GetWorld();
}

ULevel* UActorComponent::GetComponentLevel() const
{
	return OwnerPrivate ? OwnerPrivate->GetLevel() : GetTypedOuter<ULevel>();
}

void UActorComponent::RegisterComponent()
{
	RegisterComponentWithWorld(GetWorld());
}

void UActorComponent::RegisterComponentWithWorld(UWorld* world)
{
	if (bRegistered || bIsBeingDestroyed || !IsValid(this) || IsTemplate())
	{
		return;
	}
	if (!world || (OwnerPrivate && !IsValid(OwnerPrivate)))
	{
		UE_LOG(LogActor, Log, TEXT("%s is not registered: it has no living world or owner"), *GetFullName());
		return;
	}
	ExecuteRegister(world);
	CatchUpWithOwner();
}

void UActorComponent::ExecuteRegister(UWorld* world)
{
	WorldPrivate = world;
	OnRegister();
	checkf(bRegistered, TEXT("%s overrides OnRegister without calling its parent's"), *GetFullName());
	if (ShouldCreateRenderState())
	{
		CreateRenderState_Concurrent();
	}
	CreatePhysicsState();
	if (bAutoActivate && !bIsActive)
	{
		Activate(true);
	}
}

void UActorComponent::CatchUpWithOwner()
{
	if (bRegistered && !bHasBeenInitialized && bWantsInitializeComponent && (!OwnerPrivate || OwnerPrivate->IsActorInitialized()))
	{
		InitializeComponent();
	}
	const bool isInPlay = OwnerPrivate ? OwnerPrivate->HasActorBegunPlay() : bRegistered && WorldPrivate->HasBegunPlay();
	if (bRegistered && isInPlay)
	{
		RegisterComponentTickFunctions(true);
		if (!bHasBegunPlay)
		{
			BeginPlay();
		}
	}
}

void UActorComponent::UnregisterComponent()
{
	if (bRegistered)
	{
		ExecuteUnregister();
	}
}

void UActorComponent::ExecuteUnregister()
{
	RegisterComponentTickFunctions(false);
	DestroyPhysicsState();
	if (bRenderStateCreated)
	{
		DestroyRenderState_Concurrent();
	}
	OnUnregister();
	checkf(!bRegistered, TEXT("%s overrides OnUnregister without calling its parent's"), *GetFullName());
	WorldPrivate = nullptr;
}

void UActorComponent::ReregisterComponent()
{
	if (bRegistered)
	{
		UWorld* const world = WorldPrivate;
		ExecuteUnregister();
		RegisterComponentWithWorld(world);
	}
}

void UActorComponent::OnRegister()
{
	bRegistered = true;
}

void UActorComponent::OnUnregister()
{
	bRegistered = false;
}

void UActorComponent::InitializeComponent()
{
	bHasBeenInitialized = true;
}

void UActorComponent::UninitializeComponent()
{
	bHasBeenInitialized = false;
}

void UActorComponent::BeginPlay()
{
	bHasBegunPlay = true;
	ReceiveBeginPlay();
}

void UActorComponent::EndPlay(const EEndPlayReason::Type reason)
{
	ReceiveEndPlay(reason);
	bHasBegunPlay = false;
}

void UActorComponent::DestroyComponent(bool promoteChildren)
{
	if (bIsBeingDestroyed)
	{
		return;
	}
	bIsBeingDestroyed = true;
	if (bHasBegunPlay)
	{
		EndPlay(EEndPlayReason::Destroyed);
	}
	if (bHasBeenInitialized)
	{
		UninitializeComponent();
	}
	UnregisterComponent();
	if (OwnerPrivate)
	{
		OwnerPrivate->RemoveOwnedComponent(this);
	}
	OnComponentDestroyed(false);
	MarkAsGarbage();
}

void UActorComponent::OnComponentDestroyed(bool)
{
	bIsBeingDestroyed = true;
}

void UActorComponent::TickComponent(float deltaTime, ELevelTick, FActorComponentTickFunction*)
{
	ReceiveTick(deltaTime);
}

void UActorComponent::Activate(bool reset)
{
	if (reset || ShouldActivate())
	{
		SetComponentTickEnabled(true);
		bIsActive = true;
		MARK_PROPERTY_DIRTY_FROM_NAME(UActorComponent, bIsActive, this);
		OnComponentActivated.Broadcast(this, reset);
	}
}

void UActorComponent::Deactivate()
{
	if (!ShouldActivate())
	{
		SetComponentTickEnabled(false);
		bIsActive = false;
		MARK_PROPERTY_DIRTY_FROM_NAME(UActorComponent, bIsActive, this);
		OnComponentDeactivated.Broadcast(this);
	}
}

void UActorComponent::SetActive(bool active, bool reset)
{
	if (active)
	{
		Activate(reset);
	}
	else
	{
		Deactivate();
	}
}

void UActorComponent::SetAutoActivate(bool autoActivate)
{
	bAutoActivate = autoActivate;
}

void UActorComponent::SetComponentTickEnabled(bool enabled)
{
	if (PrimaryComponentTick.bCanEverTick && !IsTemplate())
	{
		PrimaryComponentTick.SetTickFunctionEnable(enabled);
	}
}

void UActorComponent::RegisterComponentTickFunctions(bool enable)
{
	if (enable)
	{
		SetupActorComponentTickFunction(&PrimaryComponentTick);
		PrimaryComponentTick.Target = this;
	}
	else
	{
		PrimaryComponentTick.UnRegisterTickFunction();
	}
}

void UActorComponent::SetupActorComponentTickFunction(FTickFunction* tickFunction)
{
	if (tickFunction->bCanEverTick && !IsTemplate())
	{
		ULevel* const level = GetComponentLevel();
		tickFunction->RegisterTickFunction(level ? level : WorldPrivate->PersistentLevel.Get());
	}
}

void UActorComponent::AddTickPrerequisiteActor(AActor* actor)
{
	if (actor && actor->PrimaryActorTick.bCanEverTick)
	{
		PrimaryComponentTick.AddPrerequisite(actor, actor->PrimaryActorTick);
	}
}

void UActorComponent::RemoveTickPrerequisiteActor(AActor* actor)
{
	if (actor)
	{
		PrimaryComponentTick.RemovePrerequisite(actor, actor->PrimaryActorTick);
	}
}

void UActorComponent::CreatePhysicsState(bool)
{
	if (!bPhysicsStateCreated && bRegistered && WorldPrivate->GetPhysicsScene() && ShouldCreatePhysicsState())
	{
		OnCreatePhysicsState();
	}
}

void UActorComponent::DestroyPhysicsState()
{
	if (bPhysicsStateCreated)
	{
		OnDestroyPhysicsState();
	}
}

void UActorComponent::RecreatePhysicsState()
{
	bIsRecreatingPhysicsState = ShouldCreatePhysicsState();
	DestroyPhysicsState();
	CreatePhysicsState();
	bIsRecreatingPhysicsState = false;
}

void UActorComponent::OnCreatePhysicsState()
{
	bPhysicsStateCreated = true;
}

void UActorComponent::OnDestroyPhysicsState()
{
	bPhysicsStateCreated = false;
}

bool UActorComponent::Rename(const TCHAR* newName, UObject* newOuter, uint32 flags)
{
	if (!Super::Rename(newName, newOuter, flags))
	{
		return false;
	}
	AActor* const owner = GetTypedOuter<AActor>();
	if (owner != OwnerPrivate)
	{
		if (OwnerPrivate)
		{
			OwnerPrivate->RemoveOwnedComponent(this);
		}
		OwnerPrivate = owner;
		if (owner)
		{
			owner->AddOwnedComponent(this);
		}
	}
	return true;
}

void UActorComponent::BeginDestroy()
{
	// The owner is still set if DestroyComponent was not called, for example when the world is garbage collected.
	if (OwnerPrivate)
	{
		OwnerPrivate->RemoveOwnedComponent(this);
		OwnerPrivate = nullptr;
	}
	PrimaryComponentTick.UnRegisterTickFunction();
	Super::BeginDestroy();
}
