#pragma once

#include "Machines/QPBuildableGenerator.h"
#include "QPBuildableGeneratorFuel.generated.h"

class UQPPipeConnectionComponent;

/**
 * Burns items or fluids for power: exactly as much as is wanted. Some kinds use up a second fluid, such as water, beside their fuel.
 *
 * A piece of fuel that has been lit stays lit: what is left of it is saved.
 */
UCLASS()
class VARNHOLT_API AQPBuildableGeneratorFuel : public AQPBuildableGenerator
{
	GENERATED_BODY()
public:
	AQPBuildableGeneratorFuel(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void BeginPlay() override;
	void Factory_Tick(float dt) override;
	void SetPendingPotential(float newPendingPotential) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override;

	bool CanStartPowerProduction_Implementation() const override;
	void Factory_StartPowerProduction_Implementation() override;
	void Factory_TickPowerProduction_Implementation(float dt) override;
	void Factory_StopPowerProduction_Implementation() override;

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetFuelInventory() const { return mFuelInventory; }
	int32 GetFuelInventoryIndex() const { return mFuelInventoryIndex; }
	int32 GetSupplementalResourceInventoryIndex() const { return mSupplementalInventoryIndex; }
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPItemDescriptor> GetCurrentFuelClass() const { return mCurrentFuelClass; }
	const TArray<TSoftClassPtr<UQPItemDescriptor>>& GetDefaultFuelClasses() const { return mDefaultFuelClasses; }
	/** Those that can be made, and those that the inventory holds. */
	UFUNCTION(BlueprintCallable)
	TArray<TSubclassOf<UQPItemDescriptor>> GetAvailableFuelClasses(UQPInventoryComponent* inventory);
	/** What is left of the piece that burns, 0 to 1. */
	UFUNCTION(BlueprintPure)
	float GetFuelAmount() const;
	UFUNCTION(BlueprintPure)
	bool HasFuel() const;
	UFUNCTION(BlueprintPure)
	bool IsValidFuel(TSubclassOf<UQPItemDescriptor> resource) const;

	UFUNCTION(BlueprintPure)
	bool GetRequiresSupplementalResource() const { return mRequiresSupplementalResource; }
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPItemDescriptor> GetSupplementalResourceClass() const { return mSupplementalResourceClass; }
	UFUNCTION(BlueprintPure)
	float GetSupplementalAmount() const;
	/** Cubic metres a second. */
	UFUNCTION(BlueprintPure)
	float GetSupplementalConsumptionRateCurrent() const;
	UFUNCTION(BlueprintPure)
	float GetSupplementalConsumptionRateMaximum() const;
	UFUNCTION(BlueprintPure)
	bool HasSupplementalResource() const;
	UFUNCTION(BlueprintPure)
	bool IsValidSupplementalResource(TSubclassOf<UQPItemDescriptor> resource) const
	{
		return mRequiresSupplementalResource && resource == mSupplementalResourceClass;
	}

protected:
	/** Lights the next piece, if there is one. */
	virtual void LoadFuel();
	virtual void LoadSupplemental();
	virtual bool CanLoadFuel() const { return true; }
	virtual bool CanLoadSupplemental() const;
	UFUNCTION()
	bool FilterFuelClasses(TSubclassOf<UObject> object, int32 idx) const;

	/** All solid or all fluid, since they share a slot. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSoftClassPtr<UQPItemDescriptor>> mDefaultFuelClasses;
	/** What is lit at once. */
	UPROPERTY(EditDefaultsOnly)
	int32 mFuelLoadAmount = 1;
	UPROPERTY(EditDefaultsOnly)
	bool mRequiresSupplementalResource = false;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPItemDescriptor> mSupplementalResourceClass;
	UPROPERTY(EditDefaultsOnly)
	int32 mSupplementalLoadAmount = 0;
	/** Litres for each unit of energy. */
	UPROPERTY(EditDefaultsOnly)
	float mSupplementalToPowerRatio = 0;
	/** Burns all it can, wanted or not. */
	UPROPERTY(EditDefaultsOnly)
	bool mIsFullBlast = false;
	UPROPERTY(SaveGame)
	TObjectPtr<UQPInventoryComponent> mFuelInventory;
	UPROPERTY(SaveGame, Replicated)
	TSubclassOf<UQPItemDescriptor> mCurrentFuelClass;

private:
	/** Takes what it can get of the slot's items from belts and pipes. */
	void Collect(float dt, int32 slot, TFunctionRef<bool(TSubclassOf<UQPItemDescriptor>)> isWanted);
	/** Uses up so much, loading anew where it has to. Answers how much there was. */
	float Burn(float& inout_left, float needed, void (AQPBuildableGeneratorFuel::*load)(), const TCHAR* member);

	UPROPERTY(Replicated)
	TArray<TSubclassOf<UQPItemDescriptor>> mAvailableFuelClasses;
	bool mUsesFluids = false;
	int32 mFuelInventoryIndex = 0;
	int32 mSupplementalInventoryIndex = 1;
	TArray<UQPFactoryConnectionComponent*> mCachedInputConnections;
	TArray<UQPPipeConnectionComponent*> mCachedPipeInputConnections;
	/** Energy left in what burns. */
	UPROPERTY(SaveGame)
	float mCurrentFuelAmount = 0;
	UPROPERTY(SaveGame)
	float mCurrentSupplementalAmount = 0;
	// As the server last answered, for clients.
	UPROPERTY(SaveGame, Replicated)
	mutable bool mHasFuelCached = false;
	UPROPERTY(SaveGame, Replicated)
	mutable bool mHasSupplementalCached = false;
};
