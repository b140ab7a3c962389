#include "Online/QPSessionInformationModel.h"

#include "Framework/QPGameplayEvents.h"
#include "Framework/QPGameState.h"
#include "Misc/App.h"
#include "Online/QPNetlaceSettings.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPSchematicManager.h"
#include "Saving/SaveHeader.h"
#include "SessionInformation.h"

static FCustomOnlineSessionSetting MakeSchematicSetting(TSubclassOf<UQPSchematic> schematic)
{
	return {QPSessionAttributes::ActiveSchematic, schematic ? schematic->GetClassPathName().ToString() : FString()};
}

static FCustomOnlineSessionSetting MakePhaseSetting(const UQPGamePhase* phase)
{
	return {QPSessionAttributes::CurrentGamePhase, IsValid(phase) ? phase->GetPathName() : FString()};
}

// Information about the game that runs on this computer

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
		if (gameState->HasAuthority() || gameState->AreClientSubsystemsValid())
		{
			ReadyToReadFromSubsystems();
		}
		else
		{
			gameState->mOnClientSubsystemsValid.AddUObject(this, &UQPSessionInformationModel::ReadyToReadFromSubsystems);
			SetActiveSchematic(nullptr);
			SetCurrentGamePhase(nullptr);
		}
		UE_MVVM_SET_PROPERTY_VALUE(mIsCreativeModeEnabled, gameState->IsCreativeModeEnabled());
		UE_MVVM_SET_PROPERTY_VALUE(mVersionString, FString(FApp::GetBuildVersion()));
		UE_MVVM_SET_PROPERTY_VALUE(mNumSessionMembers, gameState->GetNumPlayers());
		UE_MVVM_SET_PROPERTY_VALUE(mSessionName, gameState->GetSessionName());
		Publish({{QPSessionAttributes::IsCreativeModeEnabled, mIsCreativeModeEnabled},
			{QPSessionAttributes::BuildVersion, mVersionString},
			{QPSessionAttributes::NumSessionMembers, int64(mNumSessionMembers)}});
		SetSessionState(EFactorySessionState::Running, FTimespan::FromSeconds(gameState->GetTotalPlayDuration()));
		Publish({MakeSchematicSetting(mActiveSchematic), MakePhaseSetting(mCurrentGamePhase),
			{QPSessionAttributes::SaveSessionName, mSessionName}});
	}
	RebuildRows();
}

void UQPSessionInformationModel::ReadyToReadFromSubsystems()
{
	if (AQPGamePhaseManager* const phases = mGameState->GetGamePhaseManager())
	{
		phases->mOnCurrentGamePhaseUpdated.AddUniqueDynamic(this, &UQPSessionInformationModel::SetCurrentGamePhase);
		UE_MVVM_SET_PROPERTY_VALUE(mCurrentGamePhase, phases->GetCurrentGamePhase());
	}
	if (AQPSchematicManager* const schematics = mGameState->GetSchematicManager())
	{
		schematics->mOnActiveSchematicChanged.AddUniqueDynamic(this, &UQPSessionInformationModel::SetActiveSchematic);
		UE_MVVM_SET_PROPERTY_VALUE(mActiveSchematic, schematics->GetActiveSchematic());
	}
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

void UQPSessionInformationModel::SetActiveSchematic(TSubclassOf<UQPSchematic> schematic)
{
	UE_MVVM_SET_PROPERTY_VALUE(mActiveSchematic, schematic);
	Publish({MakeSchematicSetting(schematic)});
}

void UQPSessionInformationModel::SetCurrentGamePhase(UQPGamePhase* gamePhase)
{
	UE_MVVM_SET_PROPERTY_VALUE(mCurrentGamePhase, gamePhase);
	Publish({MakePhaseSetting(gamePhase)});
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

// Attributes of an online session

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
	// The host can set any values, so they have to be checked.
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
		[this](const FSchemaVariant& value)
		{
			const FTimespan duration(FMath::Clamp(value.GetInt64(), int64(0), FDateTime::MaxValue().GetTicks()));
			UE_MVVM_SET_PROPERTY_VALUE(mLastUpdateDuration, duration);
		});
	read(QPSessionAttributes::LastDurationUpdateTimestamp,
		[this](const FSchemaVariant& value)
		{
			const int64 latest = FDateTime::MaxValue().ToUnixTimestamp();
			const FDateTime time = FDateTime::FromUnixTimestamp(FMath::Clamp(value.GetInt64(), int64(0), latest));
			UE_MVVM_SET_PROPERTY_VALUE(mLastUpdateUTCTimestamp, time);
		});
	read(QPSessionAttributes::SessionState,
		[this](const FSchemaVariant& value)
		{
			const int64 state = value.GetInt64();
			if (state >= int64(EFactorySessionState::Loading) && state <= int64(EFactorySessionState::Paused))
			{
				UE_MVVM_SET_PROPERTY_VALUE(mSessionState, EFactorySessionState(state));
			}
		});
	read(QPSessionAttributes::NumSessionMembers,
		[this](const FSchemaVariant& value)
		{
			const int32 count = int32(FMath::Clamp(value.GetInt64(), int64(0), int64(TNumericLimits<int32>::Max())));
			UE_MVVM_SET_PROPERTY_VALUE(mNumSessionMembers, count);
		});
	// Uses only objects that are already loaded, so that the host of another session cannot make this computer load anything.
	const auto findLoaded = [this](const FGameplayTag& key)
	{
		const FCustomOnlineSessionSetting* const setting = mOnlineSessionInfo->GetCustomSetting(key);
		return setting ? FSoftObjectPath(setting->Value.GetString()).ResolveObject() : nullptr;
	};
	UE_MVVM_SET_PROPERTY_VALUE(mCurrentGamePhase, Cast<UQPGamePhase>(findLoaded(QPSessionAttributes::CurrentGamePhase)));
	UClass* const schematic = Cast<UClass>(findLoaded(QPSessionAttributes::ActiveSchematic));
	const bool isSchematic = schematic && schematic->IsChildOf(UQPSchematic::StaticClass());
	UE_MVVM_SET_PROPERTY_VALUE(mActiveSchematic, TSubclassOf<UQPSchematic>(isSchematic ? schematic : nullptr));
	read(QPSessionAttributes::SaveSessionName,
		[this](const FSchemaVariant& value) { UE_MVVM_SET_PROPERTY_VALUE(mSessionName, value.GetString()); });
}
