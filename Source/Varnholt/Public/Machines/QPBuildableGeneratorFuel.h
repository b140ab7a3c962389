#pragma once

#include "Machines/QPBuildableGenerator.h"
#include "QPBuildableGeneratorFuel.generated.h"

class UQPPipeConnectionComponent;

/**
 * Burns items or fluids to generate power, only as much as the circuit needs. Some kinds also use a second fluid, such as water.
 *
 * Fuel leaves the inventory when it starts to burn. The remaining energy is saved.
 */
UCLASS(Abstract)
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
	/** Fuels that players can already obtain, or that the inventory contains. */
	UFUNCTION(BlueprintCallable)
	TArray<TSubclassOf<UQPItemDescriptor>> GetAvailableFuelClasses(UQPInventoryComponent* inventory);
	/** Share of the burning fuel that is left, 0 to 1. */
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
	/** Consumption of the supplemental fluid, in m³/s. */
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
	/** Takes mFuelLoadAmount items out of the fuel inventory, and starts burning them. Does nothing if there are fewer items. */
	virtual void LoadFuel();
	virtual void LoadSupplemental();
	virtual bool CanLoadFuel() const { return true; }
	virtual bool CanLoadSupplemental() const;
	UFUNCTION()
	bool FilterFuelClasses(TSubclassOf<UObject> object, int32 idx) const;

	/** Accepted fuels, either all solid or all fluid, because they share a slot. */
	UPROPERTY(EditDefaultsOnly)
	TArray<TSoftClassPtr<UQPItemDescriptor>> mDefaultFuelClasses;
	/** Amount of fuel that is taken from the slot when the previous fuel is used up. */
	UPROPERTY(EditDefaultsOnly)
	int32 mFuelLoadAmount = 1;
	UPROPERTY(EditDefaultsOnly)
	bool mRequiresSupplementalResource = false;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPItemDescriptor> mSupplementalResourceClass;
	UPROPERTY(EditDefaultsOnly)
	int32 mSupplementalLoadAmount = 0;
	/** Amount of the supplemental fluid used per MJ, in liters. */
	UPROPERTY(EditDefaultsOnly)
	float mSupplementalToPowerRatio = 0;
	/** True if the generator always burns fuel at full capacity, even if the power is not needed. */
	UPROPERTY(EditDefaultsOnly)
	bool mIsFullBlast = false;
	UPROPERTY(SaveGame)
	TObjectPtr<UQPInventoryComponent> mFuelInventory;
	UPROPERTY(SaveGame, Replicated)
	TSubclassOf<UQPItemDescriptor> mCurrentFuelClass;

private:
	/** Fills a slot with items from belts and pipes. Only takes items that `isWanted` accepts. */
	void Collect(float dt, int32 slot, TFunctionRef<bool(TSubclassOf<UQPItemDescriptor>)> isWanted);
	/** Uses up to `needed` of inout_left, and calls `load` whenever that is empty. Returns the used amount. */
	float Burn(float& inout_left, float needed, void (AQPBuildableGeneratorFuel::*load)(), const TCHAR* member);

	UPROPERTY(Replicated)
	TArray<TSubclassOf<UQPItemDescriptor>> mAvailableFuelClasses;
	bool mUsesFluids = false;
	int32 mFuelInventoryIndex = 0;
	int32 mSupplementalInventoryIndex = 1;
	TArray<UQPFactoryConnectionComponent*> mCachedInputConnections;
	TArray<UQPPipeConnectionComponent*> mCachedPipeInputConnections;
	/** Energy left in the burning fuel, in MJ. */
	UPROPERTY(SaveGame)
	float mCurrentFuelAmount = 0;
	UPROPERTY(SaveGame)
	float mCurrentSupplementalAmount = 0;
	// Latest result of HasFuel on the server, replicated to clients
	UPROPERTY(SaveGame, Replicated)
	mutable bool mHasFuelCached = false;
	/** Latest result of HasSupplementalResource on the server, replicated to clients */
	UPROPERTY(SaveGame, Replicated)
	mutable bool mHasSupplementalCached = false;
};
