// Research trees: which ones players see, and their progress

#include "AssetRegistry/AssetData.h"
#include "Buildables/QPBuildable.h"
#include "Engine/AssetManager.h"
#include "Engine/World.h"
#include "Progression/QPAvailabilityDependency.h"
#include "Progression/QPMessage.h"
#include "Progression/QPResearchManager.h"
#include "Progression/QPSchematicManager.h"
#include "VarnholtLog.h"

void AQPResearchManager::PopulateResearchTreeList()
{
	mAvailableResearchTrees.Empty();
	TArray<FAssetData> assets;
	UAssetManager::Get().GetPrimaryAssetDataList(UQPResearchTree::StaticClass()->GetFName(), assets);
	for (const FAssetData& asset : assets)
	{
		FString classPath;
		const bool isClass = asset.GetTagValue(TEXT("GeneratedClass"), classPath);
		const TSubclassOf<UQPResearchTree> tree =
			isClass ? Cast<UClass>(FSoftObjectPath(classPath).TryLoad()) : static_cast<UClass*>(nullptr);
		if (!tree)
		{
			UE_LOG(LogGame, Warning, TEXT("Failed to load research tree with path %s"), *asset.GetFullName());
		}
		else if (!tree->HasAnyClassFlags(CLASS_Abstract) && CanAddToAvailableResearchTrees(tree))
		{
			mAvailableResearchTrees.AddUnique(tree);
		}
	}
	mOnResearchTreesPopulated.Broadcast(mAvailableResearchTrees);
}

bool AQPResearchManager::CanAddToAvailableResearchTrees(TSubclassOf<UQPResearchTree> researchTree) const
{
	const TArray<EEvents> seasons = UQPResearchTree::GetRelevantEvents(researchTree);
	const AQPEventSubsystem* const events = AQPEventSubsystem::Get(GetWorld());
	return seasons.IsEmpty() || (events && seasons.ContainsByPredicate([current = events->GetCurrentEvents()](EEvents season)
											   { return current.Contains(season); }));
}

bool AQPResearchManager::AreResearchTreeUnlockDependeciesMet(TSubclassOf<UQPResearchTree> researchTree) const
{
	if (!researchTree)
	{
		UE_LOG(LogGame, Warning, TEXT("QPResearchManager::AreResearchTreeUnlockDependeciesMet: class was nullpeter."));
		return false;
	}
	return !UQPResearchTree::GetUnlockDependencies(researchTree)
				.ContainsByPredicate([this](const UQPAvailabilityDependency* dependency)
					{ return dependency && !dependency->AreDependenciesMet(const_cast<AQPResearchManager*>(this)); });
}

void AQPResearchManager::UpdateUnlockedResearchTrees()
{
	if (!HasAuthority())
	{
		// Clients cannot check all dependencies, because they have no statistics.
		return;
	}
	for (const TSubclassOf<UQPResearchTree>& tree : mAvailableResearchTrees)
	{
		if (!IsResesearchTreeUnlocked(tree) && AreResearchTreeUnlockDependeciesMet(tree))
		{
			UnlockResearchTree(tree);
		}
	}
}

void AQPResearchManager::UnlockResearchTree(TSubclassOf<UQPResearchTree> researchTree)
{
	if (IsResesearchTreeUnlocked(researchTree))
	{
		return;
	}
	mUnlockedResearchTrees.Add(researchTree);
	if (mIsActivated)
	{
		ResearchTreeUnlockedDelegate.Broadcast(researchTree);
	}
}

void AQPResearchManager::UnlockAllResearchTrees()
{
	const TGuardValue<bool> silence(GSuppressAllQPAudioMessages, true);
	for (const TSubclassOf<UQPResearchTree>& tree : mAvailableResearchTrees)
	{
		UnlockResearchTree(tree);
	}
}

bool AQPResearchManager::IsResesearchTreeStarted(TSubclassOf<UQPResearchTree> researchTree) const
{
	const AQPSchematicManager* const schematics = AQPSchematicManager::Get(GetWorld());
	if (!schematics || !IsResesearchTreeUnlocked(researchTree))
	{
		return false;
	}
	return mOngoingResearch.ContainsByPredicate([researchTree](const FResearchTime& research)
			   { return research.ResearchData.InitiatingResearchTree == researchTree; }) ||
		   UQPResearchTree::GetNodes(researchTree)
			   .ContainsByPredicate([schematics](const UQPResearchTreeNode* node)
				   { return node && schematics->IsSchematicPurchased(node->GetNodeSchematic()); });
}

bool AQPResearchManager::IsTreeFullyResearched(
	UObject* worldContextObject, TSubclassOf<UQPResearchTree> researchTree, TSubclassOf<UQPSchematic> schematicToIgnore)
{
	const AQPSchematicManager* const schematics = AQPSchematicManager::Get(worldContextObject);
	// The tree is null for hard drives, which are researched without a tree.
	const TArray<UQPResearchTreeNode*> nodes =
		researchTree ? UQPResearchTree::GetNodes(researchTree) : TArray<UQPResearchTreeNode*>();
	return Get(worldContextObject) && schematics &&
		   !nodes.ContainsByPredicate(
			   [&](const UQPResearchTreeNode* node)
			   {
				   const TSubclassOf<UQPSchematic> schematic = node ? node->GetNodeSchematic() : nullptr;
				   return schematic && schematic != schematicToIgnore && !schematics->IsSchematicPurchased(schematic);
			   });
}

// Activation by the first research building

void AQPResearchManager::OnBuildingBuiltGlobal(const AQPBuildable* buildable)
{
	if (!mIsActivated && mMAMClass && buildable->GetClass() == mMAMClass && !buildable->GetBlueprintDesigner())
	{
		mIsActivated = true;
	}
}
