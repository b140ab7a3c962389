#pragma once

#include "CoreMinimal.h"
#include "Engine/EngineBaseTypes.h"
#include "Engine/EngineTypes.h"
#include "Templates/Atomic.h"
#include "Templates/Casts.h"
#include "Templates/SubclassOf.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/ScriptDelegates.h"
#include "ActorComponent.generated.h"

class AActor;
class ULevel;
class UWorld;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FActorComponentActivatedSignature, UActorComponent*, Component, bool, bReset);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FActorComponentDeactivateSignature, UActorComponent*, Component);

/**
 * A part of an actor.
 *
 * Belongs to the nearest actor among its outers and stands in that actor's list from its creation on. It takes part in the game
 * while it is registered: made, set up, registered; later unregistered and perhaps registered again, or destroyed.
 */
UCLASS(DefaultToInstanced, Abstract)
class ENGINE_API UActorComponent : public UObject
{
	GENERATED_BODY()

public:
	explicit UActorComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	// Owner.

	AActor* GetOwner() const { return OwnerPrivate; }
	template <typename T>
	T* GetOwner() const
	{
		return Cast<T>(OwnerPrivate);
	}
	/** The world this is registered in, else that of the owner. */
	UWorld* GetWorld() const final;
	/** The level of the owner. */
	ULevel* GetComponentLevel() const;
	bool ComponentHasTag(FName tag) const { return ComponentTags.Contains(tag); }

	// Registration.

	void RegisterComponent();
	void RegisterComponentWithWorld(UWorld* world);
	void UnregisterComponent();
	void ReregisterComponent();
	bool IsRegistered() const { return bRegistered; }
	/** Unregisters, then leaves the lists of owner and parent at once. Promoted children take its place below its parent. */
	virtual void DestroyComponent(bool promoteChildren = false);
	bool IsBeingDestroyed() const { return bIsBeingDestroyed; }

	// Life. Overrides call the base.

	virtual void InitializeComponent();
	virtual void UninitializeComponent();
	virtual void BeginPlay();
	virtual void EndPlay(const EEndPlayReason::Type reason);
	bool HasBeenInitialized() const { return bHasBeenInitialized; }
	bool HasBegunPlay() const { return bHasBegunPlay; }
	virtual void OnComponentCreated() {}
	virtual void OnComponentDestroyed(bool destroyingHierarchy);
	virtual void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction);
	/** The owner switched the collision of all its parts. */
	virtual void OnActorEnableCollisionChanged() {}

	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveBeginPlay();
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveEndPlay(EEndPlayReason::Type EndPlayReason);
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveTick(float DeltaSeconds);

	// Activation: whether the component does its work. Apart from registration, ticking and visibility.

	virtual void Activate(bool reset = false);
	virtual void Deactivate();
	virtual bool ShouldActivate() const { return !bIsActive; }
	virtual void SetActive(bool active, bool reset = false);
	virtual void SetAutoActivate(bool autoActivate);
	bool IsActive() const { return bIsActive; }

	// Ticking.

	virtual void SetComponentTickEnabled(bool enabled);
	bool IsComponentTickEnabled() const { return PrimaryComponentTick.IsTickFunctionEnabled(); }
	void SetComponentTickInterval(float seconds) { PrimaryComponentTick.TickInterval = seconds; }
	void AddTickPrerequisiteActor(AActor* actor);
	void RemoveTickPrerequisiteActor(AActor* actor);

	// Physics state: hooks that every component has, with or without a body.

	void CreatePhysicsState(bool allowDeferral = false);
	void DestroyPhysicsState();
	void RecreatePhysicsState();
	bool IsPhysicsStateCreated() const { return bPhysicsStateCreated; }
	virtual bool ShouldCreatePhysicsState() const { return false; }
	virtual bool HasValidPhysicsState() const { return false; }

	// Render state.

	/** The picture is out of date; it is made anew at the end of the frame. From any thread, like the other marks. */
	void MarkRenderStateDirty();
	// Nothing draws, so there is nothing to bring up to date.
	void MarkRenderTransformDirty() {}
	void MarkRenderDynamicDataDirty() {}
	void MarkRenderInstancesDirty() {}
	void RecreateRenderState_Concurrent();
	bool IsRenderStateCreated() const { return bRenderStateCreated; }
	bool IsRenderStateDirty() const { return bRenderStateDirty; }
	virtual bool ShouldCreateRenderState() const { return false; }

	// Replication.

	/** At any time on the server; one made at run time is then made on clients too. */
	void SetIsReplicated(bool replicate);
	bool GetIsReplicated() const { return bReplicates; }
	/** Constructors only. */
	void SetIsReplicatedByDefault(bool replicate) { bReplicates = replicate; }
	/** References reach it by its name below the owner, replicated or not. Say so before it is registered, on both sides. */
	void SetNetAddressable() { bNetAddressable = true; }
	bool IsNameStableForNetworking() const override;
	bool IsSupportedForNetworking() const override;
	/** As those of the owner. */
	int32 GetFunctionCallspace(UFunction* function, FFrame* stack) override;
	bool CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack) override;
	ENetMode GetNetMode() const;
	bool IsNetMode(ENetMode mode) const { return GetNetMode() == mode; }
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const override;

	// Objects.

	bool Rename(const TCHAR* newName = nullptr, UObject* newOuter = nullptr, uint32 flags = 0) override;
	void BeginDestroy() override;

	UPROPERTY()
	FActorComponentTickFunction PrimaryComponentTick;
	/** What code looks components up by; the first match wins. */
	UPROPERTY()
	TArray<FName> ComponentTags;
	UPROPERTY()
	FActorComponentActivatedSignature OnComponentActivated;
	UPROPERTY()
	FActorComponentDeactivateSignature OnComponentDeactivated;
	EComponentCreationMethod CreationMethod = EComponentCreationMethod::Native;

	/** Registered with its actor. Off: somebody registers it by hand. */
	UPROPERTY()
	uint8 bAutoRegister : 1 = true;
	UPROPERTY()
	uint8 bAutoActivate : 1 = false;
	UPROPERTY()
	uint8 bWantsInitializeComponent : 1 = false;
	/** Recorded for whoever builds navigation. */
	UPROPERTY()
	uint8 bCanEverAffectNavigation : 1 = false;

