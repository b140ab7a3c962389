#pragma once

#include "Camera/CameraTypes.h"
#include "GameFramework/Actor.h"
#include "Templates/Function.h"
#include "PlayerCameraManager.generated.h"

class APlayerController;
class UCameraModifier;

/**
 * Computes the view of a player. Exists on the player's own computer and on the server. The view is updated after all actors have ticked.
 *
 * The client of a remote player sends its view to the server, and the server uses the last view that it received. Until it receives one, it
 * computes the view from the cameras of the player's pawn.
 */
UCLASS(Blueprintable, NotPlaceable, Transient)
class ENGINE_API APlayerCameraManager : public AActor
{
	GENERATED_BODY()

public:
	explicit APlayerCameraManager(const FObjectInitializer& initializer = FObjectInitializer::Get());

	virtual void InitializeFor(APlayerController* controller);
	APlayerController* GetOwningPlayerController() const { return PCOwner; }
	virtual void UpdateCamera(float deltaTime);

	// View as it was computed in the last update

	FVector GetCameraLocation() const { return CameraCachePOV.Location; }
	FRotator GetCameraRotation() const { return CameraCachePOV.Rotation; }
	void GetCameraViewPoint(FVector& outLocation, FRotator& outRotation) const;
	const FMinimalViewInfo& GetCameraCacheView() const { return CameraCachePOV; }
	void SetCameraCachePOV(const FMinimalViewInfo& view) { CameraCachePOV = view; }

	/** Returns the actor whose view the player sees. If no target was set, this is the player's controller. */
	AActor* GetViewTarget() const { return ViewTarget; }
	APawn* GetViewTargetPawn() const;
	virtual void SetViewTarget(AActor* target, FViewTargetTransitionParams transition = FViewTargetTransitionParams());

	/** Returns the field of view in degrees. If SetFOV has locked it, this is the locked value. */
	virtual float GetFOVAngle() const { return LockedFOV > 0.f ? LockedFOV : CameraCachePOV.FOV; }
	/** Sets the field of view, which then stays the same until UnlockFOV is called. */
	virtual void SetFOV(float degrees) { LockedFOV = degrees; }
	virtual void UnlockFOV() { LockedFOV = 0.f; }

	// Modifiers of the view, sorted by priority

	virtual UCameraModifier* AddNewCameraModifier(TSubclassOf<UCameraModifier> type);
	/** Returns the first modifier of this class, or null. Modifiers of subclasses are ignored. */
	virtual UCameraModifier* FindCameraModifierByClass(TSubclassOf<UCameraModifier> type) const;
	/** Returns false if this camera manager does not have the modifier. */
	virtual bool RemoveCameraModifier(UCameraModifier* modifier);
	/** Stops when the function returns false. */
	virtual void ForEachCameraModifier(TFunctionRef<bool(UCameraModifier*)> function);
	/**
	 * Rotates the view by the player's input, `deltaRotation`. Modifiers can change it. Pitch stays between ViewPitchMin and ViewPitchMax.
	 */
	virtual void ProcessViewRotation(float deltaTime, FRotator& viewRotation, FRotator& deltaRotation);

	/** Sets the strength of the speed effect, which covers the whole screen. 0 turns the effect off. */
	void SetCameraEffect(float strength) { CameraEffectStrength = strength; }
	float GetCameraEffectStrength() const { return CameraEffectStrength; }

	// View that the client of a remote player sends to the server

	/** Server: sets the view that the client has sent. It is used until the next one, or until the view target changes. */
	void SetClientView(const FVector& location, const FRotator& rotation);
	/** True if the player's client sends each change of its view to the server. */
	UPROPERTY()
	uint8 bUseClientSideCameraUpdates : 1 = true;
	/** True if the client has to send its view in the next frame, even if the view has not changed. */
	uint8 bShouldSendClientSideCameraUpdate : 1 = false;

	UPROPERTY(Transient)
	TObjectPtr<APlayerController> PCOwner;
	UPROPERTY()
	float DefaultFOV = 90.f;
	UPROPERTY()
	float DefaultAspectRatio = 1.33333f;
	UPROPERTY()
	float ViewPitchMin = -89.9f;
	UPROPERTY()
	float ViewPitchMax = 89.9f;
	/** Classes of the modifiers that every new camera manager gets. */
	UPROPERTY()
	TArray<TSubclassOf<UCameraModifier>> DefaultModifiers;

protected:
	/** Computes the view from the cameras of the view target, then calls the modifiers. */
	virtual void UpdateView(FMinimalViewInfo& outView, float deltaTime);

	UPROPERTY(Transient)
	TObjectPtr<AActor> ViewTarget;
	UPROPERTY(Transient)
	TArray<TObjectPtr<UCameraModifier>> ModifierList;

private:
	void SendClientView(float deltaTime);

	FMinimalViewInfo CameraCachePOV;
	float LockedFOV = 0.f;
	float CameraEffectStrength = 0.f;
	/** Server: last view that the player's client has sent. Unset until the first view arrives. */
	TOptional<FTransform> ClientView;

	/** Location of the view that this client has last sent to the server. */
	FVector SentLocation = FVector::ZeroVector;
	/** Pitch and yaw of the view that this client has last sent to the server, packed into one number. */
	int32 SentAngles = 0;
	/** Seconds since the view was last sent. */
	float SecondsSinceSent = 1e9f;
};
