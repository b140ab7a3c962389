#pragma once

#include "Machines/QPBuildableFactory.h"
#include "Pipes/Tubes/QPPipeHyperInterface.h"
#include "QPBuildablePipeHyperAttachment.generated.h"

class UQPPipeConnectionComponentHyper;

/** Is built into a tube, in place of a part of it: a booster or a junction. That part's price comes back with its own. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildablePipeHyperAttachment : public AQPBuildableFactory, public IQPPipeHyperAttachmentSnapTargetInterface
{
	GENERATED_BODY()
public:
	AQPBuildablePipeHyperAttachment(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void GetDismantleRefund_Implementation(TArray<FInventoryStack>& out_refund, bool noBuildCostEnabled) const override;

	/** Of the tube that it replaces. */
	float GetAttachmentLength() const { return mAttachmentLength; }
	UQPPipeConnectionComponentHyper* GetConnection0() const { return mConnection0; }
	UQPPipeConnectionComponentHyper* GetConnection1() const { return mConnection1; }

	// What the replaced tube had cost.

	TSubclassOf<UQPRecipe> GetBuiltWithPipelineRecipe() const { return mBuiltWithPipelineRecipe; }
	void SetBuiltWithPipelineRecipe(TSubclassOf<UQPRecipe> recipe) { mBuiltWithPipelineRecipe = recipe; }
	int32 GetBuiltWithPipelineCostMultiplier() const { return mBuiltWithPipelineCostMultiplier; }
	void SetBuiltWithPipelineCostMultiplier(int32 multiplier) { mBuiltWithPipelineCostMultiplier = multiplier; }

protected:
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mAttachmentLength = 0;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UQPPipeConnectionComponentHyper> mConnection0;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UQPPipeConnectionComponentHyper> mConnection1;

private:
	UPROPERTY(VisibleAnywhere, SaveGame)
	TSubclassOf<UQPRecipe> mBuiltWithPipelineRecipe;
	UPROPERTY(VisibleAnywhere, SaveGame)
	int32 mBuiltWithPipelineCostMultiplier = 0;
};
