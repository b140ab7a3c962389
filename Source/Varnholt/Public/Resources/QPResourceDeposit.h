#pragma once

#include "Resources/QPResourceNode.h"
#include "Resources/QPResourceSettings.h"
#include "QPResourceDeposit.generated.h"

class UStaticMeshComponent;

/**
 * A small deposit that players mine by hand. Resource extractors cannot be built on it.
 *
 * Its resource and amount are chosen at random when the world is played for the first time, and then saved.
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

	/** Server: chooses a random resource, by the weights in the table of the resource settings. */
	void RollResourceType();
	/**
	 * Server: uses mOverrideResourceClass as the resource. If the table of the resource settings does not contain it, chooses a random
	 * resource.
	 */
	void TrySetDesiredResourceType();
	/** Shows the mesh of the chosen resource, unless it is already shown. */
	void SetupResourceInfo();

	/** Returns nothing once the deposit is empty. */
	void GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const override;
	void StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;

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
	/** Index of the chosen row in the table of the resource settings. -1 until a row is chosen. */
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
	/** If set, this resource is used instead of a random one. */
	UPROPERTY(EditAnywhere)
	TSubclassOf<UQPResourceDescriptor> mOverrideResourceClass;
	UPROPERTY(EditAnywhere)
	bool mCanBeRadioactive = true;
};
