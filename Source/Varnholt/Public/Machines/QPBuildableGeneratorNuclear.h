#pragma once

#include "Machines/QPBuildableGeneratorFuel.h"
#include "QPBuildableGeneratorNuclear.generated.h"

UENUM(BlueprintType)
enum class EGeneratorNuclearWarning : uint8
{
	GNW_None,
	GNW_WasteFull,
	/** The next fuel would produce another kind of waste than the output slot contains. */
	GNW_MissmatchBetweenInputAndWaste
};

/** Burns fuel that turns into waste bit by bit. Stops when there is no room for the waste. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildableGeneratorNuclear : public AQPBuildableGeneratorFuel
{
	GENERATED_BODY()
public:
	AQPBuildableGeneratorNuclear(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void BeginPlay() override;
	void Factory_Tick(float dt) override;
	bool CanStartPowerProduction_Implementation() const override
	{
		return !IsWasteFull() && Super::CanStartPowerProduction_Implementation();
	}
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override;

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetWasteInventory() const { return mOutputInventory; }
	UFUNCTION(BlueprintPure)
	EGeneratorNuclearWarning GetCurrentGeneratorNuclearWarning() const { return mCurrentGeneratorNuclearWarning; }

protected:
	void LoadFuel() override;
	bool CanLoadFuel() const override { return !IsWasteFull() && CanFitWasteOfNextFuelClass(); }

private:
	bool IsWasteFull() const;
	bool CanFitWasteOfNextFuelClass() const;
	void TryProduceWaste();

	UPROPERTY(SaveGame)
	TObjectPtr<UQPInventoryComponent> mOutputInventory;
	/** Number of waste items that the burning fuel still has to produce. */
	UPROPERTY(SaveGame)
	int32 mWasteLeftFromCurrentFuel = 0;
	UPROPERTY()
	EGeneratorNuclearWarning mCurrentGeneratorNuclearWarning = EGeneratorNuclearWarning::GNW_None;
};
