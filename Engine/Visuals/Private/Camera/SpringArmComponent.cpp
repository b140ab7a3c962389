#include "GameFramework/SpringArmComponent.h"

#include "GameFramework/Pawn.h"

const FName USpringArmComponent::SocketName(TEXT("SpringEndpoint"));

USpringArmComponent::USpringArmComponent(const FObjectInitializer& initializer) : Super(initializer)
{
	PrimaryComponentTick.bCanEverTick = true;
	PrimaryComponentTick.TickGroup = TG_PostPhysics;
	bAutoActivate = true;
}

FRotator USpringArmComponent::GetTargetRotation() const
{
	const APawn* const pawn = bUsePawnControlRotation ? Cast<APawn>(GetOwner()) : nullptr;
	FRotator rotation = pawn ? pawn->GetViewRotation() : GetComponentRotation();
	if (!IsUsingAbsoluteRotation())
	{
		const FRotator own = GetRelativeRotation();
		rotation.Pitch = bInheritPitch ? rotation.Pitch : own.Pitch;
		rotation.Yaw = bInheritYaw ? rotation.Yaw : own.Yaw;
		rotation.Roll = bInheritRoll ? rotation.Roll : own.Roll;
	}
	return rotation;
}

FTransform USpringArmComponent::GetSocketTransform(FName, ERelativeTransformSpace space) const
{
	const FQuat rotation = GetTargetRotation().Quaternion();
	const FVector end = GetComponentLocation() + TargetOffset - rotation.GetAxisX() * (TargetArmLength + ExtraArmLength) +
						rotation.RotateVector(SocketOffset);
	const FTransform inWorld(rotation, end);
	return space == RTS_World ? inWorld : GetInnerTransform(inWorld.GetRelativeTransform(GetComponentTransform()), space);
}

void USpringArmComponent::TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction)
{
	Super::TickComponent(deltaTime, tickType, thisTickFunction);
	for (USceneComponent* const child : GetAttachChildren())
	{
		child->UpdateComponentToWorld();
	}
}
