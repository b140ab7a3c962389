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
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FActorBeginOverlapSignature, AActor*, OverlappedActor, AActor*, OtherActor);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FActorEndOverlapSignature, AActor*, OverlappedActor, AActor*, OtherActor);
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
 * Whatever has a life in a world: made, finished, begun, ended.
 *
 * Its place is that of its root component, its parts are its components, and its level keeps it alive. Only `Destroy` ends it for
 * good; a level that leaves ends its actors too, but they may come back.
 */
UCLASS(Blueprintable, Config = Engine)
class ENGINE_API AActor : public UObject
{
	GENERATED_BODY()

public:
	explicit AActor(const FObjectInitializer& initializer = FObjectInitializer::Get());

	// ---- Life, in its order (Actor.cpp). Overrides call the base. ----

	/** A spawned actor stands at its place, with its native components, and is in nobody's hands yet. */
	virtual void PostActorCreated() {}
	/**
	 * Second step of a deferred spawn: construction, then initialisation, then begin play if the world has begun.
	 * With the flag the actor stays at its spawn transform, whatever is passed; without it, it goes to the one given.
	 */
	void FinishSpawning(const FTransform& transform, bool isDefaultTransform = false);
	virtual void OnConstruction(const FTransform& transform) {}
	virtual void PreInitializeComponents();
	virtual void PostInitializeComponents();
	/** Begins an actor whose begin play was held back; does nothing for any other, nor a second time. */
	void DeferredBeginPlay();
	/** Called by the world, never twice in one stay. */
	void DispatchBeginPlay(bool fromLevelStreaming = false);
	/** True once the base body of BeginPlay is done. */
	bool HasActorBegunPlay() const { return ActorHasBegunPlay == EActorBeginPlayState::HasBegunPlay; }
	bool IsActorBeginningPlay() const { return ActorHasBegunPlay == EActorBeginPlayState::BeginningPlay; }
	bool IsActorInitialized() const { return bActorInitialized; }
	/** Ends play with a reason, without destroying: levels and worlds that go call it. */
	void RouteEndPlay(const EEndPlayReason::Type reason);
	/** The actor is gone when this returns, but for its memory. False when that is not allowed. */
	bool Destroy(bool netForce = false, bool shouldModifyLevel = true);
	/** The base ends play and raises `OnDestroyed`. */
	virtual void Destroyed();
	bool IsActorBeingDestroyed() const { return bActorIsBeingDestroyed; }
	bool IsPendingKillPending() const { return bActorIsBeingDestroyed || !IsValid(this); }

	/** Destroys the actor after that much world time, counted anew by each call; 0 = never. */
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

	/** Raised by `Destroy` alone. */
	UPROPERTY(BlueprintAssignable)
	FActorDestroyedSignature OnDestroyed;
	UPROPERTY(BlueprintAssignable)
	FActorEndPlaySignature OnEndPlay;

	/** What becomes of an actor of this class whose place is taken, unless the one who spawns it says so. */
	UPROPERTY()
	ESpawnActorCollisionHandlingMethod SpawnCollisionHandlingMethod = ESpawnActorCollisionHandlingMethod::AlwaysSpawn;
	/** Set before the spawn is finished: BeginPlay waits for DeferredBeginPlay, which takes the flag back. */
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

	// ---- Where it belongs (Actor.cpp) ----

	UWorld* GetWorld() const final;
	ULevel* GetLevel() const;
	template <typename T>
	T* GetGameInstance() const
	{
		return Cast<T>(GetGameInstance());
	}
	UGameInstance* GetGameInstance() const;
	/** Never call it on an actor without a world. */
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
	/** World time at which the actor was made. */
	double CreationTime = 0;

	// ---- Components (ActorComponents.cpp): in the order in which they were made, the same on every machine ----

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
	/** The root may be replaced at run time. False for a component of another actor. */
	bool SetRootComponent(USceneComponent* component);
	virtual void RegisterAllComponents();
	virtual void UnregisterAllComponents(bool forReregister = false);
	virtual void PreRegisterAllComponents() {}
	virtual void PostRegisterAllComponents() {}
	virtual void PostUnregisterAllComponents() {}
	/** Components that content adds are being made. */
	bool IsRunningUserConstructionScript() const { return bRunningUserConstructionScript; }

