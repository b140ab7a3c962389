#pragma once

#include "Resources/QPResourceNode.h"
#include "Resources/QPResourceSettings.h"
#include "QPResourceDeposit.generated.h"

class UStaticMeshComponent;

/**
 * A small heap that players empty by hand. Nothing can stand on it.
 *
 * What lies there, and how much, is drawn when the world is played for the first time, and saved.
 */
UCLASS()
class VARNHOLT_API AQPResourceDeposit : public AQPResourceNode
{
	GENERATED_BODY()
public:
	explicit AQPResourceDeposit(const FObjectInitializer& initializer = FObjectInitializer::Get());
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(BlueprintPure)
	int32 GetMineAmount() const { return mMineAmount; }
	UFUNCTION(BlueprintPure)
	bool IsDepositEmpty() const { return mIsEmptied; }

	/** Server: draws what lies here, by the weights of the settings' table. */
	void RollResourceType();
	/** Server: the resource that the level asks for, or any where the table does not have it. */
	void TrySetDesiredResourceType();
	/** Shows what was drawn. Once. */
	void SetupResourceInfo();

	/** None once it is empty. */
	void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const override;
	void StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;

	/** It has just given its last. */
	UFUNCTION(BlueprintImplementableEvent)
	void PlayDepletedEffect(TSubclassOf<UQPResourceDescriptor> resourceClass);

protected:
	void InitRadioactivity() override { UpdateRadioactivity(); }
	void UpdateRadioactivity() override;
	void OnResourceExtracted() override;

private:
	UFUNCTION()
	void OnRep_ResourceDepositTableIndex();
	UFUNCTION()
	void OnRep_ResourceDepositEmptied();
	void SetDrawnRow(const FResourceDepositPackage& row);

	UPROPERTY()
	FResourceDepositPackage mResourceDepositPackage;
	/** Row of the settings' table; -1 until one is drawn. */
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_ResourceDepositTableIndex)
	int32 mResourceDepositTableIndex = INDEX_NONE;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_ResourceDepositEmptied)
	bool mIsEmptied = false;
	UPROPERTY(SaveGame, Replicated)
	int32 mMineAmount = 0;
	UPROPERTY(Transient)
	bool mHasInitializedVisuals = false;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UStaticMeshComponent> mDepositMeshComponent;
	/** Always this. */
	UPROPERTY(EditAnywhere)
	TSubclassOf<UQPResourceDescriptor> mOverrideResourceClass;
	UPROPERTY(EditAnywhere)
	bool mCanBeRadioactive = true;
};
