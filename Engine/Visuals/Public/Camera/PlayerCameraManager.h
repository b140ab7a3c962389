#pragma once

#include "Camera/CameraTypes.h"
#include "GameFramework/Actor.h"
#include "Templates/Function.h"
#include "PlayerCameraManager.generated.h"

class APlayerController;
class UCameraModifier;

/**
 * A player's view, on the player's own machine and on the server. Updated after the actors have ticked.
 *
 * On the server a remote player's view is what that player's machine last sent, else what the pawn's own cameras see.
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

	// The view, as of the last update.

	FVector GetCameraLocation() const { return CameraCachePOV.Location; }
	FRotator GetCameraRotation() const { return CameraCachePOV.Rotation; }
	void GetCameraViewPoint(FVector& outLocation, FRotator& outRotation) const;
	const FMinimalViewInfo& GetCameraCacheView() const { return CameraCachePOV; }
	void SetCameraCachePOV(const FMinimalViewInfo& view) { CameraCachePOV = view; }

	/** Whom the view follows: the controller when nobody else. */
	AActor* GetViewTarget() const { return ViewTarget; }
	APawn* GetViewTargetPawn() const;
	virtual void SetViewTarget(AActor* target, FViewTargetTransitionParams transition = FViewTargetTransitionParams());

	/** The locked one, else the view's. */
	virtual float GetFOVAngle() const { return LockedFOV > 0.f ? LockedFOV : CameraCachePOV.FOV; }
	/** Until it is unlocked. */
	virtual void SetFOV(float degrees) { LockedFOV = degrees; }
	virtual void UnlockFOV() { LockedFOV = 0.f; }

	// Modifiers, in the order of their priority.

	virtual UCameraModifier* AddNewCameraModifier(TSubclassOf<UCameraModifier> type);
	/** The first of exactly that class, or null. */
	virtual UCameraModifier* FindCameraModifierByClass(TSubclassOf<UCameraModifier> type) const;
	/** False for one that is not in the list. */
	virtual bool RemoveCameraModifier(UCameraModifier* modifier);
	/** Until the function says false. */
	virtual void ForEachCameraModifier(TFunctionRef<bool(UCameraModifier*)> function);
	/** Turns the view by what the player wants, as far as modifiers and limits allow. */
	virtual void ProcessViewRotation(float deltaTime, FRotator& viewRotation, FRotator& deltaRotation);

	/** The rush of speed over the whole view: 0 = none. */
	void SetCameraEffect(float strength) { CameraEffectStrength = strength; }
	float GetCameraEffectStrength() const { return CameraEffectStrength; }

	// A remote player's view on the server.

	/** What that player's machine says it sees. Holds until it says something else, or the view goes to another target. */
	void SetClientView(const FVector& location, const FRotator& rotation);
	/** On the player's machine: whether the server hears of the view each time it changes... */
	UPROPERTY()
	uint8 bUseClientSideCameraUpdates : 1 = true;
	/** ... or in the next frame alone. */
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
	/** Modifiers that stand in the list from the beginning. */
	UPROPERTY()
	TArray<TSubclassOf<UCameraModifier>> DefaultModifiers;

protected:
	/** Works the view out: what the target's own cameras see, with the modifiers on top. */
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
	/** Location and rotation. */
	TOptional<FTransform> ClientView;

	/** What the server was told last, and for how long it has been. */
	FVector SentLocation = FVector::ZeroVector;
	int32 SentAngles = 0;
	float SentBefore = 1e9f;
};
