#pragma once

#include "Interface/QPGenericListModel.h"
#include "Misc/DateTime.h"
#include "Templates/SubclassOf.h"
#include "QPSessionInformationModel.generated.h"

class APlayerController;
class AQPGameState;
class UQPGamePhase;
class UQPSchematic;
class USessionInformation;
struct FCustomOnlineSessionSetting;
struct FGameplayTag;
struct FSaveHeader;

/** State of a game. The enum value is published as an attribute of the online session. */
UENUM(BlueprintType)
enum class EFactorySessionState : uint8
{
	Loading = 0,
	IntroSequence = 1,
	Running = 2,
	Paused = 3
};

/**
 * View model of an online session. Game thread only.
 *
 * For the player's own session, follows the game state. The host also publishes each change as a session attribute. For other sessions,
 * reads these attributes.
 */
UCLASS()
class VARNHOLT_API UQPSessionInformationModel : public UQPGenericListModel
{
	GENERATED_BODY()
public:
	/** Connects the model to gameState, and shows its data from then on. Must be called only once. */
	void InitializeState(APlayerController* playerController, AQPGameState* gameState);
	UFUNCTION(BlueprintCallable)
	void SetOnlineSessionInfo(USessionInformation* sessionInfo);
	USessionInformation* GetOnlineSession() const { return mOnlineSessionInfo; }

	void SetSessionState(EFactorySessionState state, FTimespan playTime);

	/** Returns the attributes with which the online session of a game is created. */
	static TArray<FCustomOnlineSessionSetting> GetInitialSessionSettingsForNewGame(
		const FString& sessionName, bool isCreativeMode);
	static TArray<FCustomOnlineSessionSetting> GetInitialSessionSettingsFromSaveHeader(const FSaveHeader& save);

	const FString& GetSessionName() const { return mSessionName; }
	const FString& GetVersionString() const { return mVersionString; }
	EFactorySessionState GetSessionState() const { return mSessionState; }
	int32 GetNumSessionMembers() const { return mNumSessionMembers; }
	bool IsCreativeModeEnabled() const { return mIsCreativeModeEnabled; }
	/** Total play time of the game, as of the last update of the session. */
	FTimespan GetLastUpdateDuration() const { return mLastUpdateDuration; }
	/** Null if the phase is unknown, or if its asset is not loaded on this computer. */
	UQPGamePhase* GetCurrentGamePhase() const { return mCurrentGamePhase; }
	TSubclassOf<UQPSchematic> GetActiveSchematic() const { return mActiveSchematic; }

private:
	UFUNCTION()
	void SetSessionName(FString sessionName);
	void SetCreativeModeEnabled(bool isEnabled);
	UFUNCTION()
	void SetActiveSchematic(TSubclassOf<UQPSchematic> schematic);
	UFUNCTION()
	void SetCurrentGamePhase(UQPGamePhase* gamePhase);
	/** Called when the subsystems that store the progress of the game are available. */
	void ReadyToReadFromSubsystems();
	void UpdateNumSessionMembers();
	void Publish(const TArray<FCustomOnlineSessionSetting>& settings) const;
	bool IsPublishing() const;
	void RebuildRows();
	void ReadSession();
	void OnSessionAttributesChanged(const TArray<FGameplayTag>& attributes) { RebuildRows(); }

	UPROPERTY(BlueprintReadOnly, FieldNotify)
	TObjectPtr<USessionInformation> mOnlineSessionInfo;
	UPROPERTY(BlueprintReadOnly, FieldNotify)
	FString mSessionName;
	UPROPERTY(BlueprintReadOnly, FieldNotify)
	FDateTime mLastUpdateUTCTimestamp;
	UPROPERTY(BlueprintReadOnly, FieldNotify)
	FTimespan mLastUpdateDuration;
	UPROPERTY(BlueprintReadOnly, FieldNotify)
	EFactorySessionState mSessionState = EFactorySessionState::Loading;
	UPROPERTY(BlueprintReadOnly, FieldNotify)
	FString mVersionString;
	UPROPERTY(BlueprintReadOnly, FieldNotify)
	bool mIsCreativeModeEnabled = false;
	UPROPERTY(BlueprintReadOnly, FieldNotify)
	int32 mNumSessionMembers = 0;
	UPROPERTY(BlueprintReadOnly, FieldNotify)
	TObjectPtr<UQPGamePhase> mCurrentGamePhase;
	UPROPERTY(BlueprintReadOnly, FieldNotify)
	TSubclassOf<UQPSchematic> mActiveSchematic;
	/** Null if the model shows a session in which the player does not take part. */
	UPROPERTY()
	TObjectPtr<AQPGameState> mGameState;
	UPROPERTY()
	TObjectPtr<APlayerController> mFirstLocalPlayerController;
};
