#include "Settings/QPUserSettingLibrary.h"

#include "Engine/Engine.h"
#include "Settings/QPUserSetting.h"
#include "VarnholtLog.h"

static IQPOptionInterface* FindManager(
	IQPOptionInterface* given, const UQPUserSetting* setting, const UObject* worldContext, const TCHAR* function)
{
	IQPOptionInterface* manager = setting ? given : nullptr;
	if (setting && !manager)
	{
		UWorld* const world = GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::LogAndReturnNull);
		manager = world ? setting->GetPrimaryOptionInterface(world) : nullptr;
	}
	if (!manager)
	{
		UE_LOG(LogGame, Warning, TEXT("UQPUserSettingLibrary::%s for setting failed: %s "), function,
			setting ? *setting->StrId : TEXT("Invalid Setting"));
	}
	return manager;
}

template <typename T>
static T Read(IQPOptionInterface* given, const UQPUserSetting* setting, const UObject* worldContext, const TCHAR* function,
	T& out_displayValue)
{
	const IQPOptionInterface* const manager = FindManager(given, setting, worldContext, function);
	if (!manager)
	{
		return T();
	}
	const FVariant otherwise = setting->GetDefaultValue();
	out_displayValue = manager->GetOptionDisplayValue(setting->StrId, otherwise).GetValueOr<T>(T());
	return manager->GetOptionValue(setting->StrId, otherwise).GetValueOr<T>(T());
}

static void Write(
	IQPOptionInterface* given, const UQPUserSetting* setting, const UObject* worldContext, const FVariant& value, bool forceSet)
{
	IQPOptionInterface* const manager = FindManager(given, setting, worldContext, TEXT("SetValue"));
	if (manager && forceSet)
	{
		manager->ForceSetOptionValue(setting->StrId, value, nullptr);
	}
	else if (manager)
	{
		manager->SetOptionValue(setting->StrId, value);
	}
}

bool UQPUserSettingLibrary::GetBoolValue(
	TScriptInterface<IQPOptionInterface> optionInterface, UQPUserSetting* setting, UObject* worldContext, bool& out_displayValue)
{
	return Read(optionInterface.GetInterface(), setting, worldContext, TEXT("GetBoolValue"), out_displayValue);
}

int32 UQPUserSettingLibrary::GetInt32Value(
	TScriptInterface<IQPOptionInterface> optionInterface, UQPUserSetting* setting, UObject* worldContext, int32& out_displayValue)
{
	return Read(optionInterface.GetInterface(), setting, worldContext, TEXT("GetInt32Value"), out_displayValue);
}

float UQPUserSettingLibrary::GetFloatValue(
	TScriptInterface<IQPOptionInterface> optionInterface, UQPUserSetting* setting, UObject* worldContext, float& out_displayValue)
{
	return Read(optionInterface.GetInterface(), setting, worldContext, TEXT("GetFloatValue"), out_displayValue);
}

void UQPUserSettingLibrary::SetBoolValue(TScriptInterface<IQPOptionInterface> optionInterface, UQPUserSetting* setting,
	UObject* worldContext, bool value, bool forceSet)
{
	Write(optionInterface.GetInterface(), setting, worldContext, FVariant(value), forceSet);
}

void UQPUserSettingLibrary::SetInt32Value(TScriptInterface<IQPOptionInterface> optionInterface, UQPUserSetting* setting,
	UObject* worldContext, int32 value, bool forceSet)
{
	Write(optionInterface.GetInterface(), setting, worldContext, FVariant(value), forceSet);
}

void UQPUserSettingLibrary::SetFloatValue(TScriptInterface<IQPOptionInterface> optionInterface, UQPUserSetting* setting,
	UObject* worldContext, float value, bool forceSet)
{
	Write(optionInterface.GetInterface(), setting, worldContext, FVariant(value), forceSet);
}
