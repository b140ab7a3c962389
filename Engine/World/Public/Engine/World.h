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

/** How an actor is spawned. The defaults spawn it where it is told to, in the persistent level, all three steps at once. */
struct ENGINE_API FActorSpawnParameters
{
	enum class ESpawnActorNameMode : uint8
	{
		/** A taken name stops the program. */
		Required_Fatal,
		Required_ErrorAndReturnNull,
		Required_ReturnNull,
		/** A taken name becomes a free one like it. */
		Requested
	};

	FName Name;
	ESpawnActorNameMode NameMode = ESpawnActorNameMode::Required_Fatal;
	/** Whose values the actor takes over, in place of its class's. */
	AActor* Template = nullptr;
	AActor* Owner = nullptr;
	APawn* Instigator = nullptr;
	ULevel* OverrideLevel = nullptr;
	ESpawnActorCollisionHandlingMethod SpawnCollisionHandlingOverride = ESpawnActorCollisionHandlingMethod::Undefined;
	ESpawnActorScaleMethod TransformScaleMethod = ESpawnActorScaleMethod::MultiplyWithRoot;
	EObjectFlags ObjectFlags = RF_NoFlags;
	/** Spawns even where the class would refuse. */
	uint8 bNoFail : 1 = false;
	/** Stops after the first step: somebody calls FinishSpawning. */
	uint8 bDeferConstruction : 1 = false;
	/** Holds the third step back: somebody calls DeferredBeginPlay. */
	uint8 bDeferBeginPlay : 1 = false;
	uint8 bAllowDuringConstructionScript : 1 = true;
	/** The actor came from the server. */
	uint8 bRemoteOwned : 1 = false;
	/** Runs before anything else hears of the actor. */
	TFunction<void(AActor*)> CustomPreSpawnInitalization;
};

/** `for (auto it = world->GetPlayerControllerIterator(); it; ++it) { it->Get() ... }`. Skips controllers that are gone. */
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

/** What concerns every world. Game thread. */
struct ENGINE_API FWorldDelegates
{
	DECLARE_MULTICAST_DELEGATE_ThreeParams(FOnWorldTick, UWorld*, ELevelTick, float);
	DECLARE_MULTICAST_DELEGATE_TwoParams(FOnLevelChanged, ULevel*, UWorld*);
	DECLARE_MULTICAST_DELEGATE_OneParam(FWorldEvent, UWorld*);
	DECLARE_MULTICAST_DELEGATE_ThreeParams(FOnWorldCleanup, UWorld*, bool /* end of session */, bool /* free resources */);

	static FOnWorldTick OnWorldTickStart;
	/** Before the first tick group. */
	static FOnWorldTick OnWorldPreActorTick;
	/** After the last tick group. */
	static FOnWorldTick OnWorldPostActorTick;
	/** A level is in its world with components registered, and its actors have not begun play. */
	static FOnLevelChanged LevelAddedToWorldPreBeginPlay;
	static FOnLevelChanged LevelAddedToWorld;
	/** Everything in the level is still whole. The level is null when the whole world goes. */
	static FOnLevelChanged PreLevelRemovedFromWorld;
	static FOnLevelChanged LevelRemovedFromWorld;
	static FWorldEvent OnPostWorldCreation;
	static FWorldEvent OnWorldBeginTearDown;
	static FOnWorldCleanup OnWorldCleanup;
};

/**
 * A world: its levels, the actors in them, and the frame that drives them.
 *
 * One for each game that runs in this process; others beside them hold previews and never begin play. Game thread, apart from plain
 * queries and traces while the game thread waits.
 */
UCLASS()
class ENGINE_API UWorld : public UObject
{
	GENERATED_BODY()

public:
	explicit UWorld(const FObjectInitializer& initializer = FObjectInitializer::Get());
	~UWorld() override;

	// ---- Making and ending a world (World.cpp) ----

