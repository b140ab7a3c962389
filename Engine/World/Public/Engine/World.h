#pragma once

#include "CollisionQueryParams.h"
#include "CollisionShape.h"
#include "CoreMinimal.h"
#include "Engine/EngineBaseTypes.h"
#include "Engine/EngineTypes.h"
#include "Engine/HitResult.h"
#include "Engine/OverlapResult.h"
#include "Subsystems/SubsystemCollection.h"
#include "Subsystems/WorldSubsystem.h"
#include "Templates/Casts.h"
#include "Templates/SubclassOf.h"
#include "UObject/ObjectGlobals.h"
#include "WorldCollision.h"
#include "World.generated.h"

class AActor;
class AController;
class AGameModeBase;
class AGameStateBase;
class APawn;
class APhysicsVolume;
class APlayerController;
class AWorldSettings;
class FLatentActionManager;
class FPhysScene;
class FSceneInterface;
class FTickSchedule;
class FTimerManager;
class IInterface_PostProcessVolume;
class UGameInstance;
class UGameViewportClient;
class ULevel;
class ULevelStreaming;
class ULocalPlayer;
class UMaterialParameterCollection;
class UMaterialParameterCollectionInstance;
class UNavigationSystemBase;
class UNetDriver;
class UPendingNetGame;
class UWorldPartition;

/** Options for spawning an actor. By default, it is spawned in the persistent level, and begins play immediately. */
struct ENGINE_API FActorSpawnParameters
{
	enum class ESpawnActorNameMode : uint8
	{
		/** Stops the program if the name is in use. */
		Required_Fatal,
		Required_ErrorAndReturnNull,
		Required_ReturnNull,
		/** Changes the name to a similar free one if it is in use. */
		Requested
	};

	FName Name;
	ESpawnActorNameMode NameMode = ESpawnActorNameMode::Required_Fatal;
	/** Actor whose values are copied to the new actor. If null, the values come from the class. */
	AActor* Template = nullptr;
	AActor* Owner = nullptr;
	APawn* Instigator = nullptr;
	ULevel* OverrideLevel = nullptr;
	ESpawnActorCollisionHandlingMethod SpawnCollisionHandlingOverride = ESpawnActorCollisionHandlingMethod::Undefined;
	ESpawnActorScaleMethod TransformScaleMethod = ESpawnActorScaleMethod::MultiplyWithRoot;
	EObjectFlags ObjectFlags = RF_NoFlags;
	/** True if the actor is spawned even at a blocked location. */
	uint8 bNoFail : 1 = false;
	/** True if the caller will call FinishSpawning. Until then, the construction script of the actor does not run. */
	uint8 bDeferConstruction : 1 = false;
	/** True if the caller will call DeferredBeginPlay. Until then the actor does not begin play. */
	uint8 bDeferBeginPlay : 1 = false;
	uint8 bAllowDuringConstructionScript : 1 = true;
	/** True if the actor is a copy that this client received from the server. */
	uint8 bRemoteOwned : 1 = false;
	/** Called with the new actor before any other code can access the actor. */
	TFunction<void(AActor*)> CustomPreSpawnInitalization;
};

/** Use: `for (auto it = world->GetPlayerControllerIterator(); it; ++it) { it->Get() ... }`. Skips destroyed controllers. */
template <typename T>
class TConstControllerIterator
{
public:
	explicit TConstControllerIterator(const TArray<TWeakObjectPtr<AController>>& list);

	explicit operator bool() const { return Current.IsValid(); }
	ENGINE_API TConstControllerIterator& operator++();
	const TWeakObjectPtr<T>& operator*() const { return Current; }
	const TWeakObjectPtr<T>* operator->() const { return &Current; }

private:
	const TArray<TWeakObjectPtr<AController>>& List;
	int32 Next = 0;
	TWeakObjectPtr<T> Current;
};
using FConstPlayerControllerIterator = TConstControllerIterator<APlayerController>;

struct FActorsInitializedParams
{
	UWorld* World;
	bool ResetTime;
};

