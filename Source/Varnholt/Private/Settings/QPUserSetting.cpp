#include "Settings/QPUserSetting.h"

#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "Framework/QPGameMode.h"
#include "Misc/App.h"
#include "Settings/QPAdvancedGameSettings.h"
#include "Settings/QPGameUserSettings.h"
#include "Settings/QPOptionsSettings.h"
#include "Settings/QPOptionsValueController.h"
#include "Templates/Casts.h"
#include "VarnholtLog.h"

// Value selectors

TSubclassOf<UQPOptionsValueController> UQPUserSetting_ValueSelector::GetValueSelectorWidgetClass() const
{
	const TSoftClassPtr<UQPOptionsValueController>* const type =
		UQPOptionsSettings::Get()->mOptionTypeWidgetsClasses.Find(GetOptionType());
	if (!type)
	{
		UE_LOG(LogUserSetting, Warning, TEXT("The options settings name no widget for %s"),
			*StaticEnum<EOptionType>()->GetNameStringByValue(int64(GetOptionType())));
		return nullptr;
	}
	return type->LoadSynchronous();
}

TSubclassOf<UQPOptionsValueController> UQPUserSetting_IntSelector::GetValueSelectorWidgetClass() const
{
	return ShowAsDropdown
			   ? TSubclassOf<UQPOptionsValueController>(UQPOptionsSettings::Get()->mDropDownWidgetClass.LoadSynchronous())
			   : Super::GetValueSelectorWidgetClass();
}

TSubclassOf<UQPOptionsValueController> UQPUserSetting_Custom::GetValueSelectorWidgetClass() const
{
	return nullptr;
}

FVariant UQPUserSetting_CheckBox::GetDefaultValue() const
{
	const bool* const ofPlatform = PlatformDefaultCheckBoxValues.Find(FProcessFacts::Get().PlatformName);
	return FVariant(ofPlatform ? *ofPlatform : DefaultCheckBoxValue);
}

FVariant UQPUserSetting_Slider::GetDefaultValue() const
{
	const double span = double(MaxDisplayValue) - MinDisplayValue;
	const double fraction = FMath::Abs(span) > 1e-8 ? (double(DefaultSliderValue) - MinDisplayValue) / span
													: double(DefaultSliderValue >= MaxDisplayValue);
	return FVariant(float(MinValue + FMath::Clamp(fraction, 0.0, 1.0) * (double(MaxValue) - MinValue)));
}

FVariant UQPUserSetting_Slider::Limit(const FVariant& value) const
{
	return value.GetType() == EVariantTypes::Float ? FVariant(FMath::Clamp(value.GetValue<float>(), MinValue, MaxValue)) : value;
}

UQPUserSetting_IntSelector::UQPUserSetting_IntSelector()
{
	for (const TCHAR* const quality : {TEXT("QualityLow"), TEXT("QualityMedium"), TEXT("QualityHigh"), TEXT("QualityUltra")})
	{
		const int32 value = IntegerSelectionValues.Num();
		IntegerSelectionValues.Add({FText::FromStringTable(TEXT("ST_Options"), quality), value});
	}
}

TArray<FString> UQPUserSetting_EnumSelector::GetEnumOptions() const
{
	const UEnum* const type = FindFirstObject<UEnum>(*EnumAsString);
	TArray<FString> names;
	for (int64 value = 0; type && value < type->GetMaxEnumValue(); ++value)
	{
		names.Add(type->GetNameStringByValue(value));
	}
	return names;
}

TArray<FIntegerSelection> UQPUserSetting_EnumSelector::GetIntegerSelectionValues(int32& out_defaultIndex) const
{
	TArray<FIntegerSelection> selection;
	for (const FString& name : GetEnumOptions())
	{
		const int32 index = selection.Add({FText::AsCultureInvariant(name), selection.Num()});
		out_defaultIndex = name.Equals(DefaultEnumValue, ESearchCase::CaseSensitive) ? index : out_defaultIndex;
	}
	return selection;
}

FVariant UQPUserSetting_EnumSelector::GetDefaultValue() const
{
	int32 index = INDEX_NONE;
	GetIntegerSelectionValues(index);
	return index == INDEX_NONE ? FVariant() : FVariant(index);
}

// Options

UQPUserSetting::UQPUserSetting() : ApplyType(UQPUserSettingApplyType::StaticClass()) {}

