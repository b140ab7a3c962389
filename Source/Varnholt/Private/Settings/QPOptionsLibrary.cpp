#include "Settings/QPOptionsLibrary.h"

#include "AssetRegistry/IAssetRegistry.h"
#include "Engine/Engine.h"
#include "Settings/QPDynamicOptionsRow.h"
#include "Settings/QPOptionsSettings.h"
#include "Settings/QPUserSetting.h"
#include "Templates/Casts.h"
#include "VarnholtLog.h"

static bool HasManager(const UQPUserSetting& description, const UClass* managerClass)
{
	return description.ManagerTypeAvailability && managerClass->IsChildOf(description.ManagerTypeAvailability);
}

/** Compares the positions in the menu: page, group, then the option's own priority. */
static bool ComesBefore(const UQPUserSetting& left, const UQPUserSetting& right)
{
	const auto getPriority = [](const TSubclassOf<UQPUserSettingCategory>& type) { return UQPCategory::GetMenuPriority(type); };
	const float pages[] = {getPriority(left.CategoryClass), getPriority(right.CategoryClass)};
	const float groups[] = {getPriority(left.SubCategoryClass), getPriority(right.SubCategoryClass)};
	if (pages[0] != pages[1])
	{
		return pages[0] < pages[1];
	}
	if (!(left.CategoryClass == right.CategoryClass))
	{
		return GetNameSafe(left.CategoryClass) < GetNameSafe(right.CategoryClass);
	}
	if (groups[0] != groups[1])
	{
		return groups[0] < groups[1];
	}
	return left.MenuPriority != right.MenuPriority ? left.MenuPriority < right.MenuPriority
												   : left.DisplayName.CompareTo(right.DisplayName) < 0;
}

void UQPOptionsLibrary::GatherUserSettings(IQPOptionInterface* optionInterface,
	TMap<FString, TObjectPtr<UQPUserSettingApplyType>>& out_userSettings, const UClass* managerClass,
	bool dedicatedServerOptionsOnly)
{
	if (!managerClass)
	{
		managerClass = CastChecked<UObject>(optionInterface)->GetClass();
	}
	IAssetRegistry& registry = IAssetRegistry::GetChecked();
	registry.WaitForCompletion();
	TArray<FAssetData> assets;
	registry.GetAssetsByClass(UQPUserSetting::StaticClass()->GetClassPathName(), assets, true);

	TArray<UQPUserSettingApplyType*> options;
	for (const FAssetData& asset : assets)
	{
		UQPUserSetting* const description = Cast<UQPUserSetting>(asset.GetAsset());
		if (description && HasManager(*description, managerClass) &&
			(description->bRelevantForDedicatedServer || !dedicatedServerOptionsOnly))
		{
			if (UQPUserSettingApplyType* const option =
					UQPUserSettingApplyType::GetUserSettingApplyType(optionInterface, description))
			{
				options.Add(option);
			}
		}
	}
	Algo::Sort(options, [](const UQPUserSettingApplyType* left, const UQPUserSettingApplyType* right)
		{ return ComesBefore(*left->GetUserSetting(), *right->GetUserSetting()); });

	for (UQPUserSettingApplyType* const option : options)
	{
		if (option->GetUserSetting()->SubOptionTo)
		{
			continue;
		}
		out_userSettings.Add(option->GetId(), option);
		for (UQPUserSettingApplyType* const below : options)
		{
			if (below->GetUserSetting()->SubOptionTo == option->GetUserSetting())
			{
				out_userSettings.Add(below->GetId(), below);
			}
		}
	}
}

/** Returns the element whose `member` equals `key`. Adds it to the array if it is missing. */
template <typename Mapping, typename Key>
static Mapping& FindOrAdd(TArray<Mapping>& mappings, Key Mapping::*member, const Key& key)
{
	Mapping* const known = mappings.FindByPredicate([&](const Mapping& candidate) { return candidate.*member == key; });
	if (known)
	{
		return *known;
	}
	Mapping& added = mappings.AddDefaulted_GetRef();
	added.*member = key;
	return added;
}

