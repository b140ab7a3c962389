#pragma once

#include "CoreMinimal.h"
#include "Engine/EngineBaseTypes.h"
#include "HAL/PlatformUserId.h"
#include "Subsystems/GameInstanceSubsystem.h"
#include "Subsystems/SubsystemCollection.h"
#include "Templates/SubclassOf.h"
#include "UObject/ObjectGlobals.h"
#include "GameInstance.generated.h"

class AGameModeBase;
class APlayerController;
class FOnlineSessionSearchResult;
class FTimerManager;
class UEngine;
class ULocalPlayer;
class UGameViewportClient;
class UNetConnection;
class UOnlineSession;
struct FEncryptionKeyResponse;
struct FWorldContext;

/** Reaction of a server if encryption with a client fails. */
enum class EEncryptionFailureAction : uint8
{
	Default,
	RejectConnection,
	AllowConnection
};

using FOnEncryptionKeyResponse = TDelegate<void(const FEncryptionKeyResponse&)>;

/** The running game, which outlives map changes. Owns the local players, the game's subsystems and its timers. */
UCLASS(Config = Game, Transient, Within = Engine)
class ENGINE_API UGameInstance : public UObject
{
	GENERATED_BODY()

public:
	explicit UGameInstance(const FObjectInitializer& initializer = FObjectInitializer::Get());
	~UGameInstance() override;

	// Startup and shutdown, in order

	/** Creates the game's world context, then calls Init. */
	void InitializeStandalone(FName context = TEXT("GameInstance"));
	virtual void Init();
	/** Loads the first map and tells listeners that the game has started. */
	virtual void StartGameInstance();
	/** Raises the start event. Called by StartGameInstance, and by servers that start without StartGameInstance. */
	void BroadcastOnStart() { OnStart(); }
	virtual void LoadComplete(const float loadTime, const FString& mapName) {}
	virtual void Shutdown();

	/** Called even if there is no screen. */
	UGameViewportClient* CreateViewport();

	// Local players

	ULocalPlayer* CreateLocalPlayer(int32 controllerId, FString& outError, bool spawnPlayerController);
	int32 AddLocalPlayer(ULocalPlayer* player, FPlatformUserId userId);
	bool RemoveLocalPlayer(ULocalPlayer* player);
	int32 GetNumLocalPlayers() const { return LocalPlayers.Num(); }
	const TArray<TObjectPtr<ULocalPlayer>>& GetLocalPlayers() const { return LocalPlayers; }
	ULocalPlayer* GetLocalPlayerByIndex(int32 index) const;
	ULocalPlayer* GetFirstGamePlayer() const;
	APlayerController* GetFirstLocalPlayerController(const UWorld* world = nullptr) const;
	APlayerController* GetPrimaryPlayerController(bool requiresValidUniqueId = true) const;

	// Sessions and encryption

	virtual bool JoinSession(ULocalPlayer* player, const FOnlineSessionSearchResult& result) { return false; }
	virtual TSubclassOf<UOnlineSession> GetOnlineSessionClass();
	virtual void ReceivedNetworkEncryptionToken(const FString& token, const FOnEncryptionKeyResponse& delegate);
	virtual void ReceivedNetworkEncryptionAck(const FOnEncryptionKeyResponse& delegate);
	virtual EEncryptionFailureAction ReceivedNetworkEncryptionFailure(UNetConnection* connection);

	// Queries

	/** Returns true on a dedicated server. Can be called before a world exists. */
	bool IsDedicatedServerInstance() const;
	UWorld* GetWorld() const override;
	UEngine* GetEngine() const;
	FWorldContext* GetWorldContext() const { return WorldContext; }
	FTimerManager& GetTimerManager() const { return *TimerManager; }
	/** Spawns the game mode. Its class comes from the URL's "game" option, otherwise from the map, otherwise from the project. */
	AGameModeBase* CreateGameModeForURL(const FURL& url, UWorld* world);
	virtual TSubclassOf<AGameModeBase> OverrideGameModeClass(
		TSubclassOf<AGameModeBase> gameModeClass, const FString& mapName, const FString& options, const FString& portal) const
	{
		return gameModeClass;
	}

	template <typename T>
	T* GetSubsystem() const
	{
		return static_cast<T*>(SubsystemCollection.GetSubsystem(T::StaticClass()));
	}
	template <typename T>
	static T* GetSubsystem(const UGameInstance* instance)
	{
		return instance ? instance->GetSubsystem<T>() : nullptr;
	}
	template <typename T>
	TArray<T*> GetSubsystemArray() const
	{
		return SubsystemCollection.GetSubsystemArray(T::StaticClass());
	}

	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);

	/** Called just before the game joins another host. The parameter is the map in the host's URL, which may be empty. */
	DECLARE_MULTICAST_DELEGATE_OneParam(FOnNotifyPreClientTravel, const FString&);
	FOnNotifyPreClientTravel& OnNotifyPreClientTravel() { return NotifyPreClientTravelEvent; }

protected:
	virtual void OnStart() {}

	FWorldContext* WorldContext = nullptr;
	UPROPERTY()
	TArray<TObjectPtr<ULocalPlayer>> LocalPlayers;

private:
	friend class UEngine;

	FOnNotifyPreClientTravel NotifyPreClientTravelEvent;
	TUniquePtr<FTimerManager> TimerManager;
	FSubsystemCollection<UGameInstanceSubsystem> SubsystemCollection;
};
