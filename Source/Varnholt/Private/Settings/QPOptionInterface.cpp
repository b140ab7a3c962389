#include "Settings/QPOptionInterface.h"

#include "Engine/Engine.h"
#include "Settings/QPOptionsLibrary.h"
#include "Settings/QPUserSetting.h"
#include "VarnholtLog.h"

// Options by type

template <typename T>
T IQPOptionInterface::Read(const FString& id, const FVariant& value) const
{
	const EVariantTypes wanted = FVariant(T()).GetType();
	if (value.IsEmpty())
	{
		UE_LOG(LogGame, Warning, TEXT("Attempt to access non-existent option '%s' on Option Interface '%s'"), *id,
			*_getUObject()->GetFullName());
	}
	else if (value.GetType() != wanted)
	{
		UE_LOG(LogGame, Error,
			TEXT("Attempt to access option '%s' value as type '%d' but it's type was '%d' on Option Interface '%s'"), *id,
			int32(wanted), int32(value.GetType()), *_getUObject()->GetFullName());
	}
	return value.GetValueOr<T>(T());
}

template <typename T>
void IQPOptionInterface::Write(const FString& id, const T& value)
{
	const FVariant current = GetOptionDisplayValue(id);
	const FVariant wanted(value);
	if (current.IsEmpty())
	{
		UE_LOG(LogGame, Warning, TEXT("Attempt to set non-existent option '%s' on Option Interface '%s'"), *id,
			*_getUObject()->GetFullName());
	}
	else if (current.GetType() != wanted.GetType())
	{
		UE_LOG(LogGame, Error,
			TEXT("Attempt to set option '%s' value as type '%d' but it's type was '%d' on Option Interface '%s'"), *id,
			int32(wanted.GetType()), int32(current.GetType()), *_getUObject()->GetFullName());
	}
	else
	{
		SetOptionValue(id, wanted);
	}
}

bool IQPOptionInterface::GetBoolOptionValue(const FString& cvar) const
{
	return Read<bool>(cvar, GetOptionValue(cvar));
}
int32 IQPOptionInterface::GetIntOptionValue(const FString& cvar) const
{
	return Read<int32>(cvar, GetOptionValue(cvar));
}
float IQPOptionInterface::GetFloatOptionValue(const FString& cvar) const
{
	return Read<float>(cvar, GetOptionValue(cvar));
}
FName IQPOptionInterface::GetNameOptionValue(const FString& cvar) const
{
	return Read<FName>(cvar, GetOptionValue(cvar));
}
bool IQPOptionInterface::GetBoolUIDisplayValue(const FString& cvar) const
{
	return Read<bool>(cvar, GetOptionDisplayValue(cvar));
}
int32 IQPOptionInterface::GetIntUIDisplayValue(const FString& cvar) const
{
	return Read<int32>(cvar, GetOptionDisplayValue(cvar));
}
float IQPOptionInterface::GetFloatUIDisplayValue(const FString& cvar) const
{
	return Read<float>(cvar, GetOptionDisplayValue(cvar));
}
void IQPOptionInterface::SetBoolOptionValue(const FString& cvar, bool value)
{
	Write(cvar, value);
}
void IQPOptionInterface::SetIntOptionValue(const FString& cvar, int32 newValue)
{
	Write(cvar, newValue);
}
void IQPOptionInterface::SetFloatOptionValue(const FString& cvar, float newValue)
{
	Write(cvar, newValue);
}
void IQPOptionInterface::SetNameOptionValue(const FString& cvar, FName newValue)
{
	Write(cvar, newValue);
}

// Single options

FVariant IQPOptionInterfaceImpl::GetOptionValue(const FString& id, const FVariant& defaultValue) const
{
	const UQPUserSettingApplyType* const setting = FindUserSetting(id);
	return setting ? setting->GetAppliedValue() : defaultValue;
}

FVariant IQPOptionInterfaceImpl::GetOptionDisplayValue(const FString& id, const FVariant& defaultValue) const
{
	const UQPUserSettingApplyType* const setting = FindUserSetting(id);
	return setting ? setting->GetDisplayValue() : defaultValue;
}

void IQPOptionInterfaceImpl::SetOptionValue(const FString& id, const FVariant& value)
{
	if (UQPUserSettingApplyType* const setting = FindUserSetting(id))
	{
		setting->SetValue(value);
	}
}

void IQPOptionInterfaceImpl::ForceSetOptionValue(const FString& id, const FVariant& value, UObject*)
{
	if (UQPUserSettingApplyType* const setting = FindUserSetting(id))
	{
		setting->ForceSetValue(value, true);
	}
}

