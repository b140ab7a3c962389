#include "Online/QPSessionInformationModel.h"

#include "Framework/QPGameState.h"
#include "Framework/QPGameplayEvents.h"
#include "Misc/App.h"
#include "Online/QPNetlaceSettings.h"
#include "Saving/SaveHeader.h"
#include "SessionInformation.h"

// The game played here.

void UQPSessionInformationModel::InitializeState(APlayerController* playerController, AQPGameState* gameState)
{
	check(!IsValid(mGameState));
	if (IsValid(gameState))
	{
		mFirstLocalPlayerController = playerController;
		mGameState = gameState;
		gameState->OnSessionNameChanged.AddUniqueDynamic(this, &UQPSessionInformationModel::SetSessionName);
		gameState->mOnCreativeModeEnabledChanged.AddUObject(this, &UQPSessionInformationModel::SetCreativeModeEnabled);
		gameState->mOnNumPlayersChanged.AddUObject(this, &UQPSessionInformationModel::UpdateNumSessionMembers);
		UE_MVVM_SET_PROPERTY_VALUE(mIsCreativeModeEnabled, gameState->IsCreativeModeEnabled());
		UE_MVVM_SET_PROPERTY_VALUE(mVersionString, FString(FApp::GetBuildVersion()));
		UE_MVVM_SET_PROPERTY_VALUE(mNumSessionMembers, gameState->GetNumPlayers());
		UE_MVVM_SET_PROPERTY_VALUE(mSessionName, gameState->GetSessionName());
		Publish({{QPSessionAttributes::IsCreativeModeEnabled, mIsCreativeModeEnabled},
			{QPSessionAttributes::BuildVersion, mVersionString},
			{QPSessionAttributes::NumSessionMembers, int64(mNumSessionMembers)}});
		SetSessionState(EFactorySessionState::Running, FTimespan::FromSeconds(gameState->GetTotalPlayDuration()));
		Publish({{QPSessionAttributes::SaveSessionName, mSessionName}});
	}
	RebuildRows();
}

bool UQPSessionInformationModel::IsPublishing() const
{
	return IsValid(mGameState) && mGameState->HasAuthority() && IsValid(mOnlineSessionInfo);
}

void UQPSessionInformationModel::Publish(const TArray<FCustomOnlineSessionSetting>& settings) const
{
	if (IsPublishing())
	{
		mOnlineSessionInfo->UpdateCustomSettings(mFirstLocalPlayerController, settings);
	}
}

void UQPSessionInformationModel::SetSessionName(FString sessionName)
{
	UE_MVVM_SET_PROPERTY_VALUE(mSessionName, sessionName);
	Publish({{QPSessionAttributes::SaveSessionName, mSessionName}});
}

void UQPSessionInformationModel::SetCreativeModeEnabled(bool isEnabled)
{
	UE_MVVM_SET_PROPERTY_VALUE(mIsCreativeModeEnabled, isEnabled);
	Publish({{QPSessionAttributes::IsCreativeModeEnabled, mIsCreativeModeEnabled}});
}

void UQPSessionInformationModel::SetSessionState(EFactorySessionState state, FTimespan playTime)
{
	UE_MVVM_SET_PROPERTY_VALUE(mLastUpdateUTCTimestamp, FDateTime::UtcNow());
	UE_MVVM_SET_PROPERTY_VALUE(mLastUpdateDuration, playTime);
	UE_MVVM_SET_PROPERTY_VALUE(mSessionState, state);
	Publish({{QPSessionAttributes::PlayDuration, mLastUpdateDuration.GetTicks()},
		{QPSessionAttributes::LastDurationUpdateTimestamp, mLastUpdateUTCTimestamp.ToUnixTimestamp()},
		{QPSessionAttributes::SessionState, int64(mSessionState)}});
}

void UQPSessionInformationModel::UpdateNumSessionMembers()
{
	UE_MVVM_SET_PROPERTY_VALUE(mNumSessionMembers, mGameState->GetNumPlayers());
	Publish({{QPSessionAttributes::NumSessionMembers, int64(mNumSessionMembers)}});
}

static TArray<FCustomOnlineSessionSetting> MakeInitialSettings(
	const FString& sessionName, bool isCreativeMode, const FTimespan& playDuration)
{
	return {{QPSessionAttributes::PlayDuration, playDuration.GetTicks()},
		{QPSessionAttributes::LastDurationUpdateTimestamp, FDateTime::UtcNow().ToUnixTimestamp()},
		{QPSessionAttributes::SessionState, int64(EFactorySessionState::Loading)},
		{QPSessionAttributes::IsCreativeModeEnabled, isCreativeMode}, {QPSessionAttributes::SaveSessionName, sessionName},
		{QPSessionAttributes::BuildVersion, FApp::GetBuildVersion()}};
}

TArray<FCustomOnlineSessionSetting> UQPSessionInformationModel::GetInitialSessionSettingsForNewGame(
	const FString& sessionName, bool isCreativeMode)
{
	return MakeInitialSettings(sessionName, isCreativeMode, FTimespan::Zero());
}

