#include "Content/ContentClassBuilder.h"
#include "ContentBench.h"
#include "Rooted.h"
#include "Settings/QPDynamicOptionsRow.h"
#include "Settings/QPGameUserSettings.h"
#include "Settings/QPOptionsSettings.h"
#include "Settings/QPOptionsValueController.h"
#include "Settings/QPUserSetting.h"
#include "TemporaryFolder.h"
#include "TestScreen.h"
#include "TestWorld.h"
#include "UObject/GarbageCollection.h"

#include <gtest/gtest.h>

TEST(OptionsMenu, RowsShowEachOptionAndItsChanges)
{
	const FTemporarySavedDir saved;
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Menu.json"), R"({
		"Row": { "parent": "QPDynamicOptionsRow" },
		"Chooser": { "parent": "QPOptionsValueController" },
		"Menu": { "parent": "UserWidget" },
		"Late": { "parent": "QPUserSettingCategory", "mMenuPriority": 2 },
		"Early": { "parent": "QPUserSettingCategory", "mMenuPriority": 1 },
		"Option_Level": { "type": "QPUserSetting", "StrId": "Test.Level", "ManagerAvailability": "USM_OptionsMenu",
			"CategoryClass": "Late", "ShowInBuilds": "IIB_PublicBuilds",
			"ValueSelector": { "class": "QPUserSetting_IntSelector", "Defaultvalue": 2, "BlockLastIndexFromManualSelection": true } },
		"Option_Detail": { "type": "QPUserSetting", "StrId": "Test.Detail", "ManagerTypeAvailability": "QPGameUserSettings",
			"CategoryClass": "Late", "ShowInBuilds": "IIB_PublicBuilds", "SubOptionTo": "Option_Level",
			"ValueSelector": { "class": "QPUserSetting_CheckBox" } },
		"Option_Place": { "type": "QPUserSetting", "StrId": "Test.Place", "ManagerTypeAvailability": "QPGameUserSettings",
			"CategoryClass": "Early", "ShowInBuilds": "IIB_PublicBuilds",
			"ValueSelector": { "class": "QPUserSetting_EnumSelector", "EnumAsString": "EOptionNetmodeType",
				"DefaultEnumValue": "ONT_OnlyServer" } },
		"Option_Server": { "type": "QPUserSetting", "StrId": "Test.Server", "ManagerTypeAvailability": "QPGameUserSettings",
			"CategoryClass": "Early", "ShowInBuilds": "IIB_PublicBuilds", "VisibilityDisqualifiers": 32,
			"ValueSelector": { "class": "QPUserSetting_CheckBox" } },
		"Option_Draft": { "type": "QPUserSetting", "StrId": "Test.Draft", "ManagerTypeAvailability": "QPGameUserSettings",
			"CategoryClass": "Early", "ValueSelector": { "class": "QPUserSetting_CheckBox" } }
	})");
	const auto load = [](const TCHAR* name)
	{ return LoadClass<UObject>(nullptr, *FString::Printf(TEXT("/Test/%s.%s_C"), name, name)); };
	FCallRecorder calls;
	UClass* const rowClass = FContentClassBuilder(TEXT("/Test/ToldRow"), load(TEXT("Row")))
								 .AddFunction(TEXT("OnOptionValueUpdated"), calls.Record(), nullptr)
								 .AddFunction(TEXT("UpdatePendingIconsVisibilty"), calls.Record(), nullptr)
								 .Load();
	UQPOptionsSettings* const widgets = GetMutableDefault<UQPOptionsSettings>();
	widgets->mOptionRowWidgetClass = TSoftClassPtr<UQPDynamicOptionsRow>(rowClass);
	for (const EOptionType type : {EOptionType::OT_Checkbox, EOptionType::OT_IntegerSelection})
	{
		widgets->mOptionTypeWidgetsClasses.Add(type, TSoftClassPtr<UQPOptionsValueController>(load(TEXT("Chooser"))));
	}

	const FTestScreen screen;
	FTestWorld world;
	const TRooted<UQPGameUserSettings> settings;
	settings->LoadSettings();
	TArray<FUserSettingCategoryMapping> pages =
		settings->GetCategorizedSettingWidgets(world, CreateWidget(world, load(TEXT("Menu"))));
	pages.RemoveAll([&](const FUserSettingCategoryMapping& page)
		{ return page.Category != load(TEXT("Early")) && page.Category != load(TEXT("Late")); });
	UQPUserSettingCategory::SortByCategoryPriority(pages);
	FString shown;
	for (const FUserSettingCategoryMapping& page : pages)
	{
		shown += page.Category->GetName() + TEXT(":");
		for (const TObjectPtr<UQPDynamicOptionsRow>& row : page.SubCategories[0].SettingWidgets)
		{
			shown += TEXT(" ") + row->GetUserSetting()->StrId;
		}
		shown += TEXT("; ");
	}
	ASSERT_EQ(TEXT("Early_C: Test.Place; Late_C: Test.Level Test.Detail; "), shown);

	UQPDynamicOptionsRow* const level = pages[1].SubCategories[0].SettingWidgets[0];
	UQPOptionsValueController* const chooser = level->GetValueControllerWidget();
	ASSERT_TRUE(chooser);
	EXPECT_EQ(1, level->GetSubOptions().Num());
	calls.Calls.Empty();
	EXPECT_FALSE(chooser->ChangeSelection(chooser->GetCurrentSelectionText(), true)) << "nobody chooses the last one";
	EXPECT_TRUE(chooser->ChangeSelection(chooser->GetCurrentSelectionText(), false));
	EXPECT_EQ(1, settings->GetIntUIDisplayValue(TEXT("Test.Level")));
	EXPECT_TRUE(level->IsPendingApply());
	EXPECT_EQ(
		(TArray<FString>{TEXT("OnOptionValueUpdated()"), TEXT("UpdatePendingIconsVisibilty()"), TEXT("OnOptionValueUpdated()")}),
		calls.Calls)
		<< "the last one is the picture's quality, which looks whether it is still the one that it was";
	settings->RevertUnsavedChanges();
	EXPECT_FALSE(level->IsPendingApply());
	EXPECT_EQ(TEXT("OnOptionValueUpdated()"), calls.Calls.Last());

	// The value of an enum is shown by the name of its entry.
	UQPOptionsValueController* const place = pages[0].SubCategories[0].SettingWidgets[0]->GetValueControllerWidget();
	EXPECT_EQ(TEXT("ONT_OnlyServer"), place->GetCurrentSelectionText().ToString());
	EXPECT_TRUE(place->ChangeSelection(place->GetCurrentSelectionText(), true));
	EXPECT_EQ(TEXT("ONT_OnlyClient"), place->GetCurrentSelectionText().ToString());

	pages.Empty();
	CollectGarbage();
	EXPECT_FALSE(settings->FindUserSetting(TEXT("Test.Level"))->GetOptionRowWidget()) << "a closed menu is gone";
	widgets->ReloadConfig();
}
