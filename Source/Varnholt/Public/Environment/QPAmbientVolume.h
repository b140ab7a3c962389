#pragma once

#include "FactoryTick/QPSignificanceInterface.h"
#include "GameFramework/Volume.h"
#include "QPAmbientVolume.generated.h"

class UAkComponent;
class UQPAmbientSettings;

/**
 * A part of the level with sounds of its own, which come from its surface, and are all around whoever is inside. Listed in the world
 * settings while it is there; AQPAudioVolumeSubsystem tells it where the player at this machine listens.
 */
UCLASS()
class VARNHOLT_API AQPAmbientVolume : public AVolume, public IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	explicit AQPAmbientVolume(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void PostRegisterAllComponents() override;
	void PostUnregisterAllComponents() override;

	/** Null without any. */
	const UQPAmbientSettings* GetAmbientSettings() const;
	UAkComponent* GetAudioComponent() const { return mAudioComponent; }
	/** How near somebody has to be to hear it. 0 when nothing is heard from outside. */
	float GetCloseDistance() const;

	bool IsCameraClose() const { return mIsCameraClose; }
	bool IsCameraInside() const { return mIsCameraInside; }
	void SetCameraIsClose(bool isClose);
	void SetCameraIsInside(bool isInside);

	// Nobody far away costs anything.

	bool GetIsSignificant() const { return mIsSignificant; }
	float GetSignificanceRange() override;
	void GainedSignificance_Native() override;
	void LostSignificance_Native() override;
	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;

private:
	UPROPERTY(EditAnywhere)
	TSubclassOf<UQPAmbientSettings> mAmbientSettings;
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<UAkComponent> mAudioComponent;
	/** So much farther than the sound reaches. */
	UPROPERTY(EditAnywhere)
	float mAdditionalAttenuationDistance = 300.f;
	UPROPERTY(EditAnywhere)
	float mSignificanceRange = 25000.f;
	bool mIsCameraClose = false;
	bool mIsCameraInside = false;
	bool mIsSignificant = false;
};
