#pragma once

#include "Engine/Player.h"
#include "GameFramework/OnlineReplStructs.h"
#include "Subsystems/LocalPlayerSubsystem.h"
#include "Subsystems/SubsystemCollection.h"
#include "UObject/ObjectGlobals.h"
#include "LocalPlayer.generated.h"

class FSceneView;
class FSlateUser;
class UGameInstance;
class UGameViewportClient;
struct FURL;

/** Which field of view stays as it is when the picture's shape changes. */
UENUM()
enum EAspectRatioAxisConstraint : int
{
	AspectRatio_MaintainYFOV,
	AspectRatio_MaintainXFOV,
	AspectRatio_MajorAxisFOV,
	AspectRatio_MAX
};

/** A person at this machine. Outlives the worlds that the person travels through; its class comes from configuration. */
UCLASS(Within = Engine, Config = Engine, Transient)
class ENGINE_API ULocalPlayer : public UPlayer
{
	GENERATED_BODY()

public:
	explicit ULocalPlayer(const FObjectInitializer& initializer = FObjectInitializer::Get());

	virtual void PlayerAdded(UGameViewportClient* viewportClient, FPlatformUserId userId);
	virtual void PlayerRemoved();
	/** Makes the controller with which the player enters a world, through the game mode's login. */
	virtual bool SpawnPlayActor(const FString& url, FString& outError, UWorld* world);
	/** Tells a game who comes: what the player is called, unless the URL says it, and what the game itself wants to know. */
	void AddLoginOptions(FURL& url) const;
	/** "Key=Value", or nothing. */
	virtual FString GetGameLoginOptions() const { return FString(); }
	/** A controller is this player's from now on. */
	virtual void ReceivedPlayerController(APlayerController* controller) {}
	virtual void CleanupViewState() {}
	virtual FString GetNickname() const;
	virtual FString GetPresenceString() const { return FString(); }

	int32 GetControllerId() const { return ControllerId; }
	void SetControllerId(int32 id) { ControllerId = id; }
	FPlatformUserId GetPlatformUserId() const { return PlatformUserId; }
	int32 GetLocalPlayerIndex() const;

	const FUniqueNetIdRepl& GetCachedUniqueNetId() const { return CachedUniqueNetId; }
	void SetCachedUniqueNetId(const FUniqueNetIdRepl& id) { CachedUniqueNetId = id; }
	/** The cached one, else what the online service says. */
	FUniqueNetIdRepl GetPreferredUniqueNetId() const;

	UGameInstance* GetGameInstance() const;
	UWorld* GetWorld() const override;

	template <typename T>
	T* GetSubsystem() const
	{
		return static_cast<T*>(SubsystemCollection.GetSubsystem(T::StaticClass()));
	}
	template <typename T>
	static T* GetSubsystem(const ULocalPlayer* player)
	{
		return player ? player->GetSubsystem<T>() : nullptr;
	}

	static void AddReferencedObjects(UObject* self, FReferenceCollector& collector);

	/** The player as widgets know him; null without any. */
	TSharedPtr<FSlateUser> GetSlateUser() const;
	/** What the player sees now. False without a screen, or without a controller. */
	bool CalcSceneView(FSceneView& outView) const;

	/** Null without a screen. */
	UPROPERTY(Transient)
	TObjectPtr<UGameViewportClient> ViewportClient;
	/** Where the player looked from in the last frame. */
	FVector LastViewLocation = FVector::ZeroVector;
	/** What stands in while a map loads: a controller of another class is the player's real one. */
	UPROPERTY()
	TSubclassOf<APlayerController> PendingLevelPlayerControllerClass;
	UPROPERTY(Config)
	TEnumAsByte<EAspectRatioAxisConstraint> AspectRatioAxisConstraint = AspectRatio_MaintainXFOV;

private:
	FUniqueNetIdRepl CachedUniqueNetId;
	FPlatformUserId PlatformUserId;
	int32 ControllerId = INDEX_NONE;
	FSubsystemCollection<ULocalPlayerSubsystem> SubsystemCollection;
};
