#pragma once

#include "Math/Interval.h"
#include "Resources/QPResourceNodeBase.h"
#include "Resources/QPResourceTypes.h"
#include "QPResourceNode.generated.h"

class AQPResourceNode;

/** Display name of a purity. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FPurityTextPair
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText Text;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	EResourcePurity Purity = EResourcePurity::RP_Inpure;
};

/** Neighboring nodes with the same resource, which scanners show as one. */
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

/** Gives its resource to extractors, and to players who mine by hand. The amount is infinite or limited. */
UCLASS()
class VARNHOLT_API AQPResourceNode : public AQPResourceNodeBase
{
	GENERATED_BODY()
public:
	explicit AQPResourceNode(const FObjectInitializer& initializer = FObjectInitializer::Get()) : Super(initializer) {}
	void PreInitializeComponents() override;
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** If `amount` changes, chooses a new random number of remaining resources. */
	UFUNCTION(BlueprintCallable)
	void InitResource(TSubclassOf<UQPResourceDescriptor> resourceClass, EResourceAmount amount, EResourcePurity purity);

	UFUNCTION(BlueprintPure)
	EResourceAmount GetResourceAmount() const { return mAmount; }
	/** Returns the minimum and the maximum number of resources in a node. Both are -1 for infinite nodes. */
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
	/** Number of resources that a player gets in one cycle of mining by hand. */
	UFUNCTION(BlueprintPure)
	int32 GetNumResourcesPerExtract() const;

	bool HasAnyResources() const override { return mAmount == EResourceAmount::RA_Infinite || mResourcesLeft > 0; }
	int32 ExtractResource(int32 amount) override;
	float GetExtractionSpeedMultiplier() const override;
	bool CanPlaceResourceExtractor() const override { return mCanPlaceResourceExtractor; }
	/** Extracts resources into the player's inventory. Does nothing if the inventory has no room. Server only. */
	UFUNCTION(BlueprintCallable)
	virtual void ExtractResourceAndGiveToPlayer(AQPCharacterPlayer* toPlayer, int32 amount);
	bool CanPlacePortableMiner() const { return mCanPlacePortableMiner; }

	void UpdateUseState_Implementation(AQPCharacterPlayer* byCharacter, const FVector& atLocation,
		UPrimitiveComponent* componentHit, FUseState& out_useState) override;
	/** Equips the player's handheld resource miner and starts mining. */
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
	/** Called on the game thread. Not called for infinite nodes. */
	virtual void OnResourceExtracted();

	UPROPERTY(EditAnywhere)
	EResourcePurity mPurity = EResourcePurity::RP_Normal;
	UPROPERTY(EditAnywhere)
	EResourceAmount mAmount = EResourceAmount::RA_Infinite;
	/** If it is not set in the level, a limited node begins with a random number. */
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
	/** Number of the frame of the last FlushNetDormancy(). One call per frame is enough for all changes. */
	uint64 mFlushedOnFrame = ~uint64(0);
};
