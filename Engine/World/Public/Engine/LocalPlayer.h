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

/** Which field of view stays the same when the aspect ratio changes. */
UENUM()
enum EAspectRatioAxisConstraint : int
{
	AspectRatio_MaintainYFOV,
	AspectRatio_MaintainXFOV,
	AspectRatio_MajorAxisFOV,
	AspectRatio_MAX
};

/** A player at this computer. Kept when the game travels to another world. The class is set in the configuration. */
UCLASS(Within = Engine, Config = Engine, Transient)
class ENGINE_API ULocalPlayer : public UPlayer
{
	GENERATED_BODY()

public:
	explicit ULocalPlayer(const FObjectInitializer& initializer = FObjectInitializer::Get());

	virtual void PlayerAdded(UGameViewportClient* viewportClient, FPlatformUserId userId);
	virtual void PlayerRemoved();
	/** Logs the player in to the world and creates the controller. */
	virtual bool SpawnPlayActor(const FString& url, FString& outError, UWorld* world);
	/**
	 * Adds the result of GetGameLoginOptions to the URL, and the player's name if the URL has none. The option "FormerLogin" proves which
	 * login id the player had in earlier versions.
	 */
	void AddLoginOptions(FURL& url) const;
	/** Returns an option for the URL in the form "Key=Value", or an empty text. */
	virtual FString GetGameLoginOptions() const { return FString(); }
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
	/** Returns the cached id, or the account id of the online service if no id is cached. */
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

	/** Returns the object that represents this player in the widget system. Null if there are no widgets. */
	TSharedPtr<FSlateUser> GetSlateUser() const;
	/** Computes the player's current view. Returns false without a screen or controller. */
	bool CalcSceneView(FSceneView& outView) const;

	/** Viewport in which this player sees the game. Null if there is no screen. */
	UPROPERTY(Transient)
	TObjectPtr<UGameViewportClient> ViewportClient;
	FVector LastViewLocation = FVector::ZeroVector;
	/** Class of the temporary controller that the player has while a map loads. The final controller has another class. */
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
