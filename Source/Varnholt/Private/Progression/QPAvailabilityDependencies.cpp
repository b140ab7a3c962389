#include "Progression/QPAvailabilityDependencies.h"

#include "Engine/World.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "GameFramework/PlayerController.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "Items/QPConsumableDescriptor.h"
#include "Misc/Paths.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPMessage.h"
#include "Progression/QPOnboardingStep.h"
#include "Progression/QPResearchManager.h"
#include "Progression/QPSchematicCategory.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"

// Conditions on statistics

template <typename KeyType, typename CountFunction>
static bool AreCountsReached(const UObject* worldContext, const TMap<KeyType, int32>& required, CountFunction&& count)
{
	const AQPStatisticsSubsystem* const statistics = AQPStatisticsSubsystem::Get(worldContext);
	for (const auto& [type, number] : required)
	{
		if (statistics && count(*statistics, type) < number)
		{
			return false;
		}
	}
	return true;
}

bool UQPActorsBuiltDependency::AreDependenciesMet(UObject* worldContext) const
{
	const auto count = [this](const AQPStatisticsSubsystem& statistics, const TSubclassOf<AActor>& type)
	{
		switch (mType)
		{
		case EActorBuiltDependencyType::ABT_Built:
			return statistics.Stat_GetNumActorsBuilt_CurrentMax(type);
		case EActorBuiltDependencyType::ABT_BuiltTotal:
			return statistics.Stat_GetNumActorsBuilt_Total(type);
		case EActorBuiltDependencyType::ABT_DismantledTotal:
			return statistics.Stat_GetNumActorsBuilt_TotalDismantled(type);
		}
		return 0;
	};
	return AreCountsReached(worldContext, mActorsBuiltCount, count);
}

bool UQPConsumablesConsumedDependency::AreDependenciesMet(UObject* worldContext) const
{
	return AreCountsReached(worldContext, mConsumablesConsumedCount,
		[](const auto& statistics, const auto& type) { return statistics.Stat_GetNumConsumableConsumed(type); });
}

bool UQPCreaturesKilledDependency::AreDependenciesMet(UObject* worldContext) const
{
	return AreCountsReached(worldContext, mCreaturesKilledCount,
		[](const auto& statistics, const auto& type) { return statistics.Stat_GetNumCreatureKilled(type); });
}

bool UQPItemsManuallyCraftedDependency::AreDependenciesMet(UObject* worldContext) const
{
	return AreCountsReached(worldContext, mItemsManuallyCraftedCount,
		[](const auto& statistics, const auto& type) { return statistics.Stat_GetNumItemsManuallyCrafted(type); });
}

// Conditions with several entries, of which any or all are required

/** Returns true if any entry matches or, if requireAll is set, all entries match. For an empty list, returns requireAll. */
template <typename ListType, typename Predicate>
static bool MatchesAnyOrAll(const ListType& entries, bool requireAll, Predicate&& matches)
{
	for (const auto& entry : entries)
	{
		if (matches(entry) != requireAll)
		{
			return !requireAll;
		}
	}
	return requireAll;
}

bool UQPItemPickedUpDependency::AreDependenciesMet(UObject* worldContext) const
{
	const AQPGameState* const gameState = AQPGameState::Find(worldContext);
	return gameState ? MatchesAnyOrAll(mItems, mRequireAllItemsToBePickedUp,
						   [gameState](const auto& item) { return gameState->IsItemEverPickedUp(item.Key); })
					 : mRequireAllItemsToBePickedUp;
}

bool UQPItemPickedUpDependency::DoesItemAmountMatchDependency(const FItemAmount& itemAmount) const
{
	const int32* const required = mItems.Find(itemAmount.ItemClass);
	return required && itemAmount.Amount >= *required;
}

bool UQPRecipeUnlockedDependency::AreDependenciesMet(UObject* worldContext) const
{
	const AQPRecipeManager* const recipes = AQPRecipeManager::Get(worldContext);
	return recipes ? MatchesAnyOrAll(mRecipes, mRequireAllRecipesToBeUnlocked,
						 [recipes](const auto& recipe) { return recipes->IsRecipeAvailable(recipe); })
				   : mRequireAllRecipesToBeUnlocked;
}

bool UQPResearchTreeProgressionDependency::AreDependenciesMet(UObject* worldContext) const
{
	const auto matches = [this, worldContext](const auto& tree) {
		return tree.Key ? UQPResearchTree::GetResearchTreeStatus(tree.Key, worldContext) == tree.Value
						: mRequireAllTreesToBeMatched;
	};
	return AQPResearchManager::Get(worldContext) ? MatchesAnyOrAll(mResearchTrees, mRequireAllTreesToBeMatched, matches)
												 : mRequireAllTreesToBeMatched;
}

bool UQPSchematicPurchasedDependency::AreDependenciesMet(UObject* worldContext) const
{
	const AQPSchematicManager* const manager = AQPSchematicManager::Get(worldContext);
	const auto isPurchased = [manager](const TSubclassOf<UQPSchematic>& schematic)
	{ return UQPSchematic::IsRepeatPurchasesAllowed(schematic) || manager->IsSchematicPurchased(schematic); };
	return manager ? MatchesAnyOrAll(mSchematics, mRequireAllSchematicsToBePurchased, isPurchased)
				   : mRequireAllSchematicsToBePurchased;
}

bool UQPSchematicNotPurchasedDependency::AreDependenciesMet(UObject* worldContext) const
{
	const AQPSchematicManager* const manager = AQPSchematicManager::Get(worldContext);
	return manager && MatchesAnyOrAll(mSchematics, mRequireAllSchematicsToBePurchased,
						  [manager](const auto& schematic) { return !manager->IsSchematicPurchased(schematic); });
}

