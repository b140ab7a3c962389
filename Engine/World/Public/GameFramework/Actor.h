#pragma once

#include "CoreMinimal.h"
#include "Engine/EngineBaseTypes.h"
#include "Engine/EngineTypes.h"
#include "Engine/ReplicatedState.h"
#include "Templates/Casts.h"
#include "Templates/SubclassOf.h"
#include "UObject/CoreNetTypes.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/ScriptDelegates.h"
#include "UObject/WeakObjectPtr.h"
#include "Actor.generated.h"

class AController;
class APawn;
class APlayerController;
class FDebugDisplayInfo;
class FServedActor;
class FTimerManager;
class IRepChangedPropertyTracker;
class UActorComponent;
class UBlueprintGeneratedClass;
class UCanvas;
class UDamageType;
class UGameInstance;
class UInputComponent;
class UInterface;
class ULevel;
class UNetConnection;
class UNetDriver;
class UPrimitiveComponent;
class USceneComponent;
class USCS_Node;
class USimpleConstructionScript;
class UWorld;
struct FActorSpawnParameters;
struct FDamageEvent;
struct FHitResult;
struct FMinimalViewInfo;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FActorDestroyedSignature, AActor*, DestroyedActor);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FActorEndPlaySignature, AActor*, Actor, EEndPlayReason::Type, EndPlayReason);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_FourParams(
	FActorHitSignature, AActor*, SelfActor, AActor*, OtherActor, FVector, NormalImpulse, const FHitResult&, Hit);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_FiveParams(FTakeAnyDamageSignature, AActor*, DamagedActor, float, Damage, const UDamageType*,
	DamageType, AController*, InstigatedBy, AActor*, DamageCauser);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_NineParams(FTakePointDamageSignature, AActor*, DamagedActor, float, Damage, AController*,
	InstigatedBy, FVector, HitLocation, UPrimitiveComponent*, FHitComponent, FName, BoneName, FVector, ShotFromDirection,
	const UDamageType*, DamageType, AActor*, DamageCauser);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_SevenParams(FTakeRadialDamageSignature, AActor*, DamagedActor, float, Damage,
	const UDamageType*, DamageType, FVector, Origin, const FHitResult&, HitInfo, AController*, InstigatedBy, AActor*,
	DamageCauser);

/**
 * An object in a world, with components and a life cycle: spawn, construction, begin play, end play.
 *
 * The root component has the actor's transform. Only `Destroy` removes the actor permanently. An actor also ends play when its level is
 * removed, but returns with the level.
 */
UCLASS(Blueprintable, Config = Engine)
class ENGINE_API AActor : public UObject
{
	GENERATED_BODY()

public:
	explicit AActor(const FObjectInitializer& initializer = FObjectInitializer::Get());

	// ---- Life cycle, in order (Actor.cpp). Overrides have to call the base function ----

	/** Called after a spawn has placed the actor and created its native components, before other code can use it. */
	virtual void PostActorCreated() {}
	/** Finishes a deferred spawn. With isDefaultTransform, the actor keeps its spawn transform. */
	void FinishSpawning(const FTransform& transform, bool isDefaultTransform = false);
	virtual void OnConstruction(const FTransform& transform) {}
	virtual void PreInitializeComponents();
	virtual void PostInitializeComponents();
	/** Begins play for an actor with bDeferBeginPlay. Does nothing for other actors or on a second call. */
	void DeferredBeginPlay();
	/** Calls BeginPlay, unless the actor is already in play or bDeferBeginPlay is set. */
	void DispatchBeginPlay(bool fromLevelStreaming = false);
	/** Returns true after AActor::BeginPlay has run. */
	bool HasActorBegunPlay() const { return ActorHasBegunPlay == EActorBeginPlayState::HasBegunPlay; }
	bool IsActorBeginningPlay() const { return ActorHasBegunPlay == EActorBeginPlayState::BeginningPlay; }
	bool IsActorInitialized() const { return bActorInitialized; }
	/** Ends play without destroying the actor. Called when its level or world ends. */
	void RouteEndPlay(const EEndPlayReason::Type reason);
	/** Destroys the actor immediately, but frees its memory later. Returns false if the actor must not be destroyed. */
	bool Destroy(bool netForce = false, bool shouldModifyLevel = true);
	/** Called when the actor is destroyed. The base function ends play and raises `OnDestroyed`. */
	virtual void Destroyed();
	bool IsActorBeingDestroyed() const { return bActorIsBeingDestroyed; }
	bool IsPendingKillPending() const { return bActorIsBeingDestroyed || !IsValid(this); }

