#pragma once

#include "Holograms/QPBuildableHologram.h"
#include "QPRailroadSwitchControlHologram.generated.h"

class UQPRailroadTrackConnectionComponent;

/** The preview of the lever that comes along with a track where it makes a switch. The track's preview places it. */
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
	/** Players who hold its recipe by itself have no track for it. */
	void CheckValidPlacement() override;
	void ConfigureActor(AQPBuildable* inBuildable) const override;

private:
	UPROPERTY()
	TObjectPtr<UQPRailroadTrackConnectionComponent> mControlledConnection;
};
