#pragma once

#include "Components/SceneComponent.h"
#include "SpringArmComponent.generated.h"

/**
 * Holds an attached component, usually a camera, at a distance behind itself.
 *
 * The end of the arm is a socket, whose transform is always up to date. The settings for collision and lag are only stored.
 */
UCLASS()
class ENGINE_API USpringArmComponent : public USceneComponent
{
	GENERATED_BODY()

public:
	explicit USpringArmComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Name of the socket at the end of the arm. Any other name returns the same transform. */
	static const FName SocketName;

	/** Returns the direction of the arm: that of the controller for the inherited axes, otherwise the component's own. */
	virtual FRotator GetTargetRotation() const;

	bool DoesSocketExist(FName socket) const override { return socket == SocketName; }
	FTransform GetSocketTransform(FName socket, ERelativeTransformSpace space = RTS_World) const override;
	void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;

	UPROPERTY()
	float TargetArmLength = 300.f;
	/** Added to TargetArmLength temporarily. */
	UPROPERTY()
	float ExtraArmLength = 0.f;
	/** Offset at the end of the arm, rotated with the arm. */
	UPROPERTY()
	FVector SocketOffset = FVector::ZeroVector;
	/** Offset at the start of the arm, in world space. */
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
