#pragma once

#include "Environment/QPEventSubsystem.h"
#include "Styling/SlateBrush.h"
#include "Templates/SubclassOf.h"
#include "QPResearchTree.generated.h"

class UQPAvailabilityDependency;
class UQPSchematic;

UENUM(BlueprintType)
enum class EResearchTreeStatus : uint8
{
	ERTS_Locked,
	ERTS_Unlocked,
	ERTS_StartedResearch,
	ERTS_FinishedAllResearch,
};

/** A place in a tree. Where it stands, and what it leads to, is up to content. */
UCLASS(Abstract, Blueprintable, EditInlineNew, DefaultToInstanced)
class VARNHOLT_API UQPResearchTreeNode : public UObject
{
	GENERATED_BODY()
public:
	/** What is researched here. */
	UFUNCTION(BlueprintImplementableEvent)
	TSubclassOf<UQPSchematic> GetNodeSchematic() const;
};

/**
 * What can be researched about one subject. Content declares a class for each; nobody makes objects of it.
 *
 * Code passes the class and asks the static functions. Null is told in the log and answered with nothing.
 */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPResearchTree : public UObject
{
	GENERATED_BODY()
public:
	FPrimaryAssetId GetPrimaryAssetId() const override;

	UFUNCTION(BlueprintPure)
	static EResearchTreeStatus GetResearchTreeStatus(TSubclassOf<UQPResearchTree> tree, UObject* worldContext);
	/** All of them, before players see the tree unlocked. */
	UFUNCTION(BlueprintPure)
	static TArray<UQPAvailabilityDependency*> GetUnlockDependencies(TSubclassOf<UQPResearchTree> inClass);
	UFUNCTION(BlueprintPure)
	static TArray<UQPResearchTreeNode*> GetNodes(TSubclassOf<UQPResearchTree> inClass);
	/** For tools: copies take the place of the tree's nodes. */
	UFUNCTION(BlueprintCallable)
	static void SetNodes(TSubclassOf<UQPResearchTree> inClass, const TArray<UQPResearchTreeNode*>& nodes);
	/** With any entry, the tree exists only while one of them is on. */
	UFUNCTION(BlueprintPure)
	static TArray<EEvents> GetRelevantEvents(TSubclassOf<UQPResearchTree> inClass);

	// What menus show, before it is unlocked and after.

	UFUNCTION(BlueprintPure)
	static FText GetPreUnlockDisplayName(TSubclassOf<UQPResearchTree> inClass);
	UFUNCTION(BlueprintPure)
	static FText GetDisplayName(TSubclassOf<UQPResearchTree> inClass);
	UFUNCTION(BlueprintPure)
	static FText GetPreUnlockDescription(TSubclassOf<UQPResearchTree> inClass);
	UFUNCTION(BlueprintPure)
	static FText GetPostUnlockDescription(TSubclassOf<UQPResearchTree> inClass);
	UFUNCTION(BlueprintPure)
	static FSlateBrush GetResearchTreeIcon(TSubclassOf<UQPResearchTree> inClass);

protected:
	UPROPERTY(EditDefaultsOnly)
	FText mPreUnlockDisplayName;
	UPROPERTY(EditDefaultsOnly)
	FText mDisplayName;
	UPROPERTY(EditDefaultsOnly)
	FText mPreUnlockDescription;
	UPROPERTY(EditDefaultsOnly)
	FText mPostUnlockDescription;
	UPROPERTY(EditDefaultsOnly)
	FSlateBrush mResearchTreeIcon;
	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPAvailabilityDependency>> mUnlockDependencies;
	/** For content, which decides whether to show the tree. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly, Instanced)
	TArray<TObjectPtr<UQPAvailabilityDependency>> mVisibilityDependencies;
	UPROPERTY(EditDefaultsOnly)
	TArray<EEvents> mRelevantEvents;
	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPResearchTreeNode>> mNodes;
};
