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

/** How far a game is. Sessions tell the number. */
UENUM(BlueprintType)
enum class EFactorySessionState : uint8
{
	Loading = 0,
	IntroSequence = 1,
	Running = 2,
	Paused = 3
};

/**
 * What screens tell about an online session.
 *
 * For the game that is played here it follows the game state, and on the host publishes each change as an attribute of the session.
 * For any other session it reads those attributes. Game thread.
 */
UCLASS()
class VARNHOLT_API UQPSessionInformationModel : public UQPGenericListModel
{
	GENERATED_BODY()
public:
	/** From now on it tells of the game that is played here. Once. */
	void InitializeState(APlayerController* playerController, AQPGameState* gameState);
	UFUNCTION(BlueprintCallable)
	void SetOnlineSessionInfo(USessionInformation* sessionInfo);
	USessionInformation* GetOnlineSession() const { return mOnlineSessionInfo; }

	void SetSessionState(EFactorySessionState state, FTimespan playTime);

	/** What a session tells before its game has begun. */
	static TArray<FCustomOnlineSessionSetting> GetInitialSessionSettingsForNewGame(
		const FString& sessionName, bool isCreativeMode);
	static TArray<FCustomOnlineSessionSetting> GetInitialSessionSettingsFromSaveHeader(const FSaveHeader& save);

	const FString& GetSessionName() const { return mSessionName; }
	const FString& GetVersionString() const { return mVersionString; }
	EFactorySessionState GetSessionState() const { return mSessionState; }
	int32 GetNumSessionMembers() const { return mNumSessionMembers; }
	bool IsCreativeModeEnabled() const { return mIsCreativeModeEnabled; }
	/** How long the game had been played when it last told of itself. */
	FTimespan GetLastUpdateDuration() const { return mLastUpdateDuration; }
	/** Null where nobody knows, and for things of another game's content. */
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
	/** The game's progress is known on this machine. */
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
	/** Null for a session seen from outside. */
	UPROPERTY()
	TObjectPtr<AQPGameState> mGameState;
	UPROPERTY()
	TObjectPtr<APlayerController> mFirstLocalPlayerController;
};
