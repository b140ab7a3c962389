#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectPtr.h"

class IQPOptionInterface;
class UObject;
class UQPDynamicOptionsRow;
class UQPUserSetting;
class UQPUserSettingApplyType;
class UUserWidget;
enum class ESettingVisiblityDisqualifier : uint8;
struct FUserSettingCategoryMapping;

/** Finds the options that a manager has, and makes the rows of their menu. */
class VARNHOLT_API UQPOptionsLibrary
{
public:
	/** In the order of the menu, each followed by those that stand below it. */
	static void GatherUserSettings(IQPOptionInterface* optionInterface,
		TMap<FString, TObjectPtr<UQPUserSettingApplyType>>& out_userSettings, const UClass* managerClass = nullptr,
		bool dedicatedServerOptionsOnly = false);

	/** Pages in the order in which their options come. Options that this configuration has no use for are left out. */
	static TArray<FUserSettingCategoryMapping> GetCategorizedUserSettingsWidgets(ESettingVisiblityDisqualifier disqualifiers,
		UUserWidget* owningWidget, IQPOptionInterface* optionInterface,
		const TMap<FString, UQPUserSettingApplyType*>& userSettings);
	/** The same as the world of `worldContext` is configured. */
	static TArray<FUserSettingCategoryMapping> GetCategorizedUserSettingsWidgets(const UObject* worldContext,
		UUserWidget* owningWidget, IQPOptionInterface* optionInterface,
		const TMap<FString, UQPUserSettingApplyType*>& userSettings);
	/** One row. Null, with an error in the log, without an owner or where content names no row. */
	static UQPDynamicOptionsRow* SetupUserSetting(
		UUserWidget* owningWidget, UQPUserSetting* userSetting, IQPOptionInterface* optionInterface);
};
