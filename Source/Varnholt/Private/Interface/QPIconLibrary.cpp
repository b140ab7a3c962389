#include "Interface/QPIconLibrary.h"

#include "AssetRegistry/IAssetRegistry.h"
#include "Engine/Texture2D.h"
#include "Interface/QPIconDatabaseSubsystem.h"
#include "Items/QPBuildingDescriptor.h"
#include "Items/QPEquipmentDescriptor.h"
#include "Progression/QPSchematic.h"
#include "Progression/QPUnlocks.h"
#include "Recipes/QPRecipe.h"
#include "VarnholtLog.h"

FText UQPIconLibrary::GetIconNameFromIconData(const FIconData& iconData)
{
	if (iconData.DisplayNameOverride)
	{
		return iconData.IconName;
	}
	if (const TSubclassOf<UQPItemDescriptor> item = iconData.ItemDescriptor.Get())
	{
		return UQPItemDescriptor::GetItemName(item);
	}
	return iconData.IconName.IsEmpty() ? INVTEXT("N/A") : iconData.IconName;
}

void UQPIconLibrary::GetAllIconDataForType(
	UObject* worldContext, EIconType iconType, bool includeHidden, TArray<FIconData>& out_iconData)
{
	if (const AQPIconDatabaseSubsystem* const icons = AQPIconDatabaseSubsystem::Get(worldContext))
	{
		icons->GetAllIconDataForType(iconType, includeHidden, out_iconData);
	}
}

void UQPIconLibrary::GetIconDataForIconID(UObject* worldContext, int32 iconID, FIconData& out_iconData)
{
	if (const AQPIconDatabaseSubsystem* const icons = AQPIconDatabaseSubsystem::Get(worldContext))
	{
		icons->GetIconDataForIconID(iconID, out_iconData);
	}
}

// Functions for content authors

FString UQPIconLibrary::ClearIconDatabase(const FString& password)
{
	if (!password.Equals(GetDefault<UQPIconLibrary>()->mClearConfirmation, ESearchCase::IgnoreCase))
	{
		return TEXT("Incorrect Password!");
	}
	mIconData.Empty();
	return TEXT("Icon Data Cleared!");
}

FString UQPIconLibrary::CompileIconDatabase()
{
	TArray<FIconData> buildings, equipment, parts;
	GatherItemIcons(buildings, equipment, parts);
	const int32 newBuildings = MergeItemIcons(buildings);
	const int32 newEquipment = MergeItemIcons(equipment);
	const int32 newParts = MergeItemIcons(parts);
	const int32 newMonochrome = MergeAuthoredIcons(mMonochromeIconData, EIconType::ESIT_Monochrome);
	const int32 newCustom = MergeAuthoredIcons(mCustomIconData, EIconType::ESIT_Custom);
	const int32 newMaterial = MergeAuthoredIcons(mMaterialIconData, EIconType::ESIT_Material);
	const int32 newMapStamp = MergeAuthoredIcons(mMapStampIconData, EIconType::ESIT_MapStamp);

	FString report = TEXT("Results--------------\n");
	report += FString::Printf(TEXT("\nFound %i Building Icons"), buildings.Num());
	report += FString::Printf(TEXT("\nFound %i Equipment Icons"), equipment.Num());
	report += FString::Printf(TEXT("\nFound %i Parts Icons"), parts.Num());
	report += FString::Printf(TEXT("\nFound %i Monochrome Icons"), mMonochromeIconData.Num());
	report += FString::Printf(TEXT("\nFound %i Custom Icons"), mCustomIconData.Num());
	report += FString::Printf(TEXT("\nFound %i Material Icons"), mMaterialIconData.Num());
	report += FString::Printf(TEXT("\nFound %i MapStamp Icons"), mMapStampIconData.Num());
	report += FString::Printf(TEXT("\n+Added %i New Building Icons"), newBuildings);
	report += FString::Printf(TEXT("\n+Added %i New Equipment Icons"), newEquipment);
	report += FString::Printf(TEXT("\n+Added %i New Parts Icons"), newParts);
	report += FString::Printf(TEXT("\n+Added %i New Monochrome Icons"), newMonochrome);
	report += FString::Printf(TEXT("\n+Added %i New Custom Icons"), newCustom);
	report += FString::Printf(TEXT("\n+Added %i New Material Icons"), newMaterial);
	report += FString::Printf(TEXT("\n+Added %i New MapStamp Icons"), newMapStamp);
	report += FString::Printf(TEXT("\n-Removed %i Stale Icons"), HideStaleIcons());
	return report;
}

/** Returns "/Game" for "/Game/Parts/Plate". */
static FString GetMountPoint(const FString& packageName)
{
	const int32 end = packageName.Find(TEXT("/"), ESearchCase::CaseSensitive, ESearchDir::FromStart, 1);
	return packageName.Left(end == INDEX_NONE ? packageName.Len() : end);
}