void UQPUserSetting::PostLoad()
{
	Super::PostLoad();
	if (ManagerAvailability == EUserSettingManagers::USM_OptionsMenu)
	{
		ManagerTypeAvailability = UQPGameUserSettings::StaticClass();
	}
	else if (ManagerAvailability == EUserSettingManagers::USM_Advanced)
	{
		ManagerTypeAvailability = UQPAdvancedGameSettings::StaticClass();
	}
	ManagerAvailability = EUserSettingManagers::USM_None;
}

IQPOptionInterface* UQPUserSetting::GetPrimaryOptionInterface(UWorld* world) const
{
	const IQPOptionInterface* const manager = Cast<IQPOptionInterface>(ManagerTypeAvailability.GetDefaultObject());
	return manager ? manager->GetPrimaryOptionInterface(world) : nullptr;
}

TSubclassOf<UQPOptionsValueController> UQPUserSetting::GetValueSelectorWidgetClass() const
{
	if (!CustomValueSelectorWidget.IsNull())
	{
		return CustomValueSelectorWidget.LoadSynchronous();
	}
	return ValueSelector ? ValueSelector->GetValueSelectorWidgetClass() : nullptr;
}

FOptionRowData UQPUserSetting::ToOptionRowData() const
{
	FOptionRowData row;
	row.OptionName = DisplayName;
	row.Tooltip = ToolTip;
	row.ConsoleVariable = StrId;
	row.OptionType = ValueSelector ? ValueSelector->GetOptionType() : row.OptionType;
	if (const UQPUserSetting_CheckBox* const box = Cast<UQPUserSetting_CheckBox>(ValueSelector))
	{
		row.DefaultCheckBoxValue = box->DefaultCheckBoxValue;
	}
	else if (const UQPUserSetting_EnumSelector* const entries = Cast<UQPUserSetting_EnumSelector>(ValueSelector))
	{
		row.IntegerSelectionValues = entries->GetIntegerSelectionValues(row.DefaultSelectionIndex);
	}
	else if (const UQPUserSetting_IntSelector* const list = Cast<UQPUserSetting_IntSelector>(ValueSelector))
	{
		row.IntegerSelectionValues = list->IntegerSelectionValues;
		row.DefaultSelectionIndex = list->Defaultvalue;
	}
	else if (const UQPUserSetting_Slider* const slider = Cast<UQPUserSetting_Slider>(ValueSelector))
	{
		row.MinValue = slider->MinValue;
		row.MaxValue = slider->MaxValue;
		row.MinDisplayValue = slider->MinDisplayValue;
		row.MaxDisplayValue = slider->MaxDisplayValue;
		row.MaxFractionalDigits = slider->MaxFractionalDigits;
		row.ShowZeroAsOff = slider->ShowZeroAsOff;
		row.DefaultSliderValue = slider->DefaultSliderValue;
	}
	else if (row.OptionType == EOptionType::OT_Custom)
	{
		row.CustomWidgetClass = CustomValueSelectorWidget.LoadSynchronous();
	}
	return row;
}

// Visibility of options in menus

ESettingVisiblityDisqualifier UQPUserSetting::GetVisibilityDisqualifiers(const UWorld* world)
{
	using enum ESettingVisiblityDisqualifier;
	const bool isClient = world && world->GetNetMode() == NM_Client;
	const AQPGameMode* const gameMode = world && !isClient ? world->GetAuthGameMode<AQPGameMode>() : nullptr;
	const UGameInstance* const game = world ? world->GetGameInstance() : nullptr;

	ESettingVisiblityDisqualifier disqualifiers = USAD_DedicatedServerUIOnly;
	disqualifiers |= isClient ? USAD_NotOnClient : USAD_NotOnServer;
	disqualifiers |= gameMode && gameMode->IsMainMenuGameMode() ? USAD_NotInMainMenu : USAD_NotInGame;
	disqualifiers |= FApp::GetGraphicsRHI().Equals(TEXT("Vulkan"), ESearchCase::IgnoreCase) ? USAD_NotForVulkan : USAD_None;
	disqualifiers |= game && game->IsDedicatedServerInstance() ? USAD_None : USAD_DedicatedServerOnly;
	return disqualifiers;
}

bool UQPUserSetting::ShouldShowInCurrentConfig(ESettingVisiblityDisqualifier disqualifiers) const
{
	return ShowInBuilds == EIncludeInBuilds::IIB_PublicBuilds && !HasVisibilityDisqualifier(disqualifiers);
}