protected:
	/** On every registration, previews included. */
	virtual void OnRegister();
	virtual void OnUnregister();
	virtual void OnCreatePhysicsState();
	virtual void OnDestroyPhysicsState();
	virtual void CreateRenderState_Concurrent();
	virtual void DestroyRenderState_Concurrent();
	/** Between the old physics state and the new one: what hangs on it need not end. */
	bool IsRecreatingPhysicsState() const { return bIsRecreatingPhysicsState; }
	virtual void RegisterComponentTickFunctions(bool enable);
	void SetupActorComponentTickFunction(FTickFunction* tickFunction);

	UFUNCTION()
	virtual void OnRep_IsActive();

	UPROPERTY(ReplicatedUsing = OnRep_IsActive)
	uint8 bIsActive : 1 = false;
	UPROPERTY(Replicated)
	uint8 bReplicates : 1 = false;

private:
	friend class AActor;

	void ExecuteRegister(UWorld* world);
	void ExecuteUnregister();
	/** Begins play when the owner has: what a component made late catches up with. */
	void CatchUpWithOwner();

	// Other threads read these while the game thread writes what stands beside them.

	TAtomic<bool> bRegistered = false;
	TAtomic<bool> bRenderStateDirty = false;

	uint8 bNetAddressable : 1 = false;
	uint8 bHasBeenInitialized : 1 = false;
	uint8 bHasBegunPlay : 1 = false;
	uint8 bIsBeingDestroyed : 1 = false;
	uint8 bPhysicsStateCreated : 1 = false;
	uint8 bIsRecreatingPhysicsState : 1 = false;
	uint8 bRenderStateCreated : 1 = false;

	AActor* OwnerPrivate = nullptr;
	UWorld* WorldPrivate = nullptr;
};

/** For lists of components that are over with their function. Made from an actor, it holds what the actor has of the class. */
template <typename T, uint32 InlineCount = 24>
struct TInlineComponentArray : TArray<T, TInlineAllocator<InlineCount>>
{
	TInlineComponentArray() = default;
	template <typename Actor>
	explicit TInlineComponentArray(const Actor* actor)
	{
		if (actor)
		{
			actor->GetComponents(*this);
		}
	}
};
