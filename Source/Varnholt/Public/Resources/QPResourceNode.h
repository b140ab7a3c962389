#pragma once

#include "Resources/QPResourceNodeBase.h"
#include "Resources/QPResourceTypes.h"
#include "Math/Interval.h"
#include "QPResourceNode.generated.h"

class AQPResourceNode;

/** How a purity is called. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FPurityTextPair
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText Text;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	EResourcePurity Purity = EResourcePurity::RP_Inpure;
};

/** Nodes of one resource that lie together, for scanners. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FNodeClusterData
{
	GENERATED_BODY()

	FNodeClusterData() = default;
	explicit FNodeClusterData(AQPResourceNodeBase* node);

	UPROPERTY(BlueprintReadOnly)
	TArray<TObjectPtr<AQPResourceNodeBase>> Nodes;
	UPROPERTY(BlueprintReadOnly)
	FVector MidPoint = FVector::ZeroVector;
	UPROPERTY(BlueprintReadOnly)
	TSubclassOf<UQPResourceDescriptor> ResourceDescriptor;
};

/** Gives its resource to extractors, and to players who mine by hand: without end, or until it is empty. */
UCLASS()
class VARNHOLT_API AQPResourceNode : public AQPResourceNodeBase
{
	GENERATED_BODY()
public:
	explicit AQPResourceNode(const FObjectInitializer& initializer = FObjectInitializer::Get()) : Super(initializer) {}
	void PreInitializeComponents() override;
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Another amount than before is rolled anew. */
	UFUNCTION(BlueprintCallable)
	void InitResource(TSubclassOf<UQPResourceDescriptor> resourceClass, EResourceAmount amount, EResourcePurity purity);

	UFUNCTION(BlueprintPure)
	EResourceAmount GetResourceAmount() const { return mAmount; }
	/** How many items that may be. Endless ones have -1. */
	static FInt32Interval GetResourceAmount(EResourceAmount amount);
	static int32 GetRandomResourceAmount(EResourceAmount amount);
	UFUNCTION(BlueprintPure)
	EResourcePurity GetResoucePurity() const { return mPurity; }
	UFUNCTION(BlueprintPure)
	FText GetResoucePurityText() const;
	UFUNCTION(BlueprintPure)
	FText GetResoucesLeftText() const;
	UFUNCTION(BlueprintPure)
	int32 GetExtractMultiplier() const { return mExtractMultiplier; }
	/** What one step of mining by hand gives. */
	UFUNCTION(BlueprintPure)
	int32 GetNumResourcesPerExtract() const;

	bool HasAnyResources() const override { return mAmount == EResourceAmount::RA_Infinite || mResourcesLeft > 0; }
	int32 ExtractResource(int32 amount) override;
	float GetExtractionSpeedMultiplier() const override;
	bool CanPlaceResourceExtractor() const override { return mCanPlaceResourceExtractor; }
	/** Server. What does not fit is lost. */
	UFUNCTION(BlueprintCallable)
	virtual void ExtractResourceAndGiveToPlayer(AQPCharacterPlayer* toPlayer, int32 amount);
	/** Whether players may put a portable miner here. */
	bool CanPlacePortableMiner() const { return mCanPlacePortableMiner; }

	void UpdateUseState_Implementation(AQPCharacterPlayer* byCharacter, const FVector& atLocation,
		UPrimitiveComponent* componentHit, FUseState& out_useState) override;
	/** Players mine by hand, with the tool that they have for it. */
	void OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void OnUseStop_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;

	UFUNCTION(BlueprintImplementableEvent)
	void ClearWidget();
	UFUNCTION(BlueprintImplementableEvent)
	void ToggleResourcePickUI(bool enabled);

protected:
	virtual void InitRadioactivity();
	virtual void UpdateRadioactivity();
	/** Somebody has taken something, or a machine. */
	virtual void OnResourceExtracted();

	UPROPERTY(EditAnywhere)
	EResourcePurity mPurity = EResourcePurity::RP_Normal;
	UPROPERTY(EditAnywhere)
	EResourceAmount mAmount = EResourceAmount::RA_Infinite;
	/** Content may say how many; else a finite node rolls them before a saved game tells what is left. */
	UPROPERTY(EditAnywhere, SaveGame, Replicated)
	int32 mResourcesLeft = 0;
	UPROPERTY(EditAnywhere)
	bool mCanPlaceResourceExtractor = true;
	UPROPERTY(EditAnywhere)
	int32 mExtractMultiplier = 1;
	bool mCanPlacePortableMiner = true;

private:
	UPROPERTY(EditDefaultsOnly)
	TArray<FPurityTextPair> mPurityTextArray;
	/** Clients hear of it once a frame at most. */
	uint64 mFlushedOnFrame = ~uint64(0);
};