/** Events for all worlds. Raised on the game thread only. */
struct ENGINE_API FWorldDelegates
{
	DECLARE_MULTICAST_DELEGATE_ThreeParams(FOnWorldTick, UWorld*, ELevelTick, float);
	DECLARE_MULTICAST_DELEGATE_TwoParams(FOnLevelChanged, ULevel*, UWorld*);
	DECLARE_MULTICAST_DELEGATE_OneParam(FWorldEvent, UWorld*);
	DECLARE_MULTICAST_DELEGATE_ThreeParams(FOnWorldCleanup, UWorld*, bool /* end of session */, bool /* free resources */);

	static FOnWorldTick OnWorldTickStart;
	/** Raised before the first tick group. */
	static FOnWorldTick OnWorldPreActorTick;
	/** Raised after the last tick group. */
	static FOnWorldTick OnWorldPostActorTick;
	/** Raised when a level is part of the world and its components are registered, before its actors begin play. */
	static FOnLevelChanged LevelAddedToWorldPreBeginPlay;
	static FOnLevelChanged LevelAddedToWorld;
	/** Raised while everything in the level is still intact. The level is null if the whole world ends. */
	static FOnLevelChanged PreLevelRemovedFromWorld;
	static FOnLevelChanged LevelRemovedFromWorld;
	static FWorldEvent OnPostWorldCreation;
	static FWorldEvent OnWorldBeginTearDown;
	static FOnWorldCleanup OnWorldCleanup;
};

/**
 * A world: its levels and their actors, which are updated in each frame.
 *
 * Each game instance plays in one world. Worlds for previews never begin play. Use worlds on the game thread. Worker threads may run traces
 * while the game thread waits for them.
 */
UCLASS()
class ENGINE_API UWorld : public UObject
{
	GENERATED_BODY()

public:
	explicit UWorld(const FObjectInitializer& initializer = FObjectInitializer::Get());
	~UWorld() override;

	// ---- Creation and end (World.cpp) ----

	/** Creates a world with an empty persistent level. If informEngineOfWorld is true, also creates its FWorldContext. */
	static UWorld* CreateWorld(EWorldType::Type type, bool informEngineOfWorld = false, FName name = NAME_None,
		UPackage* package = nullptr, bool addToRoot = true);
	/** Ends play if necessary and marks the world as garbage. */
	void DestroyWorld(bool informEngineOfWorld, UWorld* newWorld = nullptr);
	/** Creates the physics scene, the navigation system and the subsystems. */
	void InitWorld();
	bool IsInitialized() const { return bIsWorldInitialized; }
	/** Initializes the actors of all levels. On a server, SetGameMode has to be called first. */
	void InitializeActorsForPlay(const FURL& url, bool resetTime = true);
	/** Spawns the game mode from the URL or the settings. Returns false if there is none, as on clients. */
	bool SetGameMode(const FURL& url);
	/** Starts play: immediately on a server, and on a client when the replicated game state says that play has begun. */
	void BeginPlay();
	/** Ends play for all actors, then shuts down the world's subsystems. */
	void EndPlay(const EEndPlayReason::Type reason);
	bool HasBegunPlay() const;
	/** Returns true once InitializeActorsForPlay was called. From then on, new actors are initialized when they are spawned. */
	bool InitializesSpawnedActors() const { return bInitializesSpawnedActors; }
	/** Raised when all actors are initialized, before any of them begins play. */
	DECLARE_MULTICAST_DELEGATE_OneParam(FOnWorldInitializedActors, const FActorsInitializedParams&);
	FOnWorldInitializedActors OnActorsInitialized;
	/** True once the world starts to end. Subsystems are then unavailable, and no actors can be spawned. */
	UPROPERTY(Transient)
	uint8 bIsTearingDown : 1 = false;

	// ---- The frame (WorldTick.cpp) ----

