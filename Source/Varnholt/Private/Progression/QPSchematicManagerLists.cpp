#include "Engine/AssetManager.h"
#include "Engine/World.h"
#include "Framework/QPSubsystemClasses.h"
#include "GameFramework/PlayerController.h"
#include "Items/QPBuildDescriptor.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPSchematicCategory.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Progression/QPUnlocks.h"
#include "Recipes/QPRecipe.h"
#include "Settings/QPIncludeInBuilds.h"
#include "VarnholtLog.h"

// Lists of schematics, and how menus group them

void AQPSchematicManager::PopulateSchematicsLists()
{
	mAllSchematics.Empty();
	TArray<FAssetData> assets;
	UAssetManager::Get().GetPrimaryAssetDataList(UQPSchematic::StaticClass()->GetFName(), assets);
	for (const FAssetData& asset : assets)
	{
		FString classPath;
		const bool isClass = asset.GetTagValue(TEXT("GeneratedClass"), classPath);
		const TSubclassOf<UQPSchematic> schematic =
			isClass ? Cast<UClass>(FSoftObjectPath(classPath).TryLoad()) : static_cast<UClass*>(nullptr);
		if (IsValid(schematic.Get()))
		{
			// Abstract classes are only base classes of other schematics.
			if (!schematic->HasAnyClassFlags(CLASS_Abstract))
			{
				mAllSchematics.Add(schematic);
			}
		}
		else
		{
			UE_LOG(LogGame, Warning, TEXT("Failed to load schematic with path %s"), *asset.GetFullName());
		}
	}
}

void AQPSchematicManager::GetAllSchematicsOfType(ESchematicType type, TArray<TSubclassOf<UQPSchematic>>& out_schematics) const
{
	out_schematics.Append(mAllSchematics.FilterByPredicate(
		[type](const TSubclassOf<UQPSchematic>& schematic) { return UQPSchematic::GetType(schematic) == type; }));
}

void AQPSchematicManager::GetAllSchematicsOfTypeFilteredOnDependency(
	ESchematicType type, TArray<TSubclassOf<UQPSchematic>>& out_schematics) const
{
	out_schematics.Append(mAllSchematics.FilterByPredicate(
		[this, type](const TSubclassOf<UQPSchematic>& schematic) {
			return UQPSchematic::GetType(schematic) == type && UQPSchematic::AreSchematicDependenciesMet(schematic, GetWorld());
		}));
}

void AQPSchematicManager::GetAllVisibleSchematicsOfType(
	ESchematicType type, TArray<TSubclassOf<UQPSchematic>>& out_schematics) const
{
	out_schematics.Append(mAllSchematics.FilterByPredicate(
		[this, type](const TSubclassOf<UQPSchematic>& schematic)
		{
			return UQPSchematic::GetType(schematic) == type &&
				   UQPSchematic::GetSchematicState(schematic, GetWorld()) != ESchematicState::ESS_Hidden;
		}));
}

void AQPSchematicManager::GetAvailableSchematicsOfTypes(
	TArray<ESchematicType> types, TArray<TSubclassOf<UQPSchematic>>& out_schematics) const
{
	out_schematics = mAllSchematics.FilterByPredicate(
		[this, &types](const TSubclassOf<UQPSchematic>& schematic)
		{
			return types.Contains(UQPSchematic::GetType(schematic)) && CanGiveAccessToSchematic(schematic) &&
				   UQPSchematic::AreSchematicDependenciesMet(schematic, GetWorld());
		});
}

void AQPSchematicManager::GetAvailableNonPurchasedSchematicsOfTypes(
	TArray<ESchematicType> types, TArray<TSubclassOf<UQPSchematic>>& out_schematics) const
{
	GetAvailableSchematicsOfTypes(types, out_schematics);
	out_schematics.RemoveAll([this](const TSubclassOf<UQPSchematic>& schematic) { return IsOwned(schematic); });
}

void AQPSchematicManager::GetPurchasedSchematicsOfTypes(
	TArray<ESchematicType> types, TArray<TSubclassOf<UQPSchematic>>& out_schematics) const
{
	out_schematics.Append(mPurchasedSchematics.FilterByPredicate(
		[&types](const TSubclassOf<UQPSchematic>& schematic) { return types.Contains(UQPSchematic::GetType(schematic)); }));
}

bool AQPSchematicManager::IsSchematicPurchased(
	TSubclassOf<UQPSchematic> schematicClass, const APlayerController* owningPlayerController) const
{
	const AQPPlayerState* const player =
		owningPlayerController ? owningPlayerController->GetPlayerState<AQPPlayerState>() : nullptr;
	return player && UQPSchematic::GetIsPlayerSpecific(schematicClass)
			   ? player->IsPlayerSpecificSchematicPurchased(schematicClass)
			   : IsOwned(schematicClass);
}

