#include "Settings/QPAdvancedGameSettings.h"

#include "Engine/World.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "Misc/Base64.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"
#include "Settings/QPOptionsLibrary.h"
#include "VarnholtLog.h"

// Conversion to and from text

bool IQPAdvancedGameSettingsInterface::HasChangesThatShouldEnableCreativeMode() const
{
	TArray<UQPUserSettingApplyType*> settings;
	GetAllUserSettings(settings);
	return settings.ContainsByPredicate(
		[](const UQPUserSettingApplyType* setting)
		{
			const bool isChanged = setting->HasPendingChanges() || !setting->IsDefaultValueApplied();
			return isChanged && (!setting->GetId().Equals(TEXT("QP.GameRules.StartingTier")) ||
									setting->GetDisplayValue().GetValueOr<int32>(0) > 1);
		});
}

FString IQPAdvancedGameSettingsInterface::SerializeSettingsToString() const
{
	FString text;
	if (!HasChangesThatShouldEnableCreativeMode())
	{
		return text;
	}
	ForEachSetting(
		[&text](const UQPUserSettingApplyType& setting)
		{
			FVariant value = setting.GetDisplayValue();
			if (value != setting.GetDefaultValue())
			{
				TArray<uint8> bytes;
				FMemoryWriter writer(bytes);
				writer << value;
				text += (text.IsEmpty() ? TEXT("") : TEXT(",")) + setting.GetId() + TEXT("=") + FBase64::Encode(bytes);
			}
		});
	return text;
}

void IQPAdvancedGameSettingsInterface::DeserializeSettingsFromString(const FString& settings)
{
	TArray<FString> pieces;
	settings.ParseIntoArray(pieces, TEXT(","));
	for (const FString& piece : pieces)
	{
		TArray<FString> parts;
		piece.ParseIntoArray(parts, TEXT("="));
		UQPUserSettingApplyType* const setting = parts.Num() == 2 ? FindUserSetting(parts[0]) : nullptr;
		TArray<uint8> bytes;
		FVariant value;
		if (setting && FBase64::Decode(parts[1], bytes))
		{
			FMemoryReader reader(bytes);
			reader << value;
			value = reader.IsError() ? FVariant() : value;
		}
		if (!value.IsEmpty() && value.GetType() == setting->GetDefaultValue().GetType())
		{
			setting->ForceSetValue(value, true);
		}
		else
		{
			UE_LOG(LogGame, Warning, TEXT("The advanced game settings hold something unknown, which is ignored: %s"), *piece);
		}
	}
	ApplyChanges();
}

void IQPAdvancedGameSettingsInterface::SerializeSettingsToMap(TMap<FString, FString>& out_settings) const
{
	if (HasChangesThatShouldEnableCreativeMode())
	{
		ForEachSetting(
			[&out_settings](const UQPUserSettingApplyType& setting)
			{
				if (setting.GetDisplayValue() != setting.GetDefaultValue())
				{
					out_settings.Add(setting.GetId(), UQPUserSettingApplyType::VariantAsString(setting.GetDisplayValue()));
				}
			});
	}
}

void IQPAdvancedGameSettingsInterface::ApplySettingsFromMap(const TMap<FString, FString>& settings)
{
	for (const TPair<FString, FString>& chosen : settings)
	{
		UQPUserSettingApplyType* const setting = FindUserSetting(chosen.Key);
		FVariant value;
		if (setting && UQPUserSettingApplyType::StringAsVariant(chosen.Value, setting->GetDefaultValue().GetType(), value))
		{
			setting->SetValue(value);
		}
	}
}

// Options for the game rules (UQPAdvancedGameSettings)

void UQPAdvancedGameSettings::Initialize(FSubsystemCollectionBase& collection)
{
	Super::Initialize(collection);
	UQPOptionsLibrary::GatherUserSettings(this, mUserSettings);
}

void UQPAdvancedGameSettings::ApplyChanges()
{
	if (IsInMainMenu())
	{
		return;
	}
	bool isChanged = false;
	ForEachSetting([&isChanged](UQPUserSettingApplyType& setting) { isChanged |= setting.OnApply(true); });
	AQPGameState* const gameState = GetWorld()->GetGameState<AQPGameState>();
	if (isChanged && gameState && !gameState->IsCreativeModeEnabled())
	{
		gameState->SetCreativeModeEnabled();
	}
}

void UQPAdvancedGameSettings::RevertUnsavedChanges()
{
	if (!IsInMainMenu())
	{
		IQPOptionInterfaceImpl::RevertUnsavedChanges();
	}
}

bool UQPAdvancedGameSettings::HasAnyUnsavedOptionValueChanges() const
{
	return !IsInMainMenu() && IQPOptionInterfaceImpl::HasAnyUnsavedOptionValueChanges();
}

bool UQPAdvancedGameSettings::HasPendingApplyOptionValue(const FString& cvar) const
{
	return !IsInMainMenu() && IQPOptionInterfaceImpl::HasPendingApplyOptionValue(cvar);
}

IQPOptionInterface* UQPAdvancedGameSettings::GetPrimaryOptionInterface(UWorld* world) const
{
	return world ? world->GetSubsystem<UQPAdvancedGameSettings>() : nullptr;
}

bool UQPAdvancedGameSettings::IsInMainMenu() const
{
	const AQPGameMode* const gameMode = GetWorld()->GetAuthGameMode<AQPGameMode>();
	return gameMode && gameMode->IsMainMenuGameMode();
}

void UQPAdvancedGameSettings::GetAllUserSettings(TArray<UQPUserSettingApplyType*>& out_userSettings) const
{
	out_userSettings.Empty(mUserSettings.Num());
	for (const TPair<FString, TObjectPtr<UQPUserSettingApplyType>>& setting : mUserSettings)
	{
		out_userSettings.Add(setting.Value);
	}
}

UQPUserSettingApplyType* UQPAdvancedGameSettings::FindUserSetting(const FString& id) const
{
	return mUserSettings.FindRef(id);
}

void UQPAdvancedGameSettings::GetDebugData(TArray<FString>& out_debugData) const
{
	ForEachSetting([&out_debugData](const UQPUserSettingApplyType& setting) { setting.GetDebugData(out_debugData); });
}