	void Tick(ELevelTick tickType, float deltaSeconds);
	bool IsPaused() const;
	/** Game time in seconds. Scaled by time dilation and stopped while paused. */
	double GetTimeSeconds() const { return TimeSeconds; }
	double GetRealTimeSeconds() const { return RealTimeSeconds; }
	/** Duration of the current frame in seconds, multiplied by the time dilation. Greater than 0 even while the game is paused. */
	float GetDeltaSeconds() const { return DeltaTimeSeconds; }
	double TimeSince(double time) const { return GetTimeSeconds() - time; }
	FTimerManager& GetTimerManager() const { return *TimerManager; }
	FLatentActionManager& GetLatentActionManager() const { return *LatentActionManager; }
	FTickSchedule& GetTickSchedule() const { return *TickSchedule; }

	// ---- Actors (WorldSpawn.cpp) ----

	/** Returns null if the class is null, abstract or not an actor class, or if the location is blocked. */
	AActor* SpawnActor(
		UClass* type, const FTransform* transform = nullptr, const FActorSpawnParameters& parameters = FActorSpawnParameters());
	AActor* SpawnActor(UClass* type, const FVector* location, const FRotator* rotation = nullptr,
		const FActorSpawnParameters& parameters = FActorSpawnParameters());
	template <typename T>
	T* SpawnActor(const FActorSpawnParameters& parameters = FActorSpawnParameters())
	{
		return static_cast<T*>(SpawnActor(T::StaticClass(), static_cast<const FTransform*>(nullptr), parameters));
	}
	template <typename T>
	T* SpawnActor(
		const FVector& location, const FRotator& rotation, const FActorSpawnParameters& parameters = FActorSpawnParameters())
	{
		return static_cast<T*>(SpawnActor(T::StaticClass(), &location, &rotation, parameters));
	}
	template <typename T>
	T* SpawnActor(UClass* type, const FActorSpawnParameters& parameters = FActorSpawnParameters())
	{
		return type ? CastChecked<T>(
						  SpawnActor(type, static_cast<const FTransform*>(nullptr), parameters), ECastCheckedType::NullAllowed)
					: nullptr;
	}
	template <typename T>
	T* SpawnActor(UClass* type, const FVector& location, const FRotator& rotation,
		const FActorSpawnParameters& parameters = FActorSpawnParameters())
	{
		return type ? CastChecked<T>(SpawnActor(type, &location, &rotation, parameters), ECastCheckedType::NullAllowed) : nullptr;
	}
	template <typename T>
	T* SpawnActor(UClass* type, const FTransform& transform, const FActorSpawnParameters& parameters = FActorSpawnParameters())
	{
		return type ? CastChecked<T>(SpawnActor(type, &transform, parameters), ECastCheckedType::NullAllowed) : nullptr;
	}
	/** Creates the actor, but does not run its construction script yet. The caller sets its values and then calls FinishSpawning. */
	template <typename T>
	T* SpawnActorDeferred(UClass* type, const FTransform& transform, AActor* owner = nullptr, APawn* instigator = nullptr,
		ESpawnActorCollisionHandlingMethod collisionHandling = ESpawnActorCollisionHandlingMethod::Undefined,
		ESpawnActorScaleMethod scaleMethod = ESpawnActorScaleMethod::MultiplyWithRoot)
	{
		FActorSpawnParameters parameters;
		parameters.SpawnCollisionHandlingOverride = collisionHandling;
		parameters.TransformScaleMethod = scaleMethod;
		parameters.Owner = owner;
		parameters.Instigator = instigator;
		parameters.bDeferConstruction = true;
		return type ? CastChecked<T>(SpawnActor(type, &transform, parameters), ECastCheckedType::NullAllowed) : nullptr;
	}
	/** Implements AActor::Destroy. */
	bool DestroyActor(AActor* actor, bool netForce = false, bool shouldModifyLevel = true);

	DECLARE_MULTICAST_DELEGATE_OneParam(FOnActorSpawned, AActor*);
	using FOnActorSpawnedDelegate = TDelegate<void(AActor*)>;
	/** The handler is called once for each SpawnActor, even if deferred, but not for actors loaded with a level. */
	FDelegateHandle AddOnActorSpawnedHandler(const FOnActorSpawnedDelegate& handler) const;
	void RemoveOnActorSpawnedHandler(FDelegateHandle handle) const;

