#pragma once

#include "Holograms/Logistics/QPVehicleHologram.h"
#include "Railways/RailroadTrackPosition.h"
#include "QPRailroadVehicleHologram.generated.h"

class AQPRailroadVehicle;

/**
 * Preview of a locomotive or wagon. It is placed on the track at which the player aims. If another vehicle is there, the preview is placed
 * directly before or behind that vehicle.
 */
UCLASS()
class VARNHOLT_API AQPRailroadVehicleHologram : public AQPVehicleHologram
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	/** Each step of the mouse wheel turns the vehicle by 180 degrees. */
	void ScrollRotate(int32 delta, int32 step) override;
	void PostConstructMessageDeserialization() override;
	/** Returns the vehicle to which the new vehicle will be coupled, or null. */
	const AQPRailroadVehicle* GetSnappedVehicle() const { return mSnappedVehicle; }

protected:
	USceneComponent* SetupComponent(USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName,
		const FName& attachSocketName) override;
	void CheckValidPlacement() override;
	AQPVehicle* ConstructVehicle(FNetConstructionID constructionID) override;
	void ConfigureVehicle(AQPVehicle* vehicle) const override;
	bool MustStandExactlyThere() const override { return true; }

private:
	/** Returns the nearest vehicle in a box around the preview. `margin` extends the box beyond each end, but not sideways. */
	AQPRailroadVehicle* OverlapRailroadVehicle(double margin, const TArray<const AQPRailroadVehicle*>& ignored = {}) const;
	/** If the preview fills the gap between mSnappedVehicle and another vehicle, returns the other vehicle. Otherwise returns null. */
	AQPRailroadVehicle* FindBeyondGap() const;
	/** Places the preview at a free end of `vehicle`, turned toward `facing`. Returns false if it cannot be coupled there. */
	bool LineUpWith(AQPRailroadVehicle* vehicle, const FVector& facing);
	void MoveToTrackPosition(const FVector& facing);
	bool IsEndOfTrackWithin(float distance) const;

	UPROPERTY(Replicated, CustomSerialization)
	FRailroadTrackPosition mTrackPosition;
	UPROPERTY(CustomSerialization)
	TObjectPtr<AQPRailroadVehicle> mSnappedVehicle;
	float mLength = 0;
	/** True if the vehicle faces to the player's right, false if it faces to the left. */
	bool mFacesRight = false;
};