	/** Destroys the actor after this many seconds of world time. Each call replaces the time of the previous call. 0 means never. */
	virtual void SetLifeSpan(float seconds);
	virtual float GetLifeSpan() const;
	virtual void LifeSpanExpired();

	UFUNCTION(BlueprintImplementableEvent)
	void UserConstructionScript();
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveBeginPlay();
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveTick(float DeltaSeconds);
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveEndPlay(EEndPlayReason::Type EndPlayReason);
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveDestroyed();

	/** Raised only by `Destroy`, not when a level is removed. */
	UPROPERTY(BlueprintAssignable)
	FActorDestroyedSignature OnDestroyed;
	UPROPERTY(BlueprintAssignable)
	FActorEndPlaySignature OnEndPlay;

	/** Defines what happens if the spawn location is blocked. The spawn parameters can override this value. */
	UPROPERTY()
	ESpawnActorCollisionHandlingMethod SpawnCollisionHandlingMethod = ESpawnActorCollisionHandlingMethod::AlwaysSpawn;
	/** If set before the spawn is finished, the actor begins play only in DeferredBeginPlay, which clears the flag. */
	uint8 bDeferBeginPlay : 1 = false;

	// ---- Ticking (Actor.cpp) ----

	virtual void Tick(float deltaSeconds);
	virtual void TickActor(float deltaTime, ELevelTick tickType, FActorTickFunction& thisTickFunction);
	void SetActorTickEnabled(bool enabled);
	bool IsActorTickEnabled() const { return PrimaryActorTick.IsTickFunctionEnabled(); }
	void SetActorTickInterval(float seconds) { PrimaryActorTick.TickInterval = seconds; }
	float GetActorTickInterval() const { return PrimaryActorTick.TickInterval; }
	void AddTickPrerequisiteActor(AActor* actor);
	void RemoveTickPrerequisiteActor(AActor* actor);

	UPROPERTY()
	FActorTickFunction PrimaryActorTick;
	UPROPERTY()
	float CustomTimeDilation = 1.f;

	// ---- World, owner and instigator (Actor.cpp) ----

	UWorld* GetWorld() const final;
	ULevel* GetLevel() const;
	template <typename T>
	T* GetGameInstance() const
	{
		return Cast<T>(GetGameInstance());
	}
	UGameInstance* GetGameInstance() const;
	/** The actor must have a world. */
	FTimerManager& GetWorldTimerManager() const;
	virtual void SetOwner(AActor* owner);
	AActor* GetOwner() const { return Owner; }
	template <typename T>
	T* GetOwner() const
	{
		return Cast<T>(GetOwner());
	}
	bool IsOwnedBy(const AActor* other) const;
	void SetInstigator(APawn* instigator);
	APawn* GetInstigator() const { return Instigator; }
	template <typename T>
	T* GetInstigator() const
	{
		return Cast<T>(GetInstigator());
	}
	AController* GetInstigatorController() const;
	bool ActorHasTag(FName tag) const { return Tags.Contains(tag); }
	float GetGameTimeSinceCreation() const;

	UPROPERTY()
	TArray<FName> Tags;
	/** World time at which the actor was created. */
	double CreationTime = 0;

	// ---- Components (ActorComponents.cpp), in order of creation, which is the same on server and clients ----