	// ---- Levels and streaming (WorldStreaming.cpp) ----

	/** The persistent level first, then the others in the order in which they were added. */
	const TArray<TObjectPtr<ULevel>>& GetLevels() const { return Levels; }
	int32 GetNumLevels() const { return Levels.Num(); }
	ULevel* GetLevel(int32 index) const { return Levels[index]; }
	const TArray<TObjectPtr<ULevelStreaming>>& GetStreamingLevels() const { return StreamingLevels; }
	void AddStreamingLevel(ULevelStreaming* level);
	/** Adds and removes levels as requested by their streaming objects. Called once per frame, and by BlockTillLevelStreamingCompleted. */
	void UpdateLevelStreaming();
	void BlockTillLevelStreamingCompleted();
	/** Adds a level and initializes its actors. They begin play if the world has begun play. */
	void AddToWorld(ULevel* level, const FTransform& transform = FTransform::Identity);
	/** The level's actors end play but keep their state, because the level may return. */
	void RemoveFromWorld(ULevel* level);
	/** Returns null if the world is not partitioned. */
	UWorldPartition* GetWorldPartition() const { return WorldPartition; }
	bool IsPartitionedWorld() const { return WorldPartition != nullptr; }
	void SetWorldPartition(UWorldPartition* partition) { WorldPartition = partition; }

	// ---- Related objects (World.cpp). The getters return null if there is no such object ----

	AGameModeBase* GetAuthGameMode() const { return AuthorityGameMode; }
	template <typename T>
	T* GetAuthGameMode() const
	{
		return Cast<T>(GetAuthGameMode());
	}
	AGameStateBase* GetGameState() const { return GameState; }
	template <typename T>
	T* GetGameState() const
	{
		return Cast<T>(GetGameState());
	}
	void SetGameState(AGameStateBase* gameState);
	AWorldSettings* GetWorldSettings(bool checkStreamingPersistent = false, bool checked = true) const;
	UGameInstance* GetGameInstance() const { return OwningGameInstance; }
	template <typename T>
	T* GetGameInstance() const
	{
		return Cast<T>(GetGameInstance());
	}
	void SetGameInstance(UGameInstance* gameInstance) { OwningGameInstance = gameInstance; }
	UGameViewportClient* GetGameViewport() const;
	UWorld* GetWorld() const final { return const_cast<UWorld*>(this); }
	bool IsGameWorld() const { return WorldType == EWorldType::Game || WorldType == EWorldType::PIE; }
	bool IsPlayInEditor() const { return WorldType == EWorldType::PIE; }
	const FString GetMapName() const;
	static FString RemovePIEPrefix(const FString& mapName);
	float GetGravityZ() const;
	float GetDefaultGravityZ() const;

	template <typename T>
	T* GetSubsystem() const
	{
		return static_cast<T*>(GetSubsystemBase(T::StaticClass()));
	}
	template <typename T>
	static T* GetSubsystem(const UWorld* world)
	{
		return world ? world->GetSubsystem<T>() : nullptr;
	}
	/** Returns null if there is no such subsystem, and while the world ends. */
	UWorldSubsystem* GetSubsystemBase(TSubclassOf<UWorldSubsystem> type) const;

	// ---- Players (WorldPlayers.cpp) ----

	/** Player controllers in the order in which they joined. */
	FConstPlayerControllerIterator GetPlayerControllerIterator() const;
	int32 GetNumPlayerControllers() const;
	APlayerController* GetFirstPlayerController() const;
	/** Returns null on a dedicated server. */
	ULocalPlayer* GetFirstLocalPlayerFromController() const;
	void AddController(AController* controller);
	void RemoveController(AController* controller);
	/** Logs a player in and creates the controller. Returns null and an error if the login is refused. */
	APlayerController* SpawnPlayActor(class UPlayer* player, ENetRole remoteRole, const FURL& url,
		const struct FUniqueNetIdRepl& uniqueId, FString& error, uint8 netPlayerIndex = 0);

