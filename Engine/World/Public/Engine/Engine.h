#pragma once

#include "Containers/IndirectArray.h"
#include "CoreMinimal.h"
#include "Engine/EngineBaseTypes.h"
#include "Engine/EngineTypes.h"
#include "Subsystems/EngineSubsystem.h"
#include "Subsystems/SubsystemCollection.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/SoftObjectPtr.h"
#include "Engine.generated.h"

class AGameModeBase;
class APlayerController;
class AWorldSettings;
class FOutputDevice;
class IEngineLoop;
class UFont;
class UGameInstance;
class UGameUserSettings;
class UGameViewportClient;
class ULocalPlayer;
class UNetDriver;
class UPendingNetGame;
class UWorld;

namespace EBrowseReturnVal
{
	enum Type
	{
		Success,
		Failure,
		/** The host was asked to let the player join. The answer comes in a later frame. */
		Pending
	};
}

/** State of one game instance. Kept when another world is loaded. */
struct ENGINE_API FWorldContext
{
	UWorld* World() const { return ThisCurrentWorld; }
	void SetCurrentWorld(UWorld* world);

	EWorldType::Type WorldType = EWorldType::None;
	FName ContextHandle;
	/** URL to travel to in the next frame. Empty if there is none. */
	FString TravelURL;
	ETravelType TravelType = TRAVEL_Absolute;
	/** LastURL is the last loaded map, on which relative URLs are based. LastRemoteURL is the last server that was joined. */
	FURL LastURL;
	FURL LastRemoteURL;
	/** Connection attempt in progress. Null if there is none. */
	TObjectPtr<UPendingNetGame> PendingNetGame;
	TObjectPtr<UGameInstance> OwningGameInstance;
	TObjectPtr<UGameViewportClient> GameViewport;
	int32 PIEInstance = INDEX_NONE;
	bool RunAsDedicated = false;

private:
	friend class UEngine;
	TObjectPtr<UWorld> ThisCurrentWorld;
};

/** Owns the game instances of this process and loads their maps. `GEngine` is the only instance, and null early in the process. */
UCLASS(Abstract, Config = Engine)
class ENGINE_API UEngine : public UObject
{
	GENERATED_BODY()

public:
	explicit UEngine(const FObjectInitializer& initializer = FObjectInitializer::Get());
	~UEngine() override;

	virtual void Init(IEngineLoop* engineLoop);
	virtual void Start() {}
	virtual void PreExit();
	virtual void Tick(float deltaSeconds, bool idleMode) {}
	/** Runs one frame of one game instance: map changes, the world, then objects that outlive the world. */
	void TickGame(FWorldContext& context, float deltaSeconds);
	/** Ends a frame: runs game-thread tasks, updates console variables and collects garbage if due. */
	void FinishFrame(float deltaSeconds);
	/** Collects garbage at the end of this frame, or of the first frame in which no thread holds an FGCScopeGuard. */
	void CollectGarbageSoon() { bCollectGarbageNow = true; }
	virtual float GetMaxTickRate(float deltaTime, bool allowFrameRateSmoothing = true) const;
	/** Runs a console command of the engine itself. The world may be null. Returns true if the command is known. */
	virtual bool Exec(UWorld* world, const TCHAR* command, FOutputDevice& output);

	FWorldContext& CreateNewWorldContext(EWorldType::Type type);
	void DestroyWorldContext(UWorld* world);
	/** In the order of their creation. A context may have no world. */
	const TIndirectArray<FWorldContext>& GetWorldContexts() const { return WorldList; }
	FWorldContext* GetWorldContextFromWorld(const UWorld* world);
	FWorldContext& GetWorldContextFromWorldChecked(const UWorld* world);
	/** Returns null for null, for default objects and for objects outside any world. */
	UWorld* GetWorldFromContextObject(const UObject* object, EGetWorldErrorMode errorMode) const;
	UWorld* GetCurrentPlayWorld(UWorld* possiblePlayWorld = nullptr) const;

	/** Ends the old world and starts the new one. On failure, returns false and the reason. */
	virtual bool LoadMap(FWorldContext& context, FURL url, UPendingNetGame* pending, FString& error);
	/** Travels to a URL: another map on this computer, or another host. */
	EBrowseReturnVal::Type Browse(FWorldContext& context, FURL url, FString& error);
	/** Starts a requested map change, and continues attempts to join a server. Called once per frame. */
	void TickWorldTravel(FWorldContext& context, float deltaSeconds);
	void SetClientTravel(UWorld* world, const TCHAR* nextURL, ETravelType type);
	/** Takes the local players to the default map, for example after the connection to the host was lost. */
	void ReturnToDefaultMap(UWorld* world);
	/** Replaces a short map name with its package name. Returns false if there is no such map. */
	bool MakeSureMapNameIsValid(FString& mapName);
	void BroadcastNetworkFailure(
		UWorld* world, UNetDriver* driver, ENetworkFailure::Type failure, const FString& message = FString());
	void BroadcastTravelFailure(UWorld* world, ETravelFailure::Type failure, const FString& message = FString());

