#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "StaticMeshSocket.generated.h"

/** Named point on a static mesh, to which other objects can be attached. Its transform is relative to the mesh. */
UCLASS()
class ENGINE_API UStaticMeshSocket : public UObject
{
	GENERATED_BODY()

public:
	FTransform GetRelativeTransform() const { return FTransform(RelativeRotation, RelativeLocation, RelativeScale); }

	UPROPERTY()
	FName SocketName;
	UPROPERTY()
	FVector RelativeLocation = FVector::ZeroVector;
	UPROPERTY()
	FRotator RelativeRotation = FRotator::ZeroRotator;
	UPROPERTY()
	FVector RelativeScale = FVector::OneVector;
	UPROPERTY()
	FString Tag;
};