	const TArray<UActorComponent*>& GetComponents() const { return OwnedComponents; }
	template <typename T, typename Allocator>
	void GetComponents(TArray<T*, Allocator>& outComponents, bool includeFromChildActors = false) const
	{
		outComponents.Reset();
		for (UActorComponent* component : OwnedComponents)
		{
			if (T* match = Cast<T>(component))
			{
				outComponents.Add(match);
			}
		}
	}
	template <typename T, typename Allocator>
	void GetComponents(TArray<TObjectPtr<T>, Allocator>& outComponents, bool includeFromChildActors = false) const
	{
		outComponents.Reset();
		for (UActorComponent* component : OwnedComponents)
		{
			if (T* match = Cast<T>(component))
			{
				outComponents.Add(match);
			}
		}
	}
	template <typename T, typename Function>
	void ForEachComponent(bool includeFromChildActors, Function&& function) const
	{
		for (UActorComponent* component : OwnedComponents)
		{
			if (T* match = Cast<T>(component))
			{
				function(match);
			}
		}
	}
	UActorComponent* FindComponentByClass(const TSubclassOf<UActorComponent> type) const;
	template <typename T>
	T* FindComponentByClass() const
	{
		return static_cast<T*>(FindComponentByClass(T::StaticClass()));
	}
	TArray<UActorComponent*> GetComponentsByTag(TSubclassOf<UActorComponent> type, FName tag) const;
	void AddOwnedComponent(UActorComponent* component);
	void RemoveOwnedComponent(UActorComponent* component);
	USceneComponent* GetRootComponent() const { return RootComponent; }
	/** Replaces the root, also at run time. Returns false if the component belongs to another actor. */
	bool SetRootComponent(USceneComponent* component);
	virtual void RegisterAllComponents();
	virtual void UnregisterAllComponents(bool forReregister = false);
	virtual void PreRegisterAllComponents() {}
	virtual void PostRegisterAllComponents() {}
	virtual void PostUnregisterAllComponents() {}
	/** Returns true while UserConstructionScript and OnConstruction run, and while components from content files are being created. */
	bool IsRunningUserConstructionScript() const { return bRunningUserConstructionScript; }

	// ---- Transform (ActorPlace.cpp). Actors without a root component use CachedActorTransform ----

	const FTransform& GetActorTransform() const { return GetTransform(); }
	const FTransform& GetTransform() const;
	FVector GetActorLocation() const { return GetTransform().GetLocation(); }
	FRotator GetActorRotation() const { return GetTransform().Rotator(); }
	FQuat GetActorQuat() const { return GetTransform().GetRotation(); }
	FVector GetActorScale() const { return GetTransform().GetScale3D(); }
	FVector GetActorScale3D() const { return GetActorScale(); }
	FVector GetActorForwardVector() const { return GetTransform().GetUnitAxis(EAxis::X); }
	FVector GetActorRightVector() const { return GetTransform().GetUnitAxis(EAxis::Y); }
	FVector GetActorUpVector() const { return GetTransform().GetUnitAxis(EAxis::Z); }
	virtual FVector GetVelocity() const;
	float GetDistanceTo(const AActor* other) const;