	DECLARE_MULTICAST_DELEGATE_FourParams(FOnNetworkFailure, UWorld*, UNetDriver*, ENetworkFailure::Type, const FString&);
	FOnNetworkFailure& OnNetworkFailure() { return NetworkFailureEvent; }
	DECLARE_MULTICAST_DELEGATE_ThreeParams(FOnTravelFailure, UWorld*, ETravelFailure::Type, const FString&);
	FOnTravelFailure& OnTravelFailure() { return TravelFailureEvent; }

	ULocalPlayer* GetFirstGamePlayer(UWorld* world);
	const TArray<TObjectPtr<ULocalPlayer>>& GetGamePlayers(UWorld* world) const;
	APlayerController* GetFirstLocalPlayerController(const UWorld* world);

	UGameUserSettings* GetGameUserSettings() const;
	/**
	 * Shows a message. Key -1 adds a line, other keys replace their line. A time of -1 means this frame only. Can be called on any thread.
	 */
	void AddOnScreenDebugMessage(int32 key, float timeToDisplay, FColor color, const FString& message, bool newerOnTop = true,
		const FVector2D& textScale = FVector2D::UnitVector);
	void ClearOnScreenDebugMessages();
	/** Messages from top to bottom. */
	TArray<FString> GetOnScreenDebugMessages() const;
	/** Removes messages whose time is over. Called at the end of each frame. */
	void TickOnScreenDebugMessages(float deltaSeconds);
	static UFont* GetSmallFont();
	static UFont* GetTinyFont();

	template <typename T>
	T* GetEngineSubsystem() const
	{
		return static_cast<T*>(EngineSubsystemCollection.GetSubsystem(T::StaticClass()));
	}

	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);

	/** Classes of the objects that the engine creates. */
	UPROPERTY(GlobalConfig)
	TSoftClassPtr<UGameInstance> GameInstanceClass;
	UPROPERTY(GlobalConfig)
	TSoftClassPtr<UGameViewportClient> GameViewportClientClassName;
	UPROPERTY(GlobalConfig)
	TSoftClassPtr<ULocalPlayer> LocalPlayerClassName;
	UPROPERTY(GlobalConfig)
	TSoftClassPtr<AWorldSettings> WorldSettingsClassName;
	UPROPERTY(GlobalConfig)
	TSoftClassPtr<UGameUserSettings> GameUserSettingsClassName;
	/** Map that is loaded first. */
	UPROPERTY(GlobalConfig)
	FString GameDefaultMap;
	UPROPERTY(GlobalConfig)
	TSoftClassPtr<AGameModeBase> GlobalDefaultGameMode;

	UPROPERTY(Transient)
	TObjectPtr<UGameViewportClient> GameViewport;
	UPROPERTY(Transient)
	mutable TObjectPtr<UGameUserSettings> GameUserSettings;

	/** Delegates for pausing and continuing the drawing while levels are loaded. The headless engine never calls them. */
	static TDelegate<void(class FViewport*)> BeginStreamingPauseDelegate;
	static TDelegate<void()> EndStreamingPauseDelegate;

protected:
	void EndWorld(FWorldContext& context, UWorld& world, EEndPlayReason::Type reason);

	// Joining a host (EngineJoining.cpp in Engine/Net)

	bool StartJoining(FWorldContext& context, const FURL& url, FString& error);
	void TickJoining(FWorldContext& context, float deltaSeconds);
	void StopJoining(FWorldContext& context);

	UPROPERTY(Config)
	float SecondsBetweenCollections = 61.f;
	double SecondsSinceCollection = 0;
	bool bCollectGarbageNow = false;
	TIndirectArray<FWorldContext> WorldList;
	FOnNetworkFailure NetworkFailureEvent;
	FOnTravelFailure TravelFailureEvent;
	FSubsystemCollection<UEngineSubsystem> EngineSubsystemCollection;
};

/** The engine of this process. Null until the program has created it at startup. */
extern ENGINE_API UEngine* GEngine;
