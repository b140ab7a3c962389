#pragma once

#include "Kismet/BlueprintFunctionLibrary.h"
#include "Settings/QPOptionInterface.h"
#include "UObject/ScriptInterface.h"
#include "QPUserSettingLibrary.generated.h"

class UQPUserSetting;

/**
 * Lets Blueprints read and set options by their UQPUserSetting. If optionInterface is null, the option's manager in that world is used.
 *
 * Reading returns the applied value, and the chosen value in out_displayValue. If the option does not exist, both are its default.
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

	// Set the player's choice. Some options only take effect when the player applies the changes, unless forceSet is true.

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
