#include "Progression/QPSchematic.h"

#include "Common/QPClassDefaults.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Environment/QPEventSubsystem.h"
#include "Misc/PackageName.h"
#include "Progression/QPAvailabilityDependency.h"
#include "Progression/QPSchematicCategory.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPUnlock.h"
#include "Saving/VarnholtCustomVersion.h"
#include "Serialization/Archive.h"
#include "Settings/QPAdvancedGameSettings.h"
#include "UObject/Package.h"
#include "UObject/PrimaryAssetId.h"

FPrimaryAssetId UQPSchematic::GetPrimaryAssetId() const
{
	return FPrimaryAssetId(StaticClass()->GetFName(), FName(*FPackageName::GetShortName(GetPackage()->GetName())));
}

void UQPSchematic::Serialize(FArchive& archive)
{
	Super::Serialize(archive);
	archive.UsingCustomVersion(FVarnholtCustomVersion::GUID);
}

// Properties

ESchematicType UQPSchematic::GetType(TSubclassOf<UQPSchematic> inClass)
{
	const UQPSchematic* const schematic = FindClassDefaultsOrWarn(inClass, TEXT("QPSchematic::GetType"));
	return schematic ? schematic->mType : ESchematicType::EST_Custom;
}

int32 UQPSchematic::GetTechTier(TSubclassOf<UQPSchematic> inClass)
{
	const UQPSchematic* const schematic = FindClassDefaultsOrWarn(inClass, TEXT("QPSchematic::GetTechTier"));
	return schematic ? schematic->mTechTier : -1;
}

static bool AreUnlocksFree()
{
	for (const FWorldContext& context : GEngine->GetWorldContexts())
	{
		if (context.WorldType == EWorldType::Game && context.World())
		{
			const UQPAdvancedGameSettings* const rules = context.World()->GetSubsystem<UQPAdvancedGameSettings>();
			return rules && rules->GetBoolOptionValue(TEXT("QP.GameRules.NoUnlockCost"));
		}
	}
	return false;
}

TArray<FItemAmount> UQPSchematic::GetCost(TSubclassOf<UQPSchematic> inClass)
{
	const UQPSchematic* const schematic = FindClassDefaultsOrWarn(inClass, TEXT("QPSchematic::GetCost"));
	return schematic && !AreUnlocksFree() ? schematic->mCost : TArray<FItemAmount>();
}

float UQPSchematic::GetTimeToComplete(TSubclassOf<UQPSchematic> inClass)
{
	const UQPSchematic* const schematic = FindClassDefaultsOrWarn(inClass, TEXT("QPSchematic::GetTimeToComplete"));
	return schematic ? schematic->mTimeToComplete : -1.f;
}

TArray<UQPUnlock*> UQPSchematic::GetUnlocks(TSubclassOf<UQPSchematic> inClass)
{
	TArray<UQPUnlock*> unlocks;
	if (const UQPSchematic* const schematic = FindClassDefaultsOrWarn(inClass, TEXT("QPSchematic::GetUnlocks")))
	{
		unlocks.Append(schematic->mUnlocks);
	}
	return unlocks;
}

bool UQPSchematic::GetIsPlayerSpecific(TSubclassOf<UQPSchematic> inClass)
{
	const UQPSchematic* const schematic = FindClassDefaultsOrWarn(inClass, TEXT("QPSchematic::GetIsPlayerSpecific"));
	return schematic && schematic->mIsPlayerSpecific;
}

bool UQPSchematic::IsRepeatPurchasesAllowed(TSubclassOf<UQPSchematic> inClass)
{
	const UQPSchematic* const schematic = FindClassDefaultsOrWarn(inClass, TEXT("QPSchematic::IsRepeatPurchasesAllowed"));
	const auto isHadOnce = [](const UQPUnlock* unlock) { return !unlock || !unlock->IsRepeatPurchasesAllowed(); };
	return schematic && !schematic->mUnlocks.IsEmpty() && !schematic->mUnlocks.ContainsByPredicate(isHadOnce);
}

// Availability

