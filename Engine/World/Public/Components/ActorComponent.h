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
 * A part of an actor. The owner is the nearest actor in the chain of outers.
 *
 * The component takes part in the game while it is registered. It can be unregistered and registered again.
 */
UCLASS(DefaultToInstanced, Abstract)
class ENGINE_API UActorComponent : public UObject
{
	GENERATED_BODY()

public:
	explicit UActorComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	AActor* GetOwner() const { return OwnerPrivate; }
	template <typename T>
	T* GetOwner() const
	{
		return Cast<T>(OwnerPrivate);
	}
	/** Returns the world in which the component is registered, otherwise the owner's world. */
	UWorld* GetWorld() const final;
	/** Returns the owner's level. */
	ULevel* GetComponentLevel() const;
	bool ComponentHasTag(FName tag) const { return ComponentTags.Contains(tag); }

	void RegisterComponent();
	void RegisterComponentWithWorld(UWorld* world);
	void UnregisterComponent();
	void ReregisterComponent();
	bool IsRegistered() const { return bRegistered; }
	/**
	 * Unregisters the component and removes it from its owner and parent immediately. With promoteChildren, its children are attached to
	 * its parent.
	 */
	virtual void DestroyComponent(bool promoteChildren = false);
	bool IsBeingDestroyed() const { return bIsBeingDestroyed; }

	// Overrides of the following functions have to call the base function.

	virtual void InitializeComponent();
	virtual void UninitializeComponent();
	virtual void BeginPlay();
	virtual void EndPlay(const EEndPlayReason::Type reason);
	bool HasBeenInitialized() const { return bHasBeenInitialized; }
	bool HasBegunPlay() const { return bHasBegunPlay; }
	virtual void OnComponentCreated() {}
	virtual void OnComponentDestroyed(bool destroyingHierarchy);
	virtual void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction);
	/** Called when the collision of the whole owner was switched on or off. */
	virtual void OnActorEnableCollisionChanged() {}

	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveBeginPlay();
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveEndPlay(EEndPlayReason::Type EndPlayReason);
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveTick(float DeltaSeconds);

	// Activation: whether the component does its work. Independent of registration, ticking and visibility.

	virtual void Activate(bool reset = false);
	virtual void Deactivate();
	virtual bool ShouldActivate() const { return !bIsActive; }
	virtual void SetActive(bool active, bool reset = false);
	virtual void SetAutoActivate(bool autoActivate);
	bool IsActive() const { return bIsActive; }

	virtual void SetComponentTickEnabled(bool enabled);
	bool IsComponentTickEnabled() const { return PrimaryComponentTick.IsTickFunctionEnabled(); }
	void SetComponentTickInterval(float seconds) { PrimaryComponentTick.TickInterval = seconds; }
	void AddTickPrerequisiteActor(AActor* actor);
	void RemoveTickPrerequisiteActor(AActor* actor);

	// Physics state. These functions do nothing for components that have no physics state (see ShouldCreatePhysicsState).

	void CreatePhysicsState(bool allowDeferral = false);
	void DestroyPhysicsState();
	void RecreatePhysicsState();
	bool IsPhysicsStateCreated() const { return bPhysicsStateCreated; }
	virtual bool ShouldCreatePhysicsState() const { return false; }
	virtual bool HasValidPhysicsState() const { return false; }

	/** Schedules the render state to be created again at the end of the frame. Can be called on any thread. */
	void MarkRenderStateDirty();
	// Empty, because the headless engine draws no pictures.
	void MarkRenderTransformDirty() {}
	void MarkRenderDynamicDataDirty() {}
	void MarkRenderInstancesDirty() {}
	void RecreateRenderState_Concurrent();
	bool IsRenderStateCreated() const { return bRenderStateCreated; }
	bool IsRenderStateDirty() const { return bRenderStateDirty; }
	virtual bool ShouldCreateRenderState() const { return false; }

	/** Can be called on the server at any time. If the server created the component at run time, clients create it, too. */
	void SetIsReplicated(bool replicate);
	bool GetIsReplicated() const { return bReplicates; }
	/** Must only be called in constructors. */
	void SetIsReplicatedByDefault(bool replicate) { bReplicates = replicate; }
	/** Lets network references find an unreplicated component by name. Call it before registration, on server and clients. */
	void SetNetAddressable() { bNetAddressable = true; }
	bool IsNameStableForNetworking() const override;
	bool IsSupportedForNetworking() const override;
	/** A remote call on a component uses the role and the connection of the owner. */
	int32 GetFunctionCallspace(UFunction* function, FFrame* stack) override;
	bool CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack) override;
	ENetMode GetNetMode() const;
	bool IsNetMode(ENetMode mode) const { return GetNetMode() == mode; }
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const override;

	bool Rename(const TCHAR* newName = nullptr, UObject* newOuter = nullptr, uint32 flags = 0) override;
	void BeginDestroy() override;

	UPROPERTY()
	FActorComponentTickFunction PrimaryComponentTick;
	/** Tags by which code finds this component. If several components match, the first one is used. */
	UPROPERTY()
	TArray<FName> ComponentTags;
	UPROPERTY()
	FActorComponentActivatedSignature OnComponentActivated;
	UPROPERTY()
	FActorComponentDeactivateSignature OnComponentDeactivated;
	EComponentCreationMethod CreationMethod = EComponentCreationMethod::Native;

	/** True if the component is registered together with its actor. If false, game code has to call RegisterComponent. */
	UPROPERTY()
	uint8 bAutoRegister : 1 = true;
	UPROPERTY()
	uint8 bAutoActivate : 1 = false;
	UPROPERTY()
	uint8 bWantsInitializeComponent : 1 = false;
	/** True if the component can affect navigation. Not used by the engine. */
	UPROPERTY()
	uint8 bCanEverAffectNavigation : 1 = false;

protected:
	virtual void OnRegister();
	virtual void OnUnregister();
	virtual void OnCreatePhysicsState();
	virtual void OnDestroyPhysicsState();
	virtual void CreateRenderState_Concurrent();
	virtual void DestroyRenderState_Concurrent();
	/** Returns true while RecreatePhysicsState replaces the physics state. Existing overlaps are kept during that time. */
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
	/** Initializes the component and begins its play, as far as the owner has done so. */
	void CatchUpWithOwner();

	// Atomic instead of bit fields, because worker threads read these two values while the game thread may change them.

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

/** List of an actor's components of class T. Meant for local variables, because short lists need no heap memory. */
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
