#pragma once

#include "Machines/QPBuildableFactory.h"
#include "Pipes/Tubes/QPPipeHyperInterface.h"
#include "QPBuildablePipeHyperAttachment.generated.h"

class UQPPipeConnectionComponentHyper;

/** Base class of boosters and junctions, which replace a piece of a tube. Dismantling them also refunds the replaced piece. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildablePipeHyperAttachment : public AQPBuildableFactory, public IQPPipeHyperAttachmentSnapTargetInterface
{
	GENERATED_BODY()
public:
	AQPBuildablePipeHyperAttachment(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void GetDismantleRefund_Implementation(TArray<FInventoryStack>& out_refund, bool noBuildCostEnabled) const override;

	/** Length of the piece of tube that this building replaces. */
	float GetAttachmentLength() const { return mAttachmentLength; }
	UQPPipeConnectionComponentHyper* GetConnection0() const { return mConnection0; }
	UQPPipeConnectionComponentHyper* GetConnection1() const { return mConnection1; }

	// Cost of the piece of tube that this building replaces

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