	bool SetActorLocation(const FVector& location, bool sweep = false, FHitResult* outSweepHit = nullptr,
		ETeleportType teleport = ETeleportType::None);
	bool SetActorRotation(const FRotator& rotation, ETeleportType teleport = ETeleportType::None);
	bool SetActorRotation(const FQuat& rotation, ETeleportType teleport = ETeleportType::None);
	bool SetActorLocationAndRotation(const FVector& location, const FRotator& rotation, bool sweep = false,
		FHitResult* outSweepHit = nullptr, ETeleportType teleport = ETeleportType::None);
	bool SetActorLocationAndRotation(const FVector& location, const FQuat& rotation, bool sweep = false,
		FHitResult* outSweepHit = nullptr, ETeleportType teleport = ETeleportType::None);
	bool SetActorTransform(const FTransform& transform, bool sweep = false, FHitResult* outSweepHit = nullptr,
		ETeleportType teleport = ETeleportType::None);
	void SetActorScale3D(const FVector& scale);
	void SetActorRelativeLocation(const FVector& location, bool sweep = false, FHitResult* outSweepHit = nullptr,
		ETeleportType teleport = ETeleportType::None);
	void SetActorRelativeRotation(const FRotator& rotation, bool sweep = false, FHitResult* outSweepHit = nullptr,
		ETeleportType teleport = ETeleportType::None);
	void AddActorWorldOffset(const FVector& delta, bool sweep = false, FHitResult* outSweepHit = nullptr,
		ETeleportType teleport = ETeleportType::None);
	/** Returns false if there is no room. With `noCheck`, the location is not tested. */
	virtual bool TeleportTo(const FVector& location, const FRotator& rotation, bool isATest = false, bool noCheck = false);
	/** Called by all code that moves actors. On the server, calls FellOutOfWorld and returns false below the map's `KillZ`. */
	bool CheckStillInWorld();
	/** Called on the server when the actor is below the map's `KillZ`. The base function destroys the actor. */
	virtual void FellOutOfWorld(const UDamageType& damageType);

	/** Returns false if one of the actors has no root component. */
	bool AttachToActor(AActor* parent, const FAttachmentTransformRules& rules, FName socket = NAME_None);
	bool AttachToComponent(USceneComponent* parent, const FAttachmentTransformRules& rules, FName socket = NAME_None);
	void DetachFromActor(const FDetachmentTransformRules& rules);
	AActor* GetAttachParentActor() const;
	void GetAttachedActors(
		TArray<AActor*>& outActors, bool resetArray = true, bool recursivelyIncludeAttachedActors = false) const;
	bool IsAttachedTo(const AActor* other) const;

	/**
	 * These functions combine the bounds of all components. Components whose collision is used only for queries also count as colliding.
	 */
	virtual void GetActorBounds(
		bool onlyCollidingComponents, FVector& outOrigin, FVector& outExtent, bool includeFromChildActors = false) const;
	virtual FBox GetComponentsBoundingBox(bool nonColliding = false, bool includeFromChildActors = false) const;
	virtual FBox CalculateComponentsBoundingBoxInLocalSpace(bool nonColliding = false, bool includeFromChildActors = false) const;

	/** Transform of an actor without a root component. */
	UPROPERTY(ReplicatedUsing = OnRep_CachedActorTransform)
	FTransform CachedActorTransform = FTransform::Identity;
	uint8 bHasCachedActorTransform : 1 = false;
	UFUNCTION()
	virtual void OnRep_CachedActorTransform();

	// ---- Drawing (ActorVisibility.cpp in Engine/Visuals) ----

	/** Notifies all components. Attached actors are not hidden. */
	virtual void SetActorHiddenInGame(bool hidden);
	bool IsHidden() const { return bHidden; }
	/** Sets the flag without notifying the components. */
	void SetHidden(bool hidden);
	/** Returns the latest render time of the actor's components. */
	virtual float GetLastRenderTime() const;
	bool WasRecentlyRendered(float tolerance = 0.2f) const;
	void MarkComponentsRenderStateDirty();
	/** Returns the view of the first active camera component, otherwise the view from the actor's eyes. */
	virtual void CalcCamera(float deltaTime, FMinimalViewInfo& outView);
	virtual void GetActorEyesViewPoint(FVector& outLocation, FRotator& outRotation) const;

	// ---- Collision (ActorCollision.cpp in Engine/Physics) ----