/** Returns the entry for a menu heading, and adds one if there is none. */
template <typename EntryType, typename HeadingType>
static EntryType& FindOrAddHeading(TArray<EntryType>& entries, HeadingType EntryType::*heading, const HeadingType& wanted)
{
	EntryType* entry = entries.FindByPredicate([&](const EntryType& other) { return other.*heading == wanted; });
	if (!entry)
	{
		entry = &entries.AddDefaulted_GetRef();
		entry->*heading = wanted;
	}
	return *entry;
}

template <typename EntryType, typename HeadingType>
static void SortHeadings(TArray<EntryType>& entries, HeadingType EntryType::*heading)
{
	entries.Sort([heading](const EntryType& a, const EntryType& b)
		{ return UQPCategory::GetMenuPriority(a.*heading) < UQPCategory::GetMenuPriority(b.*heading); });
}

void AQPSchematicManager::GetVisibleSchematicCategoryData(
	ESchematicType schematicType, TArray<FSchematicCategoryData>& out_schematicCategoryData) const
{
	TArray<TSubclassOf<UQPSchematic>> visible;
	GetAllVisibleSchematicsOfType(schematicType, visible);
	for (const TSubclassOf<UQPSchematic>& schematic : visible)
	{
		const TSubclassOf<UQPSchematicCategory> category = UQPSchematic::GetSchematicCategory(schematic);
		if (!category)
		{
			continue;
		}
		FSchematicCategoryData& data =
			FindOrAddHeading(out_schematicCategoryData, &FSchematicCategoryData::SchematicCategory, category);
		TArray<TSubclassOf<UQPSchematicCategory>> subCategories;
		UQPSchematic::GetSubCategories(schematic, subCategories);
		for (const TSubclassOf<UQPSchematicCategory>& subCategory : subCategories)
		{
			FindOrAddHeading(data.SchematicSubCategoryData, &FSchematicSubCategoryData::SchematicSubCategory, subCategory)
				.Schematics.AddUnique(schematic);
		}
	}
	SortHeadings(out_schematicCategoryData, &FSchematicCategoryData::SchematicCategory);
	for (FSchematicCategoryData& category : out_schematicCategoryData)
	{
		SortHeadings(category.SchematicSubCategoryData, &FSchematicSubCategoryData::SchematicSubCategory);
		for (FSchematicSubCategoryData& subCategory : category.SchematicSubCategoryData)
		{
			UQPSchematic::SortByMenuPriority(subCategory.Schematics);
		}
	}
}

// Tech tiers of the schematics

static bool IsOfHub(const TSubclassOf<UQPSchematic>& schematic)
{
	const ESchematicType type = UQPSchematic::GetType(schematic);
	return type == ESchematicType::EST_Tutorial || type == ESchematicType::EST_Milestone;
}

bool AQPSchematicManager::IsTechTierLocked(int32 tier) const
{
	const AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(GetWorld());
	const AQPTutorialIntroManager* const intro = AQPTutorialIntroManager::Get(this);
	if (!phases || !intro)
	{
		return true;
	}
	const UQPGamePhase* const phase = phases->GetCurrentGamePhase();
	return tier != 0 && (tier < 0 || !intro->GetIsTutorialCompleted() || tier > (phase ? phase->mLastTierOfPhase : 0));
}

ETechTierState AQPSchematicManager::GetTechTierState(int32 tier) const
{
	if (IsTechTierLocked(tier))
	{
		return ETechTierState::ETTS_Locked;
	}
	TArray<TSubclassOf<UQPSchematic>> schematics;
	GetHubSchematicsForTier(tier, schematics);
	const auto isMissing = [this](const TSubclassOf<UQPSchematic>& schematic) { return !IsOwned(schematic); };
	return schematics.ContainsByPredicate(isMissing) ? ETechTierState::ETTS_Available : ETechTierState::ETTS_FullyPurchased;
}

void AQPSchematicManager::GetHubSchematicsForTier(int32 tier, TArray<TSubclassOf<UQPSchematic>>& out_schematics) const
{
	out_schematics = mAllSchematics.FilterByPredicate([tier](const TSubclassOf<UQPSchematic>& schematic)
		{ return IsOfHub(schematic) && UQPSchematic::GetTechTier(schematic) == tier; });
}

int32 AQPSchematicManager::GetHighestAvailableTechTier() const
{
	int32 highest = 0;
	for (const TSubclassOf<UQPSchematic>& schematic : mAllSchematics)
	{
		highest = IsOfHub(schematic) ? FMath::Max(highest, UQPSchematic::GetTechTier(schematic)) : highest;
	}
	return highest;
}

