#pragma once

#include "Buildables/QPBuildable.h"
#include "Buildables/QPPoleHeightMesh.h"
#include "QPBuildablePoleBase.generated.h"

/** The meshes of a kind of pole, by height. All its poles share them. */
UCLASS(Const)
class VARNHOLT_API UPoleLightweightData : public UObject
{
	GENERATED_BODY()
public:
	UPROPERTY(EditDefaultsOnly)
	TArray<FPoleHeightMesh> mPoleVariations;
};

/** Holds up something else: belts, pipes, signs. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildablePoleBase : public AQPBuildable
{
	GENERATED_BODY()
public:
	bool ShouldShowCenterGuidelinesForHologram(const AQPHologram* hologram) const override;
	/** A preview of a belt's pole, a support of pipes or a lift. Those line up with each other, and the posts of signs among themselves. */
	static bool IsUpright(const AQPHologram* hologram);

	/** Whether poles of this kind stand on each other. */
	bool CanStack() const { return mCanStack; }
	/** How much higher the next one then stands. */
	virtual float GetStackHeight() const { return mStackHeight; }
	/** The nearest in height; of two as near, the first. Empty when there are none. */
	FPoleHeightMesh FindBestHeightMesh(float height) const;

protected:
	UPROPERTY(EditDefaultsOnly)
	bool mCanStack = false;
	UPROPERTY(EditDefaultsOnly)
	float mStackHeight = 200.f;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UPoleLightweightData> mPoleLightweightDataCDO;
};
