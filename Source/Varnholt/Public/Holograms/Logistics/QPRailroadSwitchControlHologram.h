#pragma once

#include "Holograms/QPBuildableHologram.h"
#include "QPRailroadSwitchControlHologram.generated.h"

class UQPRailroadTrackConnectionComponent;

/** Preview of a switch lever. It is a child of a track's preview, which places it where several tracks form a switch. */
UCLASS()
class VARNHOLT_API AQPRailroadSwitchControlHologram : public AQPBuildableHologram
{
	GENERATED_BODY()
public:
	UQPRailroadTrackConnectionComponent* GetControlledConnection() const { return mControlledConnection; }
	void SetHologramLocationAndRotationFromConnection(UQPRailroadTrackConnectionComponent* controlledConnection);

protected:
	void CheckClearance(const FVector& locationOffset) override {}
	void CheckValidFloor() override {}
	/** Prevents building without a track. Needed because players can select the recipe of the switch control itself. */
	void CheckValidPlacement() override;
	void ConfigureActor(AQPBuildable* inBuildable) const override;

private:
	UPROPERTY()
	TObjectPtr<UQPRailroadTrackConnectionComponent> mControlledConnection;
};
