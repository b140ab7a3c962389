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

/** A node of a research tree. Blueprints define where the node is shown and which nodes follow it. */
UCLASS(Abstract, Blueprintable, EditInlineNew, DefaultToInstanced)
class VARNHOLT_API UQPResearchTreeNode : public UObject
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintImplementableEvent)
	TSubclassOf<UQPSchematic> GetNodeSchematic() const;
};

/**
 * Research on one subject. Each tree is a class in the game's `Content` folder, without objects.
 *
 * Callers pass the class to the static functions. If it is null, they log a warning and return an empty value.
 */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPResearchTree : public UObject
{
	GENERATED_BODY()
public:
	FPrimaryAssetId GetPrimaryAssetId() const override;

	UFUNCTION(BlueprintPure)
	static EResearchTreeStatus GetResearchTreeStatus(TSubclassOf<UQPResearchTree> tree, UObject* worldContext);
	/** All of these have to be met before the tree is unlocked. */
	UFUNCTION(BlueprintPure)
	static TArray<UQPAvailabilityDependency*> GetUnlockDependencies(TSubclassOf<UQPResearchTree> inClass);
	UFUNCTION(BlueprintPure)
	static TArray<UQPResearchTreeNode*> GetNodes(TSubclassOf<UQPResearchTree> inClass);
	/** Replaces the nodes of the tree with copies of the given nodes. */
	UFUNCTION(BlueprintCallable)
	static void SetNodes(TSubclassOf<UQPResearchTree> inClass, const TArray<UQPResearchTreeNode*>& nodes);
	/** Events during which the tree exists. If the array is empty, the tree always exists. */
	UFUNCTION(BlueprintPure)
	static TArray<EEvents> GetRelevantEvents(TSubclassOf<UQPResearchTree> inClass);

	// Menu texts, before and after the tree is unlocked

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
	/** Used only by Blueprints, to decide whether menus show the tree. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly, Instanced)
	TArray<TObjectPtr<UQPAvailabilityDependency>> mVisibilityDependencies;
	UPROPERTY(EditDefaultsOnly)
	TArray<EEvents> mRelevantEvents;
	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPResearchTreeNode>> mNodes;
};