ESchematicState UQPSchematic::GetSchematicState(TSubclassOf<UQPSchematic> inClass, UObject* worldContext)
{
	const UQPSchematic* const schematic = FindClassDefaultsOrWarn(inClass, TEXT("QPSchematic::GetSchematicState"));
	const AQPSchematicManager* const manager = schematic ? AQPSchematicManager::Get(worldContext) : nullptr;
	if (!manager || manager->IsTechTierLocked(schematic->mTechTier))
	{
		return ESchematicState::ESS_Locked;
	}
	if (manager->IsSchematicPurchased(inClass))
	{
		return ESchematicState::ESS_Purchased;
	}
	if (AreSchematicDependenciesMet(inClass, worldContext))
	{
		return ESchematicState::ESS_Available;
	}
	return schematic->mHiddenUntilDependenciesMet ? ESchematicState::ESS_Hidden : ESchematicState::ESS_Locked;
}

bool UQPSchematic::CanGiveAccessToSchematic(TSubclassOf<UQPSchematic> inClass, UObject* worldContext)
{
	const UQPSchematic* const schematic = FindClassDefaultsOrWarn(inClass, TEXT("QPSchematic::CanGiveAccessToSchematic"));
	if (!schematic)
	{
		return false;
	}
	const UWorld* const world = worldContext ? worldContext->GetWorld() : nullptr;
	if (!world)
	{
		UE_LOG(LogGame, Warning, TEXT("QPSchematic::CanGiveAccessToSchematic: world context was nullpeter."));
		return false;
	}
	if (!schematic->mRelevantEvents.IsEmpty())
	{
		const AQPEventSubsystem* const seasons = AQPEventSubsystem::Get(world);
		const TArray<EEvents> current = seasons ? seasons->GetCurrentEvents() : TArray<EEvents>();
		if (!schematic->mRelevantEvents.ContainsByPredicate([&current](EEvents event) { return current.Contains(event); }))
		{
			return false;
		}
	}
	return !schematic->mDependenciesBlocksSchematicAccess || AreSchematicDependenciesMet(inClass, worldContext);
}

void UQPSchematic::GetSchematicDependencies(
	TSubclassOf<UQPSchematic> inClass, TArray<UQPAvailabilityDependency*>& out_schematicDependencies)
{
	if (const UQPSchematic* const schematic = inClass.GetDefaultObject())
	{
		out_schematicDependencies.Append(schematic->mSchematicDependencies);
	}
}

bool UQPSchematic::AreSchematicDependenciesMet(TSubclassOf<UQPSchematic> inClass, UObject* worldContext)
{
	const UQPSchematic* const schematic = FindClassDefaultsOrWarn(inClass, TEXT("QPSchematic::AreSchematicDependenciesMet"));
	const auto isUnmet = [worldContext](const UQPAvailabilityDependency* dependency)
	{ return dependency && !dependency->AreDependenciesMet(worldContext); };
	return schematic && worldContext && !schematic->mSchematicDependencies.ContainsByPredicate(isUnmet);
}

bool UQPSchematic::GetHiddenUntilDependenciesMet(TSubclassOf<UQPSchematic> inClass)
{
	const UQPSchematic* const schematic = FindClassDefaults(inClass, TEXT("QPSchematic::GetHiddenUntilDependenciesMet"));
	return schematic && schematic->mHiddenUntilDependenciesMet;
}

TArray<EEvents> UQPSchematic::GetRelevantEvents(TSubclassOf<UQPSchematic> inClass)
{
	const UQPSchematic* const schematic = FindClassDefaultsOrWarn(inClass, TEXT("QPSchematic::GetRelevantEvents"));
	return schematic ? schematic->mRelevantEvents : TArray<EEvents>();
}

// Menus

FText UQPSchematic::GetSchematicDisplayName(TSubclassOf<UQPSchematic> inClass)
{
	const UQPSchematic* const schematic = FindClassDefaultsOrWarn(inClass, TEXT("QPSchematic::GetSchematicDisplayName"));
	return schematic ? schematic->mDisplayName : FText::FromString(TEXT("N/A"));
}

FText UQPSchematic::GetSchematicDescription(TSubclassOf<UQPSchematic> inClass)
{
	const UQPSchematic* const schematic = FindClassDefaults(inClass, TEXT("QPSchematic::GetSchematicDescription"));
	return schematic ? schematic->mDescription : FText::FromString(TEXT("N/A"));
}

TSubclassOf<UQPSchematicCategory> UQPSchematic::GetSchematicCategory(TSubclassOf<UQPSchematic> inClass)
{
	const UQPSchematic* const schematic = FindClassDefaultsOrWarn(inClass, TEXT("QPSchematic::GetSchematicCategory"));
	return schematic ? schematic->mSchematicCategory : nullptr;
}