	// ---- Network (WorldNetwork.cpp in Engine/Net) ----

	ENetMode GetNetMode() const;
	bool IsNetMode(ENetMode mode) const { return GetNetMode() == mode; }
	bool IsServer() const { return GetNetMode() != NM_Client; }
	UNetDriver* GetNetDriver() const { return NetDriver; }
	/** Called on a client that has joined a server. Moves the server connection from `pending` to this world. */
	void TakeOverConnection(UPendingNetGame& pending);
	void CloseConnections();
	/** Starts to accept connections. */
	bool Listen(FURL& url);
	/** Changes the map of the server. The clients follow. */
	bool ServerTravel(const FString& url, bool absolute = false, bool shouldSkipGameNotify = false);
	/** URL to travel to in the next frame. Empty if there is none. */
	FString NextURL;
	ETravelType NextTravelType = TRAVEL_Relative;

	// ---- Collision (WorldCollision.cpp in Engine/Physics) ----

	FPhysScene* GetPhysicsScene() const { return PhysicsScene; }
	/** Returns the volume that applies outside all other physics volumes. */
	APhysicsVolume* GetDefaultPhysicsVolume() const;
	UNavigationSystemBase* GetNavigationSystem() const { return NavigationSystem; }

	/**
	 * Single functions return the nearest blocking hit. Multi functions also return all hits before it, sorted by distance. All return true
	 * if there is a blocking hit.
	 */
	bool LineTraceSingleByChannel(FHitResult& outHit, const FVector& start, const FVector& end, ECollisionChannel channel,
		const FCollisionQueryParams& params = FCollisionQueryParams::DefaultQueryParam,
		const FCollisionResponseParams& response = FCollisionResponseParams::DefaultResponseParam) const;
	bool LineTraceMultiByChannel(TArray<FHitResult>& outHits, const FVector& start, const FVector& end, ECollisionChannel channel,
		const FCollisionQueryParams& params = FCollisionQueryParams::DefaultQueryParam,
		const FCollisionResponseParams& response = FCollisionResponseParams::DefaultResponseParam) const;
	bool LineTraceTestByChannel(const FVector& start, const FVector& end, ECollisionChannel channel,
		const FCollisionQueryParams& params = FCollisionQueryParams::DefaultQueryParam,
		const FCollisionResponseParams& response = FCollisionResponseParams::DefaultResponseParam) const;
	bool SweepSingleByChannel(FHitResult& outHit, const FVector& start, const FVector& end, const FQuat& rotation,
		ECollisionChannel channel, const FCollisionShape& shape,
		const FCollisionQueryParams& params = FCollisionQueryParams::DefaultQueryParam,
		const FCollisionResponseParams& response = FCollisionResponseParams::DefaultResponseParam) const;
	bool SweepMultiByChannel(TArray<FHitResult>& outHits, const FVector& start, const FVector& end, const FQuat& rotation,
		ECollisionChannel channel, const FCollisionShape& shape,
		const FCollisionQueryParams& params = FCollisionQueryParams::DefaultQueryParam,
		const FCollisionResponseParams& response = FCollisionResponseParams::DefaultResponseParam) const;

	/** ByObjectType functions ignore the responses of the bodies. The multi functions return every body along the path. */
	bool LineTraceSingleByObjectType(FHitResult& outHit, const FVector& start, const FVector& end,
		const FCollisionObjectQueryParams& types,
		const FCollisionQueryParams& params = FCollisionQueryParams::DefaultQueryParam) const;
	bool LineTraceMultiByObjectType(TArray<FHitResult>& outHits, const FVector& start, const FVector& end,
		const FCollisionObjectQueryParams& types,
		const FCollisionQueryParams& params = FCollisionQueryParams::DefaultQueryParam) const;
	bool SweepSingleByObjectType(FHitResult& outHit, const FVector& start, const FVector& end, const FQuat& rotation,
		const FCollisionObjectQueryParams& types, const FCollisionShape& shape,
		const FCollisionQueryParams& params = FCollisionQueryParams::DefaultQueryParam) const;
	bool SweepMultiByObjectType(TArray<FHitResult>& outHits, const FVector& start, const FVector& end, const FQuat& rotation,
		const FCollisionObjectQueryParams& types, const FCollisionShape& shape,
		const FCollisionQueryParams& params = FCollisionQueryParams::DefaultQueryParam) const;

