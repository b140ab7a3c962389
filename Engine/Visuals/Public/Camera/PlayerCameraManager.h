#pragma once

#include "Camera/CameraTypes.h"
#include "GameFramework/Actor.h"
#include "Templates/Function.h"
#include "PlayerCameraManager.generated.h"

class APlayerController;
class UCameraModifier;

/**
 * View of a player. Exists on the player's own computer and on the server. Updated after the actors have ticked.
 *
 * On the server, the view of a remote player is the one that the player's client has sent last. Before the client sends one, the view is
 * computed from the pawn's cameras.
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

	// View at the last update

	FVector GetCameraLocation() const { return CameraCachePOV.Location; }
	FRotator GetCameraRotation() const { return CameraCachePOV.Rotation; }
	void GetCameraViewPoint(FVector& outLocation, FRotator& outRotation) const;
	const FMinimalViewInfo& GetCameraCacheView() const { return CameraCachePOV; }
	void SetCameraCachePOV(const FMinimalViewInfo& view) { CameraCachePOV = view; }

	/** Returns the actor that the view follows. This is the controller if there is no other target. */
	AActor* GetViewTarget() const { return ViewTarget; }
	APawn* GetViewTargetPawn() const;
	virtual void SetViewTarget(AActor* target, FViewTargetTransitionParams transition = FViewTargetTransitionParams());

	/** Returns the locked field of view if there is one, otherwise that of the view. */
	virtual float GetFOVAngle() const { return LockedFOV > 0.f ? LockedFOV : CameraCachePOV.FOV; }
	/** Locks the field of view until UnlockFOV is called. */
	virtual void SetFOV(float degrees) { LockedFOV = degrees; }
	virtual void UnlockFOV() { LockedFOV = 0.f; }

	// Modifiers, sorted by priority

	virtual UCameraModifier* AddNewCameraModifier(TSubclassOf<UCameraModifier> type);
	/** Returns the first modifier of exactly this class, or null. */
	virtual UCameraModifier* FindCameraModifierByClass(TSubclassOf<UCameraModifier> type) const;
	/** Returns false if the modifier is not in the list. */
	virtual bool RemoveCameraModifier(UCameraModifier* modifier);
	/** Calls the function with each modifier until it returns false. */
	virtual void ForEachCameraModifier(TFunctionRef<bool(UCameraModifier*)> function);
	/** Applies the player's look input to the view rotation, within the limits of the modifiers and of this manager. */
	virtual void ProcessViewRotation(float deltaTime, FRotator& viewRotation, FRotator& deltaRotation);

	/** Strength of the speed effect over the whole view. 0 means none. */
	void SetCameraEffect(float strength) { CameraEffectStrength = strength; }
	float GetCameraEffectStrength() const { return CameraEffectStrength; }

	// View of a remote player on the server

	/** Sets the view that the player's client has sent. Used until the client sends another one or the view target changes. */
	void SetClientView(const FVector& location, const FRotator& rotation);
	/** On the player's client: true if each change of the view is sent to the server. */
	UPROPERTY()
	uint8 bUseClientSideCameraUpdates : 1 = true;
	/** On the player's client: true if the view is sent to the server in the next frame. */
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
	/** Modifiers that are added at the start. */
	UPROPERTY()
	TArray<TSubclassOf<UCameraModifier>> DefaultModifiers;

protected:
	/** Computes the view from the target's cameras and applies the modifiers. */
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
	/** Location and rotation that the client has sent. */
	TOptional<FTransform> ClientView;

	/** The last values sent to the server, and the seconds since then. */
	FVector SentLocation = FVector::ZeroVector;
	int32 SentAngles = 0;
	float SecondsSinceSent = 1e9f;
};