	/** A world with an empty persistent level. Told to the engine, it gets a context of its own. */
	static UWorld* CreateWorld(EWorldType::Type type, bool informEngineOfWorld = false, FName name = NAME_None,
		UPackage* package = nullptr, bool addToRoot = true);
	/** Ends whatever still plays in it; afterwards the world is garbage. */
	void DestroyWorld(bool informEngineOfWorld, UWorld* newWorld = nullptr);
	/** Physics scene, navigation, subsystems. */
	void InitWorld();
	bool IsInitialized() const { return bIsWorldInitialized; }
	/** Game mode and game instance stand; every actor is initialised, in a fixed order. */
	void InitializeActorsForPlay(const FURL& url, bool resetTime = true);
	/** Spawns the game mode that the URL or the settings name. False without one. Does nothing on a client. */
	bool SetGameMode(const FURL& url);
	/** Lets the world begin to play: at once on a server, on a client when the game state says so. */
	void BeginPlay();
	/** Ends play for all actors with the reason, then for the world's subsystems. */
	void EndPlay(const EEndPlayReason::Type reason);
	bool HasBegunPlay() const;
	/** From here on a spawn includes the actor's initialisation. Never in a world that nobody starts, such as one for previews. */
	bool InitializesSpawnedActors() const { return bInitializesSpawnedActors; }
	/** Every actor is initialised, none has begun play. */
	DECLARE_MULTICAST_DELEGATE_OneParam(FOnWorldInitializedActors, const FActorsInitializedParams&);
	FOnWorldInitializedActors OnActorsInitialized;
	/** From the first moment of its end. Most look-ups answer none then. */
	UPROPERTY(Transient)
	uint8 bIsTearingDown : 1 = false;

	// ---- The frame (WorldTick.cpp) ----

	void Tick(ELevelTick tickType, float deltaSeconds);
	bool IsPaused() const;
	/** Game time: scaled by dilation, stops in a pause. */
	double GetTimeSeconds() const { return TimeSeconds; }
	double GetRealTimeSeconds() const { return RealTimeSeconds; }
	/** Above 0 in every tick. */
	float GetDeltaSeconds() const { return DeltaTimeSeconds; }
	double TimeSince(double time) const { return GetTimeSeconds() - time; }
	FTimerManager& GetTimerManager() const { return *TimerManager; }
	FLatentActionManager& GetLatentActionManager() const { return *LatentActionManager; }
	FTickSchedule& GetTickSchedule() const { return *TickSchedule; }

	// ---- Actors (WorldSpawn.cpp) ----

	/** Null for a null or abstract class, one that is no actor, or a place that is refused. */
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
	/** The first step alone; the caller fills the actor and calls FinishSpawning. */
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
	/** The body of AActor::Destroy. */
	bool DestroyActor(AActor* actor, bool netForce = false, bool shouldModifyLevel = true);

	DECLARE_MULTICAST_DELEGATE_OneParam(FOnActorSpawned, AActor*);
	using FOnActorSpawnedDelegate = TDelegate<void(AActor*)>;
	/** Once for each SpawnActor, deferred ones included; never for what came with a level. */
	FDelegateHandle AddOnActorSpawnedHandler(const FOnActorSpawnedDelegate& handler) const;
	void RemoveOnActorSpawnedHandler(FDelegateHandle handle) const;

	// ---- Levels and streaming (WorldStreaming.cpp) ----

	/** The persistent one first, then in the order in which they came. */
	const TArray<TObjectPtr<ULevel>>& GetLevels() const { return Levels; }
	int32 GetNumLevels() const { return Levels.Num(); }
	ULevel* GetLevel(int32 index) const { return Levels[index]; }
	const TArray<TObjectPtr<ULevelStreaming>>& GetStreamingLevels() const { return StreamingLevels; }
	void AddStreamingLevel(ULevelStreaming* level);
	/** Brings levels in and takes them out as their streaming objects wish. Once a frame, and when somebody waits. */
	void UpdateLevelStreaming();
	/** Returns with every level that shall be there in the world, its events raised. */
	void BlockTillLevelStreamingCompleted();
	/** A level joins: initialised and registered, its events raised, its actors begun if play has begun. */
	void AddToWorld(ULevel* level, const FTransform& transform = FTransform::Identity);
	/** A level leaves: its actors end play but keep their state, and the level may come back. */
	void RemoveFromWorld(ULevel* level);
	/** Null in ordinary worlds. */
	UWorldPartition* GetWorldPartition() const { return WorldPartition; }
	bool IsPartitionedWorld() const { return WorldPartition != nullptr; }
	void SetWorldPartition(UWorldPartition* partition) { WorldPartition = partition; }