	// ---- Place (ActorPlace.cpp): the root's; without a root, one stored transform that starts as identity ----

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
	/** False when the actor does not fit there; `noCheck` leaves the test out. */
	virtual bool TeleportTo(const FVector& location, const FRotator& rotation, bool isATest = false, bool noCheck = false);
	/** Called by whatever moves actors. False for one that was below the map's `KillZ`: at the server, nothing falls on there. */
	bool CheckStillInWorld();
	/** Server. The base destroys the actor. */
	virtual void FellOutOfWorld(const UDamageType& damageType);

	/** Does nothing when either actor has no root. */
	bool AttachToActor(AActor* parent, const FAttachmentTransformRules& rules, FName socket = NAME_None);
	bool AttachToComponent(USceneComponent* parent, const FAttachmentTransformRules& rules, FName socket = NAME_None);
	void DetachFromActor(const FDetachmentTransformRules& rules);
	AActor* GetAttachParentActor() const;
	void GetAttachedActors(
		TArray<AActor*>& outActors, bool resetArray = true, bool recursivelyIncludeAttachedActors = false) const;
	bool IsAttachedTo(const AActor* other) const;

	/** From the components' real bounds. Query-only collision counts as colliding. */
	virtual void GetActorBounds(
		bool onlyCollidingComponents, FVector& outOrigin, FVector& outExtent, bool includeFromChildActors = false) const;
	virtual FBox GetComponentsBoundingBox(bool nonColliding = false, bool includeFromChildActors = false) const;
	virtual FBox CalculateComponentsBoundingBoxInLocalSpace(bool nonColliding = false, bool includeFromChildActors = false) const;

	/** The place of an actor without a root. */
	UPROPERTY(ReplicatedUsing = OnRep_CachedActorTransform)
	FTransform CachedActorTransform = FTransform::Identity;
	/** The transform above was set. */
	uint8 bHasCachedActorTransform : 1 = false;
	UFUNCTION()
	virtual void OnRep_CachedActorTransform();

	// ---- Drawing (ActorVisibility.cpp in visuals) ----

	/** Tells every component; children are not hidden with their owner. */
	virtual void SetActorHiddenInGame(bool hidden);
	bool IsHidden() const { return bHidden; }
	/** Writes the flag only. */
	void SetHidden(bool hidden);
	/** The latest of its components. */
	virtual float GetLastRenderTime() const;
	bool WasRecentlyRendered(float tolerance = 0.2f) const;
	void MarkComponentsRenderStateDirty();
	/** The first active camera component's view, else the actor's eyes. */
	virtual void CalcCamera(float deltaTime, FMinimalViewInfo& outView);
	virtual void GetActorEyesViewPoint(FVector& outLocation, FRotator& outRotation) const;

	// ---- Collision (ActorCollision.cpp in physics) ----

	/** Off: every component answers "none", its own setting untouched. */
	void SetActorEnableCollision(bool enable);
	bool GetActorEnableCollision() const { return bActorEnableCollision; }
	void DisableComponentsSimulatePhysics();
	void GetOverlappingActors(TArray<AActor*>& outActors, TSubclassOf<AActor> filter = nullptr) const;
	void GetOverlappingComponents(TArray<UPrimitiveComponent*>& outComponents) const;
	void UpdateOverlaps(bool doNotifies = true);
	virtual void NotifyActorBeginOverlap(AActor* other);
	virtual void NotifyActorEndOverlap(AActor* other);
	virtual void NotifyHit(UPrimitiveComponent* myComponent, AActor* other, UPrimitiveComponent* otherComponent, bool selfMoved,
		FVector location, FVector normal, FVector normalImpulse, const FHitResult& hit);
	virtual void GetSimpleCollisionCylinder(float& outRadius, float& outHalfHeight) const;
	float GetSimpleCollisionRadius() const;
	float GetSimpleCollisionHalfHeight() const;
	virtual bool CanBeBaseForCharacter(APawn* pawn) const;

	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveActorBeginOverlap(AActor* OtherActor);
	UFUNCTION(BlueprintImplementableEvent)
	void ReceiveActorEndOverlap(AActor* OtherActor);

	UPROPERTY(BlueprintAssignable)
	FActorBeginOverlapSignature OnActorBeginOverlap;
	UPROPERTY(BlueprintAssignable)
	FActorEndOverlapSignature OnActorEndOverlap;
	UPROPERTY(BlueprintAssignable)
	FActorHitSignature OnActorHit;

	// ---- Damage (ActorDamage.cpp) ----

	/** Raises the events of any, point and radial damage; returns the amount. Instigator, causer and type may be null. */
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

