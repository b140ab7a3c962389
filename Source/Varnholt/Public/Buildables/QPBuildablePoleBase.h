#pragma once

#include "Buildables/QPBuildable.h"
#include "Buildables/QPPoleHeightMesh.h"
#include "QPBuildablePoleBase.generated.h"

/** Meshes of a pole class for different heights. All poles of the class share them. */
UCLASS(Const)
class VARNHOLT_API UPoleLightweightData : public UObject
{
	GENERATED_BODY()
public:
	UPROPERTY(EditDefaultsOnly)
	TArray<FPoleHeightMesh> mPoleVariations;
};

/** Base class of buildings that hold belts, pipes or signs. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildablePoleBase : public AQPBuildable
{
	GENERATED_BODY()
public:
	bool ShouldShowCenterGuidelinesForHologram(const AQPHologram* hologram) const override;
	/** Returns true if center guidelines are shown for this preview: for belt poles, pipe supports and lifts. */
	static bool IsUpright(const AQPHologram* hologram);

	bool CanStack() const { return mCanStack; }
	/** Returns how much higher the next pole in a stack stands, in cm. */
	virtual float GetStackHeight() const { return mStackHeight; }
	/** Returns the mesh whose height is closest. Empty if there are no meshes. */
	FPoleHeightMesh FindBestHeightMesh(float height) const;

protected:
	UPROPERTY(EditDefaultsOnly)
	bool mCanStack = false;
	UPROPERTY(EditDefaultsOnly)
	float mStackHeight = 200.f;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UPoleLightweightData> mPoleLightweightDataCDO;
};