	/** OverlapMulti functions find all overlapping bodies, oldest first. They return true if there is at least one. */
	bool OverlapMultiByChannel(TArray<FOverlapResult>& outOverlaps, const FVector& position, const FQuat& rotation,
		ECollisionChannel channel, const FCollisionShape& shape,
		const FCollisionQueryParams& params = FCollisionQueryParams::DefaultQueryParam,
		const FCollisionResponseParams& response = FCollisionResponseParams::DefaultResponseParam) const;
	bool OverlapMultiByObjectType(TArray<FOverlapResult>& outOverlaps, const FVector& position, const FQuat& rotation,
		const FCollisionObjectQueryParams& types, const FCollisionShape& shape,
		const FCollisionQueryParams& params = FCollisionQueryParams::DefaultQueryParam) const;
	bool OverlapMultiByProfile(TArray<FOverlapResult>& outOverlaps, const FVector& position, const FQuat& rotation, FName profile,
		const FCollisionShape& shape, const FCollisionQueryParams& params = FCollisionQueryParams::DefaultQueryParam) const;
	/** Returns true as soon as one blocking body is found. This is the fastest query. */
	bool OverlapBlockingTestByChannel(const FVector& position, const FQuat& rotation, ECollisionChannel channel,
		const FCollisionShape& shape, const FCollisionQueryParams& params = FCollisionQueryParams::DefaultQueryParam,
		const FCollisionResponseParams& response = FCollisionResponseParams::DefaultResponseParam) const;
	/** Tests the component's own shape at another location. The component itself is ignored. */
	bool ComponentOverlapMulti(TArray<FOverlapResult>& outOverlaps, const UPrimitiveComponent* component, const FVector& position,
		const FQuat& rotation, const FComponentQueryParams& params = FComponentQueryParams::DefaultComponentQueryParams,
		const FCollisionObjectQueryParams& types = FCollisionObjectQueryParams::DefaultObjectQueryParam) const;
	/** The callback runs on the game thread in the next frame. */
	FTraceHandle AsyncOverlapByChannel(const FVector& position, const FQuat& rotation, ECollisionChannel channel,
		const FCollisionShape& shape, const FCollisionQueryParams& params = FCollisionQueryParams::DefaultQueryParam,
		const FCollisionResponseParams& response = FCollisionResponseParams::DefaultResponseParam,
		FOverlapDelegate* callback = nullptr, uint32 userData = 0);
	bool IsTraceHandleValid(const FTraceHandle& handle, bool overlapTrace) const;

	/** Returns true if the actor would collide with geometry at the location. The actor may be a class default object. */
	bool EncroachingBlockingGeometry(const AActor* testActor, FVector location, FRotator rotation, FVector* adjustment = nullptr);
	/** Moves the location out of geometry. Returns false if there is no room. */
	bool FindTeleportSpot(const AActor* testActor, FVector& location, FRotator rotation);

	// ---- Drawing (WorldVisuals.cpp in Engine/Visuals) ----

	void InsertPostProcessVolume(IInterface_PostProcessVolume* volume);
	void RemovePostProcessVolume(IInterface_PostProcessVolume* volume);
	UMaterialParameterCollectionInstance* GetParameterCollectionInstance(const UMaterialParameterCollection* collection);
	/** Sorted by priority, lowest first. */
	TArray<IInterface_PostProcessVolume*> PostProcessVolumes;
	/** Rendering data of the world. Exists as long as the world. */
	FSceneInterface* const Scene;