TArray<FUserSettingCategoryMapping> UQPOptionsLibrary::GetCategorizedUserSettingsWidgets(const UObject* worldContext,
	UUserWidget* owningWidget, IQPOptionInterface* optionInterface, const TMap<FString, UQPUserSettingApplyType*>& userSettings)
{
	const UWorld* const world = GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::ReturnNull);
	return GetCategorizedUserSettingsWidgets(
		UQPUserSetting::GetVisibilityDisqualifiers(world), owningWidget, optionInterface, userSettings);
}

TArray<FUserSettingCategoryMapping> UQPOptionsLibrary::GetCategorizedUserSettingsWidgets(
	ESettingVisiblityDisqualifier disqualifiers, UUserWidget* owningWidget, IQPOptionInterface* optionInterface,
	const TMap<FString, UQPUserSettingApplyType*>& userSettings)
{
	TArray<FUserSettingCategoryMapping> pages;
	for (const TPair<FString, UQPUserSettingApplyType*>& option : userSettings)
	{
		UQPUserSetting* const description = option.Value->GetUserSetting();
		if (description->ShouldShowInCurrentConfig(disqualifiers))
		{
			FUserSettingCategoryMapping& page =
				FindOrAdd(pages, &FUserSettingCategoryMapping::Category, description->CategoryClass);
			FUserSettingSubCategoryMapping& group =
				FindOrAdd(page.SubCategories, &FUserSettingSubCategoryMapping::SubCategory, description->SubCategoryClass);
			option.Value->SetOptionRowWidget(SetupUserSetting(owningWidget, description, optionInterface));
			group.SettingWidgets.Add(option.Value->GetOptionRowWidget());
		}
	}
	for (const TPair<FString, UQPUserSettingApplyType*>& option : userSettings)
	{
		const UQPUserSetting* const description = option.Value->GetUserSetting();
		const UQPUserSettingApplyType* const parent =
			description->SubOptionTo ? userSettings.FindRef(description->SubOptionTo->StrId) : nullptr;
		if (!parent)
		{
			continue;
		}
		UQPDynamicOptionsRow* const row = option.Value->GetOptionRowWidget();
		UQPDynamicOptionsRow* const parentRow = parent->GetOptionRowWidget();
		if (row && parentRow)
		{
			parentRow->AddSubOption(row);
		}
		else
		{
			UE_LOG(LogUserSetting, Warning,
				TEXT("Invalid option row when adding sub option - parent setting: %s, parent widget: %s, sub option setting: %s, "
					 "sub option widget: %s"),
				*parent->GetId(), parentRow ? TEXT("valid") : TEXT("nullptr"), *option.Key,
				row ? TEXT("valid") : TEXT("nullptr"));
		}
	}
	return pages;
}

UQPDynamicOptionsRow* UQPOptionsLibrary::SetupUserSetting(
	UUserWidget* owningWidget, UQPUserSetting* userSetting, IQPOptionInterface* optionInterface)
{
	if (!owningWidget)
	{
		UE_LOG(LogConfig, Error, TEXT("Invalid owning widget provided. An owning widget is needed"));
		return nullptr;
	}
	const TSubclassOf<UQPDynamicOptionsRow> type = UQPOptionsSettings::Get()->mOptionRowWidgetClass.LoadSynchronous();
	if (!type)
	{
		UE_LOG(LogConfig, Error, TEXT("Invalid option row widget class"));
		return nullptr;
	}
	UQPDynamicOptionsRow* const row = CreateWidget<UQPDynamicOptionsRow>(owningWidget, type);
	if (row)
	{
		row->InitOptionRow(userSetting, optionInterface);
	}
	return row;
}

void UQPUserSettingCategory::SortByCategoryPriority(TArray<FUserSettingCategoryMapping>& categories)
{
	categories.StableSort([](const FUserSettingCategoryMapping& left, const FUserSettingCategoryMapping& right)
		{ return GetMenuPriority(left.Category) < GetMenuPriority(right.Category); });
}
