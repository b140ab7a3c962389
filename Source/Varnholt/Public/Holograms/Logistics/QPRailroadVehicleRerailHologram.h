#pragma once

#include "Common/QPSaveInterface.h"
#include "Common/QPUseableInterface.h"
#include "GameFramework/Actor.h"
#include "QPRailroadVehicleRerailHologram.generated.h"

class AQPRailroadVehicle;
class UStaticMesh;

/**
 * Marks the location on the track where a derailed vehicle can be put back. When a player uses this actor, the vehicle reacts as if the
 * player had used the vehicle itself.
 *
 * This actor is destroyed as soon as the vehicle is back on the track, or gone.
 */
UCLASS()
class VARNHOLT_API AQPRailroadVehicleRerailHologram : public AActor, public IQPUseableInterface, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPRailroadVehicleRerailHologram();

	/** Called once, by the vehicle. */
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

	/** Must not be called, because the actor is not saved. The vehicle spawns a new one after loading. */
	void GatherDependencies_Implementation(TArray<UObject*>& out_dependentObjects) override { check(false); }

private:
	TWeakObjectPtr<AQPRailroadVehicle> mVehicle;
};
