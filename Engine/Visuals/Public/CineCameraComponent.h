#pragma once

#include "Camera/CameraComponent.h"
#include "UObject/SoftObjectPtr.h"
#include "CineCameraComponent.generated.h"

/** Method by which a camera determines the focus distance. The numbers are displayed in debug texts. */
UENUM()
enum class ECameraFocusMethod : uint8
{
	DoNotOverride,
	Manual,
	Tracking,
	Disable
};

USTRUCT()
struct FCameraTrackingFocusSettings
{
	GENERATED_BODY()

	UPROPERTY()
	TSoftObjectPtr<AActor> ActorToTrack;
	UPROPERTY()
	FVector RelativeOffset = FVector::ZeroVector;
};

USTRUCT()
struct FCameraFocusSettings
{
	GENERATED_BODY()

	UPROPERTY()
	ECameraFocusMethod FocusMethod = ECameraFocusMethod::Manual;
	UPROPERTY()
	float ManualFocusDistance = 100000.f;
	UPROPERTY()
	FCameraTrackingFocusSettings TrackingFocusSettings;
	UPROPERTY()
	float FocusOffset = 0.f;
};

/** Camera with the settings of a real lens, such as aperture and focus. */
UCLASS()
class ENGINE_API UCineCameraComponent : public UCameraComponent
{
	GENERATED_BODY()

public:
	explicit UCineCameraComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void GetCameraView(float deltaTime, FMinimalViewInfo& desiredView) override;

	UPROPERTY()
	FCameraFocusSettings FocusSettings;
	UPROPERTY()
	float CurrentAperture;
	/** Distance in cm on which the camera was focused when its view was last computed. */
	UPROPERTY(Transient)
	float CurrentFocusDistance = 0.f;
};
