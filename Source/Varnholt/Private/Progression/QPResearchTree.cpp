#include "Progression/QPResearchTree.h"

#include "Common/QPClassDefaults.h"
#include "Misc/PackageName.h"
#include "Progression/QPAvailabilityDependency.h"
#include "Progression/QPResearchManager.h"
#include "UObject/Package.h"
#include "UObject/PrimaryAssetId.h"

static const UQPResearchTree* FindTree(TSubclassOf<UQPResearchTree> type, const TCHAR* function)
{
	return FindClassDefaultsOrWarn(type, function);
}

FPrimaryAssetId UQPResearchTree::GetPrimaryAssetId() const
{
	return FPrimaryAssetId(StaticClass()->GetFName(), FName(*FPackageName::GetShortName(GetPackage()->GetName())));
}

EResearchTreeStatus UQPResearchTree::GetResearchTreeStatus(TSubclassOf<UQPResearchTree> tree, UObject* worldContext)
{
	AQPResearchManager* const manager = AQPResearchManager::Get(worldContext);
	if (!FindTree(tree, TEXT("QPResearchTree::GetResearchTreeStatus")) || !manager)
	{
		return EResearchTreeStatus::ERTS_Locked;
	}
	return AQPResearchManager::IsTreeFullyResearched(worldContext, tree, nullptr) ? EResearchTreeStatus::ERTS_FinishedAllResearch
		   : manager->IsResesearchTreeStarted(tree)                               ? EResearchTreeStatus::ERTS_StartedResearch
		   : manager->IsResesearchTreeUnlocked(tree)                              ? EResearchTreeStatus::ERTS_Unlocked
																				  : EResearchTreeStatus::ERTS_Locked;
}

TArray<UQPAvailabilityDependency*> UQPResearchTree::GetUnlockDependencies(TSubclassOf<UQPResearchTree> inClass)
{
	const UQPResearchTree* const tree = FindTree(inClass, TEXT("QPResearchTree::GetUnlockDependencies"));
	return tree ? TArray<UQPAvailabilityDependency*>(tree->mUnlockDependencies) : TArray<UQPAvailabilityDependency*>();
}

TArray<UQPResearchTreeNode*> UQPResearchTree::GetNodes(TSubclassOf<UQPResearchTree> inClass)
{
	const UQPResearchTree* const tree = FindTree(inClass, TEXT("QPResearchTree::GetNodes"));
	return tree ? TArray<UQPResearchTreeNode*>(tree->mNodes) : TArray<UQPResearchTreeNode*>();
}

void UQPResearchTree::SetNodes(TSubclassOf<UQPResearchTree> inClass, const TArray<UQPResearchTreeNode*>& nodes)
{
	if (!FindTree(inClass, TEXT("QPResearchTree::SetNodes")))
	{
		return;
	}
	UQPResearchTree* const tree = inClass.GetDefaultObject();
	tree->mNodes.Empty();
	for (UQPResearchTreeNode* const node : nodes)
	{
		if (node)
		{
			tree->mNodes.Add(NewObject<UQPResearchTreeNode>(tree, node->GetClass(), NAME_None, RF_Standalone, node));
		}
	}
}

TArray<EEvents> UQPResearchTree::GetRelevantEvents(TSubclassOf<UQPResearchTree> inClass)
{
	const UQPResearchTree* const tree = FindTree(inClass, TEXT("QPResearchTree::GetRelevantEvents"));
	return tree ? tree->mRelevantEvents : TArray<EEvents>();
}

// Menu texts

static const FText& NotAvailable()
{
	static const FText text = FText::FromString(TEXT("N/A"));
	return text;
}

FText UQPResearchTree::GetPreUnlockDisplayName(TSubclassOf<UQPResearchTree> inClass)
{
	const UQPResearchTree* const tree = FindTree(inClass, TEXT("QPResearchTree::GetPreUnlockDisplayName"));
	return tree ? tree->mPreUnlockDisplayName : NotAvailable();
}

FText UQPResearchTree::GetDisplayName(TSubclassOf<UQPResearchTree> inClass)
{
	const UQPResearchTree* const tree = FindTree(inClass, TEXT("QPResearchTree::GetDisplayName"));
	return tree ? tree->mDisplayName : NotAvailable();
}

FText UQPResearchTree::GetPreUnlockDescription(TSubclassOf<UQPResearchTree> inClass)
{
	const UQPResearchTree* const tree = FindTree(inClass, TEXT("QPResearchTree::GetPreUnlockDescription"));
	return tree ? tree->mPreUnlockDescription : NotAvailable();
}

FText UQPResearchTree::GetPostUnlockDescription(TSubclassOf<UQPResearchTree> inClass)
{
	const UQPResearchTree* const tree = FindTree(inClass, TEXT("QPResearchTree::GetPostUnlockDescription"));
	return tree ? tree->mPostUnlockDescription : NotAvailable();
}

FSlateBrush UQPResearchTree::GetResearchTreeIcon(TSubclassOf<UQPResearchTree> inClass)
{
	const UQPResearchTree* const tree = FindTree(inClass, TEXT("QPResearchTree::GetResearchTreeIcon"));
	return tree ? tree->mResearchTreeIcon : FSlateBrush();
}
