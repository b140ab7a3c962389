#include "Online/QPSessionSettingsModel.h"

#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "Online/QPSessionSettings.h"

void UQPSessionSettingsModel::Initialize(UQPSessionSettings* settings, AQPGameMode* gameMode)
{
	mSessionSettings = settings;
	UE_MVVM_SET_PROPERTY_VALUE(mInGameSettingsModel, IsValid(gameMode));
	OnActiveSessionDefinitionChanged(settings->GetActiveSessionDefinition());
	OnCurrentSessionDefinitionChanged(settings->GetCurrentSessionDefinition());
	SetSessionDefinition(mDefaultSessionDefinition);
	if (AQPGameState* const gameState = IsValid(gameMode) ? gameMode->GetGameState<AQPGameState>() : nullptr)
	{
		SetCurrentSessionName(gameMode->GetSaveSessionName());
		gameState->OnSessionNameChanged.AddUniqueDynamic(this, &UQPSessionSettingsModel::SetCurrentSessionName);
	}
	using FListener = UQPSessionSettings::FOnDefinitionChanged::FDelegate;
	settings->AddOnActiveSessionDefinitionChangedDelegate(
		FListener::CreateUObject(this, &ThisClass::OnActiveSessionDefinitionChanged));
	settings->AddOnCurrentSessionDefinitionChangedDelegate(
		FListener::CreateUObject(this, &ThisClass::OnCurrentSessionDefinitionChanged));
}

// Updates from the session

void UQPSessionSettingsModel::OnActiveSessionDefinitionChanged(USessionDefinition* definition)
{
	UE_MVVM_SET_PROPERTY_VALUE(mActiveSessionDefinition, definition);
	if (mInGameSettingsModel && UE_MVVM_SET_PROPERTY_VALUE(mDefaultSessionDefinition, definition))
	{
		UE_MVVM_BROADCAST_FIELD_VALUE_CHANGED(HasPendingSessionDefinition);
		UE_MVVM_BROADCAST_FIELD_VALUE_CHANGED(RequiresSessionRestart);
	}
}

void UQPSessionSettingsModel::OnCurrentSessionDefinitionChanged(USessionDefinition* definition)
{
	UE_MVVM_SET_PROPERTY_VALUE(mCurrentSessionDefinition, definition);
	if (!mInGameSettingsModel && UE_MVVM_SET_PROPERTY_VALUE(mDefaultSessionDefinition, definition))
	{
		UE_MVVM_BROADCAST_FIELD_VALUE_CHANGED(HasPendingSessionDefinition);
	}
}

void UQPSessionSettingsModel::SetCurrentSessionName(FString sessionName)
{
	if (UE_MVVM_SET_PROPERTY_VALUE(mCurrentSessionName, sessionName))
	{
		UE_MVVM_BROADCAST_FIELD_VALUE_CHANGED(HasPendingSessionName);
	}
}

// Selected values

void UQPSessionSettingsModel::SetSessionDefinition(USessionDefinition* sessionDefinition)
{
	if (UE_MVVM_SET_PROPERTY_VALUE(mSessionDefinition, sessionDefinition))
	{
		mSessionSettingsProfile = FindRememberedProfile();
		UE_MVVM_BROADCAST_FIELD_VALUE_CHANGED(mSessionSettingsProfile);
		UE_MVVM_BROADCAST_FIELD_VALUE_CHANGED(HasPendingSessionDefinition);
		UE_MVVM_BROADCAST_FIELD_VALUE_CHANGED(RequiresSessionRestart);
	}
}

void UQPSessionSettingsModel::SetSessionProfile(const FSessionProfilePath& profile)
{
	if (mSessionSettings->SessionDefinitionFromProfilePath(profile) == mSessionDefinition)
	{
		SetProfile(mSessionSettings->SessionProfileFromProfilePath(profile));
	}
}

void UQPSessionSettingsModel::SetSessionName(const FString& sessionName)
{
	if (UE_MVVM_SET_PROPERTY_VALUE(mSessionName, sessionName))
	{
		UE_MVVM_BROADCAST_FIELD_VALUE_CHANGED(HasPendingSessionName);
	}
}

void UQPSessionSettingsModel::Reset()
{
	SetSessionDefinition(mDefaultSessionDefinition);
	SetProfile(FindRememberedProfile());
	SetSessionName(FString());
}

FSessionSettingsProfile UQPSessionSettingsModel::FindRememberedProfile() const
{
	FSessionSettingsProfile profile;
	if (IsValid(mSessionDefinition))
	{
		mSessionDefinition->GetProfile(mSessionSettings->GetCurrentProfileForSessionDefinition(mSessionDefinition), profile);
	}
	return profile;
}

void UQPSessionSettingsModel::SetProfile(const FSessionSettingsProfile& profile)
{
	if (profile.Name != mSessionSettingsProfile.Name)
	{
		mSessionSettingsProfile = profile;
		UE_MVVM_BROADCAST_FIELD_VALUE_CHANGED(mSessionSettingsProfile);
		UE_MVVM_BROADCAST_FIELD_VALUE_CHANGED(HasPendingSessionProfile);
	}
}

bool UQPSessionSettingsModel::HasPendingSessionProfile() const
{
	return mSessionSettings->GetCurrentProfileForSessionDefinition(mSessionDefinition) != mSessionSettingsProfile.Name;
}