int32 AQPSchematicManager::FindHighestAvailableTechTier() const
{
	int32 highest = 0;
	for (const TSubclassOf<UQPSchematic>& schematic : mAllSchematics)
	{
		highest = FMath::Max(highest, UQPSchematic::GetTechTier(schematic));
	}
	return highest;
}

int32 AQPSchematicManager::GetDefaultMaxAllowedTechTier()
{
	const UClass* const type = UQPSubsystemClasses::Get()->mSchematicManagerClass.LoadSynchronous();
	checkf(type, TEXT("No default schematics manager class specified in the game state"));
	return type->GetDefaultObject<AQPSchematicManager>()->mMaxAllowedTechTier;
}

int32 AQPSchematicManager::GetTechTier(const FAssetData& assetData)
{
	int32 tier = 0;
	assetData.GetTagValue(TEXT("mTechTier"), tier);
	return tier;
}

EIncludeInBuilds AQPSchematicManager::GetIncludedInBuild(const FAssetData& assetData)
{
	FString name;
	assetData.GetTagValue(TEXT("mIncludeInBuilds"), name);
	return EIncludeInBuilds(StaticEnum<EIncludeInBuilds>()->GetValueByNameString(name));
}

// Recipes that schematics unlock

/** Calls the function for each recipe that one of the schematics unlocks. The recipe can be null. */
template <typename Function>
static void ForEachRecipe(const TArray<TSubclassOf<UQPSchematic>>& schematics, Function&& function)
{
	for (const TSubclassOf<UQPSchematic>& schematic : schematics)
	{
		for (const UQPUnlock* const unlock : UQPSchematic::GetUnlocks(schematic))
		{
			const UQPUnlockRecipe* const recipes = Cast<UQPUnlockRecipe>(unlock);
			for (const TSubclassOf<UQPRecipe>& recipe :
				recipes ? recipes->GetRecipesToUnlock() : TArray<TSubclassOf<UQPRecipe>>())
			{
				function(schematic, recipe);
			}
		}
	}
}

TArray<TSubclassOf<UQPRecipe>> AQPSchematicManager::Debug_GetAllRecipes() const
{
	TArray<TSubclassOf<UQPRecipe>> recipes;
	ForEachRecipe(mAllSchematics, [&recipes](const auto&, const TSubclassOf<UQPRecipe>& recipe) { recipes.AddUnique(recipe); });
	return recipes;
}

TSubclassOf<UQPRecipe> AQPSchematicManager::FixupSave_FindBuiltByRecipe(const AActor* actor) const
{
	TSubclassOf<UQPRecipe> builtBy;
	const auto tryRecipe = [&builtBy, actor](const TSubclassOf<UQPSchematic>& schematic, const TSubclassOf<UQPRecipe>& recipe)
	{
		const auto getSchematicName = [&schematic] { return UQPSchematic::GetSchematicDisplayName(schematic).ToString(); };
		if (!recipe)
		{
			UE_LOG(LogGame, Warning, TEXT("FixupSave_FindBuiltByRecipe: Skipping null recipe in schematic '%s'."),
				*getSchematicName());
			return;
		}
		for (const FItemAmount& product : UQPRecipe::GetProducts(recipe))
		{
			UE_CLOG(!product.ItemClass, LogGame, Warning,
				TEXT("FixupSave_FindBuiltByRecipe: Skipping recipe '%s' in schematic '%s', it contains a null product."),
				*recipe->GetName(), *getSchematicName());
			const TSubclassOf<UQPBuildDescriptor> building = product.ItemClass.Get();
			if (building && UQPBuildDescriptor::GetBuildClass(building) == actor->GetClass())
			{
				builtBy = recipe;
			}
		}
	};
	ForEachRecipe(mAllSchematics, tryRecipe);
	return builtBy;
}

void AQPSchematicManager::Debug_DumpStateToLog() const
{
	const auto dump = [](const TArray<TSubclassOf<UQPSchematic>>& schematics)
	{
		UE_LOG(LogGame, Log, TEXT("-----------------------------------------------------------------------------"));
		for (const TSubclassOf<UQPSchematic>& schematic : schematics)
		{
			UE_LOG(LogGame, Log, TEXT("%s"), *GetPathNameSafe(schematic.Get()));
		}
	};
	UE_LOG(LogGame, Log, TEXT("========================== Schematics Manager Dump =========================="));
	UE_LOG(LogGame, Log, TEXT("%s"), *GetPathNameSafe(mActiveSchematic.Get()));
	dump(mAllSchematics);
	dump(mAvailableSchematics);
	dump(mPurchasedSchematics);
	UE_LOG(LogGame, Log, TEXT("============================================================================="));
}
