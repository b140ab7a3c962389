#pragma once

#include "Character/QPUseableInterface.h"
#include "GameFramework/Actor.h"
#include "Saving/QPSaveInterface.h"
#include "QPRailroadVehicleRerailHologram.generated.h"

class AQPRailroadVehicle;
class UStaticMesh;

/**
 * Stands on the rails where a derailed vehicle can be put back. Whoever uses it uses the vehicle.
 *
 * It goes as soon as the vehicle is back, or gone.
 */
UCLASS()
class VARNHOLT_API AQPRailroadVehicleRerailHologram : public AActor, public IQPUseableInterface, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPRailroadVehicleRerailHologram();

	/** For the vehicle, once. */
	void Setup(AQPRailroadVehicle* vehicle, UStaticMesh* mesh);
	void Tick(float dt) override;

	bool IsUseable_Implementation() const override;
	void OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void OnUseStop_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void UpdateUseState_Implementation(AQPCharacterPlayer* byCharacter, const FVector& atLocation,
		UPrimitiveComponent* componentHit, FUseState& out_useState) override;
	void StartIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	void StopIsLookedAt_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
	FText GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const override;

	/** The vehicle makes a new one after a load. */
	void GatherDependencies_Implementation(TArray<UObject*>& out_dependentObjects) override { check(false); }

private:
	TWeakObjectPtr<AQPRailroadVehicle> mVehicle;
};
