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
		/** A host has been asked; the answer comes in a later frame. */
		Pending
	};
}

/** One game in this process: its world, and what outlives the world when it travels. */
struct ENGINE_API FWorldContext
{
	UWorld* World() const { return ThisCurrentWorld; }
	void SetCurrentWorld(UWorld* world);

	EWorldType::Type WorldType = EWorldType::None;
	FName ContextHandle;
	/** Where the next frame travels to; empty when it stays. */
	FString TravelURL;
	ETravelType TravelType = TRAVEL_Absolute;
	/** The last map's URL and that of the last remote game: relative URLs build on them. */
	FURL LastURL;
	FURL LastRemoteURL;
	/** A join that is under way. */
	TObjectPtr<UPendingNetGame> PendingNetGame;
	TObjectPtr<UGameInstance> OwningGameInstance;
	TObjectPtr<UGameViewportClient> GameViewport;
	int32 PIEInstance = INDEX_NONE;
	bool RunAsDedicated = false;

private:
	friend class UEngine;
	TObjectPtr<UWorld> ThisCurrentWorld;
};

/**
 * The process-wide object that owns the games in it and loads their maps.
 *
 * `GEngine`, null early in the process. Its class comes from configuration.
 */
UCLASS(Abstract, Config = Engine)
class ENGINE_API UEngine : public UObject
{
	GENERATED_BODY()

public:
	explicit UEngine(const FObjectInitializer& initializer = FObjectInitializer::Get());
	~UEngine() override;

	// Life.

	virtual void Init(IEngineLoop* engineLoop);
	virtual void Start() {}
	virtual void PreExit();
	virtual void Tick(float deltaSeconds, bool idleMode) {}
	/** One game's share of a frame: travel, its world, then what outlives the world. */
	void TickGame(FWorldContext& context, float deltaSeconds);
	/** The end of every frame, after all worlds: tasks for the game thread, console variables, and a collection when it is due. */
	void FinishFrame(float deltaSeconds);
	/** At the end of this frame, or of the first one in which no reader is at work. */
	void CollectGarbageSoon() { bCollectGarbageNow = true; }
	virtual float GetMaxTickRate(float deltaTime, bool allowFrameRateSmoothing = true) const;
	/** A console line for the engine itself, with or without a world. True when it was taken. */
	virtual bool Exec(UWorld* world, const TCHAR* command, FOutputDevice& output);

	// Games in this process.

	FWorldContext& CreateNewWorldContext(EWorldType::Type type);
	void DestroyWorldContext(UWorld* world);
	/** In the order in which they were made. A context may have no world. */
	const TIndirectArray<FWorldContext>& GetWorldContexts() const { return WorldList; }
	FWorldContext* GetWorldContextFromWorld(const UWorld* world);
	FWorldContext& GetWorldContextFromWorldChecked(const UWorld* world);
	/** Null for null, for default objects and for what lies in no world. */
	UWorld* GetWorldFromContextObject(const UObject* object, EGetWorldErrorMode errorMode) const;
	UWorld* GetCurrentPlayWorld(UWorld* possiblePlayWorld = nullptr) const;

	// Maps and travel.

	/** Ends the old world and starts the new one. The error says why it did not. */
	virtual bool LoadMap(FWorldContext& context, FURL url, UPendingNetGame* pending, FString& error);
	/** Goes where a URL points: another map here, or another host. */
	EBrowseReturnVal::Type Browse(FWorldContext& context, FURL url, FString& error);
	/** Travel that was asked for, joins that are under way. Once a frame. */
	void TickWorldTravel(FWorldContext& context, float deltaSeconds);
	void SetClientTravel(UWorld* world, const TCHAR* nextURL, ETravelType type);
	/** Where players go whose host is gone. */
	void ReturnToDefaultMap(UWorld* world);
	/** A short map name becomes its package. False when there is no such map. */
	bool MakeSureMapNameIsValid(FString& mapName);
	void BroadcastNetworkFailure(
		UWorld* world, UNetDriver* driver, ENetworkFailure::Type failure, const FString& message = FString());
	void BroadcastTravelFailure(UWorld* world, ETravelFailure::Type failure, const FString& message = FString());

	DECLARE_MULTICAST_DELEGATE_FourParams(FOnNetworkFailure, UWorld*, UNetDriver*, ENetworkFailure::Type, const FString&);
	FOnNetworkFailure& OnNetworkFailure() { return NetworkFailureEvent; }
	DECLARE_MULTICAST_DELEGATE_ThreeParams(FOnTravelFailure, UWorld*, ETravelFailure::Type, const FString&);
	FOnTravelFailure& OnTravelFailure() { return TravelFailureEvent; }

	// Players.

	ULocalPlayer* GetFirstGamePlayer(UWorld* world);
	const TArray<TObjectPtr<ULocalPlayer>>& GetGamePlayers(UWorld* world) const;
	APlayerController* GetFirstLocalPlayerController(const UWorld* world);

	// Settings, text on screen.

	UGameUserSettings* GetGameUserSettings() const;
	/** Key -1 adds a line, any other replaces that key's. Seconds -1 = this frame only. Any thread. */
	void AddOnScreenDebugMessage(int32 key, float timeToDisplay, FColor color, const FString& message, bool newerOnTop = true,
		const FVector2D& textScale = FVector2D::UnitVector);
	void ClearOnScreenDebugMessages();
	/** From the top down. */
	TArray<FString> GetOnScreenDebugMessages() const;
	/** At the end of each frame: takes out what was shown long enough. */
	void TickOnScreenDebugMessages(float deltaSeconds);
	static UFont* GetSmallFont();
	static UFont* GetTinyFont();

	template <typename T>
	T* GetEngineSubsystem() const
	{
		return static_cast<T*>(EngineSubsystemCollection.GetSubsystem(T::StaticClass()));
	}

	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);

	/** Classes that the engine makes by itself. */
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
	/** Where a game begins. */
	UPROPERTY(GlobalConfig)
	FString GameDefaultMap;
	UPROPERTY(GlobalConfig)
	TSoftClassPtr<AGameModeBase> GlobalDefaultGameMode;

	UPROPERTY(Transient)
	TObjectPtr<UGameViewportClient> GameViewport;
	UPROPERTY(Transient)
	mutable TObjectPtr<UGameUserSettings> GameUserSettings;

	/** Around the time in which nothing can be drawn because levels stream. Null = nothing is done. */
	static TDelegate<void(class FViewport*)> BeginStreamingPauseDelegate;
	static TDelegate<void()> EndStreamingPauseDelegate;

protected:
	void EndWorld(FWorldContext& context, UWorld& world, EEndPlayReason::Type reason);

	// Joining a host (EngineJoining.cpp in net).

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

/** Null early in the process. */
extern ENGINE_API UEngine* GEngine;