	/** Enables or disables collision. While it is disabled, all components report NoCollision, but keep their own settings. */
	void SetActorEnableCollision(bool enable);
	bool GetActorEnableCollision() const { return bActorEnableCollision; }
	void DisableComponentsSimulatePhysics();
	void GetOverlappingActors(TArray<AActor*>& outActors, TSubclassOf<AActor> filter = nullptr) const;
	void GetOverlappingComponents(TArray<UPrimitiveComponent*>& outComponents) const;
	void UpdateOverlaps(bool doNotifies = true);
	virtual void NotifyHit(UPrimitiveComponent* myComponent, AActor* other, UPrimitiveComponent* otherComponent, bool selfMoved,
		FVector location, FVector normal, FVector normalImpulse, const FHitResult& hit);
	virtual void GetSimpleCollisionCylinder(float& outRadius, float& outHalfHeight) const;
	float GetSimpleCollisionRadius() const;
	float GetSimpleCollisionHalfHeight() const;
	virtual bool CanBeBaseForCharacter(APawn* pawn) const;

	UPROPERTY(BlueprintAssignable)
	FActorHitSignature OnActorHit;

	// ---- Damage (ActorDamage.cpp) ----

	/** Returns the damage, which may be less than `amount` in an explosion. Instigator, causer and damage type may be null. */
	virtual float TakeDamage(float amount, const FDamageEvent& damageEvent, AController* eventInstigator, AActor* damageCauser);
	bool CanBeDamaged() const { return bCanBeDamaged; }
	void SetCanBeDamaged(bool canBeDamaged);

	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveAnyDamage(float Damage, const UDamageType* DamageType, AController* InstigatedBy, AActor* DamageCauser);
	UFUNCTION(BlueprintImplementableEvent)
	void ReceivePointDamage(float Damage, const UDamageType* DamageType, FVector HitLocation, FVector HitNormal,
		UPrimitiveComponent* HitComponent, FName BoneName, FVector ShotFromDirection, AController* InstigatedBy,
		AActor* DamageCauser, const FHitResult& HitInfo);
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveRadialDamage(float DamageReceived, const UDamageType* DamageType, FVector Origin, const FHitResult& HitInfo,
		AController* InstigatedBy, AActor* DamageCauser);

	UPROPERTY(BlueprintAssignable)
	FTakeAnyDamageSignature OnTakeAnyDamage;
	UPROPERTY(BlueprintAssignable)
	FTakePointDamageSignature OnTakePointDamage;
	UPROPERTY(BlueprintAssignable)
	FTakeRadialDamageSignature OnTakeRadialDamage;

	// ---- Input and debug text (ActorInput.cpp in Engine/UI) ----