	void FinishDestroy() override;
	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);

	FURL URL;
	TEnumAsByte<EWorldType::Type> WorldType = EWorldType::None;
	UPROPERTY(Transient)
	TObjectPtr<ULevel> PersistentLevel;
	uint8 bBegunPlay : 1 = false;
	bool bInTick = false;
	/** Clocks in seconds. Only Tick changes them, except in tests. */
	double TimeSeconds = 0;
	double UnpausedTimeSeconds = 0;
	double RealTimeSeconds = 0;
	double AudioTimeSeconds = 0;
	/** Returns the time at which the clocks of a new world begin. Only set by tests; otherwise, the clocks begin at 0. */
	static inline double (*FindFirstTime)(const UWorld& world) = nullptr;
	float DeltaTimeSeconds = 0.f;
	float DeltaRealTimeSeconds = 0.f;

private:
	friend class AActor;
	friend class AWorldSettings;
	friend class UWorldPartition;

	void AdvanceTime(float deltaSeconds);
	bool PickSpawnName(FName& name, const ULevel* level, const UClass* type, FActorSpawnParameters::ESpawnActorNameMode mode);
	/** Moves the transform to a free location if `handling` allows it. Returns false if the actor must not be spawned. */
	bool FitSpawnPlace(const AActor* defaults, FTransform& place, ESpawnActorCollisionHandlingMethod handling);
	/** Removes and returns the transform of a deferred spawn. The world stores it, because the actor may have no root component yet. */
	FTransform TakeDeferredTransform(const AActor* actor, const FTransform& byDefault);
	void InitializeActors(ULevel* level);
	void BeginPlayForLevel(ULevel* level);
	void EndPlayForLevel(ULevel* level, const EEndPlayReason::Type reason);

	void UpdateStreamingLevel(ULevelStreaming& streaming);
	/** Removes the level and its actors from memory. */
	void DiscardLevel(ULevel* level);

	// Physics (WorldPhysics.cpp in Engine/Physics). The scene exists as long as the world and is updated in each frame.

	void CreatePhysicsScene();
	void DestroyPhysicsScene();
	/** Broadcasts OnPhysScenePreTick, then simulates the bodies. */
	void StepPhysics(float deltaSeconds);

	UPROPERTY(Transient)
	TArray<TObjectPtr<ULevel>> Levels;
	UPROPERTY(Transient)
	TArray<TObjectPtr<ULevelStreaming>> StreamingLevels;
	UPROPERTY(Transient)
	TObjectPtr<AGameModeBase> AuthorityGameMode;
	UPROPERTY(Transient)
	TObjectPtr<AGameStateBase> GameState;
	UPROPERTY(Transient)
	TObjectPtr<UGameInstance> OwningGameInstance;
	UPROPERTY(Transient)
	TObjectPtr<UNetDriver> NetDriver;
	UPROPERTY(Transient)
	TObjectPtr<UWorldPartition> WorldPartition;
	UPROPERTY(Transient)
	TObjectPtr<UNavigationSystemBase> NavigationSystem;
	UPROPERTY(Transient)
	mutable TObjectPtr<APhysicsVolume> DefaultPhysicsVolume;
	UPROPERTY(Transient)
	TArray<TObjectPtr<UMaterialParameterCollectionInstance>> ParameterCollectionInstances;

	TArray<TWeakObjectPtr<AController>> ControllerList;
	FSubsystemCollection<UWorldSubsystem> SubsystemCollection;
	mutable FOnActorSpawned OnActorSpawned;
	TUniquePtr<FTimerManager> TimerManager;
	TUniquePtr<FLatentActionManager> LatentActionManager;
	FTickSchedule* TickSchedule;
	TMap<const AActor*, FTransform> DeferredTransforms;
	FPhysScene* PhysicsScene = nullptr;

	uint8 bIsWorldInitialized : 1 = false;
	uint8 bActorsInitialized : 1 = false;
	uint8 bInitializesSpawnedActors : 1 = false;
};

/** Current world, for code that has no object from which it could get the world. Can be null. */
extern ENGINE_API UWorld* GWorld;
