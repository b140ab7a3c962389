#pragma once

#include "MVVMViewModelBase.h"
#include "SessionDefinition.h"
#include "QPSessionSettingsModel.generated.h"

class AQPGameMode;
class UQPSessionSettings;
struct FSessionProfilePath;

/** What a player has picked on the screen of session settings, before it is applied. */
UCLASS()
class VARNHOLT_API UQPSessionSettingsModel : public UMVVMViewModelBase
{
	GENERATED_BODY()
public:
	/** Once. @param gameMode   of the running game; null in the main menu */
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
	/** Another kind of session ends the present one. */
	UFUNCTION(BlueprintPure, FieldNotify)
	bool RequiresSessionRestart() const { return mInGameSettingsModel && mSessionDefinition != mActiveSessionDefinition; }

	/** Picks the profile too that was used with it last. */
	UFUNCTION(BlueprintCallable)
	void SetSessionDefinition(USessionDefinition* sessionDefinition);
	/** Only one of the definition that is picked. */
	UFUNCTION(BlueprintCallable)
	void SetSessionProfile(const FSessionProfilePath& profile);
	/** Empty for no change. */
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

	/** What is in effect without a choice. */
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

/** One entry of the list of session definitions. */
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