	/** Creates the actor's input component if necessary and puts it on top of the player's input stack. */
	virtual void EnableInput(APlayerController* controller);
	virtual void DisableInput(APlayerController* controller);
	virtual void CreateInputComponent(TSubclassOf<UInputComponent> type);
	virtual void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos);
	virtual void PostRenderFor(APlayerController* controller, UCanvas* canvas, FVector cameraPosition, FVector cameraDirection) {}

	UPROPERTY(Transient)
	TObjectPtr<UInputComponent> InputComponent;
	UPROPERTY()
	int32 InputPriority = 0;
	UPROPERTY()
	uint8 bBlockInput : 1 = false;

	// ---- Roles and replication (ActorReplication.cpp in Engine/Net) ----

	bool HasAuthority() const { return Role == ROLE_Authority; }
	ENetRole GetLocalRole() const { return Role; }
	ENetRole GetRemoteRole() const { return RemoteRole; }
	void SetRole(ENetRole role) { Role = role; }
	void SetAutonomousProxy(bool autonomous, bool allowForcePropertyCompare = true);
	ENetMode GetNetMode() const;
	bool IsNetMode(ENetMode mode) const { return GetNetMode() == mode; }
	/** Returns null in a standalone game. */
	UNetDriver* GetNetDriver() const;
	/** Returns the connection of the player who owns the actor, directly or through other owners. */
	virtual UNetConnection* GetNetConnection() const;
	virtual bool HasLocalNetOwner() const;

	bool GetIsReplicated() const { return bReplicates; }
	void SetReplicates(bool replicates);
	void SetReplicateMovement(bool replicateMovement);
	bool IsReplicatingMovement() const { return bReplicateMovement; }
	void SetNetDormancy(ENetDormancy dormancy);
	/** Sends all changes in the next net pass. A dormant actor stays dormant afterwards. */
	void FlushNetDormancy();
	/** Sends the actor in the next net pass, regardless of its update frequency. Flushes dormant actors. */
	virtual void ForceNetUpdate();
	/** Stops replication. Clients keep the actor and get authority over it. */
	virtual void TearOff();
	virtual void TornOff() {}
	bool GetTearOff() const { return bTearOff; }

	virtual bool IsNetRelevantFor(const AActor* realViewer, const AActor* viewTarget, const FVector& sourceLocation) const;
	virtual bool IsRelevancyOwnerFor(const AActor* replicated, const AActor* owner, const AActor* connectionActor) const;
	/** Called on the server once per net pass, before the actor is sent to any client. */
	virtual void PreReplication(IRepChangedPropertyTracker& changedPropertyTracker);
	/** Called on the server when the actor was removed from the client of this connection. */
	virtual void NotifyActorChannelClosedForNetConnection(UNetConnection* connection) {}

	/** Returns where a called function has to run: here, on the other side, on both or nowhere. */
	int32 GetFunctionCallspace(UFunction* function, FFrame* stack) override;
	bool CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack) override;

	/** Server: replicates the object until RemoveReplicatedSubObject is called. */
	void AddReplicatedSubObject(UObject* object, ELifetimeCondition condition = COND_None);
	void RemoveReplicatedSubObject(UObject* object);
	bool IsReplicatedSubObjectRegistered(const UObject* object) const;

	/** Called on a client after the first values were received. */
	virtual void PostNetInit();
	virtual void PreNetReceive() {}
	virtual void PostNetReceive() {}
	virtual void PostNetReceiveLocationAndRotation();
	virtual void PostNetReceiveVelocity(const FVector& velocity) {}
	virtual void GatherCurrentMovement();
	const FRepMovement& GetReplicatedMovement() const { return ReplicatedMovement; }

	UFUNCTION()
	virtual void OnRep_Owner() {}
	UFUNCTION()
	virtual void OnRep_Instigator() {}
	UFUNCTION()
	virtual void OnRep_ReplicatedMovement();
	UFUNCTION()
	virtual void OnRep_AttachmentReplication();
	UFUNCTION()
	virtual void OnRep_ReplicateMovement() {}
	UFUNCTION()
	virtual void OnRep_Hidden();

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const override;
	bool IsSupportedForNetworking() const override;
	bool IsNameStableForNetworking() const override;

	UPROPERTY()
	TEnumAsByte<ENetDormancy> NetDormancy = DORM_Awake;
	UPROPERTY()
	float NetCullDistanceSquared = 225000000.f;
	/** Updates per second. */
	UPROPERTY()
	float NetUpdateFrequency = 100.f;
	/** Has no effect, because the settings of the replication graph decide which actors are sent first. */
	UPROPERTY()
	float NetPriority = 1.f;
	UPROPERTY()
	uint8 bAlwaysRelevant : 1 = false;
	UPROPERTY()
	uint8 bOnlyRelevantToOwner : 1 = false;
	UPROPERTY()
	uint8 bNetUseOwnerRelevancy : 1 = false;
	/** True if clients load this map actor with the map. Otherwise, the server replicates it. */
	UPROPERTY()
	uint8 bNetLoadOnClient : 1 = true;
	/** True if the actor was loaded with the level, so that server and clients find it by its path. */
	uint8 bNetStartup : 1 = false;

	// ---- Garbage collection and saving ----

	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);

	/** Flag for the code that saves the world. The engine neither sets nor reads it. */
	uint8 bSaveMarker : 1 = false;

