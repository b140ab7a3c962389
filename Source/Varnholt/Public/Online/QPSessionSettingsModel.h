#pragma once

#include "MVVMViewModelBase.h"
#include "SessionDefinition.h"
#include "QPSessionSettingsModel.generated.h"

class AQPGameMode;
class UQPSessionSettings;
struct FSessionProfilePath;

/** Values that a player has selected on the screen for session settings, before they are applied. */
UCLASS()
class VARNHOLT_API UQPSessionSettingsModel : public UMVVMViewModelBase
{
	GENERATED_BODY()
public:
	/**
	 * Must be called only once.
	 * @param gameMode   game mode of the running game, or null in the main menu
	 */
	void Initialize(UQPSessionSettings* settings, AQPGameMode* gameMode);

	UFUNCTION(BlueprintPure)
	FString GetSessionName() const { return mSessionName; }
	UFUNCTION(BlueprintPure)
	FName GetSessionProfile() const { return mSessionSettingsProfile.Name; }
	USessionDefinition* GetSessionDefinition() const { return mSessionDefinition; }
	bool IsForRunningGame() const { return mInGameSettingsModel; }

	UFUNCTION(BlueprintPure, FieldNotify)
	bool HasPendingSessionDefinition() const { return mSessionDefinition != mDefaultSessionDefinition; }
	UFUNCTION(BlueprintPure, FieldNotify)
	bool HasPendingSessionProfile() const;
	UFUNCTION(BlueprintPure, FieldNotify)
	bool HasPendingSessionName() const { return !mSessionName.IsEmpty() && mSessionName != mCurrentSessionName; }
	/** True if the selected definition requires a new session, which ends the current one. */
	UFUNCTION(BlueprintPure, FieldNotify)
	bool RequiresSessionRestart() const { return mInGameSettingsModel && mSessionDefinition != mActiveSessionDefinition; }

	/** Selects the definition, and the profile that was last used with it. */
	UFUNCTION(BlueprintCallable)
	void SetSessionDefinition(USessionDefinition* sessionDefinition);
	/** Ignored if the profile does not belong to the selected definition. */
	UFUNCTION(BlueprintCallable)
	void SetSessionProfile(const FSessionProfilePath& profile);
	/** If the name is empty, the session keeps its current name. */
	UFUNCTION(BlueprintCallable)
	void SetSessionName(const FString& sessionName);
	UFUNCTION(BlueprintCallable)
	void Reset();

private:
	UFUNCTION()
	void SetCurrentSessionName(FString sessionName);
	void OnActiveSessionDefinitionChanged(USessionDefinition* definition);
	void OnCurrentSessionDefinitionChanged(USessionDefinition* definition);
	FSessionSettingsProfile FindRememberedProfile() const;
	void SetProfile(const FSessionSettingsProfile& profile);

	UPROPERTY(BlueprintReadOnly, FieldNotify)
	TObjectPtr<USessionDefinition> mDefaultSessionDefinition;
	UPROPERTY(BlueprintReadOnly, FieldNotify)
	TObjectPtr<USessionDefinition> mSessionDefinition;
	UPROPERTY(BlueprintReadOnly, FieldNotify)
	TObjectPtr<USessionDefinition> mActiveSessionDefinition;
	UPROPERTY(BlueprintReadOnly, FieldNotify)
	TObjectPtr<USessionDefinition> mCurrentSessionDefinition;
	UPROPERTY(BlueprintReadOnly, FieldNotify)
	FSessionSettingsProfile mSessionSettingsProfile;
	UPROPERTY(BlueprintReadOnly, FieldNotify)
	FString mCurrentSessionName;
	UPROPERTY(BlueprintReadOnly, FieldNotify)
	FString mSessionName;
	UPROPERTY(BlueprintReadOnly, FieldNotify)
	bool mInGameSettingsModel = false;
	UPROPERTY()
	TObjectPtr<UQPSessionSettings> mSessionSettings;
};

/** One entry in the list of session definitions. */
UCLASS()
class VARNHOLT_API UQPSessionDefinitionOptionModel : public UMVVMViewModelBase
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable)
	void SetDisplaySessionDefinition(USessionDefinition* sessionDefinition)
	{
		UE_MVVM_SET_PROPERTY_VALUE(mDisplaySessionDefinition, sessionDefinition);
	}

private:
	UPROPERTY(BlueprintReadWrite, FieldNotify)
	TObjectPtr<USessionDefinition> mDefaultSessionDefinition;
	UPROPERTY(BlueprintReadWrite, FieldNotify)
	TObjectPtr<USessionDefinition> mCurrentSessionDefinition;
	UPROPERTY(BlueprintReadWrite, FieldNotify)
	TObjectPtr<USessionDefinition> mActiveSessionDefinition;
	UPROPERTY(BlueprintReadOnly, FieldNotify)
	TObjectPtr<USessionDefinition> mDisplaySessionDefinition;
	UPROPERTY(BlueprintReadWrite, FieldNotify)
	TObjectPtr<USessionDefinition> mPendingSessionDefinition;
};
