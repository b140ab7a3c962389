#pragma once

#include "Kismet/BlueprintFunctionLibrary.h"
#include "Settings/QPOptionInterface.h"
#include "UObject/ScriptInterface.h"
#include "QPUserSettingLibrary.generated.h"

class UQPUserSetting;

/**
 * Options for content, by their descriptions. Without an interface, whoever manages the option in that world is asked.
 *
 * Reading gives the value in force, and beside it what was chosen. An option that is not there has its default.
 */
UCLASS()
class VARNHOLT_API UQPUserSettingLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static bool GetBoolValue(TScriptInterface<IQPOptionInterface> optionInterface, UQPUserSetting* setting, UObject* worldContext,
		bool& out_displayValue);
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static int32 GetInt32Value(TScriptInterface<IQPOptionInterface> optionInterface, UQPUserSetting* setting,
		UObject* worldContext, int32& out_displayValue);
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static float GetFloatValue(TScriptInterface<IQPOptionInterface> optionInterface, UQPUserSetting* setting,
		UObject* worldContext, float& out_displayValue);

	// As if the player had chosen it, or at once.

	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static void SetBoolValue(TScriptInterface<IQPOptionInterface> optionInterface, UQPUserSetting* setting, UObject* worldContext,
		bool value, bool forceSet);
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static void SetInt32Value(TScriptInterface<IQPOptionInterface> optionInterface, UQPUserSetting* setting,
		UObject* worldContext, int32 value, bool forceSet);
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static void SetFloatValue(TScriptInterface<IQPOptionInterface> optionInterface, UQPUserSetting* setting,
		UObject* worldContext, float value, bool forceSet);
};