	// ---- Input and debug text (ActorInput.cpp in UI) ----

	/** Gives the actor an input component and puts it on top of the player's stack. */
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

	// ---- Roles and replication (ActorReplication.cpp in net) ----

	bool HasAuthority() const { return Role == ROLE_Authority; }
	ENetRole GetLocalRole() const { return Role; }
	ENetRole GetRemoteRole() const { return RemoteRole; }
	void SetRole(ENetRole role) { Role = role; }
	void SetAutonomousProxy(bool autonomous, bool allowForcePropertyCompare = true);
	ENetMode GetNetMode() const;
	bool IsNetMode(ENetMode mode) const { return GetNetMode() == mode; }
	/** Null in a standalone game. */
	UNetDriver* GetNetDriver() const;
	/** The player at the end of the owner chain. */
	virtual UNetConnection* GetNetConnection() const;
	virtual bool HasLocalNetOwner() const;

	bool GetIsReplicated() const { return bReplicates; }
	void SetReplicates(bool replicates);
	void SetReplicateMovement(bool replicateMovement);
	bool IsReplicatingMovement() const { return bReplicateMovement; }
	void SetNetDormancy(ENetDormancy dormancy);
	/** The next net pass compares everything and sends what changed; then the actor sleeps again. */
	void FlushNetDormancy();
	/** Into the next net pass, whatever its frequency; wakes a sleeping actor as FlushNetDormancy does. */
	virtual void ForceNetUpdate();
	/** Clients keep their copies and have authority over them from now on. */
	virtual void TearOff();
	virtual void TornOff() {}
	bool GetTearOff() const { return bTearOff; }

	virtual bool IsNetRelevantFor(const AActor* realViewer, const AActor* viewTarget, const FVector& sourceLocation) const;
	virtual bool IsRelevancyOwnerFor(const AActor* replicated, const AActor* owner, const AActor* connectionActor) const;
	virtual float GetNetPriority(const FVector& viewPosition, const FVector& viewDirection, AActor* viewer, AActor* viewTarget,
		float time, bool lowBandwidth);
	/** Server, once per net pass before the first connection is served. */
	virtual void PreReplication(IRepChangedPropertyTracker& changedPropertyTracker);
	/** Server: that client lost the actor. */
	virtual void NotifyActorChannelClosedForNetConnection(UNetConnection* connection) {}

	/** Where the body of a function runs that is called here: on this machine, on others, on both or nowhere. */
	int32 GetFunctionCallspace(UFunction* function, FFrame* stack) override;
	bool CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack) override;

	/** Server: clients get a copy of the object under the same outer, until it is removed here. */
	void AddReplicatedSubObject(UObject* object, ELifetimeCondition condition = COND_None);
	void RemoveReplicatedSubObject(UObject* object);
	bool IsReplicatedSubObjectRegistered(const UObject* object) const;

	/** A client received its first values. */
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
	/** Times a second. */
	UPROPERTY()
	float NetUpdateFrequency = 100.f;
	UPROPERTY()
	float NetPriority = 1.f;
	UPROPERTY()
	uint8 bAlwaysRelevant : 1 = false;
	UPROPERTY()
	uint8 bOnlyRelevantToOwner : 1 = false;
	UPROPERTY()
	uint8 bNetUseOwnerRelevancy : 1 = false;
	/** Placed actors: kept when a client loads the map. */
	UPROPERTY()
	uint8 bNetLoadOnClient : 1 = true;
	/** Came with the level, so that both sides know it by path. */
	uint8 bNetStartup : 1 = false;

	// ---- Objects ----

	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);

	/** A mark that belongs to whoever saves the world; the layer neither sets nor reads it. */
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

	/** Every component below this actor in the order of creation. Reported to the collector, never copied from defaults. */
	TArray<UActorComponent*> OwnedComponents;
	/** Plain objects below this actor that clients get. */
	struct FReplicatedSubObject
	{
		FWeakObjectPtr Object;
		ELifetimeCondition Condition;
	};
	TArray<FReplicatedSubObject> ReplicatedSubObjects;
	/** Counts the changes of what is replicated below this actor. */
	uint32 ReplicatedPartsVersion = 0;
	/** What the net server keeps of this actor; null where nobody replicates it. */
	FServedActor* ServedActor = nullptr;
	void AddServedReferences(FReferenceCollector& collector);
	/** Place in the level's list, so that leaving it costs nothing. */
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
