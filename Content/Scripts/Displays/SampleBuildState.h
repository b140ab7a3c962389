#pragma once

#include "BuildGun/QPBuildGunStateBuild.h"
#include "SampleBuildState.generated.h"

/**
 * Build state that tells players why a preview cannot be moved, and that a vehicle was built.
 *
 * Also remembers if the preview is placed and needs another click, because nothing on the screen shows that.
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