void IQPOptionInterfaceImpl::SubscribeToOptionUpdate(const FString& id, const FOnOptionUpdated& subscriber)
{
	if (UQPUserSettingApplyType* const setting = FindUserSetting(id))
	{
		setting->AddSubscriber(subscriber);
	}
}

void IQPOptionInterfaceImpl::UnsubscribeToOptionUpdate(const FString& id, const FOnOptionUpdated& subscriber)
{
	if (UQPUserSettingApplyType* const setting = FindUserSetting(id))
	{
		setting->RemoveSubscriber(subscriber);
	}
}

void IQPOptionInterfaceImpl::SubscribeToDynamicOptionUpdate(const FString& cvar, const FOptionUpdated& optionUpdatedDelegate)
{
	if (UQPUserSettingApplyType* const setting = FindUserSetting(cvar))
	{
		setting->AddSubscriber(optionUpdatedDelegate);
	}
}

void IQPOptionInterfaceImpl::UnsubscribeToDynamicOptionUpdate(const FString& cvar, const FOptionUpdated& optionUpdatedDelegate)
{
	if (UQPUserSettingApplyType* const setting = FindUserSetting(cvar))
	{
		setting->RemoveSubscriber(optionUpdatedDelegate);
	}
}

bool IQPOptionInterfaceImpl::HasPendingApplyOptionValue(const FString& cvar) const
{
	const UQPUserSettingApplyType* const setting = FindUserSetting(cvar);
	return setting && setting->HasPendingChanges();
}

bool IQPOptionInterfaceImpl::HasAnyPendingRestartOptionValue(const FString& cvar) const
{
	const UQPUserSettingApplyType* const setting = FindUserSetting(cvar);
	return setting && (setting->HasGameRestartRequiredChanges() || setting->HasSessionRestartRequiredChanges());
}

bool IQPOptionInterfaceImpl::IsDefaultValueApplied(const FString& id) const
{
	const UQPUserSettingApplyType* const setting = FindUserSetting(id);
	return setting && setting->IsDefaultValueApplied();
}

// All options

void IQPOptionInterfaceImpl::UnsubscribeToAllDynamicOptionUpdate(UObject* boundObject)
{
	ForEachSetting([boundObject](UQPUserSettingApplyType& setting) { setting.RemoveObjectAsSubscriber(boundObject); });
}

void IQPOptionInterfaceImpl::ApplyChanges()
{
	ForEachSetting([](UQPUserSettingApplyType& setting) { setting.OnApply(true); });
}

void IQPOptionInterfaceImpl::RevertUnsavedChanges()
{
	ForEachSetting([](UQPUserSettingApplyType& setting) { setting.ClearPendingChanges(); });
}

void IQPOptionInterfaceImpl::ResetAllSettingsToDefault()
{
	ForEachSetting([](UQPUserSettingApplyType& setting) { setting.ResetToDefaultValue(); });
}

void IQPOptionInterfaceImpl::ResetAllSettingsInCategory(
	TSubclassOf<UQPUserSettingCategory> category, TSubclassOf<UQPUserSettingCategory> subCategory)
{
	ForEachSetting(
		[&](UQPUserSettingApplyType& setting)
		{
			const UQPUserSetting* const description = setting.GetUserSetting();
			if (description->CategoryClass == category && (!subCategory || description->SubCategoryClass == subCategory))
			{
				setting.ResetToDefaultValue();
			}
		});
}

bool IQPOptionInterfaceImpl::AnySetting(bool (UQPUserSettingApplyType::*question)() const) const
{
	TArray<UQPUserSettingApplyType*> settings;
	GetAllUserSettings(settings);
	return settings.ContainsByPredicate([question](const UQPUserSettingApplyType* setting) { return (setting->*question)(); });
}

bool IQPOptionInterfaceImpl::HasAnyUnsavedOptionValueChanges() const
{
	return AnySetting(&UQPUserSettingApplyType::HasPendingChanges);
}

bool IQPOptionInterfaceImpl::GetRequireSessionRestart() const
{
	return AnySetting(&UQPUserSettingApplyType::HasSessionRestartRequiredChanges);
}

bool IQPOptionInterfaceImpl::GetRequireGameRestart() const
{
	return AnySetting(&UQPUserSettingApplyType::HasGameRestartRequiredChanges);
}

TArray<FUserSettingCategoryMapping> IQPOptionInterfaceImpl::GetCategorizedSettingWidgets(
	UObject* worldContext, UUserWidget* owningWidget)
{
	TMap<FString, UQPUserSettingApplyType*> settings;
	ForEachSetting([&settings](UQPUserSettingApplyType& setting) { settings.Add(setting.GetId(), &setting); });
	return UQPOptionsLibrary::GetCategorizedUserSettingsWidgets(worldContext, owningWidget, this, settings);
}