void UQPIconLibrary::GatherItemIcons(
	TArray<FIconData>& out_buildings, TArray<FIconData>& out_equipment, TArray<FIconData>& out_parts) const
{
	const FString ownContent = GetMountPoint(GetPackage()->GetName());
	TSet<FTopLevelAssetPath> schematics;
	IAssetRegistry::GetChecked().GetDerivedClassNames({UQPSchematic::StaticClass()->GetClassPathName()}, schematics);
	const auto gather = [&](const TArray<FItemAmount>& items)
	{
		for (const FItemAmount& amount : items)
		{
			if (!amount.ItemClass)
			{
				continue;
			}
			FIconData icon;
			icon.ItemDescriptor = amount.ItemClass;
			icon.Texture = UQPItemDescriptor::GetBigIcon(amount.ItemClass);
			icon.IconName = UQPItemDescriptor::GetItemName(amount.ItemClass);
			const bool isBuilding = amount.ItemClass->IsChildOf<UQPBuildingDescriptor>();
			const bool isEquipment = !isBuilding && amount.ItemClass->IsChildOf<UQPEquipmentDescriptor>();
			icon.IconType = isBuilding    ? EIconType::ESIT_Building
							: isEquipment ? EIconType::ESIT_Equipment
										  : EIconType::ESIT_Part;
			(isBuilding ? out_buildings : isEquipment ? out_equipment : out_parts).Add(icon);
		}
	};
	for (const FTopLevelAssetPath& path : schematics)
	{
		const TSubclassOf<UQPSchematic> schematic = GetMountPoint(path.GetPackageName().ToString()) == ownContent
														? TSoftClassPtr<UQPSchematic>(FSoftObjectPath(path)).LoadSynchronous()
														: nullptr;
		if (!schematic)
		{
			continue;
		}
		for (const UQPUnlock* const unlock : UQPSchematic::GetUnlocks(schematic))
		{
			const UQPUnlockRecipe* const recipes = Cast<UQPUnlockRecipe>(unlock);
			for (const TSubclassOf<UQPRecipe>& recipe :
				recipes ? recipes->GetRecipesToUnlock() : TArray<TSubclassOf<UQPRecipe>>())
			{
				gather(UQPRecipe::GetIngredients(recipe));
				gather(UQPRecipe::GetProducts(recipe));
			}
		}
	}
}

void UQPIconLibrary::AddIcon(FIconData icon)
{
	int32 highest = 0;
	for (const FIconData& known : mIconData)
	{
		highest = FMath::Max(highest, known.ID);
	}
	icon.ID = highest + 1;
	mIconData.Add(MoveTemp(icon));
}

FIconData* UQPIconLibrary::FindMerged(const FIconData& icon, bool& out_isUsable)
{
	out_isUsable = icon.Texture.IsValid();
	FIconData* const known = out_isUsable ? mIconData.FindByPredicate([&icon](const FIconData& other)
												{ return other.Texture.ToSoftObjectPath() == icon.Texture.ToSoftObjectPath(); })
										  : nullptr;
	UE_CLOG(known && known->IconType != icon.IconType, LogGame, Log, TEXT("Found duplicate icon but the IconTypes mismatch! %s"),
		*icon.Texture.ToString());
	return known;
}

int32 UQPIconLibrary::MergeItemIcons(const TArray<FIconData>& icons)
{
	int32 count = 0;
	for (const FIconData& icon : icons)
	{
		bool isUsable = false;
		if (FIconData* const known = FindMerged(icon, isUsable))
		{
			known->ItemDescriptor = icon.ItemDescriptor;
			// Clears the icon's own name, so that the icon shows the item's current name.
			known->IconName = FText();
		}
		else if (isUsable)
		{
			AddIcon(icon);
			++count;
		}
	}
	return count;
}

int32 UQPIconLibrary::MergeAuthoredIcons(const TArray<FIconData>& icons, EIconType type)
{
	int32 count = 0;
	for (FIconData icon : icons)
	{
		bool isUsable = false;
		icon.IconType = type;
		icon.DisplayNameOverride = true;
		if (FIconData* const known = FindMerged(icon, isUsable))
		{
			known->DisplayNameOverride = true;
			known->IconName = icon.IconName;
			known->IconType = type == EIconType::ESIT_Material ? type : known->IconType;
		}
		else if (isUsable)
		{
			AddIcon(icon);
			++count;
		}
	}
	return count;
}

int32 UQPIconLibrary::HideStaleIcons()
{
	int32 count = 0;
	for (FIconData& icon : mIconData)
	{
		if (!icon.Hidden && !icon.ItemDescriptor.IsNull() && !icon.ItemDescriptor.LoadSynchronous())
		{
			UE_LOG(LogGame, Display,
				TEXT("Marked Icon '%s' (ID %d) as Hidden because it has an Item Descriptor '%s' that is not Null but cannot be "
					 "Loaded."),
				*icon.IconName.ToString(), icon.ID, *icon.ItemDescriptor.ToString());
			icon.Hidden = true;
			icon.ItemDescriptor = nullptr;
			++count;
		}
	}
	return count;
}
