#include "Misc/ConfigUtilities.h"

#include "Containers/String.h"
#include "HAL/IConsoleManager.h"
#include "Misc/ConfigCacheIni.h"

void UE::ConfigUtilities::ApplyCVarSettingsFromIni(const TCHAR* section, const TCHAR* file, uint32 setBy)
{
	ForEachCVarInSectionFromIni(section, file,
		[=](IConsoleVariable* variable, const FString& name, const FString& value)
		{ variable->Set(ConvertValueFromHumanFriendlyValue(*value), EConsoleVariableFlags(setBy)); });
}

void UE::ConfigUtilities::ForEachCVarInSectionFromIni(const TCHAR* section, const TCHAR* file,
	TFunctionRef<void(IConsoleVariable* variable, const FString& name, const FString& value)> callback)
{
	TArray<FString> lines;
	GConfig->GetSection(section, lines, file);
	for (const FString& line : lines)
	{
		FString name;
		FString value;
		line.Split(TEXT("="), &name, &value);
		if (IConsoleVariable* const variable = IConsoleManager::Get().FindConsoleVariable(*name))
		{
			callback(variable, name, value);
		}
	}
}

const TCHAR* UE::ConfigUtilities::ConvertValueFromHumanFriendlyValue(const TCHAR* value)
{
	const FStringView text = value;
	if (text == TEXT("True") || text == TEXT("On") || text == TEXT("Yes"))
	{
		return TEXT("1");
	}
	if (text == TEXT("False") || text == TEXT("Off") || text == TEXT("No"))
	{
		return TEXT("0");
	}
	return value;
}

FString Scalability::GetScalabilitySectionString(const TCHAR* group, int32 level, int32 levelCount)
{
	return FString::Printf(TEXT("%s@%d"), group, level);
}