void UQPSchematic::GetSubCategories(
	TSubclassOf<UQPSchematic> inClass, TArray<TSubclassOf<UQPSchematicCategory>>& out_subCategories)
{
	if (const UQPSchematic* const schematic = FindClassDefaultsOrWarn(inClass, TEXT("QPSchematic::GetSubCategories")))
	{
		out_subCategories.Append(schematic->mSubCategories);
	}
}

float UQPSchematic::GetMenuPriority(TSubclassOf<UQPSchematic> inClass)
{
	const UQPSchematic* const schematic = FindClassDefaultsOrWarn(inClass, TEXT("QPSchematic::GetMenuPriority"));
	return schematic ? schematic->mMenuPriority : 0.f;
}

void UQPSchematic::SortByMenuPriority(TArray<TSubclassOf<UQPSchematic>>& schematics)
{
	schematics.Sort([](const TSubclassOf<UQPSchematic>& a, const TSubclassOf<UQPSchematic>& b)
		{ return GetMenuPriority(a) < GetMenuPriority(b); });
}

FSlateBrush UQPSchematic::GetItemIcon(TSubclassOf<UQPSchematic> inClass)
{
	const UQPSchematic* const schematic = FindClassDefaultsOrWarn(inClass, TEXT("QPSchematic::GetItemIcon"));
	return schematic ? schematic->mSchematicIcon : FSlateBrush();
}

UTexture2D* UQPSchematic::GetSmallIcon(TSubclassOf<UQPSchematic> inClass)
{
	const UQPSchematic* const schematic = FindClassDefaults(inClass, TEXT("QPSchematic::GetSmallIcon"));
	return schematic ? schematic->mSmallSchematicIcon.Get() : nullptr;
}

void UQPSchematic::GetRelevantShopSchematics(TSubclassOf<UQPSchematic> inClass, TArray<TSubclassOf<UQPSchematic>>& out_schematics)
{
	if (const UQPSchematic* const schematic = FindClassDefaultsOrWarn(inClass, TEXT("QPSchematic::GetRelevantShopSchematics")))
	{
		out_schematics = schematic->mRelevantShopSchematics;
	}
}

void UQPSchematic::GetRelevantUnlockedShopSchematics(
	UObject* worldContext, TSubclassOf<UQPSchematic> inClass, TArray<TSubclassOf<UQPSchematic>>& out_schematics)
{
	const UQPSchematic* const schematic = worldContext ? inClass.GetDefaultObject() : nullptr;
	if (!schematic)
	{
		UE_LOG(LogGame, Warning, TEXT("QPSchematic::GetRelevantUnlockedShopSchematics: class or world context was nullpeter."));
		return;
	}
	TArray<TSubclassOf<UQPSchematic>> available;
	if (const AQPSchematicManager* const manager = AQPSchematicManager::Get(worldContext))
	{
		manager->GetAvailableSchematicsOfTypes({ESchematicType::EST_ResourceSink}, available);
	}
	out_schematics = schematic->mRelevantShopSchematics.FilterByPredicate(
		[&available](const TSubclassOf<UQPSchematic>& shopSchematic) { return available.Contains(shopSchematic); });
}

// Gameplay tags

FGameplayTag UQPSchematic::GetStatisticGameplayTag(TSubclassOf<UQPSchematic> inClass)
{
	const UQPSchematic* const schematic = FindClassDefaults(inClass, TEXT("QPSchematic::GetStatisticGameplayTag"));
	return schematic ? schematic->mStatisticGameplayTag : FGameplayTag();
}

FGameplayTag UQPSchematic::GetSchematicUnlockTag(TSubclassOf<UQPSchematic> inClass)
{
	const UQPSchematic* const schematic = FindClassDefaultsOrWarn(inClass, TEXT("QPSchematic::GetSchematicUnlockTag"));
	return schematic ? schematic->mSchematicUnlockTag : FGameplayTag();
}

bool UQPSchematic::IsIncludedInBuild(TSubclassOf<UQPSchematic> inClass)
{
	return FindClassDefaultsOrWarn(inClass, TEXT("QPSchematic::IsIncludedInBuild")) != nullptr;
}
