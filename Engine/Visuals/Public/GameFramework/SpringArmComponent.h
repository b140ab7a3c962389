#pragma once

#include "Components/SceneComponent.h"
#include "SpringArmComponent.generated.h"

/**
 * Arm that extends backwards from this component. It usually holds a camera at its end.
 *
 * Other components are attached to the socket at the end of the arm. The transform of this socket is always up to date. The arm does not
 * react to obstacles and does not lag behind, so the settings for this have no effect.
 */
UCLASS()
class ENGINE_API USpringArmComponent : public USceneComponent
{
	GENERATED_BODY()

public:
	explicit USpringArmComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Name of the socket at the end of the arm. GetSocketTransform returns the transform of this socket for any name. */
	static const FName SocketName;

	/**
	 * Returns the rotation of the pawn's view if bUsePawnControlRotation is true, otherwise that of the component.
	 *
	 * An axis keeps the component's relative rotation if its bInheritPitch, bInheritYaw or bInheritRoll is false.
	 */
	virtual FRotator GetTargetRotation() const;

	bool DoesSocketExist(FName socket) const override { return socket == SocketName; }
	FTransform GetSocketTransform(FName socket, ERelativeTransformSpace space = RTS_World) const override;
	void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;

	UPROPERTY()
	float TargetArmLength = 300.f;
	/** Additional length of the arm, in cm. Code can change it temporarily without changing TargetArmLength. */
	UPROPERTY()
	float ExtraArmLength = 0.f;
	/** Offset of the socket from the end of the arm. It rotates with the arm. */
	UPROPERTY()
	FVector SocketOffset = FVector::ZeroVector;
	/** Offset of the start of the arm from this component, in world space. */
	UPROPERTY()
	FVector TargetOffset = FVector::ZeroVector;
	UPROPERTY()
	uint8 bDoCollisionTest : 1 = true;
	UPROPERTY()
	uint8 bUsePawnControlRotation : 1 = false;
	UPROPERTY()
	uint8 bInheritPitch : 1 = true;
	UPROPERTY()
	uint8 bInheritYaw : 1 = true;
	UPROPERTY()
	uint8 bInheritRoll : 1 = true;
	UPROPERTY()
	uint8 bEnableCameraLag : 1 = false;
	UPROPERTY()
	uint8 bEnableCameraRotationLag : 1 = false;
};
