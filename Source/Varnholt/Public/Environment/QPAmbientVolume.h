#pragma once

#include "FactoryTick/QPSignificanceInterface.h"
#include "GameFramework/Volume.h"
#include "QPAmbientVolume.generated.h"

class UAkComponent;
class UQPAmbientSettings;

/**
 * A part of the level with its own sounds. A listener outside the volume hears the sounds from its surface, and a listener inside hears
 * them from all around. The world settings contain a list of all registered volumes. AQPAudioVolumeSubsystem tells each volume where the
 * local player's listener is.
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

	/** Null if not set. */
	const UQPAmbientSettings* GetAmbientSettings() const;
	UAkComponent* GetAudioComponent() const { return mAudioComponent; }
	/** Distance up to which this place can be heard from outside, in cm. 0 if its sound only plays inside. */
	float GetCloseDistance() const;

	bool IsCameraClose() const { return mIsCameraClose; }
	bool IsCameraInside() const { return mIsCameraInside; }
	void SetCameraIsClose(bool isClose);
	void SetCameraIsInside(bool isInside);

	// Significance. The sound component is registered only while a player is near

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
	/** Distance in cm that is added to the range of the sound. */
	UPROPERTY(EditAnywhere)
	float mAdditionalAttenuationDistance = 300.f;
	UPROPERTY(EditAnywhere)
	float mSignificanceRange = 25000.f;
	bool mIsCameraClose = false;
	bool mIsCameraInside = false;
	bool mIsSignificant = false;
};
