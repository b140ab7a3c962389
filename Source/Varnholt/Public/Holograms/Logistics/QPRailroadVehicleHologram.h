#pragma once

#include "Holograms/Logistics/QPVehicleHologram.h"
#include "Railways/RailroadTrackPosition.h"
#include "QPRailroadVehicleHologram.generated.h"

class AQPRailroadVehicle;

/** The preview of a locomotive or wagon. It stands on the track that is aimed at, and close behind or before another one there. */
UCLASS()
class VARNHOLT_API AQPRailroadVehicleHologram : public AQPVehicleHologram
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	/** Turns it end for end. */
	void ScrollRotate(int32 delta, int32 step) override;
	void PostConstructMessageDeserialization() override;
	/** The one that it will be coupled to, or null. */
	const AQPRailroadVehicle* GetSnappedVehicle() const { return mSnappedVehicle; }

protected:
	USceneComponent* SetupComponent(USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName,
		const FName& attachSocketName) override;
	void CheckValidPlacement() override;
	AQPVehicle* ConstructVehicle(FNetConstructionID constructionID) override;
	void ConfigureVehicle(AQPVehicle* vehicle) const override;
	bool MustStandExactlyThere() const override { return true; }

private:
	/** The nearest one in a box as wide as vehicles are, and that much longer than this one. */
	AQPRailroadVehicle* OverlapRailroadVehicle(double margin, const TArray<const AQPRailroadVehicle*>& ignored = {}) const;
	/** Who stands close at its other end, where it fills a gap in a train; or null. */
	AQPRailroadVehicle* FindBeyondGap() const;
	/** Puts it at that end of the other one which the aim is closer to. False when something is coupled there. */
	bool LineUpWith(AQPRailroadVehicle* vehicle, const FVector& facing);
	void MoveToTrackPosition(const FVector& facing);
	bool IsEndOfTrackWithin(float distance) const;

	UPROPERTY(Replicated, CustomSerialization)
	FRailroadTrackPosition mTrackPosition;
	UPROPERTY(CustomSerialization)
	TObjectPtr<AQPRailroadVehicle> mSnappedVehicle;
	float mLength = 0;
	/** The player wants it to face to the right, not to the left. */
	bool mFacesRight = false;
};