bool UQPMessagePlayedDependency::ArePlayerSpecificDependenciesMet(const AQPPlayerState* player) const
{
	return MatchesAnyOrAll(mMessages, mRequireAllMessagesToBePlayed,
		[player](const UQPMessage* message) { return player && player->HasMessageBeenPlayed(message); });
}

bool UQPMessageNotPlayedDependency::ArePlayerSpecificDependenciesMet(const AQPPlayerState* player) const
{
	return MatchesAnyOrAll(mMessages, mRequireAllMessagesToBePlayed,
		[player](const UQPMessage* message) { return !player || !player->HasMessageBeenPlayed(message); });
}

// Conditions on the progress of the game

bool UQPCurrentOnboardingStepDependency::AreDependenciesMet(UObject* worldContext) const
{
	const AQPTutorialIntroManager* const intro = AQPTutorialIntroManager::Get(worldContext);
	const UQPOnboardingStep* const current = intro ? intro->GetCurrentOnboardingStep() : nullptr;
	return current && mOnboardingStep && mOnboardingStep->mPriority <= current->mPriority;
}

bool UQPGamePhaseReachedDependency::AreDependenciesMet(UObject* worldContext) const
{
	const UWorld* const world = worldContext ? worldContext->GetWorld() : nullptr;
	const AQPTutorialIntroManager* const intro = AQPTutorialIntroManager::Get(worldContext);
	const AQPGameMode* const gameMode = world ? world->GetAuthGameMode<AQPGameMode>() : nullptr;
	if (intro && !intro->GetIsTutorialCompleted() && gameMode && !gameMode->ShouldSkipOnboarding())
	{
		return false;
	}
	const AQPGamePhaseManager* const manager = AQPGamePhaseManager::Get(worldContext);
	const UQPGamePhase* const current = manager ? manager->GetCurrentGamePhase() : nullptr;
	return current && (mOnlyAllowInSelectedPhase ? current->mGamePhase == mGamePhase : current->mGamePhase >= mGamePhase);
}

bool UQPRandomChanceDependency::AreDependenciesMet(UObject*) const
{
	return FMath::FRand() <= mRandomChance;
}

bool UQPSameDirNotPlayedDependency::AreLocalDependenciesMet(UObject* worldContext) const
{
	const UWorld* const world = worldContext ? worldContext->GetWorld() : nullptr;
	const APlayerController* const player = world ? world->GetFirstPlayerController() : nullptr;
	const AQPHUD* const hud = player ? player->GetHUD<AQPHUD>() : nullptr;
	const UQPGameUI* const gameUI = hud ? hud->GetGameUI() : nullptr;
	const UQPMessage* const owner = Cast<UQPMessage>(GetOuter());
	if (!gameUI || !owner)
	{
		return true;
	}
	const FString folder = FPaths::GetPath(owner->GetPathName());
	for (const auto& [message, time] : gameUI->GetPlayedMessages())
	{
		const bool isLately = world->GetTimeSeconds() - time < mTimeInterval;
		if (message && isLately && FPaths::GetPath(message->GetPathName()).Equals(folder, ESearchCase::CaseSensitive))
		{
			return false;
		}
	}
	return true;
}

// Conditions for messages that appear after schematics were purchased

bool UQPSchematicSpammedDependency::DoesPurchaseHistoryMatchDependency(
	double now, const TMap<ESchematicType, TArray<double>>& purchaseHistory) const
{
	const TArray<double>* const purchases = purchaseHistory.Find(mSchematicType);
	return purchases && purchases->FilterByPredicate([this, now](double time) { return now - time <= mTimeInterval; }).Num() >=
							mRequiredPurchaseCount;
}

bool UQPSchematicTypeDependency::DoesSchematicsMatchDependency(const TArray<TSubclassOf<UQPSchematic>>& purchasedSchematics) const
{
	bool isAnyOfType = false;
	bool isAnyRepeated = false;
	TArray<TSubclassOf<UQPSchematicCategory>> categories;
	TArray<TSubclassOf<UQPSchematicCategory>> subCategories;
	const auto note = [&isAnyRepeated](auto& list, const TSubclassOf<UQPSchematicCategory>& category)
	{
		isAnyRepeated |= list.Contains(category);
		list.AddUnique(category);
	};
	for (const TSubclassOf<UQPSchematic>& schematic : purchasedSchematics)
	{
		if (UQPSchematic::GetType(schematic) == mSchematicType)
		{
			isAnyOfType = true;
			note(categories, UQPSchematic::GetSchematicCategory(schematic));
			TArray<TSubclassOf<UQPSchematicCategory>> ofSchematic;
			UQPSchematic::GetSubCategories(schematic, ofSchematic);
			for (const TSubclassOf<UQPSchematicCategory>& subCategory : ofSchematic)
			{
				note(subCategories, subCategory);
			}
		}
	}
	if (!isAnyOfType)
	{
		return false;
	}
	if (!mShouldCategoryMatch && !mShouldSubCategoriesMatch)
	{
		return !isAnyRepeated;
	}
	const bool doesCategoryMatch = categories.Num() == 1 && categories[0] == mSchematicCategory;
	const bool doesSubCategoryMatch = mSchematicSubcategories.ContainsByPredicate(
		[&subCategories](const auto& subCategory) { return subCategories.Contains(subCategory); });
	return (doesCategoryMatch || !mShouldCategoryMatch) && (doesSubCategoryMatch || !mShouldSubCategoriesMatch);
}
