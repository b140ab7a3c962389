#pragma once

#include "BuildGun/QPBuildGunStateBuild.h"
#include "SampleBuildState.generated.h"

/**
 * Tells why the preview cannot be moved, and that a vehicle was built. Also knows whether the preview stands already, and waits for
 * another click: nothing that can be seen tells that.
 */
UCLASS()
class SAMPLESCRIPTS_API USampleBuildState : public UQPBuildGunStateBuild
{
	GENERATED_BODY()
public:
	void BeginState_Implementation() override;
	void SecondaryFire_Implementation() override;

	void OnClick(bool isFinished);
	bool IsHalfDone() const { return Begun.IsValid() && Begun == GetHologram(); }

private:
	UFUNCTION()
	void TellWhyItStays(AQPHologram* hologram, ENudgeFailReason reason);

	TWeakObjectPtr<const AQPHologram> Begun;
};
