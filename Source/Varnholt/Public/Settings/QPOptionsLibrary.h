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

/** Finds the options that an IQPOptionInterface manages, and creates their rows in the options menu. */
class VARNHOLT_API UQPOptionsLibrary
{
public:
	/** Adds the options to the map in the order of the menu, each followed by its sub-options. */
	static void GatherUserSettings(IQPOptionInterface* optionInterface,
		TMap<FString, TObjectPtr<UQPUserSettingApplyType>>& out_userSettings, const UClass* managerClass = nullptr,
		bool dedicatedServerOptionsOnly = false);

	/** Returns the pages of the options menu, with a row for each option. Leaves out options that have one of the disqualifiers. */
	static TArray<FUserSettingCategoryMapping> GetCategorizedUserSettingsWidgets(ESettingVisiblityDisqualifier disqualifiers,
		UUserWidget* owningWidget, IQPOptionInterface* optionInterface,
		const TMap<FString, UQPUserSettingApplyType*>& userSettings);
	/** Like the function above, but determines the disqualifiers from the current situation, such as the main menu. */
	static TArray<FUserSettingCategoryMapping> GetCategorizedUserSettingsWidgets(const UObject* worldContext,
		UUserWidget* owningWidget, IQPOptionInterface* optionInterface,
		const TMap<FString, UQPUserSettingApplyType*>& userSettings);
	/** Creates one row. Returns null and logs an error if there is no owner or no configured row class. */
	static UQPDynamicOptionsRow* SetupUserSetting(
		UUserWidget* owningWidget, UQPUserSetting* userSetting, IQPOptionInterface* optionInterface);
};