protected:
	virtual void BeginPlay();
	virtual void EndPlay(const EEndPlayReason::Type reason);
	virtual void RegisterActorTickFunctions(bool enable);

	UPROPERTY()
	TObjectPtr<USceneComponent> RootComponent;
	UPROPERTY(ReplicatedUsing = OnRep_Owner)
	TObjectPtr<AActor> Owner;
	UPROPERTY(ReplicatedUsing = OnRep_Instigator)
	TObjectPtr<APawn> Instigator;
	UPROPERTY(ReplicatedUsing = OnRep_Hidden)
	uint8 bHidden : 1 = false;
	UPROPERTY(Replicated)
	uint8 bCanBeDamaged : 1 = true;
	UPROPERTY(Replicated)
	uint8 bTearOff : 1 = false;
	UPROPERTY()
	uint8 bReplicates : 1 = false;
	UPROPERTY(ReplicatedUsing = OnRep_ReplicateMovement)
	uint8 bReplicateMovement : 1 = false;
	UPROPERTY()
	uint8 bActorEnableCollision : 1 = true;
	UPROPERTY()
	float InitialLifeSpan = 0.f;

private:
	friend class ULevel;
	friend class UWorld;
	friend class UActorComponent;
	friend class FNetServer;
	friend class FServedActor;
	friend class FServerLine;
	friend class FMapBuilder;

	enum class EActorBeginPlayState : uint8
	{
		HasNotBegunPlay,
		BeginningPlay,
		HasBegunPlay
	};

	void PostSpawnInitialize(const FTransform& transform, const FActorSpawnParameters& parameters);
	void PlaceRoot(const FTransform& transform);
	void RunConstructionScripts(const FTransform& transform);
	void InitializeForPlay();

	void CreateContentComponents(const FTransform& transform);
	UActorComponent* CreateContentComponent(const USCS_Node& node, const UBlueprintGeneratedClass& declaring,
		const UBlueprintGeneratedClass& actual, const FTransform& transform);
	USceneComponent* FindContentParent(const USCS_Node& node, const USimpleConstructionScript& script) const;
	void InitializeComponents();
	void BeginPlayOfComponents();
	void EndPlayOfComponents(const EEndPlayReason::Type reason);
	void DestroyComponents();

	UPROPERTY(ReplicatedUsing = OnRep_ReplicatedMovement)
	FRepMovement ReplicatedMovement;
	UPROPERTY(ReplicatedUsing = OnRep_AttachmentReplication)
	FRepAttachment AttachmentReplication;

	/** Not a UPROPERTY, because new actors must not copy the default object's list. AddReferencedObjects keeps the components alive. */
	TArray<UActorComponent*> OwnedComponents;
	/** An object within this actor that is replicated but is no component. */
	struct FReplicatedSubObject
	{
		FWeakObjectPtr Object;
		ELifetimeCondition Condition;
	};
	TArray<FReplicatedSubObject> ReplicatedSubObjects;
	/** Increased whenever the list of replicated components and subobjects changes. */
	uint32 ReplicatedPartsVersion = 0;
	/** Replication data of this actor. Null on clients, and for actors that are not replicated. */
	FServedActor* ServedActor = nullptr;
	void AddServedReferences(FReferenceCollector& collector);
	/** Index of this actor in the level's list of actors. Makes it possible to remove the actor without a search. */
	int32 LevelIndex = INDEX_NONE;
	FTimerHandle TimerHandle_LifeSpanExpired;

	TEnumAsByte<ENetRole> Role = ROLE_Authority;
	TEnumAsByte<ENetRole> RemoteRole = ROLE_None;
	EActorBeginPlayState ActorHasBegunPlay = EActorBeginPlayState::HasNotBegunPlay;
	uint8 bActorIsBeingDestroyed : 1 = false;
	uint8 bActorInitialized : 1 = false;
	uint8 bHasFinishedSpawning : 1 = false;
	uint8 bRunningUserConstructionScript : 1 = false;
	uint8 bRoutingEndPlay : 1 = false;
	uint8 bDestroyedWasCalled : 1 = false;
	ESpawnActorScaleMethod SpawnScaleMethod = ESpawnActorScaleMethod::MultiplyWithRoot;
};
