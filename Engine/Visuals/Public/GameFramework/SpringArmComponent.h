#pragma once

#include "Components/SceneComponent.h"
#include "SpringArmComponent.generated.h"

/**
 * Holds what is attached to it, usually a camera, at a distance behind itself.
 *
 * Its far end is a socket that stands where it belongs at any time. Collision and lag are settings that nothing here reads.
 */
UCLASS()
class ENGINE_API USpringArmComponent : public USceneComponent
{
	GENERATED_BODY()

public:
	explicit USpringArmComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** The name of the far end. Any other name stands for it too. */
	static const FName SocketName;

	/** Where the arm points: its own way, or the controller's for those parts that are inherited. */
	virtual FRotator GetTargetRotation() const;

	bool DoesSocketExist(FName socket) const override { return socket == SocketName; }
	FTransform GetSocketTransform(FName socket, ERelativeTransformSpace space = RTS_World) const override;
	void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;

	UPROPERTY()
	float TargetArmLength = 300.f;
	/** Added to the length for as long as something special goes on. */
	UPROPERTY()
	float ExtraArmLength = 0.f;
	/** At the far end, turned with the arm. */
	UPROPERTY()
	FVector SocketOffset = FVector::ZeroVector;
	/** At the near end, in the world's directions. */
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