	// ---- What belongs to the world (World.cpp). Safe in a bare world: null when there is none ----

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
	/** Null when absent, and while the world ends. */
	UWorldSubsystem* GetSubsystemBase(TSubclassOf<UWorldSubsystem> type) const;

	// ---- Players (WorldPlayers.cpp) ----

	/** In the order in which they joined. */
	FConstPlayerControllerIterator GetPlayerControllerIterator() const;
	int32 GetNumPlayerControllers() const;
	APlayerController* GetFirstPlayerController() const;
	/** Null on a dedicated server. */
	ULocalPlayer* GetFirstLocalPlayerFromController() const;
	void AddController(AController* controller);
	void RemoveController(AController* controller);
	/** Makes a player's controller, through the game mode's login. Null with an error when it is refused. */
	APlayerController* SpawnPlayActor(class UPlayer* player, ENetRole remoteRole, const FURL& url,
		const struct FUniqueNetIdRepl& uniqueId, FString& error, uint8 netPlayerIndex = 0);

	// ---- Network (WorldNetwork.cpp in net) ----

	ENetMode GetNetMode() const;
	bool IsNetMode(ENetMode mode) const { return GetNetMode() == mode; }
	bool IsServer() const { return GetNetMode() != NM_Client; }
	UNetDriver* GetNetDriver() const { return NetDriver; }
	/** A client's world goes on with the connection that was made for it. */
	void TakeOverConnection(UPendingNetGame& pending);
	void CloseConnections();
	/** Takes connections. */
	bool Listen(FURL& url);
	/** The clients follow to the new map. */
	bool ServerTravel(const FString& url, bool absolute = false, bool shouldSkipGameNotify = false);
	/** Where the next frame travels to; empty when it stays. */
	FString NextURL;
	ETravelType NextTravelType = TRAVEL_Relative;

	// ---- Collision (WorldCollision.cpp in physics) ----

	FPhysScene* GetPhysicsScene() const { return PhysicsScene; }
	/** Holds wherever no other volume does. */
	APhysicsVolume* GetDefaultPhysicsVolume() const;
	UNavigationSystemBase* GetNavigationSystem() const { return NavigationSystem; }

	/** Single forms: the nearest blocking hit. Multi forms: nearest first, up to the nearest that blocks. True when one blocks. */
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

	/** By what bodies are, whatever they answer: the multi forms find everything on the way. */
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

	/** Every body there, in the order in which the bodies were made. True when there is one. */
	bool OverlapMultiByChannel(TArray<FOverlapResult>& outOverlaps, const FVector& position, const FQuat& rotation,
		ECollisionChannel channel, const FCollisionShape& shape,
		const FCollisionQueryParams& params = FCollisionQueryParams::DefaultQueryParam,
		const FCollisionResponseParams& response = FCollisionResponseParams::DefaultResponseParam) const;
	bool OverlapMultiByObjectType(TArray<FOverlapResult>& outOverlaps, const FVector& position, const FQuat& rotation,
		const FCollisionObjectQueryParams& types, const FCollisionShape& shape,
		const FCollisionQueryParams& params = FCollisionQueryParams::DefaultQueryParam) const;
	bool OverlapMultiByProfile(TArray<FOverlapResult>& outOverlaps, const FVector& position, const FQuat& rotation, FName profile,
		const FCollisionShape& shape, const FCollisionQueryParams& params = FCollisionQueryParams::DefaultQueryParam) const;
	/** Stops at the first that blocks: the cheapest question there is. */
	bool OverlapBlockingTestByChannel(const FVector& position, const FQuat& rotation, ECollisionChannel channel,
		const FCollisionShape& shape, const FCollisionQueryParams& params = FCollisionQueryParams::DefaultQueryParam,
		const FCollisionResponseParams& response = FCollisionResponseParams::DefaultResponseParam) const;
	/** The component's own shape at another place, itself left out. */
	bool ComponentOverlapMulti(TArray<FOverlapResult>& outOverlaps, const UPrimitiveComponent* component, const FVector& position,
		const FQuat& rotation, const FComponentQueryParams& params = FComponentQueryParams::DefaultComponentQueryParams,
		const FCollisionObjectQueryParams& types = FCollisionObjectQueryParams::DefaultObjectQueryParam) const;
	/** Answered on the game thread in the next frame. */
	FTraceHandle AsyncOverlapByChannel(const FVector& position, const FQuat& rotation, ECollisionChannel channel,
		const FCollisionShape& shape, const FCollisionQueryParams& params = FCollisionQueryParams::DefaultQueryParam,
		const FCollisionResponseParams& response = FCollisionResponseParams::DefaultResponseParam,
		FOverlapDelegate* callback = nullptr, uint32 userData = 0);
	bool IsTraceHandleValid(const FTraceHandle& handle, bool overlapTrace) const;

