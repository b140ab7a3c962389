#include "AssetRegistry/IAssetRegistry.h"
#include "Settings/QPOptionInterface.h"
#include "Settings/QPUserSetting.h"
#include "Templates/Casts.h"

static bool HasManager(const UQPUserSetting& description, const UClass* managerClass)
{
	return description.ManagerTypeAvailability && managerClass->IsChildOf(description.ManagerTypeAvailability);
}

/** By the place in the menu: page, group, then the option's own. */
static bool ComesBefore(const UQPUserSetting& left, const UQPUserSetting& right)
{
	const auto getPriority = [](const TSubclassOf<UQPUserSettingCategory>& type) { return UQPCategory::GetMenuPriority(type); };
	const float pages[] = {getPriority(left.CategoryClass), getPriority(right.CategoryClass)};
	const float groups[] = {getPriority(left.SubCategoryClass), getPriority(right.SubCategoryClass)};
	if (pages[0] != pages[1])
	{
		return pages[0] < pages[1];
	}
	// Groups of different pages have nothing to do with each other.
	if (left.CategoryClass == right.CategoryClass && groups[0] != groups[1])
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
