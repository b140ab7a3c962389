#pragma once

#include "GameFramework/GameMode.h"
#include "Player/QPClientIdentity.h"
#include "Saving/QPSaveInterface.h"
#include "QPGameMode.generated.h"

class AQPPlayerState;
class UQPDedicatedServerGameModeComponentInterface;
class UQPRemoteCallObject;

/**
 * The rules of every world, and of the main menu. Starts the services, lets players in, gives them back what they left, and chooses
 * where they appear.
 */
UCLASS()
class VARNHOLT_API AQPGameMode : public AGameMode, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPGameMode();

	// A world begins (QPGameMode.cpp).

	void InitGame(const FString& mapName, const FString& options, FString& errorMessage) override;
	void InitGameState() override;
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float deltaSeconds) override;
	bool IsPaused() const override;
	/** The game has cheats of its own. */
	bool AllowCheats(APlayerController* controller) override { return false; }
	bool ShouldSave_Implementation() const override { return true; }

	UFUNCTION(BlueprintPure)
	bool IsMainMenuGameMode() const { return mIsMainMenu; }
	const FString& GetSaveSessionName() const { return mSaveSessionName; }
	UFUNCTION(BlueprintCallable)
	void SetSaveSessionName(const FString& name);
	/** Of the travel URL, without those that belong to one start only. */
	const FString& GetCurrentOptions() const { return mCurrentOptions; }
	/** Minutes; 0 and below leave it to the world. */
	float GetDayLength() const { return mDayLength; }
	float GetNightLength() const { return mNightLength; }
	bool ShouldSkipOnboarding() const;

	// Players come and go (QPGameModePlayers.cpp).

	/** False for a class that is registered, abstract or null. Players who are here get their object at once. */
	UFUNCTION(BlueprintCallable)
	bool RegisterRemoteCallObjectClass(TSubclassOf<UQPRemoteCallObject> inClass);

	APlayerController* Login(UPlayer* newPlayer, ENetRole remoteRole, const FString& portal, const FString& options,
		const FUniqueNetIdRepl& uniqueId, FString& errorMessage) override;
	void PostLogin(APlayerController* newPlayer) override;
	void Logout(AController* exiting) override;
	bool FindInactivePlayer(APlayerController* controller) override;
	void RestartPlayer(AController* newPlayer) override;
	APawn* SpawnDefaultPawnAtTransform_Implementation(AController* NewPlayer, const FTransform& SpawnTransform) override;

	// Where they appear (QPGameModeStarts.cpp).

	AActor* ChoosePlayerStart_Implementation(AController* Player) override;
	void Debug_SetStartingPoint(FName tag) { mDebugStartingPointTagName = tag; }

protected:
	UPROPERTY(EditDefaultsOnly)
	bool mIsMainMenu = false;

private:
	void DiscoverDefaultRemoteCallObjects();
	void ReadClientIdentity(AQPPlayerState* player, const FString& options) const;
	void TakeOverInactiveState(APlayerController* controller, APlayerState* inactive);
	bool TakeOverAnyBody(APlayerController* controller);
	void BroadcastChatMessage(AQPPlayerState* player, const TCHAR* key) const;
	FString GenerateNewSessionName() const;

	UPROPERTY(SaveGame)
	FString mSaveSessionName;
	/** The area in which players begin. */
	UPROPERTY(SaveGame)
	FName mStartingPointTagName;
	FName mDebugStartingPointTagName;
	UPROPERTY(Transient)
	TArray<TSubclassOf<UQPRemoteCallObject>> mRemoteCallObjectsClassNames;
	/** Null unless a module for dedicated servers is there. */
	UPROPERTY(Transient)
	TObjectPtr<UQPDedicatedServerGameModeComponentInterface> mDedicatedServerInterface;
	/** Who has nothing of their own may take what somebody else left. */
	bool mAllowPossessAny = false;
	FString mCurrentOptions;
	float mDayLength = -1.f;
	float mNightLength = -1.f;
};
