#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "SkeletalMeshSocket.generated.h"

/** Named point on a mesh, to which other objects can be attached. Its transform is relative to a bone. */
UCLASS()
class ENGINE_API USkeletalMeshSocket : public UObject
{
	GENERATED_BODY()

public:
	FTransform GetSocketLocalTransform() const { return FTransform(RelativeRotation, RelativeLocation, RelativeScale); }

	UPROPERTY()
	FName SocketName;
	UPROPERTY()
	FName BoneName;
	UPROPERTY()
	FVector RelativeLocation = FVector::ZeroVector;
	UPROPERTY()
	FRotator RelativeRotation = FRotator::ZeroRotator;
	UPROPERTY()
	FVector RelativeScale = FVector::OneVector;
};