TArray<FCustomOnlineSessionSetting> UQPSessionInformationModel::GetInitialSessionSettingsFromSaveHeader(const FSaveHeader& save)
{
	return MakeInitialSettings(save.SessionName, save.IsCreativeModeEnabled, FTimespan::FromSeconds(save.PlayDurationSeconds));
}

// Any session.

void UQPSessionInformationModel::SetOnlineSessionInfo(USessionInformation* sessionInfo)
{
	if (mOnlineSessionInfo == sessionInfo)
	{
		return;
	}
	if (IsValid(mOnlineSessionInfo))
	{
		mOnlineSessionInfo->OnAttributesAdded().RemoveAll(this);
		mOnlineSessionInfo->OnAttributesRemoved().RemoveAll(this);
		mOnlineSessionInfo->OnAttributesUpdated().RemoveAll(this);
	}
	UE_MVVM_SET_PROPERTY_VALUE(mOnlineSessionInfo, sessionInfo);
	RebuildRows();
	if (IsValid(sessionInfo))
	{
		sessionInfo->OnAttributesAdded().AddUObject(this, &ThisClass::OnSessionAttributesChanged);
		sessionInfo->OnAttributesRemoved().AddUObject(this, &ThisClass::OnSessionAttributesChanged);
		sessionInfo->OnAttributesUpdated().AddUObject(this, &ThisClass::OnSessionAttributesChanged);
	}
}

void UQPSessionInformationModel::RebuildRows()
{
	const bool hadEntries = !mListEntries.IsEmpty();
	const bool isRemote = !IsValid(mGameState) && IsValid(mOnlineSessionInfo);
	mListEntries.Empty();
	TArray<FReadOnlySessionInfoRowDesc*> rows;
	if (const UDataTable* const table = UQPNetlaceSettings::Get()->GetReadOnlySessionInfoRowDescTable())
	{
		table->GetAllRows(TEXT("session information"), rows);
	}
	for (const FReadOnlySessionInfoRowDesc* const row : rows)
	{
		if (isRemote && row->SessionAttribute.IsValid() && !mOnlineSessionInfo->GetCustomSetting(row->SessionAttribute))
		{
			continue;
		}
		UQPGenericListItemDescriptor* const entry = NewObject<UQPGenericListItemDescriptor>(this);
		if (UClass* const widget = row->WidgetClass.LoadSynchronous())
		{
			entry->mWidgetClass = widget;
			entry->mObject = this;
		}
		mListEntries.Add(entry);
	}
	if (isRemote)
	{
		ReadSession();
	}
	if (hadEntries || !mListEntries.IsEmpty())
	{
		UE_MVVM_BROADCAST_FIELD_VALUE_CHANGED(mListEntries);
	}
}

void UQPSessionInformationModel::ReadSession()
{
	const auto read = [this](const FGameplayTag& key, auto store)
	{
		if (const FCustomOnlineSessionSetting* const setting = mOnlineSessionInfo->GetCustomSetting(key))
		{
			store(setting->Value);
		}
	};
	using UE::Online::FSchemaVariant;
	read(QPSessionAttributes::IsCreativeModeEnabled,
		[this](const FSchemaVariant& value) { UE_MVVM_SET_PROPERTY_VALUE(mIsCreativeModeEnabled, value.GetBoolean()); });
	read(QPSessionAttributes::BuildVersion,
		[this](const FSchemaVariant& value) { UE_MVVM_SET_PROPERTY_VALUE(mVersionString, value.GetString()); });
	read(QPSessionAttributes::PlayDuration,
		[this](const FSchemaVariant& value) { UE_MVVM_SET_PROPERTY_VALUE(mLastUpdateDuration, FTimespan(value.GetInt64())); });
	read(QPSessionAttributes::LastDurationUpdateTimestamp, [this](const FSchemaVariant& value)
		{ UE_MVVM_SET_PROPERTY_VALUE(mLastUpdateUTCTimestamp, FDateTime::FromUnixTimestamp(value.GetInt64())); });
	read(QPSessionAttributes::SessionState,
		[this](const FSchemaVariant& value)
		{
			// Whoever hosts that session may say anything.
			const int64 state =
				FMath::Clamp(value.GetInt64(), int64(EFactorySessionState::Loading), int64(EFactorySessionState::Paused));
			UE_MVVM_SET_PROPERTY_VALUE(mSessionState, EFactorySessionState(state));
		});
	read(QPSessionAttributes::NumSessionMembers,
		[this](const FSchemaVariant& value) { UE_MVVM_SET_PROPERTY_VALUE(mNumSessionMembers, int32(value.GetInt64())); });
	read(QPSessionAttributes::SaveSessionName,
		[this](const FSchemaVariant& value) { UE_MVVM_SET_PROPERTY_VALUE(mSessionName, value.GetString()); });
}