	/** Whether an actor, perhaps only a class's default object, meets geometry at a place. */
	bool EncroachingBlockingGeometry(const AActor* testActor, FVector location, FRotator rotation, FVector* adjustment = nullptr);
	/** Moves the place out of geometry. False when there is no room. */
	bool FindTeleportSpot(const AActor* testActor, FVector& location, FRotator rotation);

	// ---- Drawing (WorldVisuals.cpp in visuals) ----

	void InsertPostProcessVolume(IInterface_PostProcessVolume* volume);
	void RemovePostProcessVolume(IInterface_PostProcessVolume* volume);
	UMaterialParameterCollectionInstance* GetParameterCollectionInstance(const UMaterialParameterCollection* collection);
	/** Lowest priority first. */
	TArray<IInterface_PostProcessVolume*> PostProcessVolumes;
	/** What would be drawn. As old as the world itself. */
	FSceneInterface* const Scene;

	// ---- Objects ----

	void FinishDestroy() override;
	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);

	FURL URL;
	TEnumAsByte<EWorldType::Type> WorldType = EWorldType::None;
	UPROPERTY(Transient)
	TObjectPtr<ULevel> PersistentLevel;
	uint8 bBegunPlay : 1 = false;
	bool bInTick = false;
	/** The clocks. Tests may set each alone; play itself goes by the frame. */
	double TimeSeconds = 0;
	double UnpausedTimeSeconds = 0;
	double RealTimeSeconds = 0;
	double AudioTimeSeconds = 0;
	float DeltaTimeSeconds = 0.f;
	float DeltaRealTimeSeconds = 0.f;

private:
	friend class AActor;
	friend class AWorldSettings;
	friend class UWorldPartition;

	void AdvanceTime(float deltaSeconds);
	bool PickSpawnName(FName& name, const ULevel* level, const UClass* type, FActorSpawnParameters::ESpawnActorNameMode mode);
	/** Moves the place to where there is room, as far as the method wants that. False when the actor is not to be spawned. */
	bool FitSpawnPlace(const AActor* defaults, FTransform& place, ESpawnActorCollisionHandlingMethod handling);
	/** Where a deferred actor was spawned, for those that get their root only when they are finished. */
	FTransform TakeDeferredTransform(const AActor* actor, const FTransform& byDefault);
	void InitializeActors(ULevel* level);
	void BeginPlayForLevel(ULevel* level);
	void EndPlayForLevel(ULevel* level, const EEndPlayReason::Type reason);

	void UpdateStreamingLevel(ULevelStreaming& streaming);
	/** Out of memory, with all that is in it. */
	void DiscardLevel(ULevel* level);

	// Physics (WorldPhysics.cpp in physics): the scene comes and goes with the world, and takes its part of each frame.

	void CreatePhysicsScene();
	void DestroyPhysicsScene();
	/** The scene's own event, then the bodies' step. */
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

/** The world that the running code belongs to, for what has no context object. May be null. */
extern ENGINE_API UWorld* GWorld;
